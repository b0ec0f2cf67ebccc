/*
 * Reads two kinds of stored record, a sent group without an answer and a pointer to the next
 * group, and drops those that no longer apply. Both go through `readOlder`, which checks the age,
 * lets the caller check the content and adds the counts. Reading is therefore not free of effects:
 * a record that fails a check is removed from storage at once.
 */
import type { SpeedItem } from '../../../../contract/vocabulary/speed';
import type { KeyValueStore } from '../../../../platform/platform';
import { type FieldsOf, textIn } from '../../../utils/records/fields';
import { learningKeys, readRecord, removeRecord, type SpeedScope } from '../../../utils/learning/storageKeys';
import { getWorkbookRestartAt, isOfScope } from './speedDraft';
import {
  normalizeSpeedItems,
  speedClientTokenPattern,
  toNonNegativeInt,
  toPositiveId,
} from '../../../utils/learning/speedItems';
import { RECORD_LIFE_MS } from './speedRecovery';

/** Earlier versions sent each group by itself. What they left on a phone is still read, and removed once it is of no use. */

interface Counts {
  cum_known: number;
  cum_judged: number;
}

/** A group that was sent without an answer. */
export interface SpeedPendingSubmission extends Counts {
  workbook_id: string;
  group_no: number;
  items: SpeedItem[];
  client_token: string;
}

/** A group was saved, and the next one had not been shown yet. */
interface SpeedGroupCheckpoint extends Counts {
  next_group_no: number;
}

/**
 * The stored fields may be missing or of any shape, so each is converted or checked before use.
 */
type OlderFields = FieldsOf<SpeedPendingSubmission | SpeedGroupCheckpoint, 'restart_generation' | 'saved_at'>;

function readOlder<Older>(
  storage: KeyValueStore,
  scope: SpeedScope,
  key: string,
  read: (stored: OlderFields) => Older | null,
): (Older & Counts) | null {
  const stored: OlderFields = readRecord(storage, key) ?? {};
  // The later of the two limits holds. With a life limit at 800 and a restart at 1200, a record
  // saved at 1000 is dropped; one saved at exactly 1200 is dropped too.
  const voidUntil = Math.max(Date.now() - RECORD_LIFE_MS, getWorkbookRestartAt(storage, scope));
  // `read` runs only on a record that is recent enough, and its `null` has the same effect as
  // being too old.
  const record = toNonNegativeInt(stored.saved_at) > voidUntil && read(stored);
  if (!record) {
    removeRecord(storage, key);
    return null;
  }
  // Counts are converted, not required: a bad count does not cost the learner the record.
  return {
    ...record,
    cum_known: toNonNegativeInt(stored.cum_known),
    cum_judged: toNonNegativeInt(stored.cum_judged),
  };
}

export const readPersistedPendingSubmission = (
  storage: KeyValueStore,
  scope: SpeedScope,
): SpeedPendingSubmission | null =>
  readOlder(storage, scope, learningKeys.speedPendingSubmission(scope), (stored) => {
    const record = {
      workbook_id: textIn(stored, 'workbook_id'),
      group_no: toPositiveId(stored.group_no),
      items: normalizeSpeedItems(stored.items),
      client_token: textIn(stored, 'client_token'),
    };
    // Items, group number and token must all be usable, as a batch lacking one of them could not
    // be sent again as it was.
    const isWhole = record.items.length > 0 && record.group_no > 0 && speedClientTokenPattern.test(record.client_token);
    // A record from another generation of the book gives `null` and is thereby removed.
    return isWhole && Number(stored.restart_generation) === scope.generation ? record : null;
  });

export const readSubmittedGroupCheckpoint = (storage: KeyValueStore, scope: SpeedScope): SpeedGroupCheckpoint | null =>
  readOlder(storage, scope, learningKeys.speedGroupCheckpoint(scope), (stored) => {
    const next = toPositiveId(stored.next_group_no);
    return next > 0 && isOfScope(stored, scope) ? { next_group_no: next } : null;
  });

export function clearSubmittedGroupCheckpointIfLoaded(
  storage: KeyValueStore,
  scope: SpeedScope,
  groupNo: number,
): void {
  // A checkpoint for group 4 survives the loading of group 3 and goes once group 4 is on screen.
  if (readSubmittedGroupCheckpoint(storage, scope)?.next_group_no === groupNo)
    removeRecord(storage, learningKeys.speedGroupCheckpoint(scope));
}
