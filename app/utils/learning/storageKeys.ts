import type { KeyValueStore } from '../../../platform/platform';
import { type Fields, type FieldsOf, isRecord } from '../records/fields';
import { safeGetStorage, safeRemoveStorage, safeSetStorage, safeStorageKeys } from '../storage/safeStorage';

export type LearningMode = 'classic' | 'speed';

type WorkbookId = string | number;

/** A key that lacks one of its owners is empty, and nothing is read or written under it. */
const owned = (key: string, ...owners: (string | number)[]): string => (owners.every(Boolean) ? key : '');

/** One round of speed study: of a task, or of words that the learner has picked. */
export interface SpeedScope {
  account: string;
  workbookId: string;
  generation: number;
  chosenIds: readonly number[];
  /** 0 without a task. */
  taskId: number;
}

const speedBookKey = (family: string, { account, workbookId, generation }: SpeedScope): string =>
  owned(`${family}_u${account}_${workbookId}_g${generation}`, account, workbookId);

function speedRoundKey(family: string, scope: SpeedScope): string {
  const { chosenIds, taskId } = scope;
  const key = speedBookKey(family, scope);
  return key && `${key}${chosenIds.length > 0 ? `_s${chosenIds.join('-')}` : ''}${taskId ? `_t${taskId}` : ''}`;
}

/** Where vocabulary study keeps its records on the device. */
export const learningKeys = {
  currentWorkbook: 'current_workbook_id',
  drillSettings: 'drillSettings',
  /** The words of the next deck of cards, from one page to the other. */
  flashcardEntries: 'flashcard_entry_ids',
  sortPreference: (account: string) => owned(`classic_sort_preference_v1_u${account}`, account),
  restartMarker: (account: string, book: WorkbookId) => owned(`workbook_restart_v2_u${account}_${book}`, account, book),
  /** Of earlier versions, which knew neither accounts nor generations. */
  legacyRestart: (book: WorkbookId) => `workbook_restart_at_${book}`,
  legacyProgressPrefix: (book: WorkbookId) => `classic_progress_${book}_`,

  preparation: (account: string, book: WorkbookId) =>
    owned(`learning_preparation_v1_u${account}_classic_${book}`, account, book),
  speedRequest: (account: string, book: WorkbookId) =>
    owned(`learning_speed_request_v1_u${account}_${book}`, account, book),
  activeTask: (account: string, mode: LearningMode, book: WorkbookId) =>
    owned(`learning_task_active_v1_u${account}_${mode}_${book}`, account, book),

  /** What the keys of all progress records of one wordbook begin with. */
  progressPrefix: (account: string, book: WorkbookId) =>
    owned(`classic_progress_v2_u${account}_${book || 'current'}_`, account),
  taskStatsPrefix: (account: string, book: WorkbookId) =>
    owned(`classic_task_stats_v2_u${account}_${book}_g`, account, book),
  taskStats: (account: string, book: WorkbookId, generation: number, taskId: number) =>
    owned(`classic_task_stats_v2_u${account}_${book}_g${generation}_t${taskId}`, account, taskId),
  legacyPurged: (account: string) => owned(`classic_legacy_invalidated_v2_u${account}`, account),

  exerciseContext: (account: string) => owned(`classic_exercise_context_v2_u${account}`, account),
  exerciseResult: (account: string) => owned(`classic_interleave_result_v2_u${account}`, account),
  exerciseResume: (account: string, generation: number, clientToken: string) =>
    owned(`classic_practice_resume_v2_u${account}_g${generation}_${clientToken}`, account),
  contentDraft: (account: string, sessionId: number) =>
    owned(`classic_content_draft_v1_u${account}_s${sessionId}`, account),

  speedDraft: (scope: SpeedScope) => speedRoundKey('speed_progress_v1', scope),
  speedRecovery: (scope: SpeedScope) => speedRoundKey('speed_submission_recovery_v4', scope),
  speedEndedTaskPrefix: (account: string) => owned(`speed_task_ended_v1_u${account}_`, account),
  speedEndedTask: (account: string, taskId: number) =>
    owned(`speed_task_ended_v1_u${account}_${taskId}`, account, taskId),
  /** Of earlier versions, and only read. */
  speedPendingSubmission: (scope: SpeedScope) => speedBookKey('speed_submit_pending_v3', scope),
  speedGroupCheckpoint: (scope: SpeedScope) => speedBookKey('speed_group_checkpoint_v2', scope),

  reviewDraft: (account: string) => owned(`review_draft_v1_u${account}`, account),
  reviewPending: (account: string) => owned(`review_pending_v1_u${account}`, account),
} as const;

/** What the keys of speed study's unsent judgements begin with, in every version. Each names its wordbook further on. */
export const speedRecordPrefixes = [
  'speed_submission_recovery_v3_',
  'speed_submission_recovery_v4_',
  'speed_submit_pending_v2_',
  'speed_submit_pending_v3_',
  'speed_group_checkpoint_v1_',
  'speed_group_checkpoint_v2_',
] as const;

/** Under `restartMarker`: tells the learning pages which round of a book is the current one. */
export interface WorkbookRestartMarker {
  restart_generation: number;
  /** Milliseconds. Speed records saved until then belong to the old round. */
  restarted_at: number;
}

/** `null` without a key, without a record, and when the storage fails. `Stored` is what was written there. */
export function readRecord<Stored = Fields>(storage: Pick<KeyValueStore, 'get'>, key: string): FieldsOf<Stored> | null {
  const stored = key && safeGetStorage(storage, key);
  return isRecord(stored) ? stored : null;
}

/** Whether the record was stored. */
export const writeRecord = (storage: Pick<KeyValueStore, 'set'>, key: string, record: object): boolean =>
  key !== '' && safeSetStorage(storage, key, record);

export function removeRecord(storage: Pick<KeyValueStore, 'remove'>, key: string): void {
  if (key) safeRemoveStorage(storage, key);
}

/** Those whose keys begin so, and that are not to be spared. Nothing goes without a prefix. */
export function removeRecords(storage: KeyValueStore, prefix: string, spares: (key: string) => boolean): void {
  const keys = prefix ? safeStorageKeys(storage).filter((key) => key.startsWith(prefix)) : [];
  for (const key of keys) if (!spares(key)) removeRecord(storage, key);
}
