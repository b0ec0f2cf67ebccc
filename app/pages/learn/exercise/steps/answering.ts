/*
 * Carries a chosen option to its verdict. `chooseOption` offers the answer to local judging first
 * and otherwise hands it to `submitAnswer`, which asks the server and applies the result. When
 * that fails, the answer is looked up on the server before an error is shown. `isCurrent` is asked
 * again after each wait in a submission, so that a late response does not touch a round that has
 * moved on.
 */
import { platform } from '../../../../../platform/current';
import { haptics } from '../../../../utils/haptics';
import type { Exercise } from '../exercise';
import { classicExpectedQuestion, errorMessage } from '../failures';
import type { ClassicExerciseQuestion } from '../../../../utils/learning/questions/question';
import { sendAnswer } from '../requests';
import { applyClassicAnswerResult, readStoredAnswer } from './answerResult';
import { finishLearn } from './finish';
import { queueClassicLocalAnswer } from './localJudging';
import { scheduleCorrectAutoAdvance } from './moving';
import { ensureClassicCardViewed, moveToQuestion } from './session';
import { beginSubmission, releaseClassicSubmission, stopForWorkbookGenerationConflict, stopWhenOutlived } from './stop';

const takesAnswer = (exercise: Exercise): boolean =>
  !exercise.host.liveLearningApplying && !exercise.answered && !exercise.submitting && !exercise.exiting;

export function chooseOption(exercise: Exercise, index: number): void {
  const question = exercise.currentQuestion;
  const key = question.options[index]?.key;
  // After an error no new choice is taken; `retryAnswer` sends the old one again.
  if (!key || !takesAnswer(exercise) || exercise.submitError) return;
  haptics.light();
  // Stored before sending, because `retryAnswer` takes the key from the question.
  exercise.updateQuestion(question.id, { selectedKey: key });
  if (queueClassicLocalAnswer(exercise, question, key)) return;
  // A direct request waits until earlier answers are saved, so it cannot overtake them.
  if (!exercise.hasUnsavedAnswers) return void submitAnswer(exercise, question, key);
  // After midnight the outbox sends nothing more, and there would be no end to the waiting.
  if (stopWhenOutlived(exercise)) return;
  platform.ui.toast({ title: exercise.bundlePending > 0 ? '请等待前面的作答保存完成' : '正在确认练习，请稍候' });
}

/** Asks the server for its verdict. */
async function submitAnswer(exercise: Exercise, question: ClassicExerciseQuestion, key: string): Promise<void> {
  if (!question.id || !exercise.sessionId) {
    exercise.submitError = '练习会话已失效，请重新加载';
    return;
  }
  // A clock that was set back would give a negative time, which becomes 0.
  const costMs = Math.max(0, Date.now() - exercise.answerStartedAt);
  const submission = beginSubmission(exercise);
  const { sessionId, isCurrent } = submission;
  exercise.clearSubmitError();
  try {
    // The card view is settled before the answer goes out. The wait may outlast the submission,
    // hence the second check below.
    if (isCurrent()) await ensureClassicCardViewed(exercise, question.entryId);
    const data = isCurrent() && (await sendAnswer(sessionId, question, key, costMs));
    if (data && isCurrent()) applyClassicAnswerResult(exercise, { question, key, data });
  } catch (failure) {
    console.error('[exercise] answer submit failed', failure);
    // The order matters: an outdated submission ends the chain without an error, and recovery
    // comes last because it needs another request.
    const isDealtWith =
      !isCurrent() ||
      stopForWorkbookGenerationConflict(exercise, failure) ||
      jumpToExpectedQuestion(exercise, failure) ||
      (await recoverAnswer(exercise, question, isCurrent));
    if (!isDealtWith && isCurrent()) exercise.submitError = errorMessage(failure, '提交失败，请重试');
  }
  // Reached after success and after a handled failure, since the catch does not rethrow.
  if (releaseClassicSubmission(exercise, submission)) scheduleCorrectAutoAdvance(exercise, question.id);
}

function jumpToExpectedQuestion(exercise: Exercise, failure: unknown): boolean {
  const expected = classicExpectedQuestion(failure);
  const index = expected ? exercise.indexOfQuestion(expected.id) : -1;
  // Without a named question, or with one outside this queue, the failure goes on to
  // `recoverAnswer`.
  if (!expected || index < 0) return false;
  if (index !== exercise.currentIndex) moveToQuestion(exercise, index);
  platform.ui.toast({ title: `${expected.no > 0 ? `第 ${expected.no} 题` : '前面的题目'}还没保存成功，请先完成` });
  return true;
}

/** Whether the server had the answer after all. */
async function recoverAnswer(
  exercise: Exercise,
  question: ClassicExerciseQuestion,
  isCurrent: () => boolean,
): Promise<boolean> {
  try {
    const stored = await readStoredAnswer(exercise.sessionId, question);
    // Applying is inside the `try` too, so a stored answer that is refused counts as not
    // recovered.
    if (!stored || !isCurrent()) return false;
    applyClassicAnswerResult(exercise, stored);
    return true;
  } catch (failure) {
    // This second failure is not shown; unless it stops the round, the learner sees the text of
    // the first.
    return isCurrent() && stopForWorkbookGenerationConflict(exercise, failure);
  }
}

/** Does again whatever has failed: the outbox, the end of the round, or the answer on screen. */
export async function retryAnswer(exercise: Exercise): Promise<void> {
  const { outbox, currentQuestion: question } = exercise;
  // A paused outbox goes first and ends the retry here, so the answer on screen is not sent past
  // the queued ones.
  if (outbox?.paused) {
    if (stopWhenOutlived(exercise)) return;
    exercise.submitError = '';
    return outbox.retry();
  }
  exercise.clearSubmitError();
  if (takesAnswer(exercise) && question.selectedKey) return submitAnswer(exercise, question, question.selectedKey);
  if (!exercise.finishNeedsRetry) return;
  // Cleared first, because `finishLearn` may set it again when it fails.
  exercise.finishNeedsRetry = false;
  return finishLearn(exercise);
}
