/*
 * Reads a list of past searches into lines with defaults in place of absent fields; a line's
 * queryType then decides the direction of a repeated search.
 */
import { isRecord } from '../records/fields';
import { positiveId } from '../records/positiveId';
import { trimmedText } from '../text/trimmedText';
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
 * Anything but an array gives an empty list, and items that are not records are skipped, so the
 * result can be shorter than the input.
 */
export function readSearchHistory(list: unknown): SearchHistoryItem[] {
  return (Array.isArray(list) ? (list as unknown[]) : []).filter(isRecord).map((row) => ({
    id: positiveId(row['id']),
    entryId: positiveId(row['entry_id']),
    entryPosId: readEntryPosId(row),
    word: trimmedText(row['entry_headword']) || trimmedText(row['query']),
    kana: trimmedText(row['entry_kana']) || trimmedText(row['entry_romaji']),
    gloss: trimmedText(row['entry_gloss']),
    pos: trimmedText(row['entry_pos']),
    queryType: trimmedText(row['query_type']) || 'jp',
  }));
}

/**
 * positiveId gives 0 for an unusable id, which lets the second name take over.
 */
export const readEntryPosId = (row: Record<string, unknown>): number =>
  positiveId(row['entry_pos_id']) || positiveId(row['matched_entry_pos_id']);

/**
 * An unknown type is treated like "jp".
 */
export const directionOf = ({ queryType }: { queryType: string }): LookupDirection =>
  queryType === 'zh' ? 'cn2jp' : 'jp2cn';
