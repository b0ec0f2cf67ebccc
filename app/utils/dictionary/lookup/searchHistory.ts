/*
 * Turns raw rows of past searches into lines whose fields are filled with numbers or text, and
 * derives from such a line the direction in which to search again.
 */
import type { HotSearchRow, SearchHistoryRow } from '../../../../contract/dictionary';
import { type FieldsOf, recordsOf, wordIn } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import type { LookupDirection } from './lookupHit';

/** One line of what the learner has looked up. */
export interface SearchHistoryItem {
  id: number;
  /** 0 for a text that had no entry. */
  entryId: number;
  entryPosId: number;
  word: string;
  kana: string;
  gloss: string;
  pos: string;
  /** "zh" for a search from Chinese to Japanese. */
  queryType: string;
}

/**
 * A search without an entry shows the typed query as its word, and the romaji stands in for a
 * missing kana.
 */
export function readSearchHistory(list: unknown): SearchHistoryItem[] {
  return recordsOf<SearchHistoryRow>(list).map((row) => ({
    id: positiveId(row.id),
    entryId: positiveId(row.entry_id),
    entryPosId: readEntryPosId(row),
    word: wordIn(row, 'entry_headword', 'query'),
    kana: wordIn(row, 'entry_kana', 'entry_romaji'),
    gloss: wordIn(row, 'entry_gloss'),
    pos: wordIn(row, 'entry_pos'),
    queryType: wordIn(row, 'query_type') || 'jp',
  }));
}

/**
 * The second name counts only when the first gives 0.
 */
export const readEntryPosId = (row: FieldsOf<SearchHistoryRow | HotSearchRow, 'matched_entry_pos_id'>): number =>
  positiveId(row.entry_pos_id) || positiveId(row.matched_entry_pos_id);

/**
 * Only "zh" turns the direction round; the default "jp" and unknown types give jp2cn.
 */
export const directionOf = ({ queryType }: { queryType: string }): LookupDirection =>
  queryType === 'zh' ? 'cn2jp' : 'jp2cn';
