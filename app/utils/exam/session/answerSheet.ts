/*
 * Builds the groups of an answer card from loaded questions, and counts answered and unanswered
 * questions in a list from the server. Both paths decide through `hasAnswerValue`, so the card and
 * the count agree on what an answer is. Grouping passes over what it cannot place, while the
 * summary throws before it counts anything doubtful.
 */
import type { ApiEnvelope } from '../../../../contract/envelope';
import type { SessionQuestion, SessionQuestions } from '../../../../contract/exam/session';
import { recordOf } from '../../records/fields';
import { isWholeFrom } from '../../records/numbers';
import { hasAnswerValue } from '../answerValue';
import type { ExamQuestion } from '../questions/examQuestion';
import { isSectionKind, logicalSectionCode, sectionLabels } from '../routing/examSections';

/** One number of the answer card. */
export interface SheetEntry {
  num: number;
  /** 1 when answered. */
  status: 0 | 1;
  marked: boolean;
  current: boolean;
  question: ExamQuestion;
}

export interface SheetGroup {
  key: string;
  title: string;
  questions: SheetEntry[];
}

/** By section, in the order of the questions. */
export function buildAnswerSheetGroups(questions: readonly ExamQuestion[], currentNo: number): SheetGroup[] {
  const groups = new Map<string, SheetGroup>();
  for (const question of questions) {
    const { question_no: num } = question;
    // The group is made further down, so a section with no positive number leaves no empty group
    // behind.
    if (num <= 0) continue;
    const code = logicalSectionCode(question.section_code);
    const title = question.section_name.trim() || (isSectionKind(code) ? sectionLabels[code] : '其他');
    // Without a code, the section's id keeps groups apart, and the title does so when that id is 0
    // or missing.
    const key = code || `section-${question.section_id || title}`;
    const group = groups.get(key) ?? { key, title, questions: [] };
    const status = hasAnswerValue(question.user_answer) ? 1 : 0;
    group.questions.push({ num, status, marked: question.is_marked === 1, current: num === currentNo, question });
    // Setting a key again keeps its place in the `Map`, so groups stay in the order of their first
    // questions.
    groups.set(key, group);
  }
  return [...groups.values()];
}

export interface SubmissionSummary {
  total: number;
  answered: number;
  unanswered: number;
}

export function countAnswers(answers: readonly unknown[]): SubmissionSummary {
  const answered = answers.filter(hasAnswerValue).length;
  return { total: answers.length, answered, unanswered: answers.length - answered };
}

/** Of a `sessionQuestions` answer for the whole session. Throws for one that may be incomplete: nobody hands in on a wrong count. */
export function summarizeSubmission(answer: ApiEnvelope): SubmissionSummary {
  const { list, total_q: total } = recordOf<SessionQuestions>(answer.data);
  if (answer.code !== 1 || !Array.isArray(list) || list.length === 0 || total !== list.length) {
    throw new Error('exam_submission_summary_unavailable');
  }
  const column = (name: keyof SessionQuestion): unknown[] => list.map((row) => recordOf<SessionQuestion>(row)[name]);
  // `total` equals the length of the list by now, so a smaller set means a repeated id.
  const areIds = (values: unknown[]) =>
    values.every((value) => isWholeFrom(value, 1)) && new Set(values).size === total;
  const answers = column('user_answer');
  // `null` is an unanswered question, but a row without the field gives `undefined` and is
  // refused.
  const areAnswers = answers.every((value) => value === null || typeof value === 'string' || typeof value === 'number');
  if (!areIds(column('question_no')) || !areIds(column('question_item_id')) || !areAnswers) {
    throw new Error('exam_submission_summary_invalid');
  }
  return countAnswers(answers);
}
