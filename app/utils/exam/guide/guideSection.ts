/*
 * Defines the shapes a guide is built from and derives the span of a set of questions. Sections
 * and groups both carry that span, so numbers, range text and count should be set together through
 * spanOf.
 */
import type { ExamQuestion } from '../questions/examQuestion';

/** What the guide reads of a question. */
export type GuideItem = Pick<ExamQuestion, 'question_no'> &
  Partial<
    Pick<
      ExamQuestion,
      | 'question_item_id'
      | 'section_id'
      | 'section_code'
      | 'section_name'
      | 'section_intro'
      | 'section_guides'
      | 'set_title'
      | 'domain_code'
      | 'interaction_type'
    >
  >;

interface QuestionSpan {
  numbers: number[];
  range: string;
  count: number;
}

export interface GuideGroup extends QuestionSpan {
  /** Heading and instruction, on two lines where there are both. */
  title: string;
  domain_code: string;
}

export interface GuideSection extends QuestionSpan {
  key: string;
  title: string;
  intros: string[];
  groups: GuideGroup[];
}

/** "第 1–5、7 题". */
export function formatQuestionRange(numbers: readonly unknown[]): string {
  const listed = new Set(numbers.map(Number).filter((number) => Number.isInteger(number) && number > 0));
  const sorted = [...listed].sort((a, b) => a - b);
  // Run ends and run starts are both in ascending order, so they pair up by index. For 1, 2, 3, 4,
  // 5, 7 the ends are 5 and 7 and the starts 1 and 7, giving 1–5 and 7.
  const ends = sorted.filter((number) => !listed.has(number + 1));
  const runs = sorted
    .filter((number) => !listed.has(number - 1))
    .map((first, run) => (first === ends[run] ? first : `${first}–${ends[run]}`));
  return runs.length > 0 ? `第 ${runs.join('、')} 题` : '';
}

export function spanOf(questionNumbers: readonly number[]): QuestionSpan {
  // Duplicates are dropped before counting, and numbers keep the order of first appearance; only
  // the range text is sorted.
  const numbers = [...new Set(questionNumbers)];
  return { numbers, range: formatQuestionRange(numbers), count: numbers.length };
}

export const numbersOf = (items: readonly GuideItem[]): number[] => items.map(({ question_no }) => question_no);
