/*
 * Finds the numbers of the questions that share a recording with the current one, by a rule that
 * depends on the exam mode.
 */
import { listOf } from '../../records/fields';
import type { ExamQuestion } from '../questions/examQuestion';
import { sharedUnitQuestionNumbers } from '../questions/listeningUnit';
import type { GroupFields, UnitFields } from '../questions/questionFields';
import type { ExamMode } from '../routing/examSections';
import { audioIdentityOf } from './audioCheckpoints';

/**
 * Gives undefined unless the record is ready and has an id. Callers must test the id first, or two
 * questions without one would count as equal.
 */
const readyId = (record: GroupFields | UnitFields | null): unknown =>
  (record?.status === 'ready' && record.id) || undefined;

function heardInExam(questions: readonly ExamQuestion[], current: ExamQuestion): ExamQuestion[] {
  const id = readyId(current.listening_group);
  const named = listOf(current.listening_group?.question_nos).map(Number);
  // A question must carry the same ready group and also be named in the current question's list.
  const group = questions.filter(
    ({ listening_group, question_no }) => id && readyId(listening_group) === id && named.includes(question_no),
  );
  // A group of one isn't shared, so the shared material decides instead.
  if (group.length > 1) return group;
  if (!current.has_shared_material) return [];
  const identity = audioIdentityOf(current);
  // A positive set id outranks the audio identity, and an empty identity matches nothing.
  return questions.filter((other) =>
    current.set_id > 0
      ? other.has_shared_material && other.set_id === current.set_id
      : identity && audioIdentityOf(other) === identity,
  );
}

/** The questions that are heard together with `current`. A whole paper knows them by their group, the other modes by their unit. */
export function audioQuestionNumbers(
  mode: ExamMode,
  questions: readonly ExamQuestion[],
  current: ExamQuestion | null,
): number[] {
  const numbersOf = (some: readonly ExamQuestion[]) => some.map(({ question_no }) => question_no);
  if (!current) return [];
  if (mode === 'full') return numbersOf(heardInExam(questions, current));
  if (mode === 'special') {
    const byNumber = Object.fromEntries(questions.map((question) => [question.question_no, question]));
    return sharedUnitQuestionNumbers(byNumber, numbersOf(questions), current.question_no);
  }
  const id = readyId(current.listening_unit);
  // Includes the current question itself when it is in the list.
  return numbersOf(questions.filter(({ listening_unit }) => id && readyId(listening_unit) === id));
}
