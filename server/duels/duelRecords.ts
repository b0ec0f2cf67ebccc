/*
 * Keeps one row of totals for each learner and turns it into the figures of the home page. When a
 * battle ends, its outcome is added to the row and a contested win may earn points, up to a daily
 * limit.
 */
import type { PkBattleResult, PkHome } from '../../contract/duel';
import type { Db } from '../database/database';
import type { Points } from '../points/points';
import { ratingAfter, tierOf } from './rules';

interface Row {
  wins: number;
  losses: number;
  max_score: number;
  /**
   * Null until the first ranked and contested duel; the home page then shows 0 without a tier.
   */
  rating: number | null;
}

interface Outcome {
  battleId: number;
  won: boolean;
  score: number;
  ranked: boolean;
  /** Both have answered: only then is anything won or lost. */
  contested: boolean;
}

const WIN_POINTS = 5;
const REWARDED_WINS_A_DAY = 5;

/** What all of a learner's duels add up to. */
export class DuelRecords {
  constructor(
    private readonly db: Db,
    private readonly points: Points,
  ) {}

  home(userId: number): PkHome {
    const { wins, losses, max_score, rating } = this.#of(userId);
    return {
      rating: { score: rating ?? 0, tier: rating === null ? '' : tierOf(rating) },
      stats: { wins, losses, max_score, win_rate: Math.round((100 * wins) / Math.max(1, wins + losses)) },
    };
  }

  /** A part of the transaction that ends the battle. */
  add(userId: number, outcome: Outcome): Pick<PkBattleResult, 'score_delta' | 'point_reward'> {
    const { battleId, won, score, ranked, contested } = outcome;
    const before = this.#of(userId);
    // An uncontested duel still counts as won or lost below, but leaves the rating alone, even a
    // null one.
    const rating = ranked && contested ? ratingAfter(before.rating ?? 0, won) : before.rating;
    this.db
      .prepare('INSERT OR REPLACE INTO pk_record (user_id, wins, losses, max_score, rating) VALUES (?, ?, ?, ?, ?)')
      .run(userId, before.wins + Number(won), before.losses + Number(!won), Math.max(before.max_score, score), rating);
    // Booking comes last, so that nothing is booked unless all else holds. After five wins today 5
    // < 5 fails, and the sixth earns nothing.
    const rewarded =
      won &&
      contested &&
      this.points.countToday(userId, 'pk_win') < REWARDED_WINS_A_DAY &&
      this.points.book(userId, { bizType: 'pk_win', cause: battleId, change: WIN_POINTS });
    // The real change, after the rating has been kept from falling below 0: from 8 to 0 it is -8.
    return { score_delta: (rating ?? 0) - (before.rating ?? 0), point_reward: rewarded ? WIN_POINTS : 0 };
  }

  #of(userId: number): Row {
    const row = this.db.prepare<[number], Row>('SELECT * FROM pk_record WHERE user_id = ?').get(userId);
    return row ?? { wins: 0, losses: 0, max_score: 0, rating: null };
  }
}
