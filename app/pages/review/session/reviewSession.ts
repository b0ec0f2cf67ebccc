import { markRaw, type Raw } from 'vue';
import type { ReviewSubmission } from '../../../../contract/vocabulary/review';
import type { KeyValueStore } from '../../../../platform/platform';
import type { ReviewApi } from '../../../api/reviewApi';
import { groupCountOf, groupOf } from '../../../utils/learning/judging/judging';
import { DEFAULT_REVIEW_COUNT, type ReviewCount } from '../../../utils/review/reviewQueue';
import { type FinishIntent, ReviewStore } from './reviewStore';
import { type ReviewJudge, type ReviewSessionItem, updateCorrectionDraft } from '../../../utils/review/sessionWords';

/** The words of one review and what the learner has said of them. Every change is in the draft before it shows. */
export class ReviewSession {
  readonly store: Raw<ReviewStore>;
  requestedCount: ReviewCount = DEFAULT_REVIEW_COUNT;
  /** The first passes as they were loaded, then the second ones. */
  allWords: ReviewSessionItem[] = [];
  currentGroup = 1;
  businessDate = '';

  /** Its words are those that the server waits for. */
  enabled = false;
  loading = false;
  submitting = false;
  /** The learner is being asked whether to leave, or has said so. */
  exitPending = false;
  unloaded = false;
  loadError = '';
  saveError = '';

  /** What the pending store held when it was last read or written. */
  pendingActions: ReviewSubmission[] = [];
  draftFrozen = false;
  finishIntent: FinishIntent = 'complete';

  constructor(
    readonly api: ReviewApi,
    storage: KeyValueStore,
  ) {
    this.store = markRaw(new ReviewStore(storage));
  }

  get liveWords(): ReviewSessionItem[] {
    return this.allWords.filter((word) => !word.cancelled);
  }

  /** Of the current group. */
  get words(): ReviewSessionItem[] {
    return groupOf(this.liveWords, this.currentGroup);
  }

  get totalCount(): number {
    return this.liveWords.length;
  }

  get doneCount(): number {
    return this.liveWords.filter((word) => word.committed || word.judge).length;
  }

  get groupCount(): number {
    return Math.max(1, groupCountOf(this.totalCount));
  }

  get hasNextGroup(): boolean {
    return this.currentGroup < this.groupCount;
  }

  get isBusy(): boolean {
    return this.loading || this.submitting;
  }

  /** A finish was begun and has not come to its end. */
  get needsSaving(): boolean {
    return this.draftFrozen || this.pendingActions.length > 0;
  }

  get isEditable(): boolean {
    return this.enabled && !this.isBusy && !this.draftFrozen && !this.exitPending;
  }

  isCurrent(): boolean {
    return !this.unloaded && this.store.sameAccount();
  }

  selectGroup(groupNo = this.currentGroup): void {
    this.currentGroup = Math.min(groupNo, this.groupCount);
  }

  persistDraft(): void {
    this.store.writeDraft({
      business_date: this.businessDate,
      current_group: this.currentGroup,
      frozen: this.draftFrozen,
      finish_intent: this.finishIntent,
      words: this.allWords,
    });
  }

  readPending(): ReviewSubmission[] {
    return (this.pendingActions = this.store.readPending());
  }

  persistPending(submissions: ReviewSubmission[]): void {
    this.store.writePending(submissions);
    this.pendingActions = submissions;
  }

  /** Another page may have a submission on its way. */
  requireNothingPending(): void {
    if (this.readPending().length > 0) throw new Error('review_pending_exists');
  }

  /** Whether the judgement was taken. One that can't be stored is taken back. */
  judgeWord(word: ReviewSessionItem, judge: ReviewJudge): boolean {
    if (word.committed || !this.isEditable || !this.store.sameAccount()) return false;
    const before = { word: { ...word }, allWords: this.allWords, currentGroup: this.currentGroup };
    try {
      this.requireNothingPending();
      Object.assign(word, { judge, skipped: false, expanded: false });
      this.allWords = updateCorrectionDraft(this.allWords, word);
      this.selectGroup();
      this.persistDraft();
      this.saveError = '';
      return true;
    } catch {
      Object.assign(word, before.word);
      this.allWords = before.allWords;
      this.currentGroup = before.currentGroup;
      this.saveError = '当前选择暂未保存，请重试或重新进入';
      return false;
    }
  }

  /** Whether the page has moved. */
  moveBy(groups: 1 | -1): boolean {
    const target = this.currentGroup + groups;
    if (!this.isEditable || target < 1 || target > this.groupCount) return false;
    this.currentGroup = target;
    if (this.saveStep()) return true;
    this.currentGroup -= groups;
    return false;
  }

  /** Whether the words of the group that have no judgement are now stored as skipped. */
  skipOpenWords(): boolean {
    if (!this.isEditable) return false;
    for (const word of this.words) if (!word.judge && !word.committed) word.skipped = true;
    return this.saveStep();
  }

  saveStep(): boolean {
    try {
      this.persistDraft();
      return true;
    } catch {
      this.saveError = '当前选择暂未保存，请重试';
      return false;
    }
  }

  /** Whether the next visit would find every judgement of this one. */
  isKeptOnPhone(): boolean {
    try {
      const stored = new Map(this.store.readDraft()?.words.map((word) => [word.taskKey, word.judge]));
      return this.allWords.every(({ taskKey, judge }) => !judge || stored.get(taskKey) === judge);
    } catch {
      return false;
    }
  }
}
