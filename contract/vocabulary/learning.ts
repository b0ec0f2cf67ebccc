import type { EntryDetailRecord } from '../dictionary';
import type { WorkbookEntryRow } from './workbook';

export const MAX_TASK_WORDS = 200;

export const entryOrders = ['normal', 'error_first', 'shuffle'] as const;
export type EntryOrder = (typeof entryOrders)[number];

export type TaskMode = 'classic' | 'speed';
export type TaskType = 'daily' | 'extra';

/** Why there is no task to be had. */
export type GateStatus = 'daily_goal_completed' | 'workbook_completed' | 'classic_content_unavailable';
export type TaskStatus = 'ready' | 'task_completed' | 'expired' | 'cancelled' | GateStatus;

interface TaskSelection {
  classic_entry_order: EntryOrder;
  /** Names the learner's own shuffle of the book; empty when the words come in the book's order. */
  global_shuffle_version: string;
}

/** Whose words these are: the app takes nothing that was prepared for another learner, book, round or day. */
interface Ownership {
  owner_id: number;
  workbook_id: number;
  restart_generation: number;
  business_date: string;
}

/** The words of a task with their cards, so that the first card needs no further request. */
export interface ClassicInitialData extends Ownership {
  task_id: number;
  entry_ids: number[];
  entries: WorkbookEntryRow[];
  details: Record<string, Omit<EntryDetailRecord, 'is_favorited'>>;
}

/** The first group of a task, whose questions are ready before the task is asked for. */
interface FirstGroup {
  prepared: 1;
  entry_order: EntryOrder;
  /** All words of the task, in the order of study. */
  entry_order_ids: number[];
  entry_ids: number[];
  /** Unix seconds. */
  expires_at: number;
}

export interface CandidateGroupRecord extends FirstGroup {
  prepare_id: number;
  candidate_token: string;
}

export interface ClassicPreparationRecord extends FirstGroup {
  preparation_token: string;
}

export interface LearningTaskRecord extends Ownership {
  /** 0, and no words, where a gate answers in the place of a task. */
  task_id: number;
  mode: TaskMode;
  task_type: TaskType;
  status: TaskStatus;
  entry_ids: number[];
  remaining_entry_ids: number[];
  meaning_pair_entry_ids: number[];
  task_count: number;
  selection_target_count: number;
  content_skipped_count: number;
  content_shortfall_count: number;
  daily_goal: number;
  learned_today: number;
  remaining_today: number;
  unlearned_count: number;
  workbook_total_count: number;
  workbook_unlearned_count: number;
  classic_question_version: 3;
  selection: TaskSelection;
  classic_initial_data?: ClassicInitialData;
  classic_preparation?: ClassicPreparationRecord;
}

export interface PreparationRecord {
  prepare_id: number;
  attempt_no: number;
  state: 'ready' | 'expired';
  /** With "ready". */
  task?: LearningTaskRecord;
}

/** The words that today's task would have now. */
export interface PreparedWords extends Ownership {
  prepare_id: number;
  entry_ids: number[];
  entries: WorkbookEntryRow[];
  meaning_pair_entry_ids: number[];
  selection: TaskSelection;
}

export interface WarmupRecord {
  prepare_id: number;
  state: 'prepared';
  prepared_data: PreparedWords;
}
