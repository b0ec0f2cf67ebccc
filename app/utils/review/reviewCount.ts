import type { KeyValueStore } from '../../../platform/platform';
import { learningKeys } from '../learning/storageKeys';
import { captureRequestIdentity } from '../login/identity';
import { recordOf } from '../records/fields';
import { positiveId } from '../records/positiveId';
import { safeGetStorage, safeSetStorage } from '../storage/safeStorage';

export const DEFAULT_REVIEW_COUNT = 20;

/** About ten minutes of review. */
const MOST_PROPOSED = 100;

const usualCountKey = (storage: KeyValueStore): string =>
  learningKeys.reviewCount(captureRequestIdentity(storage).account);

/** How many words this learner last reviewed. A number that was typed is a wish, one that was only accepted may grow. */
interface UsualCount {
  count: number;
  isTyped: boolean;
}

export function readUsualCount(storage: KeyValueStore): UsualCount {
  const { count, isTyped } = recordOf<UsualCount>(safeGetStorage(storage, usualCountKey(storage)));
  return { count: positiveId(count) || DEFAULT_REVIEW_COUNT, isTyped: isTyped === true };
}

export function keepUsualCount(storage: KeyValueStore, usual: UsualCount, dueCount: number): void {
  // All of the few words that are due: that says nothing about a day with more of them.
  if (usual.count === dueCount && usual.count < readUsualCount(storage).count) return;
  const key = usualCountKey(storage);
  if (key) safeSetStorage(storage, key, usual);
}

/** The usual number, and up to twice as many while it would take more than three rounds to get through what is due. */
export function proposedCount(usualCount: number, dueCount: number): number {
  const third = Math.floor(dueCount / 30) * 10;
  return Math.min(dueCount, Math.max(usualCount, Math.min(third, 2 * usualCount, MOST_PROPOSED)));
}

export const firstCount = ({ count, isTyped }: UsualCount, dueCount: number): number =>
  isTyped ? Math.min(count, dueCount) : proposedCount(count, dueCount);
