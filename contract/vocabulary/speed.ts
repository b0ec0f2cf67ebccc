import type { TaskStatus } from './learning';
import type { WorkbookEntryRow } from './workbook';

/** How one word was judged in speed study. */
export interface SpeedItem {
  entry_id: number;
  /** "simple" for a known word, "newword" for an unknown one. */
  mark_type: string;
  is_star: 0 | 1;
  familiarity: number;
}

/** Of one submission. */
export const MAX_SPEED_ITEMS = 200;

export const isKnownItem = (item: SpeedItem): boolean =>
  item.mark_type !== 'newword' && item.is_star !== 1 && item.familiarity > 0;

export interface SpeedGroupAnswer {
  restart_generation: number;
  entry_total: number;
  group_no: number;
  group_total: number;
  entries: WorkbookEntryRow[];
}

/** The first group that has a word to learn. The rest is there when a task was named. */
export interface SpeedSessionAnswer extends SpeedGroupAnswer {
  task_id?: number;
  task?: { task_id: number; status: TaskStatus };
  /** All words of the task in its order, also those that are learned by now. */
  session_entry_ids?: number[];
}

/** A batch is saved whole or refused whole. */
export interface SpeedSubmitReceipt {
  formal_status: 'saved';
  saved: { entry_id: number }[];
  failed: never[];
}
