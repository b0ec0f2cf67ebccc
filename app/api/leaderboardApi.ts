import { platform } from '../../platform/current';
import { hasPrivacyConsent } from '../utils/privacyConsent';
import { boardReadTimeoutMs, createBoardReadCache } from '../utils/ranking/boardReadCache';
import { createRankingPreviewCache } from '../utils/ranking/previewCache';
import { endpointsBelow } from './request/endpoints';
import { apiGet } from './request/request';

const { get } = endpointsBelow('/');
const storage = () => platform.storage;

/** The read gives up a little later than its request, so that the request's own failure is told. */
const boardReadCache = createBoardReadCache(storage, (params) =>
  apiGet('/leaderboard/board', { ...params }, { silent: true, timeout: boardReadTimeoutMs(params) - 2000 }),
);
const rankingPreviewCache = createRankingPreviewCache(storage, (scope) =>
  apiGet('/leaderboard/preview', { ...scope }, { silent: true, timeout: 8000 }),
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
