import { readEntryPosId } from '../../../utils/dictionary/searchHistory';
import { isRecord } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { trimmedText } from '../../../utils/text/trimmedText';

export interface HotSearchItem {
  word: string;
  /** "zh" for a search from Chinese to Japanese. */
  queryType: string;
  /** 0 for a text without an entry. */
  entryId: number;
  entryPosId: number;
}

const MAX_ITEMS = 10;

export const readHotSearchItems = (list: unknown): HotSearchItem[] =>
  (Array.isArray(list) ? (list as unknown[]) : [])
    .filter(isRecord)
    .slice(0, MAX_ITEMS)
    .map((row) => ({
      word: trimmedText(row['query']) || trimmedText(row['keyword']),
      queryType: trimmedText(row['query_type']) || 'jp',
      entryId: positiveId(row['entry_id']),
      entryPosId: readEntryPosId(row),
    }));
