import type { BoardMetric, BoardPeriod, BoardRow, LeaderboardAnswer } from '../../contract/leaderboard';
import { businessDay, seconds, type Clock } from '../clock';
import type { Db } from '../database/database';

const TAKING_PART = `metric = :metric AND period = :period AND value > 0
  AND user_id NOT IN (SELECT id FROM user WHERE locked = 1)`;

/** All less the few who are locked: a bare stretch of the index is counted many times faster than rows that are each looked at. */
const countOf = (values: string): string => `(
  (SELECT COUNT(*) FROM board_total WHERE metric = :metric AND period = :period AND ${values}) -
  (SELECT COUNT(*) FROM user CROSS JOIN board_total ON user_id = user.id
   WHERE locked = 1 AND metric = :metric AND period = :period AND ${values}))`;

/** Ranks the learners by their running totals, which the database keeps with every event of the diary. */
export class Leaderboard {
  readonly #first;
  readonly #value;
  readonly #others;

  constructor(
    db: Db,
    private readonly clock: Clock,
  ) {
    this.#first = db.prepare<object, Omit<BoardRow, 'is_me'>>(
      `SELECT user_id, value, RANK() OVER (ORDER BY value DESC) AS rank, nickname, avatar, avatar_frame_url
       FROM (SELECT user_id, value FROM board_total WHERE ${TAKING_PART} ORDER BY value DESC, user_id LIMIT :limit)
       JOIN user ON user.id = user_id ORDER BY rank, user_id`,
    );
    this.#value = db
      .prepare<object, number>(`SELECT value FROM board_total WHERE user_id = :userId AND ${TAKING_PART}`)
      .pluck();
    this.#others = db.prepare<object, Record<'ahead' | 'level' | 'behind', number>>(
      `SELECT ${countOf('value > :value')} AS ahead, ${countOf('value = :value')} - 1 AS level,
         ${countOf('value > 0 AND value < :value')} AS behind`,
    );
  }

  board(userId: number, metric: BoardMetric, period: BoardPeriod, limit: number): LeaderboardAnswer {
    const board = { metric, period: periodName(this.clock, period) };
    const value = this.#value.get({ ...board, userId }) ?? 0;
    const place = value > 0 ? this.#others.get({ ...board, value }) : undefined;
    const others = place ? place.ahead + place.level + place.behind : 0;
    return {
      metric,
      period,
      source_status: 'ready',
      snapshot_as_of: seconds(this.clock),
      list: this.#first.all({ ...board, limit }).map((row) => ({ ...row, is_me: row.user_id === userId })),
      my_rank: place ? place.ahead + 1 : 0,
      my_value: value,
      beat_percent: place && others ? Math.round((place.behind * 100) / others) : null,
    };
  }
}

/** As `board_total` names the period that is running. Weeks begin on Monday. */
function periodName(clock: Clock, period: BoardPeriod): string {
  const today = businessDay(clock);
  if (period === 'all') return 'all';
  if (period === 'month') return today.slice(0, 7);
  return businessDay(clock, -((new Date(today).getUTCDay() + 6) % 7));
}
