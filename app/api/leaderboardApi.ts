import type { ApiEnvelope } from '../../contract/envelope';
import type { LeaderboardAnswer } from '../../contract/leaderboard';
import { platform } from '../../platform/current';
import { hasPrivacyConsent } from '../utils/privacyConsent';
import { boardReadTimeoutMs, createBoardReadCache } from '../utils/ranking/boardReadCache';
import { createRankingPreviewCache } from '../utils/ranking/previewCache';
import { recordOf } from '../utils/records/fields';
import { endpointsBelow } from './request/endpoints';
import { apiGet } from './request/request';

const { get } = endpointsBelow('/');
const storage = () => platform.storage;

/**
 * The current board has just been counted, however wrong the clock of this phone is: from here on its time is one of that clock, by which
 * everybody asks how old it is.
 */
function onOwnClock(answer: ApiEnvelope): ApiEnvelope {
  const board = recordOf<LeaderboardAnswer>(answer.data);
  if (board.source_status !== 'ready' || !board.snapshot_as_of) return answer;
  return { ...answer, data: { ...board, snapshot_as_of: Math.floor(Date.now() / 1000) } };
}

/** The read gives up a little later than its request, so that the request's own failure is told. */
const boardReadCache = createBoardReadCache(storage, (params) =>
  apiGet('/leaderboard/board', { ...params }, { silent: true, timeout: boardReadTimeoutMs(params) - 2000 }).then(
    onOwnClock,
  ),
);
const rankingPreviewCache = createRankingPreviewCache(storage, (scope) =>
  apiGet('/leaderboard/preview', { ...scope }, { silent: true, timeout: 8000 }).then(onOwnClock),
);

type PreviewParams = Parameters<typeof rankingPreviewCache.read>[0];

/** Rankings, and the first places for the home. What is peeked at is there at once or not at all. */
export const leaderboardApi = {
  peekPreview: (params?: PreviewParams) => (hasPrivacyConsent() ? rankingPreviewCache.peek(params) : null),
  preview: async (params?: PreviewParams) => {
    if (!hasPrivacyConsent()) throw new Error('privacy_consent_required');
    return rankingPreviewCache.read(params);
  },
  subscribePreview: rankingPreviewCache.subscribe,
  peekBoard: boardReadCache.peek,
  board: boardReadCache.read,
  invalidateBoard: boardReadCache.invalidate,
  teamHome: get('team/home'),

  // Our server has no endpoint for these, and no page calls them.
  global: get('leaderboard/global'),
  teamLeaderboard: get('team/leaderboard'),
};
