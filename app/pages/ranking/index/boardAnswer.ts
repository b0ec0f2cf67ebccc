import type { BoardMetric, BoardPeriod, LeaderboardAnswer } from '../../../../contract/leaderboard';
import { type FieldsOf, textIn } from '../../../utils/records/fields';
import { failureFields } from '../../../api/request/failure';
import { positiveId } from '../../../utils/records/positiveId';

export interface BoardChoice {
  metric: BoardMetric;
  period: BoardPeriod;
}

const RECENT_MS = 60_000;

/** A time in the future is not recent. */
export function publicRankingRecent(asOf: unknown): boolean {
  const ageMs = Date.now() - positiveId(asOf) * 1000;
  return ageMs >= 0 && ageMs <= RECENT_MS;
}

/** `snapshot_cache_status` is told of a board that was prepared before it was asked for. */
export type BoardFields = FieldsOf<LeaderboardAnswer, 'snapshot_cache_status'>;

/** Throws for a board that cannot be shown as the one that was asked for. */
export function requireBoard(data: BoardFields, { metric, period }: BoardChoice): BoardFields & { list: unknown[] } {
  const { source_status: status, snapshot_as_of: asOf, list } = data;
  if (data.metric !== metric || data.period !== period) throw new Error('ranking_scope_mismatch');
  if (status === 'unavailable') throw new Error('ranking_source_unavailable');
  const isTimeless = status === 'ready' && (asOf === null || asOf === undefined);
  const isUsable = (status === 'ready' || status === 'stale') && (isTimeless || publicRankingRecent(asOf));
  if (!isUsable || !Array.isArray(list)) throw new Error('ranking_response_unavailable');
  return { ...data, list };
}

const errorText = (failure: unknown): string => textIn(failureFields(failure), 'errMsg', 'message', 'msg', 'code');

export const isTimeout = (failure: unknown): boolean => /timeout/i.test(errorText(failure));

/** Whether asking again in a moment may help. */
export function mayPass(failure: unknown): boolean {
  if (isTimeout(failure)) return false;
  const { statusCode, code } = failureFields(failure);
  const passing = /request:fail|network|offline|ranking_source_unavailable|busy|refreshing/i;
  return passing.test(errorText(failure)) || Number(statusCode ?? code) >= 500;
}
