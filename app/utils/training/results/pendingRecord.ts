import type { TrainingKind, TrainingResultItem } from '../../../../contract/vocabulary/training';
import type { KeyValueStore } from '../../../../platform/platform';
import { accountIdOf, readUserInfo } from '../../login/storedLogin';
import { isRecord, recordOf } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { isSoundReviewRecord, type TrainingReviewPendingRecord } from './reviewRecord';

export type TrainingBatchRecord = {
  /** The key under which it lies, and the only one under which it is ever used. */
  account_key: string;
  client_token: string;
  workbook_id: number;
  items: TrainingResultItem[];
  /** Of a record that goes in chunks: so many items are confirmed. */
  chunk_cursor?: number;
  /** The server has refused it for good, with `error_code`. */
  unrecoverable?: true;
  error_code?: string;
};

/** A finished round that the server has not confirmed yet. There is at most one for each account and kind. */
export type TrainingPendingRecord = TrainingBatchRecord | TrainingReviewPendingRecord;

export const isReviewRecord = (record: TrainingPendingRecord | null): record is TrainingReviewPendingRecord =>
  record !== null && 'review_version' in record && record.review_version === 1;

/** Why sending it again is of no use, if it is. A review record that is damaged can no more be sent than a stale one. */
export function hopelessReason(record: TrainingPendingRecord | null): 'stale' | 'unrecoverable' | null {
  if (isReviewRecord(record)) return record.stale === true || !isSoundReviewRecord(record) ? 'stale' : null;
  return record?.unrecoverable === true ? 'unrecoverable' : null;
}

/** Empty when nobody is logged in. */
export function trainingPendingKey(storage: KeyValueStore, kind: TrainingKind): string {
  const account = positiveId(accountIdOf(readUserInfo(storage)));
  return account ? `training_pending_v1_u${account}_${kind}` : '';
}

export function readPendingRecord(storage: KeyValueStore, key: string): TrainingPendingRecord | null {
  const stored = recordOf<TrainingPendingRecord>(key && storage.get(key));
  const { account_key: owner, client_token: token, items } = stored;
  const isWhole = Array.isArray(items) && items.length > 0 && typeof token === 'string' && token !== '';
  return isWhole && owner === key ? (stored as TrainingPendingRecord) : null;
}

const canonicalJson = (value: unknown): string | undefined =>
  JSON.stringify(value, (_name, part: unknown) =>
    isRecord(part) ? Object.fromEntries(Object.entries(part).sort(([one], [other]) => (one < other ? -1 : 1))) : part,
  );

/** Throws unless the storage gives back what was written. */
export function persistTrainingPendingRecord(storage: KeyValueStore, record: TrainingPendingRecord): void {
  storage.set(record.account_key, record);
  if (canonicalJson(storage.get(record.account_key)) !== canonicalJson(record)) throw new Error('local_save_failed');
}

/** Throws unless it is gone. */
export function removePendingRecord(storage: KeyValueStore, key: string): void {
  storage.remove(key);
  if (storage.get(key)) throw new Error('local_remove_failed');
}
