/*
 * Searches all the picker's lists for one term and decides which rows a tab shows meanwhile.
 * `type` takes the text and makes pending answers stale, `run` asks the server for each list, and
 * `loadMore` adds a page to one of them. The results count only while `settledTerm` equals the
 * current term; until then the rows come from the shelves. `run` and `loadMore` share `runs`, so
 * whichever begins later outdates the earlier one.
 */
import { markRaw } from 'vue';
import { Latest } from '../../../utils/async/latest';
import { fetchFirstPages, fetchPage, hasMorePages, type Paging } from './bookPages';
import { filterBooks, mergeBooks, type PickerBookRow, rowsFor } from './bookRows';
import type { Shelves } from './shelves';
import { forEachTab, isCategory, type TabKey, tabKeys } from './tabs';

interface Results extends Paging {
  rows: PickerBookRow[];
}

const noResults = (): Results => ({ rows: [], page: 0, total: 0, failed: false });

/** One search over all nine lists. Until the server has answered, each tab shows those of its own rows that hold the term. */
export class CatalogSearch {
  /** As it stands in the box. */
  keyword = '';
  results = forEachTab(noResults);
  loading = false;
  loadingMore = false;
  /** The term that `results` answer. */
  settledTerm = '';
  /**
   * `markRaw` keeps Vue from wrapping this bookkeeping in a reactive proxy.
   */
  readonly runs = markRaw(new Latest());

  /**
   * ' N4 ' becomes 'n4', the lower case that `filterBooks` expects.
   */
  get term(): string {
    return this.keyword.trim().toLowerCase();
  }

  get isSettled(): boolean {
    return this.term !== '' && this.term === this.settledTerm;
  }

  hasFailed(tab: TabKey): boolean {
    return this.isSettled && this.results[tab].failed;
  }

  hasMore(tab: TabKey): boolean {
    return this.isSettled && !this.hasFailed(tab) && hasMorePages(this.results[tab]);
  }

  /**
   * Settled category results pass the local filter once more, so such a tab may show fewer rows
   * than it has loaded.
   */
  visibleRows(tab: TabKey, shelves: Shelves): PickerBookRow[] {
    if (!this.isSettled) return filterBooks(shelves.of[tab].rows, this.term);
    const { rows } = this.results[tab];
    return isCategory(tab) ? filterBooks(rows, this.term) : rows;
  }

  /** Whatever is on its way answers another text. */
  type(keyword: string): void {
    this.keyword = keyword;
    this.drop();
  }

  /** The same term again keeps as many pages as each list has. A list that fails does not keep the others back. */
  async run(shelves: Shelves): Promise<void> {
    // Read before anything is reset, since `isSettled` depends on `settledTerm`. An outdated
    // `loadMore` does not clear its own flag, so that is done here.
    const { term } = this;
    const keepsPages = this.isSettled;
    const isCurrent = this.runs.begin();
    this.loadingMore = false;
    this.loading = term !== '';
    if (!keepsPages) {
      this.settledTerm = '';
      this.results = forEachTab(noResults);
    }
    if (term === '') return;

    // Each failure becomes null, because one rejection would otherwise reject the whole
    // `Promise.all`. A list at page 0 still asks for one page.
    const answers = await Promise.all(
      tabKeys.map((tab) => fetchFirstPages(tab, this.results[tab].page, this.keyword.trim()).catch(() => null)),
    );
    if (!isCurrent()) return;
    tabKeys.forEach((tab, at) => {
      const answer = answers[at];
      const results = this.results[tab];
      results.failed = !answer;
      if (answer)
        Object.assign(results, {
          page: answer.page,
          total: answer.total,
          rows: mergeBooks([], rowsFor(tab, answer.items)),
        });
      else if (!keepsPages) results.rows = filterBooks(shelves.of[tab].rows, term);
    });
    if (answers.includes(null)) console.warn('[wordbook/select] 部分词本搜索请求失败');
    // Set only once all results are in place, as this is what switches the tabs from their own
    // rows to the results.
    this.settledTerm = term;
    this.loading = false;
  }

  async loadMore(tab: TabKey): Promise<void> {
    // Refusing while `loading` keeps a further page from outdating the search under way. A failed
    // list has no more pages until the search is run again.
    if (this.loading || this.loadingMore || !this.hasMore(tab)) return;
    const results = this.results[tab];
    const isCurrent = this.runs.begin();
    this.loadingMore = true;
    try {
      const { items, ...paging } = await fetchPage(tab, results.page + 1, this.keyword.trim());
      if (isCurrent()) Object.assign(results, paging, { rows: mergeBooks(results.rows, rowsFor(tab, items)) });
    } catch (error) {
      console.error('[wordbook/select] loadMoreSearch 失败', error);
      if (isCurrent()) results.failed = true;
    }
    if (isCurrent()) this.loadingMore = false;
  }

  /**
   * Leaves `loading` and `loadingMore` as they are; the next `run` sets both anew.
   */
  drop(): void {
    this.runs.drop();
  }
}
