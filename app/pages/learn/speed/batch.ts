/*
 * Sends judgements of a speed round to the server so that a lost answer or a closed page doesn't
 * lose them. `submitItems` first writes a pending record to storage, then sends it, checks the
 * receipt and rewrites the record as confirmed. The token ties these steps together: a retry
 * carries the same one, and an answer counts only while the stored record is still pending under
 * it. The round mirrors the record for the page. If the server says that the task is over, the
 * batch is archived and the session starts again.
 */
import type { SpeedItem } from '../../../../contract/vocabulary/speed';
import { platform } from '../../../../platform/current';
import { workbookApi } from '../../../api/workbookApi';
import { GROUP_SIZE } from '../../../utils/learning/judging/judging';
import {
  endedSpeedTaskPermanentScopeReason,
  endedSpeedTaskReason,
  receiptShortfall,
  speedSaveErrorMessage,
} from './speedAnswers';
import type { FinalAction } from './speedDraft';
import type { SpeedSubmitAction } from '../../../utils/learning/speedItems';
import {
  blocksBatch,
  buildSpeedRecovery,
  confirmedRecovery,
  newSpeedBatchToken,
  readSpeedRecovery,
  type SpeedSubmissionRecovery,
  writeSpeedRecovery,
} from './speedRecovery';
import { toast } from '../../../utils/toast';
import { archiveEndedSpeedTask } from './ending';
import {
  applyConfirmedEntryItems,
  isCurrentSpeedIdentity,
  scopeOf,
  showJudgements,
  type SpeedRound,
  takeCounts,
  taskIdOf,
} from './round';

/** The judgements of one call. A pending record is one. */
export interface Batch {
  items: SpeedItem[];
  /**
   * Names the batch through all its attempts. A new token would make a retry look like other
   * judgements.
   */
  client_token: string;
  action: SpeedSubmitAction;
  next_group_no: number;
}

/**
 * An empty token asks for a new one; pass the old one to repeat a batch. The next group is the
 * current one for "stay" and 0 for other actions.
 */
export const newBatch = (round: SpeedRound, items: SpeedItem[], action: FinalAction, token = ''): Batch => ({
  items,
  client_token: token || newSpeedBatchToken(scopeOf(round), round.currentGroup),
  action,
  next_group_no: action === 'stay' ? round.currentGroup : 0,
});

export const storedRecovery = (round: SpeedRound) => readSpeedRecovery(platform.storage, scopeOf(round));

/**
 * What the page holds goes before storage, which another page may have changed meanwhile.
 */
export const knownRecovery = (round: SpeedRound) => round.speedRecovery ?? storedRecovery(round);

const isPendingAs = (record: SpeedSubmissionRecovery | null, { client_token: token }: Batch): boolean =>
  record?.state === 'pending' && record.client_token === token;

function makePendingSpeedRecovery(round: SpeedRound, batch: Batch): SpeedSubmissionRecovery | null {
  const { items, client_token, action, next_group_no } = batch;
  const input = {
    items,
    client_token,
    action,
    next_group_no,
    workbook_id: round.workbookId,
    task_id: taskIdOf(round),
    restart_generation: round.restartGeneration,
    group_no: round.currentGroup,
    confirmed_items: Object.values(round.confirmedEntryItems),
    cum_known: round.cumKnown,
    cum_judged: round.cumJudged,
  };
  return buildSpeedRecovery(input, Date.now());
}

/** Shows a batch that an earlier visit left unconfirmed. It belongs to its group: false when another one is shown. */
export function restorePendingRecovery(round: SpeedRound, record: SpeedSubmissionRecovery): boolean {
  // Checked before the round is touched, so a record of another group leaves it as it was.
  if (record.group_no !== round.currentGroup) return false;
  round.speedRecovery = record;
  round.pendingBatch = { items: record.items, token: record.client_token };
  round.saveFailed = true;
  takeCounts(round, record);
  applyConfirmedEntryItems(round, record.confirmed_items);
  showJudgements(round, [...record.items, ...record.queued_items]);
  toast('检测到待确认保存，点击重试', 2200);
  return true;
}

/** Stores a batch, sends it, and stores its confirmation. After `null` the batch still waits, under the same token. */
export async function submitItems(round: SpeedRound, batch: Batch): Promise<SpeedSubmissionRecovery | null> {
  // One submission at a time, and none for a page whose login or task is no longer the current
  // one.
  if (round.submitting || !isCurrentSpeedIdentity(round)) return null;
  round.saveErrorMessage = '';
  // Stored before it is sent: if the page closes before the answer, the next visit finds the batch
  // and its token.
  const record = storeBatch(round, batch);
  if (!record) return null;
  // Asked again after the wait, from storage and not from memory, because another page may have
  // replaced the record in between. An answer that comes too late then changes nothing.
  const isStillOurs = () => isCurrentSpeedIdentity(round) && isPendingAs(storedRecovery(round), record);
  round.submitting = true;
  try {
    const { data } = await workbookApi.speedSessionSubmit(bodyOf(record), { silent: round.useDailyTask });
    return isStillOurs() ? confirmBatch(round, record, data) : null;
  } catch (failure) {
    // An ended task is dealt with first; the ordinary error message is for failures that leave the
    // task as it is.
    if (isStillOurs() && !resolveEndedDailySubmission(round, failure)) {
      round.saveErrorMessage = speedSaveErrorMessage(failure);
      toast(round.saveErrorMessage, 2800);
    }
    return null;
  } finally {
    round.submitting = false;
  }
}

const bodyOf = (record: SpeedSubmissionRecovery) => ({
  workbook_id: record.workbook_id,
  task_id: record.task_id,
  items: record.items,
  group_size: GROUP_SIZE,
  client_token: record.client_token,
  restart_generation: record.restart_generation,
  ...(record.action === 'advance' && { next_group_no: record.next_group_no }),
});

function storeBatch(round: SpeedRound, batch: Batch): SpeedSubmissionRecovery | null {
  const stored = storedRecovery(round);
  // Stops this page from writing over progress that another one has stored.
  if (blocksBatch(stored, round.speedRecovery, batch.client_token)) {
    toast('其他学习页面已更新进度，请重新进入');
    return null;
  }
  round.pendingBatch = { items: batch.items, token: batch.client_token };
  // A batch that is sent again keeps its record, whose counts are those from before its first attempt.
  if (isPendingAs(stored, batch)) return (round.speedRecovery = stored);
  const record = makePendingSpeedRecovery(round, batch);
  // The round takes the record only after storage has it. Otherwise nothing is sent.
  if (record && writeSpeedRecovery(platform.storage, scopeOf(round), record)) return (round.speedRecovery = record);
  toast('本机进度暂无法保存，未提交，请释放空间后重试', 2600);
  return null;
}

function confirmBatch(
  round: SpeedRound,
  pending: SpeedSubmissionRecovery,
  receipt: unknown,
): SpeedSubmissionRecovery | null {
  // An answer alone is not enough: its receipt has to cover the items sent. If it falls short, the
  // record stays pending.
  const shortfall = receiptShortfall(receipt, pending.items);
  if (shortfall) {
    toast(shortfall, 2200);
    return null;
  }
  const confirmed = confirmedRecovery(pending, Date.now());
  // Storage comes before memory here too. When this write fails, the waiting batch is kept and can
  // be sent again under its token, though the server has it already.
  if (!writeSpeedRecovery(platform.storage, scopeOf(round), confirmed)) {
    toast('服务端已保存，但本机断点写入失败，请点击重试确认', 2800);
    return null;
  }
  round.pendingBatch = null;
  return (round.speedRecovery = confirmed);
}

/** Whether the failure says that the task is over, and the page has gone on to a new one. */
function resolveEndedDailySubmission(round: SpeedRound, failure: unknown): boolean {
  // The second kind of failure ends the task only when the round is already known to be recovering
  // an ended one.
  const reason =
    endedSpeedTaskReason(failure) || (round.endedTaskRecoveryRequired && endedSpeedTaskPermanentScopeReason(failure));
  // If the archive fails, the answer is false, the session is not restarted, and the caller shows
  // the failure as an ordinary one.
  if (!reason || !archiveEndedSpeedTask(round, reason)) return false;
  round.restartSpeedSession();
  toast('上次任务已结束，未保存的判断未计入学习进度', 3000);
  return true;
}
