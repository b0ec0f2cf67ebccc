import type { TrainingKind, TrainingResultItem } from '../../../../contract/vocabulary/training';
import { platform } from '../../../../platform/current';
import { readAnswerErrorCode } from '../../../api/request/serverErrors';
import type { ConfirmDialogHost } from '../../../mixins/confirmDialogMixin';
import { type AccountIdentity, getAccountIdentity, isAccountIdentityCurrent } from '../../login/identity';
import { isStaleReviewFailure } from '../../review/reviewReceipt';
import { distinctItems, newTrainingToken, NOT_SYNCED } from './batch';
import {
  hopelessReason,
  isReviewRecord,
  persistTrainingPendingRecord,
  readPendingRecord,
  removePendingRecord,
  type TrainingPendingRecord,
  trainingPendingKey,
} from './pendingRecord';
import { newReviewRecord, type TrainingReviewTask } from './reviewRecord';
import { type Keeper, sendBatchRecord, sendReviewRecord, trainingTerminalErrorCodes } from './sending';

export type FinishedRound =
  | { workbookId: number; results: TrainingResultItem[] }
  /** On the words that are due, as they were read for this login. */
  | { reviewer: AccountIdentity; judgements: { task: TrainingReviewTask; isKnown: boolean }[] };

const droppingTexts = {
  unrecoverable: {
    title: '清除无法同步的旧记录',
    content:
      '该条待同步记录因包含重复、超限或已失效词条无法继续提交。清除后不会影响已同步的学习记录，可重新开始练习。确认清除？',
    failure: '无法清除旧记录，请确认账号和本地存储后重试',
  },
  stale: {
    title: '重新获取待复习',
    content: '已保存的复习记录会保留，未保存的词需重新练习。确认重新获取？',
    failure: '无法重新获取，请确认账号和本地存储后重试',
  },
} as const;

const toast = (title: string, durationMs = 3000): void => platform.ui.toast({ title, durationMs });

/**
 * Brings finished rounds to the server, each exactly once: a round is stored before anything is sent, and no other may start until the
 * server has confirmed all of it.
 */
export class ResultSync {
  trainingSaveStatus: 'idle' | 'saving' | 'saved' | 'failed' = 'idle';
  trainingPending: TrainingPendingRecord | null = null;
  /** The last round, until it is in the storage. */
  private unstored: FinishedRound | null = null;
  private isDisposed = false;

  constructor(private readonly kind: TrainingKind) {}

  /** A batch that is on its way goes on without its page; reviews stop, and wait for the next. */
  dispose(): void {
    this.isDisposed = true;
  }

  /** Takes over what an earlier page has left. Only the learner starts the save. */
  restoreTrainingPending(): void {
    try {
      this.trainingPending = readPendingRecord(platform.storage, this.key());
      this.trainingSaveStatus = this.trainingPending ? 'failed' : 'idle';
    } catch {
      this.trainingSaveStatus = 'failed';
    }
  }

  canStartTraining(): boolean {
    const isFree = () => !this.trainingPending && this.trainingSaveStatus !== 'saving';
    // Another page of this kind may have left a record since, which the new round's would overwrite.
    if (isFree()) this.restoreTrainingPending();
    if (!isFree()) {
      platform.ui.toast({ title: '请先同步上一轮学习记录' });
      return false;
    }
    this.trainingSaveStatus = 'idle';
    this.unstored = null;
    return true;
  }

  /** Saves a round that has just ended, or what has failed before. Answers which kind of record the server now has, if any. */
  async submitResults(round = this.unstored): Promise<'batch' | 'review' | null> {
    if (this.trainingSaveStatus === 'saving' || this.trainingSaveStatus === 'saved') return null;
    this.unstored = round;
    if (!round && !this.trainingPending) this.restoreTrainingPending();
    if (!round && !this.trainingPending) return null;

    const isReview = round ? 'reviewer' in round : isReviewRecord(this.trainingPending);
    const identity = round && 'reviewer' in round ? round.reviewer : getAccountIdentity(platform.storage);
    const keeper = this.keeperFor(isReview ? identity : null);
    this.trainingSaveStatus = 'saving';
    try {
      await this.send((this.trainingPending ??= this.recordOf(round!)), keeper);
      this.trainingPending = null;
      this.trainingSaveStatus = 'saved';
      return isReview ? 'review' : 'batch';
    } catch (failure) {
      this.trainingSaveStatus = 'failed';
      if (isReview) this.noteReviewFailure(failure, keeper);
      else this.noteBatchFailure(failure, keeper);
      return null;
    }
  }

  /** Lets the learner give up a record that can never be sent. Answers whether it is gone. */
  async dropHopelessRecord(dialogs: Pick<ConfirmDialogHost, 'confirmDlgOpen'>): Promise<boolean> {
    const record = this.trainingPending;
    const reason = hopelessReason(record);
    const isHeld = () =>
      this.trainingPending === record && this.trainingSaveStatus !== 'saving' && record?.account_key === this.key();
    if (!record || !reason || !isHeld()) return false;
    const { failure, ...question } = droppingTexts[reason];
    if (!(await dialogs.confirmDlgOpen(question)).confirm) return false;
    try {
      const stored = readPendingRecord(platform.storage, record.account_key);
      const isSame = stored?.client_token === record.client_token && hopelessReason(stored) === reason;
      if (!isHeld() || !isSame) throw new Error('pending_changed');
      removePendingRecord(platform.storage, record.account_key);
    } catch {
      platform.ui.toast({ title: failure });
      return false;
    }
    this.trainingPending = this.unstored = null;
    this.trainingSaveStatus = 'idle';
    return true;
  }

  private key(): string {
    return trainingPendingKey(platform.storage, this.kind);
  }

  private recordOf(round: FinishedRound): TrainingPendingRecord {
    const key = this.key();
    if (!key) throw new Error('account_missing');
    if ('results' in round) {
      const items = distinctItems(round.results);
      return { account_key: key, client_token: newTrainingToken(), workbook_id: round.workbookId, items };
    }
    if (!isAccountIdentityCurrent(platform.storage, round.reviewer)) throw new Error('review_account_changed');
    return newReviewRecord(key, round.judgements);
  }

  /** A batch belongs to an account; reviews are sent for one login of it only. */
  private keeperFor(reviewer: AccountIdentity | null): Keeper {
    return {
      requireOwner: () => {
        if (reviewer && (this.isDisposed || !isAccountIdentityCurrent(platform.storage, reviewer)))
          throw new Error('review_account_changed');
        if (this.trainingPending?.account_key !== this.key()) throw new Error('account_changed');
      },
      keep: (record) => {
        persistTrainingPendingRecord(platform.storage, record);
        this.trainingPending = record;
        this.unstored = null;
      },
    };
  }

  private async send(record: TrainingPendingRecord, keeper: Keeper): Promise<void> {
    keeper.requireOwner();
    keeper.keep(record);
    await (isReviewRecord(record) ? sendReviewRecord(record, keeper) : sendBatchRecord(record, this.kind, keeper));
    keeper.requireOwner();
    // A later page may have sent this record too, and stored its own round since.
    const stored = readPendingRecord(platform.storage, record.account_key);
    if (!stored || stored.client_token === record.client_token)
      removePendingRecord(platform.storage, record.account_key);
  }

  private noteBatchFailure(failure: unknown, keeper: Keeper): void {
    const code = readAnswerErrorCode(failure).trim();
    if (!trainingTerminalErrorCodes.includes(code)) return toast(NOT_SYNCED, 2000);
    this.mark({ unrecoverable: true, error_code: code }, keeper);
    toast('部分词条已失效或变更，请清除旧记录后重新练习');
  }

  private noteReviewFailure(failure: unknown, keeper: Keeper): void {
    if (this.isDisposed) return;
    if (!isStaleReviewFailure(failure)) return toast('复习记录未同步，请点击重试');
    this.mark({ stale: true }, keeper);
    toast('复习任务已更新，原结果已保留，请重载核对');
  }

  private mark(marks: { stale: true } | { unrecoverable: true; error_code: string }, keeper: Keeper): void {
    try {
      keeper.requireOwner();
      keeper.keep({ ...this.trainingPending!, ...marks });
    } catch {
      // The next retry meets the same refusal, and marks it then.
    }
  }
}
