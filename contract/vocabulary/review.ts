import type { WorkbookEntryRow } from './workbook';

type Flag = 0 | 1;

/** The most rows of one page of the queue. */
export const REVIEW_PAGE_ROWS = 200;

export type ReviewResult = 'known' | 'unknown';

export interface ReviewQueueRow extends WorkbookEntryRow {
  engine: 'v1';
  task_kind: 'scheduled_review' | 'same_day_second';
  /** The same until the task is answered. */
  task_key: string;
  /** Of the queue. */
  business_date: string;
  due: Flag;
  /** Below 0 for a word that is overdue. */
  days_from_today: number;
}

export interface ReviewQueuePage {
  engine_enabled: 1;
  business_date: string;
  /** Names the state of the schedule: the pages after the first are asked for with it. */
  queue_token: string;
  list: ReviewQueueRow[];
  has_more: boolean;
  v1_due_count: number;
  /** Words of older schedules, of which there are none. */
  recovery_due_count: 0;
  legacy_due_count: 0;
  /** Over all pages. The week holds today and tomorrow too. */
  window_counts: Record<'today' | 'tomorrow' | 'week', number>;
}

export type ReviewSubmission = {
  /** Reviews belong to no book. */
  workbook_id: 0;
  entry_id: number;
  result: ReviewResult;
  task_key: string;
  business_date: string;
  client_token: string;
};

export interface ReviewReceipt extends Pick<ReviewSubmission, 'entry_id' | 'result' | 'task_key' | 'business_date'> {
  outcome: 'review_node_completed' | 'review_not_remembered';
  counted_as_review_completed_today: Flag;
  /** The word is to be asked once more today, under `next_task_key`. */
  requeue_same_day: Flag;
  next_task_key: string;
}
