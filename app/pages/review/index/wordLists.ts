/*
 * Turns loosely typed rows of the workbook and the error book into the words that a list shows,
 * and tells how to pick and order them. An error word starts as a book word whose word and level
 * are then replaced, so the spread has to come first. The marked and mastered tests read the state
 * nested in a workbook row.
 */
import type { WorkbookEntryRow, WordState, WrongWordList } from '../../../../contract/vocabulary/workbook';
import { type FieldsOf, recordOf, textIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';

export interface ListedWord {
  entryId: number;
  word: string;
  kana: string;
  meaning: string;
  level: string;
}

export interface ErrorWord extends ListedWord {
  /** Of its row in the error book. */
  id: number;
  errorCount: number;
}

const jlptLevelNames: Readonly<Record<string, string>> = { 1: 'N1', 2: 'N2', 3: 'N3', 4: 'N4', 5: 'N5' };

export const toBookWord = (row: FieldsOf<WorkbookEntryRow>): ListedWord => ({
  entryId: positiveId(row.entry_id),
  word: textIn(row, 'headword', 'kana'),
  kana: textIn(row, 'kana'),
  meaning: textIn(row, 'primary_gloss'),
  level: jlptLevelNames[positiveId(row.jlpt_level)] ?? '',
});

export const toErrorWord = (row: FieldsOf<WrongWordList['list'][number]>): ErrorWord => ({
  ...toBookWord(row),
  word: textIn(row, 'kana'),
  level: '',
  id: positiveId(row.id),
  errorCount: positiveId(row.wrong_count),
});

const stateOf = (row: FieldsOf<WorkbookEntryRow>) => recordOf<WordState>(row.user_entry_state);

export const isMarked = (row: FieldsOf<WorkbookEntryRow>): boolean =>
  ['blur', 'newword'].includes(textIn(stateOf(row), 'mark_type'));

/**
 * A missing familiarity becomes NaN, which fails the comparison, so such a word is not mastered.
 */
export const isMastered = (row: FieldsOf<WorkbookEntryRow>): boolean => Number(stateOf(row).familiarity) >= 5;

/**
 * Comparing as 0 keeps the incoming order, as sorting is stable. By count, 2 goes before 1 because
 * 1 - 2 is negative.
 */
export const errorOrders = [
  { key: 'date', title: '按时间', compare: () => 0 },
  { key: 'level', title: '按难度', compare: (one, other) => one.level.localeCompare(other.level) },
  { key: 'count', title: '按错误次数', compare: (one, other) => other.errorCount - one.errorCount },
] as const satisfies { key: string; title: string; compare(one: ErrorWord, other: ErrorWord): number }[];
