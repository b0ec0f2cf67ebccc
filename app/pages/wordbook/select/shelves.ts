import { markRaw } from 'vue';
import { type LearningDashboard, workbookCategories } from '../../../../contract/vocabulary/workbook';
import { describeLoadError } from '../../../api/request/loadError';
import { workbookApi } from '../../../api/workbookApi';
import { Latest } from '../../../utils/async/latest';
import { recordOf } from '../../../utils/records/fields';
import { bookIdIn, type BookFields } from '../../../utils/wordbook/dashboardBook';
import { fetchFirstPages, fetchPage, hasMorePages, type Paging } from './bookPages';
import { mergeBooks, type PickerBookRow, recommendationRow, rowsFor } from './bookRows';
import { forEachTab, isPaged, type TabKey } from './tabs';

const RECOMMENDATIONS = 6;

/** The books of one tab. */
export interface Shelf extends Paging {
  rows: PickerBookRow[];
  /** Its first answer has yet to come. */
  pending: boolean;
  loading: boolean;
  /** Why the last load failed, and the page that it asked for. */
  failure: string;
  retryPage: number;
}

const emptyShelf = (): Shelf => ({
  rows: [],
  page: 0,
  total: 0,
  failed: false,
  pending: true,
  loading: false,
  failure: '',
  retryPage: 1,
});

const logNames: Partial<Record<TabKey, string>> = { learned: '已学', favorite: '收藏', mine: '自建', all: '全部' };

/** The picker's nine lists, for one login. */
export class Shelves {
  readonly of = forEachTab(emptyShelf);
  recommendBooks: PickerBookRow[] = [];
  /** 0 while it is not known. */
  currentWorkbookId = 0;
  readonly wholeLoads = markRaw(new Latest());
  readonly loads = forEachTab(() => markRaw(new Latest()));

  /** Reads every list anew, with as many pages as it has now. */
  async fetchBooks(): Promise<void> {
    const isCurrent = this.wholeLoads.begin();
    const reload = (tab: TabKey) => this.load(tab, 1, this.of[tab].page);
    const recommend = async (): Promise<void> => {
      const [learned = [], ...offered] = await Promise.all((['learned', ...workbookCategories] as const).map(reload));
      const learnedIds = new Set(learned.map((item) => item.id));
      const fresh = offered.flat().filter((item) => !learnedIds.has(item.id));
      if (isCurrent()) this.recommendBooks = fresh.slice(0, RECOMMENDATIONS).map(recommendationRow);
    };
    await Promise.all([
      this.markCurrent(isCurrent),
      recommend(),
      ...(['favorite', 'all', 'mine'] as const).map(reload),
    ]);
  }

  /** Page 1 replaces the list, together with the pages up to `restoreCount`. Answers the items that have been taken in. */
  async load(tab: TabKey, page = 1, restoreCount = 1): Promise<BookFields[]> {
    const shelf = this.of[tab];
    const isCurrent = this.loads[tab].begin();
    Object.assign(shelf, { loading: true, failed: false, retryPage: page });
    try {
      const { items, ...paging } = await (page === 1 ? fetchFirstPages(tab, restoreCount) : fetchPage(tab, page));
      if (!isCurrent()) return [];
      Object.assign(shelf, paging, { rows: mergeBooks(page === 1 ? [] : shelf.rows, rowsFor(tab, items)) });
      return items;
    } catch (error) {
      console.error(`[wordbook/select] ${logNames[tab] ?? '分类'}词本加载失败`, error);
      if (isCurrent()) Object.assign(shelf, { failed: true, failure: describeLoadError(error) });
      return [];
    } finally {
      if (isCurrent()) this.settle(tab);
    }
  }

  loadMore(tab: TabKey): void {
    const shelf = this.of[tab];
    if (isPaged(tab) && !shelf.loading && !shelf.failed && hasMorePages(shelf)) void this.load(tab, shelf.page + 1);
  }

  retry(tab: TabKey): void {
    const { loading, retryPage, page } = this.of[tab];
    if (!loading) void this.load(tab, retryPage, page);
  }

  drop(): void {
    for (const loads of [this.wholeLoads, ...Object.values(this.loads)]) loads.drop();
  }

  settle(tab: TabKey): void {
    const shelf = Object.assign(this.of[tab], { loading: false, pending: false });
    if (tab === 'favorite' && shelf.failed) shelf.rows = [];
  }

  async markCurrent(isCurrent: () => boolean): Promise<void> {
    this.currentWorkbookId = 0;
    // The request layer tells of a failure, and no book is marked.
    const data = recordOf<LearningDashboard>((await workbookApi.getCurrent().catch(() => null))?.data);
    if (isCurrent() && (data.has_selected ?? true)) this.currentWorkbookId = bookIdIn(data);
  }
}
