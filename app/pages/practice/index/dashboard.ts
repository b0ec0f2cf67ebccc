/*
 * Holds what the practice home shows of the learner's books and today's plan, and keeps it right
 * while loads, book switches and plan retries overlap. Each of these first takes over the shared
 * `reads` counter and gets back a check; after a request it asks that check before it writes books
 * or plan, so a slow answer cannot overwrite a newer one. A full load fills books, plan and guide
 * marks, then adds the neighbouring books with a second request. A switch moves the swiper first,
 * tells the server, and then reads the plan of the new book. A retry reads the plan alone when
 * there is a current book.
 */
import type { ApiEnvelope, Listed } from '../../../../contract/envelope';
import type { LearningDashboard, WorkbookRow } from '../../../../contract/vocabulary/workbook';
import { platform } from '../../../../platform/current';
import { failureText } from '../../../../platform/failure';
import { describeLoadError } from '../../../api/request/loadError';
import { workbookApi } from '../../../api/workbookApi';
import { Latest } from '../../../utils/async/latest';
import { haptics } from '../../../utils/haptics';
import {
  getLearningIdentity,
  isLearningIdentityCurrent,
  type LearningIdentity,
} from '../../../utils/learning/learningIdentity';
import { refreshLearningDashboard, resetLearningPrewarm, warmUpFromDashboard } from '../../../utils/learning/prewarm';
import { snapshotSortPreference } from '../../../utils/learning/sortPreference';
import { learningKeys } from '../../../utils/learning/storageKeys';
import { isLearningPrewarmForeground } from '../../../utils/learning/warmup/conditions';
import { cancelDashboardRequests, fetchLearningDashboard } from '../../../utils/learning/warmup/dashboard';
import { pickDistinctWorkbooks } from '../../../utils/learning/workbookCover';
import { isAccountIdentityCurrent } from '../../../utils/login/identity';
import { type FieldsOf, isRecord, recordOf, recordsOf, textIn } from '../../../utils/records/fields';
import { safeSetStorage } from '../../../utils/storage/safeStorage';
import { chooseWorkbook, whenWorkbookChosen } from '../../../utils/wordbook/currentBook';
import {
  type BookFields,
  type DashboardBook,
  normalizeDashboardBook,
  type OpenPlan,
  type PlanFields,
  readOpenPlan,
} from '../../../utils/wordbook/dashboardBook';
import { type GuideSeen, guideSteps } from './guideSteps';

/**
 * Counts the repeats, not the first try: attempts 0, 1 and 2 make three requests at most per call.
 */
const MAX_RETRIES = 2;

const wasCancelled = (failure: unknown): boolean => failureText(failure) === 'learning_dashboard_changed';

/** The books of the home and today's plan. Of loads, switches and retries only the newest may change them. */
export class HomeDashboard {
  /** `null` until the server has told. */
  selectedBooks: DashboardBook[] | null = null;
  activeBookIndex = 0;
  /** `null` while it is not known for the current book. */
  todayPlan: OpenPlan | null = null;
  guideSeen: GuideSeen = {};
  /** Why the last load failed. */
  failure = '';
  dashboardLoading = false;
  retryingBookPlan = false;
  /**
   * Id of the book being switched to; 0 when no switch is under way.
   */
  switchingBookId = 0;
  private readonly reads = new Latest({ anyLogin: true });
  private owner: LearningIdentity | null = null;

  get currentBook(): DashboardBook | undefined {
    return this.selectedBooks?.[this.activeBookIndex];
  }

  get isBusy(): boolean {
    return this.dashboardLoading || this.retryingBookPlan || this.switchingBookId !== 0;
  }

  /** When the page goes out of sight. */
  stop(): void {
    // Taking over makes a running load see that it is no longer the latest, so its cancelled
    // request ends quietly instead of being asked again.
    this.takeOver();
    cancelDashboardRequests();
  }

  /** Whether an answer was taken. */
  async fetchCurrentBook(attempt = 0): Promise<boolean> {
    const { storage } = platform;
    const identity = getLearningIdentity(storage);
    const sortSnapshot = snapshotSortPreference(storage);
    const isLatest = this.takeOver();
    const isOwn = () => isLearningIdentityCurrent(identity, storage);
    // After midnight, or when the order of the words was stored meanwhile.
    const askAgain = async () =>
      attempt < MAX_RETRIES &&
      isAccountIdentityCurrent(storage, identity) &&
      isLearningPrewarmForeground() &&
      this.fetchCurrentBook(attempt + 1);

    // Books of an identity that no longer holds go before the request, so they are not on show
    // while it runs. Under the same identity they stay until the answer replaces them.
    if (!this.owner || !isLearningIdentityCurrent(this.owner, storage)) this.forget();
    this.owner = identity;
    this.dashboardLoading = true;
    this.failure = '';
    let isChosen = false;
    const choice = whenWorkbookChosen().then(() => void (isChosen = true));
    try {
      const { data } = await fetchLearningDashboard(workbookApi, storage);
      if (!isLatest()) return false;
      if (!isOwn()) return await askAgain();
      if (!isRecord<LearningDashboard>(data)) return false;
      void warmUpFromDashboard(workbookApi, storage, data, Date.now(), sortSnapshot);
      this.take(data, () => isLatest() && isOwn());
      // A choice that is still without an answer no longer closes the page. If it comes after all, its book is shown.
      if (!isChosen) void choice.then(() => isLatest() && this.fetchCurrentBook());
      return true;
    } catch (failure) {
      if (!isLatest()) return false;
      if (wasCancelled(failure)) return await askAgain();
      if (isOwn()) Object.assign(this, { todayPlan: null, failure: describeLoadError(failure) });
      return false;
    } finally {
      // After a repeat or a takeover the flag belongs to the newer run, and clearing it here would
      // hide that its load is still going.
      if (isLatest()) this.dashboardLoading = false;
    }
  }

  /** Makes the book at this place of the swiper the current one. It goes back only while the server has not agreed. */
  async switchBook(index: number): Promise<void> {
    const { storage, ui } = platform;
    const book = this.selectedBooks?.[index];
    if (!book || book.id === this.currentBook?.id || this.switchingBookId) return;
    // Copied before the swiper moves, and the plan is emptied because it belongs to the other
    // book. If a swipe from place 0 to 2 fails before the server agrees, place 0 comes back
    // together with its plan.
    const before = { activeBookIndex: this.activeBookIndex, todayPlan: this.todayPlan };
    Object.assign(this, { activeBookIndex: index, todayPlan: null, switchingBookId: book.id });
    const isCurrent = this.takeOverFor(book);
    cancelDashboardRequests();
    haptics.light();

    let isConfirmed = false;
    try {
      if (!(await chooseWorkbook(book.id)) || !isCurrent()) return;
      // From here on the server has the new book, so a later failure concerns only the plan, and
      // going back would show a book that is no longer the chosen one.
      isConfirmed = true;
      safeSetStorage(storage, learningKeys.currentWorkbook, book.id);
      resetLearningPrewarm();
      // The plan first: the refresh stores the order of the words, which would call off a read that is still on its way.
      await this.refreshSelectedBookPlan(book.id, isCurrent).finally(
        () => void refreshLearningDashboard(workbookApi, storage),
      );
    } catch (failure) {
      if (!isCurrent() || wasCancelled(failure)) return;
      console.error('[practice] 横滑切换词本失败', failure);
      if (!isConfirmed) Object.assign(this, before);
      ui.toast({ title: isConfirmed ? '词本已切换，学习计划加载失败，请重试' : '切换词本失败，请重试' });
    } finally {
      // A full load may have set this to 0 meanwhile and let another swipe start: if 7 ends late
      // while 9 is being switched to, 9 must stay marked.
      if (this.switchingBookId === book.id) this.switchingBookId = 0;
    }
  }

  async retrySelectedBookPlan(): Promise<void> {
    const book = this.currentBook;
    if (this.isBusy) return;
    if (!book) return void (await this.fetchCurrentBook());
    const isCurrent = this.takeOverFor(book);
    this.retryingBookPlan = true;
    try {
      await this.refreshSelectedBookPlan(book.id, isCurrent);
    } catch (failure) {
      if (!isCurrent() || wasCancelled(failure)) return;
      const code = textIn(recordOf<Error & ApiEnvelope>(failure), 'msg', 'message');
      // The book is gone on the server, so asking for its plan again cannot help; the full load
      // finds out which book is current now.
      if (code === 'workbook_not_found') void this.fetchCurrentBook();
      else platform.ui.toast({ title: '学习计划加载失败，请重试' });
    } finally {
      this.retryingBookPlan = false;
    }
  }

  private async refreshSelectedBookPlan(bookId: number, isCurrent: () => boolean): Promise<void> {
    const { storage } = platform;
    const sortSnapshot = snapshotSortPreference(storage);
    const { data } = await fetchLearningDashboard(workbookApi, storage, { workbook_id: bookId }, { silent: true });
    if (!isCurrent()) return;
    const { today_plan: plan, workbook } = recordOf<LearningDashboard>(data);
    // An answer that names no workbook is accepted; one that names book 9 when 7 was asked for
    // must not lend its plan to 7.
    const isOfOtherBook = isRecord<BookFields>(workbook) && normalizeDashboardBook(workbook).id !== bookId;
    if (!isRecord<PlanFields>(plan) || isOfOtherBook) throw new Error('workbook_plan_unavailable');
    this.todayPlan = readOpenPlan(plan);
    void warmUpFromDashboard(workbookApi, storage, data, Date.now(), sortSnapshot);
  }

  /** Whatever ran before is void, and no longer counts as loading. The check holds until the next one takes over. */
  private takeOver(): () => boolean {
    // A load that is overtaken leaves this flag alone in its `finally`, so it must be cleared
    // here; a new full load sets it again afterwards.
    this.dashboardLoading = false;
    return this.reads.begin();
  }

  private takeOverFor(book: DashboardBook): () => boolean {
    const identity = getLearningIdentity(platform.storage, book.id);
    const isLatest = this.takeOver();
    return () => isLatest() && isLearningIdentityCurrent(identity, platform.storage);
  }

  private forget(): void {
    // The guide marks must go too, because `take` only turns them on and would carry them over to
    // the next identity.
    Object.assign(this, { selectedBooks: null, activeBookIndex: 0, todayPlan: null, guideSeen: {} });
  }

  private take(data: FieldsOf<LearningDashboard>, isCurrent: () => boolean): void {
    const guide = recordOf<LearningDashboard['guide']>(data.guide);
    for (const step of guideSteps) this.guideSeen[step] ||= Boolean(guide[`practice_${step}`]);
    if (isRecord<PlanFields>(data.today_plan)) this.todayPlan = readOpenPlan(data.today_plan);

    const book = normalizeDashboardBook(recordOf<BookFields>(data.workbook ?? data));
    // A missing `has_selected` counts as yes, but the id must still be above 0.
    const hasBook = (data.has_selected ?? true) && book.id > 0;
    this.selectedBooks = hasBook ? pickDistinctWorkbooks(book, this.selectedBooks ?? []) : [];
    this.activeBookIndex = 0;
    // The load has overtaken any switch still waiting for its answer, so the swiper is released at
    // once.
    this.switchingBookId = 0;
    // The current book is enough to learn with: its neighbours may fail to come.
    if (hasBook) this.addJoinedBooks(book, isCurrent).catch(() => {});
  }

  private async addJoinedBooks(book: DashboardBook, isCurrent: () => boolean): Promise<void> {
    const { data } = await workbookApi.my({ page: 1, page_size: 3, status: 'joined' });
    // A switch since then makes this false, so the index is still 0 when the list is exchanged.
    if (!isCurrent()) return;
    const joined = recordsOf<BookFields>(recordOf<Listed<WorkbookRow>>(data).list);
    this.selectedBooks = pickDistinctWorkbooks(book, joined.map(normalizeDashboardBook));
  }
}
