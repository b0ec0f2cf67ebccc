import type { BoardMetric, BoardPeriod, BoardRow, LeaderboardAnswer } from '../../contract/leaderboard';
import { businessDay, seconds, type Clock } from '../clock';
import type { Db } from '../database/database';

interface Place {
  user_id: number;
  value: number;
  rank: number;
}

/** Ranks the learners by what their diaries say at this moment. */
export class Leaderboard {
  readonly #places;
  readonly #person;

  constructor(
    db: Db,
    private readonly clock: Clock,
  ) {
    this.#places = db.prepare<[BoardMetric, string], Place>(
      `SELECT user_id, SUM(amount) AS value, RANK() OVER (ORDER BY SUM(amount) DESC) AS rank
       FROM study_event WHERE kind = ? AND day >= ?
         AND user_id NOT IN (SELECT id FROM user WHERE locked = 1)
       GROUP BY user_id HAVING SUM(amount) > 0 ORDER BY rank, user_id`,
    );
    this.#person = db.prepare<[number], Pick<BoardRow, 'nickname' | 'avatar' | 'avatar_frame_url'>>(
      'SELECT nickname, avatar, avatar_frame_url FROM user WHERE id = ?',
    );
  }

  board(userId: number, metric: BoardMetric, period: BoardPeriod, limit: number): LeaderboardAnswer {
    const places = this.#places.all(metric, firstDay(this.clock, period));
    const mine = places.find(({ user_id: id }) => id === userId);
    const behind = mine ? places.filter(({ value }) => value < mine.value).length : 0;
    return {
      metric,
      period,
      source_status: 'ready',
      snapshot_as_of: seconds(this.clock),
      list: places.slice(0, limit).map((place) => ({
        ...place,
        ...this.#person.get(place.user_id)!,
        is_me: place.user_id === userId,
      })),
      my_rank: mine?.rank ?? 0,
      my_value: mine?.value ?? 0,
      beat_percent: mine ? (places.length > 1 ? Math.round((behind * 100) / (places.length - 1)) : 100) : null,
    };
  }
}

/** Weeks begin on Monday. */
function firstDay(clock: Clock, period: BoardPeriod): string {
  const today = businessDay(clock);
  if (period === 'all') return '';
  if (period === 'month') return `${today.slice(0, 8)}01`;
  return businessDay(clock, -((new Date(today).getUTCDay() + 6) % 7));
}
