/*
 * Builds the four daily tasks from the learner's figures for today. Both word tasks share one
 * calculation, the quiz counts answers against a fixed goal, and the check-in follows from having
 * studied at all. Figures pass through finite before they are compared.
 */
import type { LearningToday } from '../../../../contract/statistics';
import { clamp } from '../../../../contract/arithmetic';
import { type FieldsOf, recordOf } from '../../../utils/records/fields';
import { finite } from '../../../utils/records/numbers';

export interface DailyTaskItem {
  key: 'new' | 'review' | 'quiz' | 'checkin';
  name: string;
  cur: number;
  /** 0 for a task without a count, or with nothing to do. */
  goal: number;
  sub: string;
  done: boolean;
  color: string;
  /** The tab on which it is done; empty where there is nothing to go for. */
  tab: string;
}

/** However large the day's plan, so many words do for a task. */
const MOST_WORDS = 10;
const QUESTIONS = 5;

const VOCABULARY_TAB = '/pages/practice/index';

/**
 * The goal is capped but the count is not: 12 of 50 planned words reads 12/10 and is done. With
 * nothing planned the idle text shows and the task is not done, although 0 words would reach a
 * goal of 0.
 */
function wordTask(count: unknown, planned: unknown, verb: string, idle: string) {
  const [cur, goal] = [finite(count), clamp(finite(planned), 0, MOST_WORDS)];
  const sub = goal > 0 ? `${verb} ${cur}/${goal} 词` : idle;
  return { cur, goal, sub, done: goal > 0 && cur >= goal, tab: VOCABULARY_TAB };
}

export function dailyTasks(today: FieldsOf<LearningToday>): DailyTaskItem[] {
  const plan = recordOf<LearningToday['plan']>(today.plan);
  // The second field of each pair serves only where the first is null or absent; a 0 in the first
  // is kept.
  const [newDone, newTotal] = [plan.new_done ?? plan.new_learn, plan.new_total ?? plan.new_learn_goal];
  const answered = finite(today.answered);
  const review = wordTask(plan.review_done, plan.review_total, '已复习', '暂无待复习词汇');
  // One word or one answer is enough.
  const hasStudied = finite(plan.today_done) > 0 || answered > 0;
  // In the review task the tab follows the spread, so that it can empty the one from wordTask when
  // nothing is due.
  return [
    { key: 'new', name: '背新词', color: '#1ba874', ...wordTask(newDone, newTotal, '已学', '先去选择词本开始背词') },
    {
      key: 'review',
      name: '复习巩固',
      color: '#8b5cf6',
      ...review,
      tab: review.goal > 0 ? review.tab : '',
    },
    {
      key: 'quiz',
      name: '做题练习',
      color: '#3b82f6',
      cur: answered,
      goal: QUESTIONS,
      sub: `今日做题 ${answered}/${QUESTIONS} 题`,
      done: answered >= QUESTIONS,
      tab: '/pages/quiz/index',
    },
    {
      key: 'checkin',
      name: '每日打卡',
      color: '#f59e0b',
      cur: 0,
      goal: 0,
      sub: hasStudied ? '今日已打卡，继续保持！' : '今日还未学习，快开始吧',
      done: hasStudied,
      tab: '',
    },
  ];
}
