import { DAY_MS } from '../../../../contract/businessDate';
import { platform } from '../../../../platform/current';
import { practiceApi } from '../../../api/practiceApi';
import { recordOf, recordsOf } from '../../records/fields';
import { finite } from '../../records/numbers';
import { safeGetStorage, safeRemoveStorage, safeStorageKeys } from '../../storage/safeStorage';
import { AUDIO_CHECKPOINT_PREFIX, audioCheckpointKey, type StoredCheckpoints } from '../listening/audioCheckpoints';
import { endDisputes } from './answerQueue';
import { examDeadlineKey, examStartKey } from './examDeadline';

/** Ends the session, or finds it ended. What this phone has kept for its clock and its recordings goes. */
export async function handInSession(sessionId: string): Promise<void> {
  await practiceApi.submit({ session_id: sessionId });
  endDisputes(sessionId);
  for (const key of [audioCheckpointKey(sessionId), examDeadlineKey(sessionId), examStartKey(sessionId)])
    safeRemoveStorage(platform.storage, key);
}

/** When a record of this key was last of use; `Infinity` for all others. */
function lastUseOf(key: string): number {
  const value = safeGetStorage(platform.storage, key);
  if (key.startsWith(examDeadlineKey(''))) return finite(value);
  if (!key.startsWith(AUDIO_CHECKPOINT_PREFIX)) return Infinity;
  const tracks = recordsOf<StoredCheckpoints['tracks'][string]>(
    Object.values(recordOf(recordOf<StoredCheckpoints>(value).tracks)),
  );
  return Math.max(0, ...tracks.map(({ updatedAt }) => finite(updatedAt)));
}

/** No paper lasts a day: one that was left, and ended by itself, has left its records here. */
export function dropStaleSessionRecords(): void {
  const before = Date.now() - DAY_MS;
  for (const key of safeStorageKeys(platform.storage))
    if (lastUseOf(key) < before) safeRemoveStorage(platform.storage, key);
}
