/*
 * Builds the poster of a leaderboard from the metric and period in the page's address. The address
 * picks the board and its titles, while place, score and percentage come from the server's answer.
 * One function makes both the real figures and the placeholders, so the two have the same shape.
 * An answer is used only if it is for the board asked for and fresh enough; otherwise `read` gives
 * `null` and the poster is refused.
 */
import { boardMetrics, boardPeriods, type LeaderboardAnswer } from '../../../../contract/leaderboard';
import type { PageQuery } from '../../../../platform/platform';
import { leaderboardApi } from '../../../api/leaderboardApi';
import { metricLabels, periodLabels, readBeatPercent } from '../../../utils/ranking/rows';
import { type FieldsOf, recordOf } from '../../../utils/records/fields';
import { finite } from '../../../utils/records/numbers';
import { positiveId } from '../../../utils/records/positiveId';
import { UNKNOWN } from '../../../utils/statistics/figures';
import { type RankingFigures, type ShareSubject, vocabularySubject } from './subject';

const valueLabels = { words: '首学词条数', points: '获得积分' } as const;

/** Ours is always the current one. */
type BoardFields = FieldsOf<LeaderboardAnswer, 'snapshot_cache_status'>;

/** The current board, or a snapshot of the last minute that the server has prepared. Its clock may be a little ahead. */
function isAuthoritative(board: BoardFields): boolean {
  if (board.source_status === 'ready') return true;
  // The server's time is in seconds. A prepared snapshot 60 seconds old still passes, one of 61
  // doesn't, and one up to 5 seconds ahead of the phone's clock does.
  const ageMs = Date.now() - positiveId(board.snapshot_as_of) * 1000;
  const isPrepared = board.source_status === 'stale' && board.snapshot_cache_status === 'stale_preview';
  return isPrepared && ageMs >= -5000 && ageMs <= 60_000;
}

export function rankingSubject(query: PageQuery): ShareSubject {
  // An unknown metric or period falls back here so that the page has titles to show. `read`
  // compares with the address again and refuses such a board.
  const metric = boardMetrics.find((known) => known === query['metric']) ?? 'words';
  const period = boardPeriods.find((known) => known === query['period']) ?? 'all';
  const [rankTitle, periodLabel] = [metricLabels[metric], periodLabels[period]];

  // Without a board the place is unknown, which counts as ranked; "未上榜" is said only when the
  // server has answered without a place.
  const figuresOf = (board: BoardFields | null): RankingFigures => {
    const rank = positiveId(board?.my_rank);
    const beat = readBeatPercent(board?.beat_percent);
    return {
      kind: 'ranking',
      rankLabel: board ? String(rank || '未上榜') : UNKNOWN,
      isRanked: !board || rank > 0,
      periodLabel,
      score: `${valueLabels[metric]} ${board ? finite(board.my_value) : ''}`,
      board: `${periodLabel} · ${rankTitle}`,
      invitation: `Varnelo APP · ${rankTitle} · 和我一起冲榜`,
      beatText: beat === null ? '' : `超过 ${beat}% 同榜参与用户`,
    };
  };

  return {
    ...vocabularySubject,
    pageTitle: `${rankTitle}分享`,
    bannerLines: [`${periodLabel}，`, `${rankTitle}见真章！`],
    bannerSub: '和Varnelo APP 一起，见证每一次上榜',
    bannerEmoji: '✨',
    async read() {
      // Refuses before any request, since the fallback board is not the one the address named.
      if (metric !== query['metric'] || period !== query['period']) return null;
      // One row is enough: the figures are the learner's own and the rows are not read.
      const board: BoardFields = recordOf((await leaderboardApi.board({ metric, period, limit: 1 })).data);
      const isAsked = board.metric === metric && board.period === period;
      return isAsked && isAuthoritative(board) ? figuresOf(board) : null;
    },
    unknown: figuresOf(null),
    refreshText: '刷新排行中…',
    refusal: '当前排行数据暂不可分享',
  };
}
