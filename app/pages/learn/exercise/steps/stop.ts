import { platform } from '../../../../../platform/current';
import { audioPrefetchCache } from '../../../../utils/learning/caches/audioPrefetch';
import { readRecord, removeRecord } from '../../../../utils/learning/storageKeys';
import type { ExerciseContext } from '../context';
import type { Exercise, Submission } from '../exercise';
import { generationIn, isWorkbookGenerationConflict } from '../failures';
import { leaveAtOnce } from './exit';
import { stopQuestionAudio } from './questionAudio';
import { resetWrongWordCard } from './wrongCard';

/* How the exercise stops when the ground under it has changed. What the server has confirmed stays there. */

export const SCOPE_CHANGED = '学习身份、日期或词本范围已变化，请返回后重新进入';

/** Drops all that the server does not have, and shows the text in the place of the questions. */
export function discardClassicLocalAnswers(exercise: Exercise, text: string): void {
  const wasLeaving = exercise.exiting && exercise.exitAfterSessionReady;
  if (exercise.completion) exercise.sessionFinished = false;
  exercise.identityInvalid = true;
  // For another learner or on another day, loading again would end in the same way.
  exercise.generationConflict ||= !exercise.isFenceCurrent();
  exercise.submission = null;
  exercise.completion = null;
  exercise.finishNeedsRetry = false;
  exercise.exiting = false;
  exercise.exitAfterSessionReady = false;
  exercise.loading = false;
  exercise.recovering = false;
  exercise.loadError = text;
  exercise.questions = [];
  exercise.dropBundle();
  exercise.clearCorrectAutoAdvance();
  audioPrefetchCache.clear();
  resetWrongWordCard(exercise);
  stopQuestionAudio(exercise);
  if (wasLeaving) leaveAtOnce(exercise, 'keep resume');
}

/** Whether it has stopped the exercise, because the learner, the day or the book is no longer the one that it began with. */
export function stopWhenOutlived(exercise: Exercise): boolean {
  if (exercise.isFenceCurrent()) return false;
  discardClassicLocalAnswers(exercise, '学习身份或日期已变化，请返回后重新进入');
  return true;
}

/** Whether the failure says that the book was begun anew, which stops the exercise for good. */
export function stopForWorkbookGenerationConflict(exercise: Exercise, failure: unknown): boolean {
  if (!isWorkbookGenerationConflict(failure)) return false;
  exercise.loadSeq += 1;
  exercise.generationConflict = true;
  discardClassicLocalAnswers(exercise, '请返回刷词页重新进入当前词本。已保存的作答会保留。');
  exercise.clearSubmitError();

  const { context, contextKey } = exercise;
  if ((generationIn(failure) ?? context.restart_generation) !== context.restart_generation) {
    exercise.removeResume();
    if (readRecord<ExerciseContext>(platform.storage, contextKey)?.client_token === context.client_token)
      removeRecord(platform.storage, contextKey);
  }
  exercise.sessionId = 0;
  return true;
}

/** Takes the one place for a submission. `isCurrent` tells between its steps whether to go on. */
export function beginSubmission(exercise: Exercise): Submission & { isCurrent(): boolean } {
  const identity = exercise.captureClassicAnswerIdentity();
  const { sessionId } = exercise;
  const submission = { identity, sessionId, isCurrent: () => exercise.isCurrentClassicAnswer(identity, sessionId) };
  exercise.submission = submission;
  return submission;
}

/** Whether it was still current. */
export function releaseClassicSubmission(exercise: Exercise, submission: Submission): boolean {
  if (exercise.submission !== submission) return false;
  exercise.submission = null;
  const { identity, sessionId } = submission;
  if (exercise.isCurrentClassicAnswer(identity, sessionId)) return true;
  if (exercise.isRunning && identity.seq === exercise.loadSeq && sessionId === exercise.sessionId)
    discardClassicLocalAnswers(exercise, SCOPE_CHANGED);
  return false;
}
