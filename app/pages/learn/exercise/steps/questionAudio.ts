import { wantsTapFirst } from '../../../../../platform/failure';
import { createWordAudioContext, releaseWordAudioContext } from '../../../../utils/audio/wordAudioContext';
import { audioPrefetchCache } from '../../../../utils/learning/caches/audioPrefetch';
import { bundleIdentityKey } from '../../../../utils/learning/caches/classicBundle';
import type { Exercise } from '../exercise';

const START_DELAY_MS = 80;
const LOAD_LIMIT_MS = 12_000;
const SOUNDS_AHEAD = 4;

function clearTimer(exercise: Exercise): void {
  exercise.callOffAudioTimer?.();
  exercise.callOffAudioTimer = null;
}

/** Whatever the sound that was playing still reports is not heard any more. */
export function stopQuestionAudio(exercise: Exercise): void {
  clearTimer(exercise);
  releaseWordAudioContext(exercise.audioCtx);
  exercise.audioCtx = null;
  exercise.audioState = 'idle';
  exercise.audioError = '';
}

/** A question that has come on screen sounds by itself, unless the learner is gone from it at once. */
export function activateQuestionAudio(exercise: Exercise): void {
  stopQuestionAudio(exercise);
  const { id, audioUrl } = exercise.currentQuestion;
  if (!id || !audioUrl || !exercise.isRunning || !exercise.pageVisible) return;
  exercise.callOffAudioTimer = exercise.host.later(() => {
    if (exercise.isRunning && exercise.currentQuestion.id === id) playQuestionAudio(exercise);
  }, START_DELAY_MS);
}

/** From the copy that was fetched ahead, and when that fails once more `direct` from the server. */
export function playQuestionAudio(exercise: Exercise, direct = false): void {
  const { id, audioUrl } = exercise.currentQuestion;
  if (!id || !audioUrl || exercise.audioState === 'loading') return;
  const { fence } = exercise;
  const scopeKey = fence ? bundleIdentityKey(fence) : '';
  const isFenceCurrent = (): boolean => exercise.fence === fence && exercise.isFenceCurrent();
  const source = fence && !direct ? audioPrefetchCache.resolve(scopeKey, audioUrl, isFenceCurrent) : audioUrl;

  stopQuestionAudio(exercise);
  exercise.audioState = 'loading';
  let context = exercise.audioCtx;
  const isActive = (): boolean =>
    exercise.audioCtx === context && exercise.isRunning && exercise.currentQuestion.id === id;
  const reach = (state: 'playing' | 'played') => (): void => {
    if (!isActive()) return;
    clearTimer(exercise);
    exercise.audioState = state;
  };
  const fail = (text: string): void => {
    if (!isActive() || !isFenceCurrent()) return;
    stopQuestionAudio(exercise);
    if (source !== audioUrl && exercise.pageVisible) {
      audioPrefetchCache.forget(scopeKey, audioUrl);
      return playQuestionAudio(exercise, true);
    }
    exercise.audioState = 'error';
    exercise.audioError = text;
  };

  try {
    context = exercise.audioCtx = createWordAudioContext();
    context.src = source;
    context.on('play', reach('playing'));
    context.on('ended', reach('played'));
    context.on('error', (failure) => {
      // A browser that will not sound before it is touched has not failed: the button waits for the tap.
      if (wantsTapFirst(failure)) stopQuestionAudio(exercise);
      else fail('音频播放失败，请检查网络后重试');
    });
    exercise.callOffAudioTimer = exercise.host.later(() => fail('音频加载超时，请重试'), LOAD_LIMIT_MS);
    context.play();
  } catch {
    fail('音频播放失败，请稍后重试');
  }
}

export function prefetchClassicQuestionAudio(exercise: Exercise): void {
  const identity = exercise.bundleIdentity();
  const next = exercise.questions.slice(exercise.currentIndex, exercise.currentIndex + SOUNDS_AHEAD);
  audioPrefetchCache.prefetch(
    bundleIdentityKey(identity),
    next.map(({ audioUrl }) => audioUrl),
    () => exercise.isRunning && exercise.isIdentityCurrent(identity),
  );
}
