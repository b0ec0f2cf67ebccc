/*
 * Moves the learner between questions by tap or by timer. Both ways forward meet in `nextWord`,
 * which ends the exercise after the last question.
 */
import { platform } from '../../../../../platform/current';
import { haptics } from '../../../../utils/haptics';
import type { Exercise } from '../exercise';
import { finishLearn } from './finish';
import { moveToQuestion } from './session';

/** Long enough to see that the answer was right. */
const AUTO_ADVANCE_MS = 500;

export function nextWord(exercise: Exercise, mode: 'manual' | 'auto' = 'manual'): void {
  if (!exercise.answered) return platform.ui.toast({ title: '请先选择一个答案' });
  // An answer that is being sent or has failed to save holds the learner here, on the timer's way
  // too.
  if (exercise.submitting || exercise.submitError) return;
  exercise.clearCorrectAutoAdvance();
  if (mode === 'manual') haptics.light();
  if (exercise.isLastQuestion) void finishLearn(exercise);
  else moveToQuestion(exercise, exercise.currentIndex + 1);
}

export function prevWord(exercise: Exercise): void {
  if (exercise.currentIndex === 0 || exercise.submitting) return;
  haptics.light();
  moveToQuestion(exercise, exercise.currentIndex - 1);
}

/** Moves on in a moment, if this question is on screen with a right answer. */
export function scheduleCorrectAutoAdvance(exercise: Exercise, questionId: number): void {
  const { sessionId } = exercise;
  const target = `${sessionId}:${questionId}`;
  const isShownRight = (): boolean => exercise.currentQuestion.id === questionId && exercise.answerCorrect;
  // A second call for the same question, as when the server confirms a local verdict, lets the
  // running timer be and does not start the 500 ms again.
  if (!isShownRight() || exercise.autoAdvance?.target === target) return;
  exercise.clearCorrectAutoAdvance();
  const callOff = exercise.host.later(() => {
    exercise.autoAdvance = null;
    // Checked when the timer fires, since the page may have been hidden or the question changed in
    // the meantime.
    const isFree = exercise.pageVisible && exercise.isRunning && !exercise.wrongCard.visible;
    if (isFree && exercise.sessionId === sessionId && isShownRight()) nextWord(exercise, 'auto');
  }, AUTO_ADVANCE_MS);
  exercise.autoAdvance = { target, callOff };
}
