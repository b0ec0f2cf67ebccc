/*
 * Ends a speed round in one of two ways: a finished one opens its result page, and one whose task
 * is over on the server is archived on the phone. Both let go of the draft, the recovery record
 * and the reference to the task, but only after the step that replaces them has succeeded.
 * `forgetTask` then resets the round in memory for an archived task.
 */
import { platform } from '../../../../platform/current';
import { openRoundResult } from '../../../utils/learning/roundEnd';
import { saveRoundSummary } from '../../../utils/learning/roundSummary';
import { clearSpeedRecovery, isSettledWith } from './speedRecovery';
import { learningKeys, readRecord, removeRecord, removeRecords } from '../../../utils/learning/storageKeys';
import { readActiveTaskId } from '../../../utils/learning/task/activeTask';
import { type LearningMoment, trackLearning } from '../../../utils/learning/roundTracking';
import { storeVerified } from '../../../utils/storage/safeStorage';
import { toast } from '../../../utils/toast';
import { countStudyTime, freshRound, isCurrentSpeedIdentity, scopeOf, type SpeedRound, taskIdOf } from './round';

export function trackRound(round: SpeedRound, moment: LearningMoment): void {
  const counts = { word_count: round.cumJudged, known_count: round.cumKnown };
  trackLearning('speed', moment, moment === 'start' ? {} : counts, round.workbookId);
}

/** The result is that of the whole round, what can be shared that of this visit. The phone forgets the round only once the result is open. */
export async function completeSession(round: SpeedRound): Promise<void> {
  // Keeps a second call from opening the result twice. The flag is lifted only when opening fails,
  // so that the learner can try again.
  if (round.completingSession) return;
  round.completingSession = true;
  trackRound(round, 'finish');
  const { storage } = platform;
  const { cumJudged: learned, cumKnown: correct } = round;
  const total = round.totalCount || learned;
  const studyMs = countStudyTime(round);
  // The counts from before this visit are taken off for the summary: with 30 judged now and 10
  // before, the result says 30 and the shared picture 20.
  const { cum_judged = 0, cum_known = 0, study_ms = 0 } = round.before ?? {};
  const summary = {
    mode: 'speed',
    wordCount: learned - cum_judged,
    totalCount: learned - cum_judged,
    correctCount: correct - cum_known,
    durationSec: Math.round((studyMs - study_ms) / 1000),
  };
  try {
    await openRoundResult({
      mode: 'speed',
      learned,
      total,
      correct,
      duration: Math.round(studyMs / 1000),
      round_result_id: saveRoundSummary(storage, summary, round.loginEpoch),
      task_id: taskIdOf(round),
    });
  } catch {
    round.completingSession = false;
    return toast('结果已保存，完成页打开失败，请重试');
  }
  round.clearDailyTaskReference();
  removeRecord(storage, learningKeys.speedDraft(scopeOf(round)));
  // A record that isn't confirmed as complete stays, since it may still hold judgements to send.
  if (isSettledWith(round.speedRecovery, 'complete')) clearSpeedRecovery(storage, scopeOf(round));
}

/** The next load asks for a new task. */
export function forgetTask(round: SpeedRound): void {
  round.dailyTask = null;
  round.dailyTaskRequest = null;
  round.clearDailySpeedRequestReference();
  Object.assign(round, freshRound());
}

/** Keeps what the phone has of a task that is over in one record, the last of its kind, and lets go of it. Answers whether both were done. */
export function archiveEndedSpeedTask(round: SpeedRound, reason: string): boolean {
  const { storage } = platform;
  // Taken once at the start: the removals below still need the old task's keys.
  const scope = scopeOf(round);
  const activeTaskId = () => readActiveTaskId(storage, round.dailyTaskResumeKey());
  // The phone may refer to this task or to none. A reference to another task means that a newer
  // one has begun, which must not be cleared.
  if (!isCurrentSpeedIdentity(round) || !scope.taskId || ![0, scope.taskId].includes(activeTaskId())) return false;
  const archive = {
    task_id: scope.taskId,
    workbook_id: scope.workbookId,
    reason,
    progress: readRecord(storage, learningKeys.speedDraft(scope)),
    recovery: readRecord(storage, learningKeys.speedRecovery(scope)),
    resolved_at: Date.now(),
  };
  const archiveKey = learningKeys.speedEndedTask(scope.account, scope.taskId);
  // Nothing is removed until the archive is known to be stored.
  if (!storeVerified(storage, archiveKey, archive)) return false;
  removeRecords(storage, learningKeys.speedEndedTaskPrefix(scope.account), (key) => key === archiveKey);
  round.clearDailyTaskReference();
  // If the reference is still there, the draft and the recovery record are kept, and the caller
  // learns that the task was not let go.
  if (activeTaskId()) return false;
  removeRecord(storage, learningKeys.speedDraft(scope));
  clearSpeedRecovery(storage, scope);
  forgetTask(round);
  return true;
}
