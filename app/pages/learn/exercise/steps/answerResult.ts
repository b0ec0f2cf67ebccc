/*
 * Takes the server's word on an answer into the exercise: the verdict, the queue and the results
 * per word. `applyClassicAnswerResult` first reads the verdict and builds the changed queue, both
 * of which can throw, and only then assigns to the exercise. `readStoredAnswer` builds the same
 * `AnswerResult` from the state of the session, so an answer whose request failed takes the same
 * path as one with a receipt.
 */
import type { AnswerReceipt } from '../../../../../contract/vocabulary/exercise';
import { type FieldsOf, isRecord, numberIn, recordOf, textIn } from '../../../../utils/records/fields';
import type { Exercise } from '../exercise';
import {
  type ClassicExerciseQuestion,
  isYes,
  normalizeQuestion,
  normalizeQuestions,
  questionIdOf,
  resolveOptionKey,
} from '../../../../utils/learning/questions/question';
import { type Queue, type ScopeFields, validateQueue } from '../validateQueue';
import { normalizeSkipped, normalizeUnavailable, normalizeWordResults } from '../wordRecords';
import { type ExerciseFields, readSession, requireSession, sessionIdIn } from '../requests';
import {
  adoptClassicFeedbackBundle,
  BUNDLE_CHANGED,
  captureSessionScope,
  prepareRemediation,
  withClassicBundleKeys,
} from './session';
import { discardClassicLocalAnswers } from './stop';
import { openWrongWordCard } from './wrongCard';

/** With the names that older servers have for some fields. */
type VerdictFields = FieldsOf<
  AnswerReceipt['answer'],
  'sessionId' | 'questionId' | 'entryId' | 'correctAnswer' | 'correct' | 'state'
>;

/** The server's word on one answer. */
export interface AnswerResult {
  question: ClassicExerciseQuestion;
  key: string;
  /**
   * The verdict may lie in `answer` or directly among these fields, next to a new queue and word
   * results.
   */
  data: ExerciseFields;
}

/**
 * After a request that failed: the answer as the server has stored it all the same, with all that followed from it. `null` when it has
 * none.
 */
export async function readStoredAnswer(
  sessionId: number,
  question: ClassicExerciseQuestion,
): Promise<AnswerResult | null> {
  const state = await readSession(sessionId);
  requireSession(state, sessionId);
  const listed = state.questions ?? state.list;
  const questions: unknown[] = Array.isArray(listed) ? listed : [];
  // The row is found by its id before anything is normalized, so a malformed row elsewhere does
  // not hide the stored answer at this step.
  const at = questions.findIndex((raw) => questionIdOf(recordOf(raw)) === question.id);
  const stored = at < 0 ? null : normalizeQuestion(questions[at], at);
  if (!stored?.answered) return null;
  // In the shape of a receipt, so that `readVerdict` can check it like any other.
  const answer = {
    session_id: sessionId,
    question_id: stored.id,
    entry_id: stored.entryId,
    correct_answer: stored.correctAnswerKey,
    is_right: stored.isCorrect,
  };
  // The stored key counts, even if another one was sent just now. `questions` is set explicitly
  // because the rows may have come under `list`, which `changedQueue` does not read.
  return { question, key: stored.selectedKey, data: { ...state, questions, answer } };
}

function readVerdict(sessionId: number, { question, key, data }: AnswerResult) {
  const answer: VerdictFields = isRecord(data.answer) ? data.answer : data;
  const state: VerdictFields = recordOf(answer.state ?? data.state);
  // An id of 0 counts as not named and passes; only a different id is refused.
  const isOther = (named: number, own: number): boolean => named !== 0 && named !== own;
  if (isOther(sessionIdIn(answer), sessionId)) throw new Error('服务端返回了其他练习会话的判分结果');
  if (isOther(numberIn(answer, 'question_id', 'questionId'), question.id))
    throw new Error('服务端返回了其他题目的判分结果');
  if (isOther(numberIn(answer, 'entry_id', 'entryId'), question.entryId))
    throw new Error('服务端返回了其他词条的判分结果');

  const named = textIn(answer, 'correct_answer', 'correctAnswer') || textIn(state, 'correct_answer', 'correctAnswer');
  const correctKey = resolveOptionKey(named, question.options);
  // `??` passes over null and undefined only, so an `is_right` of 0 stands even beside a `correct`
  // of 1. If nothing is said, the chosen key is compared with the correct one.
  const said = answer.is_right ?? answer.correct ?? state.is_right ?? state.correct ?? correctKey === key;
  const isCorrect = isYes(said);
  // A wrong answer needs the correct key for display. For a right one the chosen key can stand in,
  // as the next line does.
  if (!isCorrect && !correctKey) throw new Error('服务端判分结果缺少正确答案');
  return { selectedKey: key, answered: true, isCorrect, correctAnswerKey: correctKey || key };
}

/** The queue after an answer, with the scope that it was checked against: a whole new one, or the old one with what was appended. */
function changedQueue(exercise: Exercise, data: ExerciseFields): { queue: Queue; scope: ScopeFields } {
  const old = exercise.queue;
  // An array, even an empty one, replaces the whole queue. Without its own scope it is checked
  // against the present one.
  if (Array.isArray(data.questions)) {
    const hasScope = data.entry_ids !== undefined || data.entryIds !== undefined;
    const queue = {
      questions: normalizeQuestions(data.questions),
      skipped: data.skipped ? normalizeSkipped(data.skipped) : old.skipped,
      unavailable: data.unavailable ? normalizeUnavailable(data.unavailable) : old.unavailable,
    };
    validateQueue(queue, hasScope ? data : exercise.sessionScope, exercise.context);
    return { queue, scope: hasScope ? captureSessionScope(exercise, data) : exercise.sessionScope };
  }
  // Numbering goes on after the old queue: with four questions, the first appended one gets index
  // 4. Questions already in the queue are dropped, so a repeated response adds nothing twice.
  const appended = normalizeQuestions(data.appended_questions, old.questions.length).filter(
    ({ id }) => id > 0 && exercise.indexOfQuestion(id) < 0,
  );
  const queue = { ...old, questions: [...old.questions, ...appended] };
  if (appended.length > 0) validateQueue(queue, exercise.sessionScope, exercise.context);
  return { queue, scope: exercise.sessionScope };
}

/** A result that is refused leaves its question open, so that the answer can be sent again. */
export function applyClassicAnswerResult(exercise: Exercise, result: AnswerResult, from?: 'outbox'): void {
  const { question } = result;
  const data = withClassicBundleKeys(exercise, result.data);
  // This and the next step may throw, so they come before the first assignment to the exercise.
  const verdict = readVerdict(exercise.sessionId, result);
  const { queue, scope } = changedQueue(exercise, data);

  // Remembered by id, because a new queue can move the question on screen to another index.
  const shownId = exercise.currentQuestion.id;
  exercise.queue = queue;
  exercise.sessionScope = scope;
  // Written after the queue is replaced, or the new queue would overwrite the verdict.
  exercise.updateQuestion(question.id, verdict);
  const shown = exercise.indexOfQuestion(shownId);
  // If the shown question is gone, the index is capped: 5 in a queue of four becomes 3.
  exercise.currentIndex = shown >= 0 ? shown : Math.min(exercise.currentIndex, queue.questions.length - 1);

  const [all, own] = [data.word_results ?? data.wordResults, data.word_result ?? data.wordResult];
  // Results for all words replace the old ones; a single result is merged in under its word.
  if (all) exercise.wordResults = normalizeWordResults(all);
  else if (own)
    exercise.wordResults = { ...exercise.wordResults, ...normalizeWordResults({ [question.entryId]: own }) };

  if (!verdict.isCorrect) {
    exercise.errorEntryIds.add(String(question.entryId));
    // An answer from the outbox has shown its card when it was given.
    if (!from) void openWrongWordCard(exercise, question.entryId);
    void prepareRemediation(exercise);
  }
  // The verdict is already in place here. A bundle that cannot be adopted discards the local
  // answers, and the rethrown failure also skips `saveResume`.
  try {
    if (exercise.activatedSessionId && data.client_bundle) adoptClassicFeedbackBundle(exercise, data);
  } catch (failure) {
    discardClassicLocalAnswers(exercise, BUNDLE_CHANGED);
    throw failure;
  }
  exercise.saveResume();
}
