/*
 * Turns the outcome of a round into what a result page can show: figures from the address, and a
 * checked completion from an untyped task record. The address is read leniently, with a fallback
 * for each unusable number, while the task record is read strictly and throws on a wrong id,
 * status or count. Title and subtitle are chosen from the checked completion alone, by tests whose
 * order decides which text wins.
 */
import { clamp } from '../../../../contract/arithmetic';
import type { LearningTaskRecord, TaskStatus, TaskType } from '../../../../contract/vocabulary/learning';
import type { PageQuery } from '../../../../platform/platform';
import { isTaskStatus } from '../../../utils/learning/task/learningTask';
import { countOf } from '../../../utils/records/numbers';
import { type NameIn, recordOf } from '../../../utils/records/fields';
import { decodeText } from '../../../utils/text/decodeText';

/** What a round came to, from the address of its result page. */
export function readRoundFigures(query: PageQuery) {
  // Missing, blank or non-numeric text gives `usual`. The text '0' is not blank, so it passes as a
  // real 0, and '-3' passes too; the bounds are set further down.
  const number = (name: string, usual = 0): number => {
    const text = decodeText(query[name]).trim();
    return text && Number.isFinite(Number(text)) ? Number(text) : usual;
  };
  const learned = number('learned');
  const total = number('total', learned);
  const correct = number('correct', learned);
  // A total of 0 gives way to the learned count, so `words` is 0 only when both are.
  const words = total || learned;
  const questions = number('question_total');
  // Questions replace both halves of the fraction: 7 right of 9 give round(700 / 9) = 78, whatever
  // the word counts say.
  const [right, of] = questions > 0 ? [number('question_correct'), questions] : [correct, words];
  const mastered = Math.max(0, correct);
  return {
    learned,
    total,
    mastered,
    needReview: Math.max(0, words - mastered),
    /** Whole percent: of the questions where there were any, else of the words. */
    correctRate: of ? clamp(Math.round((right * 100) / of), 0, 100) : 0,
    durationText: durationText(Math.max(0, Math.round(number('duration')))),
  };
}

/**
 * Minutes are rounded: 59 gives 59秒, 60 gives 1分钟, 90 gives 2分钟, and 0 gives 0分钟.
 */
const durationText = (seconds: number): string =>
  seconds > 0 && seconds < 60 ? `${seconds}秒` : `${Math.round(seconds / 60)}分钟`;

/** How the day's task stands after the round. */
export interface TaskCompletion {
  type: TaskType;
  status: TaskStatus;
  dailyGoal: number;
  learnedToday: number;
  remainingToday: number;
  taskFinished: boolean;
  workbookFinished: boolean;
}

export function readTaskCompletion(data: unknown, taskId: number): TaskCompletion {
  const state = recordOf<LearningTaskRecord>(data);
  const { task_type: type, status } = state;
  const isKnown =
    isTaskStatus(status) && status !== 'classic_content_unavailable' && (type === 'daily' || type === 'extra');
  // The id is compared as a number, so one that came as text still matches, and the record of
  // another task is refused.
  if (!isKnown || Number(state.task_id) !== taskId) throw new Error('invalid_learning_task_state');
  const required = (name: NameIn<LearningTaskRecord>): number => {
    const count = countOf(state[name]);
    if (count === null) throw new Error('invalid_learning_task_count');
    return count;
  };

  const taskFinished =
    status === 'task_completed' || status === 'daily_goal_completed' || status === 'workbook_completed';
  // `unlearned_count` is asked for first, so a bad one throws even when the task is unfinished.
  // The book's own count may be null, which is not 0 and so never passes for a finished book.
  const hasNoWordsLeft = required('unlearned_count') === 0 && countOf(state.workbook_unlearned_count) === 0;
  return {
    type,
    status,
    dailyGoal: required('daily_goal'),
    learnedToday: required('learned_today'),
    remainingToday: required('remaining_today'),
    taskFinished,
    workbookFinished: taskFinished && hasNoWordsLeft && Boolean(countOf(state.workbook_total_count)),
  };
}

const isGoalReached = ({ type, remainingToday }: TaskCompletion): boolean => type === 'daily' && remainingToday === 0;

/**
 * Expired and cancelled are tested first, since a daily task with 0 words remaining would
 * otherwise be given the title of a reached goal.
 */
export function completionTitle(task: TaskCompletion): string {
  if (task.status === 'expired') return '今日任务已过期';
  if (task.status === 'cancelled') return '本轮学习已结束';
  if (isGoalReached(task)) return '今日目标已完成';
  if (!task.taskFinished) return '本轮学习尚未完成';
  if (task.type === 'extra') return '额外学习完成';
  return task.status === 'workbook_completed' && task.workbookFinished ? '词书学习完成' : '本轮学习完成';
}

export function completionSubtitle(task: TaskCompletion): string {
  if (task.status === 'expired') return '请返回背词首页，查看新一天的学习任务';
  if (task.status === 'cancelled') return '已完成的学习记录已保留，请返回背词首页';
  if (task.workbookFinished) return '本词书已全部学完。';
  if (task.type === 'extra' && task.taskFinished) return '';
  if (isGoalReached(task)) return '今天的学习目标已达成，辛苦了！';
  // Only an unfinished extra task gets here with 0 remaining, as a daily one has returned on the
  // line before.
  if (task.remainingToday === 0) return '今日目标已达成，余下的单词留到以后学习';
  return `今日还需学习 ${task.remainingToday} 词，可返回背词首页继续`;
}
