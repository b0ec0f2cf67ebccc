import { markRaw } from 'vue';
import { platform } from '../../../../platform/current';
import { workbookApi } from '../../../api/workbookApi';
import { endedSpeedTaskReason } from './speedAnswers';
import { hasSpeedDraft, readSpeedDraft } from './speedDraft';
import { hasUnsentItems, isSettledWith } from './speedRecovery';
import { readActiveTaskId } from '../../../utils/learning/task/activeTask';
import { type LearningTask, normalizeLearningTask } from '../../../utils/learning/task/learningTask';
import { toast } from '../../../utils/toast';
import { type Batch, knownRecovery, newBatch, storedRecovery, submitItems } from './batch';
import { archiveEndedSpeedTask } from './ending';
import { takeProgress } from './progress';
import {
  applyConfirmedEntryItems,
  buildItems,
  freshRound,
  isCurrentSpeedIdentity,
  markedGeneration,
  scopeOf,
  type SpeedRound,
} from './round';
import { applyConfirmedRecovery } from './submission';

/** What becomes of the task of the last visit: the round goes on with it, a new one takes its place, or the load ends here. */
type Sequel = 'resume' | 'replace' | 'stop';

/** Whether the page now holds a task to study. */
export async function prepareDailySpeedTask(round: SpeedRound): Promise<boolean> {
  const taskId = readActiveTaskId(platform.storage, round.dailyTaskResumeKey());
  const sequel = taskId ? await takeUpTask(round, taskId) : 'replace';
  if (sequel !== 'replace') return sequel === 'resume';
  round.dailyTask = null;
  Object.assign(round, freshRound());
  return round.requestDailyLearningTask();
}

/** Of a task that the server no longer tells of, only the id is known. */
const lostTask = (task_id: number, restart_generation: number): LearningTask =>
  normalizeLearningTask({
    task_id,
    restart_generation,
    status: 'cancelled',
    daily_goal: 0,
    learned_today: 0,
    remaining_today: 0,
    unlearned_count: 0,
  });

async function readTask(round: SpeedRound, taskId: number): Promise<{ task: LearningTask; endedBy: string }> {
  try {
    const { data } = await workbookApi.learningTaskState({ task_id: taskId }, { silent: true });
    const task = normalizeLearningTask(data);
    if (task.mode !== 'speed' || String(task.workbook_id) !== round.workbookId)
      throw new Error('上次学习任务已变化，请返回重新进入');
    return { task, endedBy: ['expired', 'cancelled'].includes(task.status) ? `learning_task_${task.status}` : '' };
  } catch (failure) {
    const endedBy = endedSpeedTaskReason(failure);
    if (!endedBy) throw failure;
    return { task: lostTask(taskId, round.restartGeneration), endedBy };
  }
}

async function takeUpTask(round: SpeedRound, taskId: number): Promise<Sequel> {
  const { task, endedBy } = await readTask(round, taskId);
  if (!isCurrentSpeedIdentity(round)) return 'stop';
  round.dailyTask = markRaw(task);
  // With the generation of a task from before a restart on this phone, the page would count as outdated and could not even archive it.
  round.restartGeneration = Math.max(task.restart_generation, markedGeneration(round));
  if (endedBy) {
    round.endedTaskRecoveryRequired = true;
    round.totalCount = task.task_count;
    return recoverEndedSpeedTask(round, endedBy);
  }

  const record = storedRecovery(round);
  if (record && (hasUnsentItems(record) || record.action === 'complete')) {
    round.recoveringDailyPending = true;
    round.currentGroup = record.group_no;
    return 'resume';
  }
  return task.status === 'ready' && hasSpeedDraft(platform.storage, scopeOf(round)) ? 'resume' : 'replace';
}

/** What the task's draft holds and the server doesn't. */
function draftBatch(round: SpeedRound): Batch | null {
  const draft = readSpeedDraft(platform.storage, scopeOf(round));
  const record = round.speedRecovery;
  if (!draft || isSettledWith(record, 'complete')) return null;
  takeProgress(round, draft);
  if (record) applyConfirmedEntryItems(round, record.confirmed_items);
  const items = buildItems(round);
  return items.length > 0 ? newBatch(round, items, 'stay') : null;
}

/** What was judged counts, whatever has become of the task. A batch without an answer is sent again: it may not have arrived. */
async function recoverEndedSpeedTask(round: SpeedRound, reason: string): Promise<Sequel> {
  const stored = storedRecovery(round);
  round.speedRecovery = stored;
  const batch = stored?.state === 'pending' ? stored : draftBatch(round);
  if (batch) {
    const confirmed = await submitItems(round, batch);
    if (!round.dailyTask || round.restartInitialization) return 'stop';
    if (!confirmed) throw new Error('上次保存结果尚未确认，请检查网络后重新加载');
  }
  const record = knownRecovery(round);
  if (record && isSettledWith(record, 'complete')) {
    await applyConfirmedRecovery(round, record);
    return 'stop';
  }
  retireTask(round, reason);
  return 'replace';
}

export function retireTask(round: SpeedRound, reason: string): void {
  if (!archiveEndedSpeedTask(round, reason)) throw new Error('旧任务进度暂无法安全暂存，请重试');
  toast('上次任务已结束，旧草稿已保留，正在重新安排');
}
