import { platform } from '../../../../platform/current';
import { describeLoadError, requireListResponse } from '../../../api/request/loadError';
import { workbookApi } from '../../../api/workbookApi';
import { Latest } from '../../../utils/async/latest';
import { getLearningIdentity, isLearningIdentityCurrent } from '../../../utils/learning/learningIdentity';
import { resetLearningPrewarm, warmUpFromDashboard } from '../../../utils/learning/prewarm';
import { snapshotSortPreference } from '../../../utils/learning/sortPreference';
import { learningKeys } from '../../../utils/learning/storageKeys';
import { isRecord, recordOf, recordsOf } from '../../../utils/records/fields';
import { safeSetStorage } from '../../../utils/storage/safeStorage';
import { chooseWorkbook, whenWorkbookChosen } from '../../../utils/wordbook/currentBook';
import {
  type BookFields,
  type DashboardBook,
  type DashboardFields,
  normalizeDashboardBook,
  type OpenPlan,
  planIn,
  readOpenPlan,
} from '../../../utils/wordbook/dashboardBook';

export interface BookTab extends DashboardBook {
  /** The learner made it. */
  isUser: boolean;
}

const readBookTab = (book: BookFields): BookTab => ({
  ...normalizeDashboardBook(book),
  isUser: Boolean(book.is_user ?? book.is_owner),
});

/** The books that the hub offers, and the plan of the current one. A failed read leaves both as they were. */
export class HubBooks {
  /** Known by itself, so that it stays the same whatever becomes of the list. */
  currentBook: BookTab | null = null;
  plan: OpenPlan | null = null;
  /** Why the current book could not be read. */
  failure = '';
  switchingBookId = 0;
  /** Only a page in sight has study prepared. */
  isVisible = false;
  /** Nothing is known of the books beside the current one. */
  isListMissing = false;
  private listed: BookTab[] = [];
  private readonly reads = new Latest();

  get bookTabs(): BookTab[] {
    const { currentBook, listed } = this;
    const isListed = listed.some(({ id }) => id === currentBook?.id);
    return currentBook && !isListed ? [currentBook, ...listed] : listed;
  }

  async fetchBookList(): Promise<void> {
    try {
      this.listed = recordsOf(requireListResponse(await workbookApi.getIndex())).map(readBookTab);
      this.isListMissing = false;
    } catch (error) {
      this.isListMissing = this.listed.length === 0;
      console.error('[learn/index] fetchBookList 失败', error);
    }
  }

  async fetchCurrent(workbookId = 0): Promise<void> {
    const { storage } = platform;
    const identity = getLearningIdentity(storage, workbookId);
    const sortSnapshot = snapshotSortPreference(storage);
    const isLatest = this.reads.begin();
    await whenWorkbookChosen();
    try {
      const data: DashboardFields = recordOf((await workbookApi.getCurrent({ workbook_id: workbookId || null })).data);
      if (!isLatest() || !isLearningIdentityCurrent(identity, storage)) return;
      if (this.isVisible) void warmUpFromDashboard(workbookApi, storage, data, Date.now(), sortSnapshot);
      this.currentBook = isRecord(data.workbook) ? readBookTab(data.workbook) : null;
      const plan = planIn(data);
      if (isRecord(plan)) this.plan = readOpenPlan(plan);
      this.failure = '';
    } catch (error) {
      console.error('[learn/index] fetchCurrent 失败', error);
      if (isLatest()) this.failure = describeLoadError(error);
    }
  }

  /** The choice moves only when the server has agreed. */
  async switchBook(book: BookTab): Promise<void> {
    const { storage, ui } = platform;
    if (!book.id) return;
    const identity = getLearningIdentity(storage, book.id);
    this.switchingBookId = book.id;
    try {
      if (!(await chooseWorkbook(book.id)) || !isLearningIdentityCurrent(identity, storage)) return;
      safeSetStorage(storage, learningKeys.currentWorkbook, book.id);
      resetLearningPrewarm();
      this.currentBook = book;
      // The plan of the book before is not this one's.
      this.plan = null;
      await this.fetchCurrent(book.id);
    } catch (error) {
      if (!isLearningIdentityCurrent(identity, storage)) return;
      console.error('[learn/index] switchBook 失败', error);
      ui.toast({ title: '切换词本失败' });
    } finally {
      if (this.switchingBookId === book.id) this.switchingBookId = 0;
    }
  }
}
