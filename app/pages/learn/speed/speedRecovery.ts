import { isKnownItem, type SpeedItem } from '../../../../contract/vocabulary/speed';
import type { KeyValueStore } from '../../../../platform/platform';
import { type FieldsOf, recordOf, textIn } from '../../../utils/records/fields';
import { safeGetStorage, storeVerified } from '../../../utils/storage/safeStorage';
import { learningKeys, removeRecord, type SpeedScope } from '../../../utils/learning/storageKeys';
import { getWorkbookRestartAt } from './speedDraft';
import {
  isConsistentSpeedAction,
  mergeSpeedItems,
  normalizeSpeedAction,
  normalizeSpeedItems,
  speedClientTokenPattern,
  type SpeedSubmitAction,
  toNonNegativeInt,
  toPositiveId,
} from '../../../utils/learning/speedItems';

/** One batch of judgements: stored before it is sent, and sent again under its token until the server has confirmed every item. */
export type SpeedSubmissionRecovery = {
  schema: 4;
  state: 'pending' | 'confirmed';
  workbook_id: string;
  task_id?: number;
  restart_generation: number;
  group_no: number;
  next_group_no: number;
  action: SpeedSubmitAction;
  items: SpeedItem[];
  /** These and the two counts hold what was confirmed before the batch; once it is confirmed, they hold it too. */
  confirmed_items: SpeedItem[];
  /** Wait for the next batch. Only earlier versions queued any. */
  queued_items: SpeedItem[];
  client_token: string;
  cum_known: number;
  cum_judged: number;
  saved_at: number;
  confirmed_at?: number;
};

export const RECORD_LIFE_MS = 86_400_000;

/** A record from further ahead was written under a clock that can't be trusted. */
const CLOCK_SLACK_MS = 300_000;

export function newSpeedBatchToken({ workbookId, generation }: SpeedScope, groupNo: number): string {
  const book = workbookId.replace(/[^\w-]/g, '').slice(0, 16) || 'wb';
  return `speed_${book}_g${generation}_${groupNo}_${Date.now()}_${Math.random().toString(36).slice(2, 10)}`.slice(
    0,
    64,
  );
}

/** A pending record of these fields; `null` when they make none that could be sent. */
export function buildSpeedRecovery(
  input: FieldsOf<SpeedSubmissionRecovery>,
  savedAt: number,
): SpeedSubmissionRecovery | null {
  const action = normalizeSpeedAction(input.action);
  const taskId = toPositiveId(input.task_id);
  if (!action) return null;
  const record: SpeedSubmissionRecovery = {
    schema: 4,
    state: 'pending',
    workbook_id: textIn(input, 'workbook_id'),
    ...(taskId > 0 && { task_id: taskId }),
    restart_generation: toNonNegativeInt(input.restart_generation),
    group_no: toPositiveId(input.group_no),
    next_group_no: toNonNegativeInt(input.next_group_no),
    action,
    items: normalizeSpeedItems(input.items),
    confirmed_items: normalizeSpeedItems(input.confirmed_items),
    queued_items: normalizeSpeedItems(input.queued_items),
    client_token: textIn(input, 'client_token'),
    cum_known: toNonNegativeInt(input.cum_known),
    cum_judged: toNonNegativeInt(input.cum_judged),
    saved_at: savedAt,
  };
  const isWhole = record.workbook_id !== '' && record.group_no > 0 && record.items.length > 0;
  const isSound =
    speedClientTokenPattern.test(record.client_token) &&
    isConsistentSpeedAction(action, record.group_no, record.next_group_no);
  return isWhole && isSound ? record : null;
}

export const confirmedRecovery = (pending: SpeedSubmissionRecovery, now: number): SpeedSubmissionRecovery => ({
  ...pending,
  state: 'confirmed',
  confirmed_items: mergeSpeedItems(pending.confirmed_items, pending.items),
  cum_known: pending.cum_known + pending.items.filter(isKnownItem).length,
  cum_judged: pending.cum_judged + pending.items.length,
  saved_at: now,
  confirmed_at: now,
});

/** It holds judgements of which the server may not know. */
export const hasUnsentItems = (record: SpeedSubmissionRecovery | null): boolean =>
  record !== null && (record.state === 'pending' || record.queued_items.length > 0);

/** The server has all of it, and this is what follows. */
export const isSettledWith = (record: SpeedSubmissionRecovery | null, action: SpeedSubmitAction): boolean =>
  record?.action === action && !hasUnsentItems(record);

/** Unsent judgements never grow too old. */
function normalizeSpeedRecovery(value: unknown, workbookId: string, now: number): SpeedSubmissionRecovery | null {
  const stored = recordOf<SpeedSubmissionRecovery>(value);
  const { state } = stored;
  if (stored.schema !== 4 || (state !== 'pending' && state !== 'confirmed')) return null;
  const built = buildSpeedRecovery(stored, toNonNegativeInt(stored.saved_at));
  if (built?.workbook_id !== workbookId || !built.saved_at || built.saved_at > now + CLOCK_SLACK_MS) return null;
  if (state === 'pending') return built;
  const record = { ...built, state, confirmed_at: toNonNegativeInt(stored.confirmed_at) } as const;
  return hasUnsentItems(record) || now - record.saved_at <= RECORD_LIFE_MS ? record : null;
}

/** A record that is void is removed. One of another task throws what the learner is told. */
export function readSpeedRecovery(storage: KeyValueStore, scope: SpeedScope): SpeedSubmissionRecovery | null {
  const key = learningKeys.speedRecovery(scope);
  const stored = key && safeGetStorage(storage, key);
  if (!stored) return null;
  const record = normalizeSpeedRecovery(stored, scope.workbookId, Date.now());
  if (record && scope.taskId && record.task_id !== scope.taskId)
    throw new Error('待保存结果与当前任务不一致，请重新进入');
  if (record && record.saved_at > getWorkbookRestartAt(storage, scope)) return record;
  removeRecord(storage, key);
  return null;
}

/** A page may write over the record of another batch only when that is confirmed, and is the one that the page holds. */
export const blocksBatch = (
  stored: SpeedSubmissionRecovery | null,
  held: SpeedSubmissionRecovery | null,
  token: string,
): boolean =>
  stored !== null &&
  stored.client_token !== token &&
  (stored.state === 'pending' || stored.client_token !== held?.client_token);

export const writeSpeedRecovery = (
  storage: KeyValueStore,
  scope: SpeedScope,
  record: SpeedSubmissionRecovery,
): boolean => storeVerified(storage, learningKeys.speedRecovery(scope), record);

/** Whether it is gone. */
export function clearSpeedRecovery(storage: KeyValueStore, scope: SpeedScope): boolean {
  const key = learningKeys.speedRecovery(scope);
  removeRecord(storage, key);
  return !safeGetStorage(storage, key);
}
