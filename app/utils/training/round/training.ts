/*
 * Leads a page from choosing words through a round to handing over its results. The phase is not
 * stored but follows from the round: none while choosing, and one with a duration is done.
 * startPractice takes the words from the list and gives the new round finish as its callback;
 * finish passes the outcome to the sync. The reviewer, set as a round starts, decides whether that
 * outcome goes out as plain results or as review judgements.
 */
import { platform } from '../../../../platform/current';
import type { PageQuery } from '../../../../platform/platform';
import type { ConfirmDialogHost } from '../../../mixins/confirmDialogMixin';
import { haptics } from '../../haptics';
import { type AccountIdentity, isAccountIdentityCurrent } from '../../login/identity';
import { leavePage } from '../../navigation/leavePage';
import { idInAddress, positiveId } from '../../records/positiveId';
import { toast } from '../../toast';
import { resultItemOf } from '../results/batch';
import { hopelessReason } from '../results/pendingRecord';
import { type FinishedRound, ResultSync } from '../results/resultSync';
import { isReviewWord } from '../results/reviewRecord';
import { RoundTracking } from '../roundTracking';
import { allSourceKeys } from '../sources/sourceTable';
import { type RoundKindName, roundKinds } from './kinds';
import { buildOptions } from './meaningOptions';
import { TrainingRound } from './trainingRound';
import { WordList } from './wordList';

/** A page of spelling or dictation: words are chosen, practised and saved, and then chosen again. */
export class Training {
  readonly list = new WordList();
  readonly sync: ResultSync;
  round: TrainingRound | null = null;
  private readonly tracking: RoundTracking;
  /** Of a round on the words that are due: the login for which they were read. */
  private reviewer: AccountIdentity | null = null;
  private wasShown = false;
  private isAsked = false;

  constructor(
    readonly trainingKind: RoundKindName,
    private readonly confirmDlgOpen: ConfirmDialogHost['confirmDlgOpen'],
  ) {
    this.sync = new ResultSync(trainingKind);
    this.tracking = new RoundTracking(trainingKind);
  }

  get phase(): 'choose' | 'practise' | 'done' {
    if (!this.round) return 'choose';
    return this.round.doneDurationSec === null ? 'practise' : 'done';
  }

  get texts() {
    return roundKinds[this.trainingKind].texts;
  }

  load(query: PageQuery): void {
    const { list } = this;
    list.sources.workbookId = list.sources.todayWorkbookId = query['workbook_id'] ?? '';
    // Where the address gives 0, the list keeps the count it has, which is 20 at first.
    list.requestedCount = idInAddress(query['count']) || list.requestedCount;
    this.sync.restoreTrainingPending();
    void list.sources.loadTrainingSources();
  }

  show(): void {
    const { list, phase } = this;
    // While the exit question is open the countdown stays off, even if the page is shown again;
    // goBack restarts it when the learner stays.
    if (phase === 'practise' && !this.isAsked) this.round?.startAutoNext();
    if (phase === 'choose') void list.sources.loadTrainingReview();
    // The first showing skips this, since load has already asked for the sources.
    if (phase === 'choose' && this.wasShown && list.currentSourceKey === 'today') void list.reload();
    this.wasShown = true;
  }

  unload(): void {
    this.list.sources.dispose();
    this.sync.dispose();
    this.leaveRound();
  }

  async goBack(): Promise<void> {
    if (this.phase === 'choose') return leavePage();
    haptics.light();
    if (this.phase === 'done') return this.leaveRound();
    // No word may go by behind the question.
    this.round?.pause();
    // Set before the wait, because show can run while the question is open.
    this.isAsked = true;
    const { confirm } = await this.confirmDlgOpen({ title: '退出练习', content: this.texts.exit });
    this.isAsked = false;
    if (confirm) this.leaveRound();
    else this.round?.startAutoNext();
  }

  /** The answers of a round that was not finished are dropped. */
  leaveRound(): void {
    if (!this.round) return;
    const { total, correct } = this.round.doneStat;
    this.tracking.end('exit', total, correct);
    this.round.pause();
    this.round = null;
  }

  async clearList(): Promise<void> {
    haptics.light();
    const question = { title: '清空列表', content: '将本次练习的全部单词移出列表？可切换练习范围重新加载。' };
    if ((await this.confirmDlgOpen(question)).confirm) this.list.keepOnly([]);
  }

  startPractice(): void {
    const { list, trainingKind: kind } = this;
    const { sources, currentSourceKey: source, displayWords: words } = list;
    // The state of the pool comes first, so that a list still loading is not reported as one
    // without words.
    if (list.pool.state === 'loading') return toast('单词加载中，请稍候');
    if (list.pool.state === 'error') return toast('该范围暂不可用，请重新加载');
    if (!this.sync.canStartTraining()) return;
    haptics.medium();
    if (words.length === 0) return toast('当前列表暂无单词');
    if (words.some(({ id, kana, cn }) => !id || !kana || !cn))
      return toast('所选词条缺少词义或读音，请更换范围或联系老师补全', 3000);

    const otherWords = allSourceKeys.flatMap((key) => (key === source ? [] : sources.pools[key].words));
    // Wrong meanings are drawn from all pending words, not just those asked: a round of 5 out of
    // 40 draws on the 40.
    const options = roundKinds[kind].isByEar ? buildOptions(words, list.pendingWords, otherWords) : [];
    // Each list holds the word's own meaning and up to three others, so a length of 1 would leave
    // nothing to choose. Spelling has no lists at all and passes.
    if (options.some(({ length }) => length < 2)) return toast('可用释义不足，请加载词本或更换范围后重试', 3000);

    this.reviewer = source === 'review' ? sources.trainingReviewContext : null;
    if (source === 'review' && !isAccountIdentityCurrent(platform.storage, this.reviewer))
      return toast('待复习列表不可用，请重新加载');

    this.round = new TrainingRound(kind, words, options, () => this.finish());
    this.tracking.start(sources.workbookId || sources.todayWorkbookId, { source });
    // Must follow the assignment of the round: moveTo, not the constructor, starts the sound of
    // the first word.
    this.round.moveTo(0);
  }

  async submitResults(round?: FinishedRound): Promise<void> {
    if ((await this.sync.submitResults(round)) === 'review') await this.list.sources.loadTrainingReview();
  }

  /** Of stale reviews, what was confirmed stays saved; the rest is due again. */
  async discardPending(): Promise<void> {
    // Read before the record is dropped, as the reason is found in the pending record itself.
    const isStale = hopelessReason(this.sync.trainingPending) === 'stale';
    if (!(await this.sync.dropHopelessRecord({ confirmDlgOpen: this.confirmDlgOpen }))) return;
    this.leaveRound();
    if (!isStale) return;
    // Words taken out of the list earlier would otherwise stay hidden although they are due again.
    this.list.excludedKeys = new Set();
    await this.list.sources.loadTrainingReview();
  }

  private finish(): void {
    // History has a verdict for each word by now: the round moves forward only from a word that
    // has one, and manualNext marks an unanswered word as skipped.
    const { words, history, doneStat } = this.round!;
    this.tracking.end('finish', words.length, doneStat.correct);
    haptics.medium();
    if (!this.reviewer) {
      // Here whatever is not right counts as not known. A history of right, skipped, wrong gives
      // true, false, false, while the review branch below judges only the first and the third
      // word.
      const results = words.map(({ id }, at) => resultItemOf(id, history[at] === 'right'));
      void this.submitResults({ workbookId: positiveId(this.list.sources.workbookId), results });
      return;
    }
    // A word that was skipped or shown is not reviewed, and stays due.
    const judgements = words.flatMap((word, at) => {
      const isAnswered = history[at] === 'right' || history[at] === 'wrong';
      return isAnswered && isReviewWord(word) ? { task: word.reviewTask, isKnown: history[at] === 'right' } : [];
    });
    void this.submitResults({ reviewer: this.reviewer, judgements });
  }
}
