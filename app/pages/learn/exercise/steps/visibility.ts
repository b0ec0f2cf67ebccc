/*
 * Follows the page as it comes into view, leaves it and is unloaded, and moves the exercise's
 * shared state to match.
 */
import { audioPrefetchCache } from '../../../../utils/learning/caches/audioPrefetch';
import type { Exercise } from '../exercise';
import { stopQuestionAudio } from './questionAudio';
import { preloadCurrentCardViewed, retryGeneration } from './session';
import { stopWhenOutlived } from './stop';
import { resetWrongWordCard } from './wrongCard';

export function showExercise(exercise: Exercise): void {
  exercise.pageVisible = true;
  // Comes before the other steps, since a stopped exercise has had its questions emptied and has
  // no card to preload.
  if (stopWhenOutlived(exercise)) return;
  preloadCurrentCardViewed(exercise);
  if (exercise.activatedSessionId) void exercise.outbox?.drain();
  if (exercise.currentQuestion.pendingGeneration) void retryGeneration(exercise);
}

/** The outbox goes on sending. */
export function hideExercise(exercise: Exercise): void {
  exercise.pageVisible = false;
  exercise.wrongCardCache = null;
  exercise.clearCorrectAutoAdvance();
  resetWrongWordCard(exercise);
  stopQuestionAudio(exercise);
  audioPrefetchCache.clear();
}

export function unloadExercise(exercise: Exercise): void {
  hideExercise(exercise);
  exercise.outbox?.stop();
  // With `loadSeq` moved on, `releaseClassicSubmission` finds an older submission outdated and
  // lets it go without discarding the exercise.
  exercise.loadSeq += 1;
  if (!exercise.sessionFinished) exercise.saveResume();
}
