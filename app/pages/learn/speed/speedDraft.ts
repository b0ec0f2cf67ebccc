import type { SpeedItem } from '../../../../contract/vocabulary/speed';
import type { KeyValueStore } from '../../../../platform/platform';
import { type FieldsOf, recordOf, recordsOf } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { storeVerified } from '../../../utils/storage/safeStorage';
import { parseEntryIds } from '../../../utils/learning/entryIds';
import { GROUP_SIZE, type Verdict } from '../../../utils/learning/judging/judging';
import {
  learningKeys,
  readRecord,
  type SpeedScope,
  type WorkbookRestartMarker,
} from '../../../utils/learning/storageKeys';
import { normalizeSpeedItems, toNonNegativeInt } from '../../../utils/learning/speedItems';
import { type SpeedWordRow, toSpeedWord } from './speedWords';

/** What the last batch of a submission leads to: the result, or a round that stays open. */
export type FinalAction = 'complete' | 'stay';

/** A round of speed study as it stands, judgements and all. */
export interface SpeedProgress {
  group_no: number;
  total_groups: number;
  total_count: number;
  /** Of the group that is shown, and of the whole round. */
  entry_ids: number[];
  snapshot_ids: number[];
  /** What the server has confirmed so far. */
  cum_known: number;
  cum_judged: number;
  /** The time that the round was studied, in milliseconds. */
  study_ms: number;
  draft_judgments: Record<number, Verdict>;
  draft_groups: Record<number, SpeedWordRow[]>;
  /** The final submission has begun. */
  draft_frozen: boolean;
  draft_final_action: FinalAction;
  /** Each write follows the one that its page saw last: so two pages on one round can't write over each other. */
  progress_revision: number;
  confirmed_items: SpeedItem[];
}

interface SpeedDraft extends SpeedProgress {
  workbook_id: string;
  restart_generation: number;
  task_id?: number;
  group_size: number;
  /** Milliseconds. */
  saved_at: number;
}

/** When the learner last began the book anew on this phone; 0 for never. What was stored until then is void. */
export const getWorkbookRestartAt = (storage: KeyValueStore, { account, workbookId }: SpeedScope): number =>
  toNonNegativeInt(
    readRecord<WorkbookRestartMarker>(storage, learningKeys.restartMarker(account, workbookId))?.restarted_at,
  );

const storedDraft = (storage: KeyValueStore, scope: SpeedScope) =>
  readRecord<SpeedDraft>(storage, learningKeys.speedDraft(scope));

/** 0 without a draft. */
export const storedRevision = (storage: KeyValueStore, scope: SpeedScope): number =>
  toNonNegativeInt(storedDraft(storage, scope)?.progress_revision);

export const isOfScope = (
  record: FieldsOf<Pick<SpeedDraft, 'workbook_id' | 'restart_generation'>>,
  { workbookId, generation }: SpeedScope,
): boolean => String(record.workbook_id) === workbookId && Number(record.restart_generation) === generation;

/** Whether the round was begun on this phone. */
export function hasSpeedDraft(storage: KeyValueStore, scope: SpeedScope): boolean {
  const stored = storedDraft(storage, scope);
  return Boolean(stored?.draft_judgments && isOfScope(stored, scope));
}

export function writeSpeedDraft(
  storage: KeyValueStore,
  scope: SpeedScope,
  progress: SpeedProgress,
): 'written' | 'overtaken' | 'failed' {
  if (storedRevision(storage, scope) !== progress.progress_revision - 1) return 'overtaken';
  const draft: SpeedDraft = {
    workbook_id: scope.workbookId,
    restart_generation: scope.generation,
    ...(scope.taskId > 0 && { task_id: scope.taskId }),
    group_size: GROUP_SIZE,
    ...progress,
    saved_at: Date.now(),
  };
  return storeVerified(storage, learningKeys.speedDraft(scope), draft) ? 'written' : 'failed';
}

const isVerdict = (value: unknown): value is Verdict => value === 'known' || value === 'unknown';

/** `null` unless a draft is stored that is whole, and of just this round. */
export function readSpeedDraft(storage: KeyValueStore, scope: SpeedScope): SpeedProgress | null {
  const stored = storedDraft(storage, scope);
  if (!stored || !isOfScope(stored, scope) || stored.group_size !== GROUP_SIZE) return null;
  if (toNonNegativeInt(stored.saved_at) <= getWorkbookRestartAt(storage, scope)) return null;
  if (scope.taskId && stored.task_id && Number(stored.task_id) !== scope.taskId) return null;
  const groupNo = positiveId(stored.group_no);
  const listed = Array.isArray(stored.entry_ids) ? stored.entry_ids : [];
  const entryIds = parseEntryIds(listed);
  if (!groupNo || entryIds.length === 0 || entryIds.length < listed.length) return null;

  const rowsOf = (rows: unknown) =>
    recordsOf<SpeedWordRow>(rows).map((row) => ({ ...toSpeedWord(row), expanded: row.expanded === true }));
  return {
    group_no: groupNo,
    total_groups: toNonNegativeInt(stored.total_groups),
    total_count: toNonNegativeInt(stored.total_count),
    entry_ids: entryIds,
    snapshot_ids: parseEntryIds(stored.snapshot_ids),
    cum_known: toNonNegativeInt(stored.cum_known),
    cum_judged: toNonNegativeInt(stored.cum_judged),
    study_ms: toNonNegativeInt(stored.study_ms),
    draft_judgments: Object.fromEntries(
      Object.entries(recordOf(stored.draft_judgments)).flatMap(([id, verdict]) =>
        isVerdict(verdict) ? [[id, verdict]] : [],
      ),
    ),
    draft_groups: Object.fromEntries(
      Object.entries(recordOf(stored.draft_groups)).map(([no, rows]) => [no, rowsOf(rows)]),
    ),
    draft_frozen: Boolean(stored.draft_frozen),
    draft_final_action: stored.draft_final_action === 'stay' ? 'stay' : 'complete',
    progress_revision: toNonNegativeInt(stored.progress_revision),
    confirmed_items: normalizeSpeedItems(stored.confirmed_items),
  };
}
