import type { KeyValueStore } from '../../../../platform/platform';
import { learningKeys } from '../../../utils/learning/storageKeys';

const UNVERSIONED = /^(classic_(progress|practice_resume)_(?!v2_)|classic_(exercise_context|interleave_result)$)/;

/** Earlier versions kept progress without saying whose it is. It is removed, once for each account. */
export function invalidateLegacyClassicStorageOnce(storage: KeyValueStore, account: string, workbookId: string): void {
  const flag = learningKeys.legacyPurged(account);
  try {
    if (!flag || storage.get(flag)) return;
    for (const key of storage.keys()) if (UNVERSIONED.test(key)) storage.remove(key);
    if (workbookId) storage.remove(learningKeys.legacyRestart(workbookId));
    storage.set(flag, 1);
  } catch {
    // Tried again at the next visit.
  }
}
