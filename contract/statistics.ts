import type { TodayPlan } from './vocabulary/workbook';

export const TREND_DAYS = 7;

export interface LearningStatsAnswer {
  status: 'ready';
  /** Both counts are of different words, however often each was met. */
  summary: { learned_words: number; review_words: number; streak_days: number };
  /** Every event of the diary has its day. */
  history_status: 'complete';
  missing_history_words: 0;
  history_note: '';
  period: { start: string; end: string };
  trend: { date: string; learned: number; reviewed: number }[];
  /** The books of the period; `total` is null for one that is gone. */
  details: { id: number; name: string; learned: number; reviewed: number; total: number | null }[];
  detail_note: string;
}

export interface LearningCalendarMonth {
  /** Such as "2026-03". */
  month: string;
  days: string[];
  today: string;
  history_status: 'complete';
}

export interface LearningToday {
  date: string;
  /** Exam questions. */
  answered: number;
  right: number;
  /** Of those answered, how many are in papers that are not handed in yet: they are neither right nor wrong. */
  waiting: number;
  /** Of the others; `null` while there are none. */
  accuracy: number | null;
  /** New words of every book count. `today_done`: the words learned and reviewed today. */
  plan: TodayPlan & { today_done: number };
}

export interface LearningTodaySummary {
  today: LearningToday;
}

export const LEARNING_HOME_TIP = 'learning_home';

export interface TipState {
  tip: typeof LEARNING_HOME_TIP;
  dismissed: 0 | 1;
}
