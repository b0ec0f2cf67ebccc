/*
 * Turns a row of the practice history, as the server sends it, into a flat record of plain texts
 * and numbers. `readHistoryRow` reads field by field, and `kindOf` condenses mode and exam type
 * into the one kind that `kindLabels` can name.
 */
import type { PracticeHistoryRow } from '../../../../contract/exam/results';
import { type FieldsOf, textIn, wordIn } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { firstNumber } from '../questions/itemFields';

/** One session in the history of practice. */
export interface HistoryRow {
  /** The session's id; without one, the row's place. */
  id: number;
  /**
   * Use this, not `id`, to ask for the session: `id` may be a mere place in the list.
   */
  sessionId: number;
  kind: 'subject' | 'special' | 'mock' | 'real';
  status: string;
  /** "mock", the module of a drill, else the level. */
  examType: string;
  title: string;
  sectionCode: string;
  sectionName: string;
  source: string;
  paperId: string;
  paperYear: string;
  examTypeId: string;
  level: string;
  total: number;
  answered: number;
  right: number;
  /** From 0 to 100. */
  score: number;
  usedSec: number;
  /** Unix seconds. */
  time: number;
}

/**
 * The keys are the values of `HistoryRow.kind`; a new kind needs its label here.
 */
export const kindLabels = { subject: '科目练习', special: '专项训练', mock: '模拟训练', real: '真题训练' } as const;

/**
 * The mode decides first, so a "special" row stays special even if its exam type is "mock".
 * Whatever is left, a missing exam type included, counts as "real".
 */
function kindOf({ mode, exam_type }: FieldsOf<PracticeHistoryRow>): HistoryRow['kind'] {
  if (mode === 'subject') return 'subject';
  if (mode === 'special' || mode === 'free') return 'special';
  return exam_type === 'mock' ? 'mock' : 'real';
}

export const readHistoryRow = (row: FieldsOf<PracticeHistoryRow>, index: number): HistoryRow => ({
  id: positiveId(row.session_id) || index,
  sessionId: positiveId(row.session_id),
  kind: kindOf(row),
  status: textIn(row, 'status'),
  examType: textIn(row, 'exam_type'),
  title: wordIn(row, 'paper_title'),
  sectionCode: textIn(row, 'section_code'),
  sectionName: textIn(row, 'section_name'),
  source: textIn(row, 'source'),
  paperId: textIn(row, 'paper_id'),
  paperYear: textIn(row, 'paper_year'),
  examTypeId: textIn(row, 'exam_type_id'),
  level: textIn(row, 'level'),
  total: firstNumber(row.total_q),
  answered: firstNumber(row.answered_q),
  right: firstNumber(row.right_q),
  score: firstNumber(row.score),
  usedSec: firstNumber(row.used_sec),
  time: firstNumber(row.createtime),
});
