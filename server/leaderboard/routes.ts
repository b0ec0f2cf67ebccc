/*
 * Serves the full board and its short preview from one handler, which differ only in how many rows
 * may be asked for.
 */
import { Type } from 'typebox';
import { boardMetrics, boardPeriods } from '../../contract/leaderboard';
import type { Routes } from '../http/routes';

/**
 * The maximum is also the default.
 */
const boardQuery = (limit: number) =>
  Type.Object({
    metric: Type.Enum(boardMetrics, { default: 'words' }),
    period: Type.Enum(boardPeriods, { default: 'all' }),
    limit: Type.Integer({ minimum: 1, maximum: limit, default: limit }),
  });

export const leaderboardRoutes: Routes = (api, { leaderboard, points }) => {
  for (const [path, limit] of [
    ['/leaderboard/board', 50],
    ['/leaderboard/preview', 3],
  ] as const) {
    api.get(path, { schema: { querystring: boardQuery(limit) } }, async ({ learner, query }) => {
      // Comes before the board is read, so that points settled now are in it; only the asker's are
      // settled.
      if (query.metric === 'points') points.settle(learner.id);
      return leaderboard.board(learner.id, query.metric, query.period, query.limit);
    });
  }
};
