/*
 * Tells a paged list how to read the words of one book: how to ask for a page, turn a record into
 * a row and decide whether to go on.
 */
import type { WorkbookEntryRow } from '../../../../contract/vocabulary/workbook';
import { workbookApi } from '../../../api/workbookApi';
import { type FieldsOf, textIn } from '../../../utils/records/fields';
import type { ListSource } from '../../../utils/lists/pagedList';
import { positiveId } from '../../../utils/records/positiveId';

const PAGE_SIZE = 50;

export interface EntryRow {
  id: number;
  headword: string;
  kana: string;
  gloss: string;
}

const entryRow = (record: FieldsOf<WorkbookEntryRow>): EntryRow => ({
  id: positiveId(record.id),
  headword: textIn(record, 'headword'),
  kana: textIn(record, 'kana'),
  gloss: textIn(record, 'display_gloss', 'primary_gloss'),
});

/** The words of a book. */
export const entriesOf = (workbookId: number): ListSource<EntryRow> => ({
  ask: (paging) => workbookApi.getEntries({ workbook_id: workbookId, ...paging }),
  readRow: entryRow,
  // A short page ends the list, and so does reaching the total: 100 words in two full pages of 50
  // cause no third request.
  hasMore: ({ isFull, held, total }) => isFull && held < total,
  pageSize: PAGE_SIZE,
  logAs: '[wordbook/index] 词汇加载失败',
});
