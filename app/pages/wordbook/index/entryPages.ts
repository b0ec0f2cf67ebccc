import { platform } from '../../../../platform/current';
import { describeLoadError } from '../../../api/request/loadError';
import { workbookApi } from '../../../api/workbookApi';
import { Latest } from '../../../utils/async/latest';
import { type Fields, recordOf, recordsOf, textIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';

const PAGE_SIZE = 50;

export interface EntryRow {
  id: number;
  headword: string;
  kana: string;
  gloss: string;
}

const entryRow = (record: Fields): EntryRow => ({
  id: positiveId(record['id']),
  headword: textIn(record, 'headword'),
  kana: textIn(record, 'kana'),
  gloss: textIn(record, 'display_gloss', 'primary_gloss'),
});

/** The words of a book, as far as the learner has read on. */
export class EntryPages {
  rows: EntryRow[] = [];
  loading = false;
  finished = false;
  /** Why the first page could not be had. */
  failure = '';
  readonly loads = new Latest();

  async reload(workbookId: number): Promise<void> {
    this.failure = '';
    try {
      await this.fetchPage(workbookId, 1, true);
    } catch (error) {
      console.error('[wordbook/index] fetchDetail 失败', error);
      this.failure = describeLoadError(error);
    }
  }

  /** Each removal moves the later words up a place: the next page is the one with the first word that is not here. */
  async loadMore(workbookId: number): Promise<void> {
    if (this.loading || this.finished || this.failure) return;
    try {
      await this.fetchPage(workbookId, Math.floor(this.rows.length / PAGE_SIZE) + 1, false);
    } catch (error) {
      console.error('[wordbook/index] loadMoreEntries 失败', error);
      platform.ui.toast({ title: '加载更多失败' });
    }
  }

  /** A page that is on its way was cut before the word left. */
  drop(entryId: number): void {
    this.rows = this.rows.filter(({ id }) => id !== entryId);
    this.loads.drop();
    this.loading = false;
  }

  async fetchPage(workbookId: number, page: number, replace: boolean): Promise<void> {
    const isCurrent = this.loads.begin();
    this.loading = true;
    try {
      const data = recordOf(
        (await workbookApi.getEntries({ workbook_id: workbookId, page, page_size: PAGE_SIZE })).data,
      );
      if (!isCurrent()) return;
      const arrived = recordsOf(data['list']).map(entryRow);
      const kept = replace ? [] : this.rows;
      const listed = new Set(kept.map(({ id }) => id));
      this.rows = [...kept, ...arrived.filter(({ id }) => !listed.has(id))];
      this.finished = arrived.length < PAGE_SIZE || this.rows.length >= Number(data['total']);
    } finally {
      if (isCurrent()) this.loading = false;
    }
  }
}
