/*
 * Turns the wrong-word records of the server into plain rows and totals, and names the two row
 * fields by which a list can be sorted. Where `countOf` gives nothing, a row's error count and
 * time fall back to 0.
 */
import type { WrongWordList } from '../../../../contract/vocabulary/workbook';
import type { WrongBookPage } from '../../../api/wrongBookApi';
import { countOf } from '../../../utils/records/numbers';
import { type FieldsOf, textIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';

export interface ErrorWordRow {
  /** Of the row in the error book. */
  id: number;
  entryId: number;
  word: string;
  kana: string;
  meaning: string;
  pos: string;
  book: string;
  errorCount: number;
  updatetime: number;
}

export interface ErrorStats {
  total: number;
  todayNew: number;
  totalWrong: number;
}

export const errorSorts = [
  { title: '按错误次数', field: 'errorCount' },
  { title: '按时间', field: 'updatetime' },
] as const;

export const readErrorWord = (record: FieldsOf<WrongWordList['list'][number]>): ErrorWordRow => ({
  id: positiveId(record.id),
  entryId: positiveId(record.entry_id),
  word: textIn(record, 'headword', 'kana'),
  kana: textIn(record, 'kana'),
  meaning: textIn(record, 'primary_gloss'),
  pos: textIn(record, 'pos'),
  book: textIn(record, 'book_name'),
  errorCount: countOf(record.wrong_count) ?? 0,
  updatetime: countOf(record.updatetime) ?? 0,
});

export function readErrorStats({ list, total, ...page }: WrongBookPage): ErrorStats {
  const stats: FieldsOf<WrongWordList['stats']> = page.stats;
  // A 0 from `countOf` stands, but the total of the page is joined with `||`, so there a 0 gives
  // way to the rows at hand: without `stats.total`, a `total` of 0 and a list of three rows give
  // 3.
  return {
    total: countOf(stats.total) ?? (total || list.length),
    todayNew: countOf(stats.today_new) ?? 0,
    totalWrong: countOf(stats.total_wrong) ?? 0,
  };
}
