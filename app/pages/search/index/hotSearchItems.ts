/*
 * Reads the server's hot searches into at most ten items with a word, a direction and the ids
 * needed to open an entry.
 */
import type { HotSearchRow } from '../../../../contract/dictionary';
import { readEntryPosId } from '../../../utils/dictionary/lookup/searchHistory';
import { recordsOf, wordIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';

export interface HotSearchItem {
  word: string;
  /** "zh" for a search from Chinese to Japanese. */
  queryType: string;
  /** 0 for a text without an entry. */
  entryId: number;
  entryPosId: number;
}

const MAX_ITEMS = 10;

/**
 * The list is cut before the rows are read, so a row with a blank word still takes one of the ten
 * places. A missing direction becomes "jp".
 */
export const readHotSearchItems = (list: unknown): HotSearchItem[] =>
  recordsOf<HotSearchRow>(list)
    .slice(0, MAX_ITEMS)
    .map((row) => ({
      word: wordIn(row, 'query', 'keyword'),
      queryType: wordIn(row, 'query_type') || 'jp',
      entryId: positiveId(row.entry_id),
      entryPosId: readEntryPosId(row),
    }));
