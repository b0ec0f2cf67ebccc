import type { KeyValueStore } from '../../../platform/platform';
import { learningKeys } from '../learning/storageKeys';
import { captureRequestIdentity } from '../login/identity';
import { positiveId } from '../records/positiveId';
import { safeGetStorage, safeSetStorage } from '../storage/safeStorage';

export const DEFAULT_REVIEW_COUNT = 20;

/** About ten minutes of review. */
const MOST_PROPOSED = 100;

const usualCountKey = (storage: KeyValueStore): string =>
  learningKeys.reviewCount(captureRequestIdentity(storage).account);

/** How many words this learner last chose to review. */
export const readUsualCount = (storage: KeyValueStore): number =>
  positiveId(safeGetStorage(storage, usualCountKey(storage))) || DEFAULT_REVIEW_COUNT;

export function keepUsualCount(storage: KeyValueStore, count: number, dueCount: number): void {
  // All of the few words that are due: that says nothing about a day with more of them.
  if (count === dueCount && count < readUsualCount(storage)) return;
  const key = usualCountKey(storage);
  if (key) safeSetStorage(storage, key, count);
}

/** The usual number, and up to twice as many while it would take more than three rounds to get through what is due. */
export function proposedCount(usualCount: number, dueCount: number): number {
  const third = Math.floor(dueCount / 30) * 10;
  return Math.min(dueCount, Math.max(usualCount, Math.min(third, 2 * usualCount, MOST_PROPOSED)));
}
