import type { BundleRecord, GroupPreview, QuestionRecord } from '../../../../contract/vocabulary/exercise';
import type { KeyValueStore } from '../../../../platform/platform';
import type { WorkbookApi } from '../../../api/workbookApi';
import { recordOf, recordsOf } from '../../records/fields';
import type { ClassicGroupRequest } from '../groups/groupRequest';
import { audioPrefetchCache } from './audioPrefetch';
import {
  bundleIdentityKey,
  classicBundleCache,
  getClassicBundleIdentity,
  isClassicBundleIdentityCurrent,
} from './classicBundle';

const SOUNDS_AHEAD = 4;

/**
 * Fetches the bundle of a prepared group and, as long as `wantsAudio` says so, the sounds of its first questions. Never fails: without them
 * the exercise only starts a little later.
 */
export async function prefetchClassicPreview(
  api: Pick<WorkbookApi, 'classicPracticePreview'>,
  storage: KeyValueStore,
  request: ClassicGroupRequest,
  token: string,
  isCurrent: () => boolean,
  wantsAudio?: () => boolean,
): Promise<void> {
  try {
    if (!isCurrent()) return;
    const identity = getClassicBundleIdentity(storage, request);
    const isSameLearner = () => isClassicBundleIdentityCurrent(identity, storage, request);
    const { data } = await api.classicPracticePreview(
      { ...request, preparation_token: token },
      { silent: true, timeout: 10_000 },
    );
    const { preview_available: isAvailable, bundle } = recordOf<GroupPreview>(data);
    if (!isCurrent() || !isSameLearner() || Number(isAvailable) !== 1) return;
    if (!classicBundleCache.remember(token, identity, request, bundle) || !wantsAudio) return;

    const sounds = recordsOf<QuestionRecord>(recordOf<BundleRecord>(bundle).questions).map(({ audio_url: url }) => url);
    const firstSounds = sounds.filter(Boolean).slice(0, SOUNDS_AHEAD);
    audioPrefetchCache.prefetch(bundleIdentityKey(identity), firstSounds, () => wantsAudio() && isSameLearner());
  } catch {
    // The exercise asks for its questions itself.
  }
}
