/*
 * Builds the short labels of listening questions from loosely typed fields, leaving out whatever
 * can't be read.
 */
import { type FieldsOf, recordOf } from '../../records/fields';
import { textOf } from '../../text/textOf';
import type { MaterialFields, QuestionFields } from '../questions/questionFields';

const withPlainDigits = (value: unknown): string =>
  textOf(value).replace(/[０-９]/g, (digit) => digit.normalize('NFKC'));

/** As "問題2  5番", or as much of that as is known. */
export function listeningProblemLabel(question: unknown, questionNo = 0): string {
  const item: FieldsOf<QuestionFields, 'listening_problem_no' | 'problem_no' | 'major_question_no'> =
    recordOf(question);
  const numbers = [item.listening_problem_no, item.problem_no, item.major_question_no];
  const titles = [item.set_title, recordOf<MaterialFields>(item.set_material).title, item.section_intro];
  // Numbers go before titles, and the first match wins. A number must be 1 to 5 on its own, so 7
  // falls through to the titles. In a title the digit needs a space, 番, では or the end after it, so
  // 問題12 gives nothing.
  const problem = [
    ...numbers.map((number) => /^\s*([1-5])\s*$/.exec(withPlainDigits(number))),
    ...titles.map((title) => /(?:問題|问题)\s*([1-5])(?:\s|番|では|$)/.exec(withPlainDigits(title))),
  ].find(Boolean)?.[1];
  return [problem && `問題${problem}`, questionNo > 0 && `${questionNo}番`].filter(Boolean).join('  ');
}

const choiceLabels: Readonly<Record<number, string>> = { 3: '（三択一）', 4: '（四択一）' };

/**
 * Null counts as zero options, which has no label.
 */
export const choiceLabelOf = (question: { options: readonly unknown[] } | null): string =>
  choiceLabels[question?.options.length ?? 0] ?? '';
