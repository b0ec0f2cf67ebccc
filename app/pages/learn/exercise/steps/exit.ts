import { platform } from '../../../../../platform/current';
import { whileTelling } from '../../../../utils/async/whileTelling';
import { readToken } from '../../../../utils/login/storedLogin';
import { audioPrefetchCache } from '../../../../utils/learning/caches/audioPrefetch';
import { goToVocabularyHome } from '../../../../utils/learning/roundEnd';
import type { Exercise } from '../exercise';
import { isMissingSession } from '../failures';
import { endSession } from '../requests';
import { stopQuestionAudio } from './questionAudio';
import { resetWrongWordCard } from './wrongCard';

const LEAVING = '正在结束本轮练习…';

/** Ends the session on the server and leaves. The learner stays when the server does not confirm it, but only once. */
export async function exitPractice(exercise: Exercise): Promise<void> {
  audioPrefetchCache.clear();
  if (!exercise.isRunning) return;
  const isForeign = !exercise.isSameAccount() || !readToken(platform.storage) || !exercise.isFenceCurrent();
  if (exercise.identityInvalid || isForeign) return leaveAtOnce(exercise, 'keep resume');

  resetWrongWordCard(exercise);
  stopQuestionAudio(exercise);
  exercise.exiting = true;
  // Should the exit fail, there is nothing left to send again.
  if (exercise.outbox?.paused) exercise.submitError = '';
  exercise.dropOutbox();

  const sessionId = exercise.sessionId || exercise.resumedSessionId();
  if (sessionId) return cancelClassicSessionAndLeave(exercise, sessionId);
  if (!exercise.creatingSeq) return leaveAtOnce(exercise);
  exercise.exitAfterSessionReady = true;
  platform.ui.toast({ title: LEAVING });
}

export async function cancelClassicSessionAndLeave(exercise: Exercise, sessionId: number): Promise<void> {
  try {
    const hasEnded = await whileTelling(exercise.host, LEAVING, () => endSession(sessionId));
    if (!hasEnded) throw new Error('classic_session_exit_unconfirmed');
  } catch (failure) {
    if (!exercise.sessionFinished && !isMissingSession(failure)) return exitFailed(exercise, failure);
  }
  completeClassicExit(exercise);
}

export function exitFailed(exercise: Exercise, failure: unknown): void {
  console.error('[exercise] exit practice failed', failure);
  // Without a network nobody would get out. The session waits on the server, as after a restart of the app.
  if (exercise.exitRefused) return leaveAtOnce(exercise, 'keep resume');
  exercise.exitRefused = true;
  exercise.exitAfterSessionReady = false;
  exercise.exiting = false;
  platform.ui.toast({ title: '退出失败，请检查网络后重试' });
}

/** Without a word to the server, and without waiting for a load. */
export function leaveAtOnce(exercise: Exercise, resume?: 'keep resume'): void {
  exercise.loadSeq += 1;
  exercise.loading = false;
  exercise.recovering = false;
  completeClassicExit(exercise, resume);
}

export function completeClassicExit(exercise: Exercise, resume?: 'keep resume'): void {
  if (exercise.sessionFinished) return;
  exercise.outbox?.stop();
  exercise.sessionFinished = true;
  exercise.exitAfterSessionReady = false;
  exercise.exiting = false;
  resetWrongWordCard(exercise);
  stopQuestionAudio(exercise);
  if (!resume) exercise.clearResume();
  void goToVocabularyHome();
}
