import { type LearningTaskRecord, MAX_TASK_WORDS, type TaskStatus } from '../../../../contract/vocabulary/learning';
import { countOf } from '../../records/numbers';
import { type FieldsOf, type NameIn, recordOf } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { allAmong, hasRepeats } from '../entryIds';

export const CLASSIC_QUESTION_VERSION = 3;

const taskStatuses = [
  'ready',
  'task_completed',
  'daily_goal_completed',
  'workbook_completed',
  'classic_content_unavailable',
  'expired',
  'cancelled',
] as const satisfies readonly TaskStatus[];

/** The words that a learner is to learn now, or why there are none. The other fields stay as the server sent them. */
export interface LearningTask extends FieldsOf<LearningTaskRecord> {
  /** 0 when the answer only says why there is nothing to learn. */
  task_id: number;
  status: TaskStatus;
  restart_generation: number;
  entry_ids: number[];
  /** Words whose only two questions give each other away: they need a group of six or more. */
  meaning_pair_entry_ids: number[];
  task_count: number;
  selection_target_count: number;
  daily_goal: number;
  learned_today: number;
  remaining_today: number;
  unlearned_count: number;
  content_skipped_count: number;
  content_shortfall_count: number;
}

export const TASK_CHANGED = '学习任务已变化，请返回重新进入';
export const TASK_ENDED = '本次学习任务已结束，请返回重新进入';

export const isTaskStatus = (value: unknown): value is TaskStatus => taskStatuses.includes(value as TaskStatus);

/** There is nothing to study, but the learner can be offered something. */
export const opensDailyGate = (status: TaskStatus): boolean =>
  status === 'daily_goal_completed' || status === 'workbook_completed' || status === 'classic_content_unavailable';

function checked(count: number | null, text: string): number {
  if (count === null) throw new Error(text);
  return count;
}

/** Throws what the learner is told. The order of the checks decides the text. */
export function normalizeLearningTask(answer: unknown): LearningTask {
  const data = recordOf<LearningTaskRecord>(answer);
  const { status } = data;
  if (!isTaskStatus(status)) throw new Error('今日学习任务暂不可用，请稍后重试');

  const ids = Array.isArray(data.entry_ids) ? data.entry_ids.map(positiveId) : [];
  const taskId = Number(data.task_id ?? 0);
  const fitsStatus =
    status === 'classic_content_unavailable'
      ? data.mode === 'classic' && taskId === 0 && ids.length === 0
      : status !== 'ready' || (positiveId(taskId) > 0 && ids.length > 0);
  if (ids.includes(0) || hasRepeats(ids) || countOf(data.task_count ?? 0) !== ids.length || !fitsStatus) {
    throw new Error('今日学习范围校验失败，请返回重试');
  }

  const { meaning_pair_entry_ids: listed = [] } = data;
  const pairs = Array.isArray(listed) ? listed.map(positiveId) : null;
  if (!pairs || !allAmong(pairs, ids) || hasRepeats(pairs)) throw new Error('本次学习题型范围校验失败，请返回重试');

  const progress = (name: NameIn<LearningTaskRecord>) =>
    checked(data[name] === null ? 0 : countOf(data[name]), '今日学习进度暂不可用，请稍后重试');
  const amount = (name: NameIn<LearningTaskRecord>, usual: number) =>
    checked(data[name] === undefined ? usual : countOf(data[name]), '本次学习数量暂不可用，请稍后重试');
  return {
    ...data,
    status,
    task_id: taskId,
    entry_ids: ids,
    task_count: ids.length,
    meaning_pair_entry_ids: pairs,
    daily_goal: progress('daily_goal'),
    learned_today: progress('learned_today'),
    remaining_today: progress('remaining_today'),
    unlearned_count: progress('unlearned_count'),
    restart_generation: progress('restart_generation'),
    selection_target_count: amount('selection_target_count', ids.length),
    content_skipped_count: amount('content_skipped_count', 0),
    content_shortfall_count: amount('content_shortfall_count', 0),
  };
}

/** A classic task of this wordbook that can be studied now. */
export const isReadyClassicTask = (task: LearningTask, workbookId: string | number): boolean =>
  task.status === 'ready' && task.mode === 'classic' && String(task.workbook_id) === String(workbookId);

export function validateExtraLearningCount(count: unknown, max = MAX_TASK_WORDS): number {
  const chosen = positiveId(count);
  if (!chosen || chosen > Math.min(MAX_TASK_WORDS, max)) throw new Error('请选择有效的额外学习数量');
  return chosen;
}
