/**
 * Gives the shapes of a duel, from the search for an opponent to the result. A `PkMatch` leads to
 * a battle by its `battle_id`. The same `PkStanding` comes with the battle's state and with the
 * result of an answer, so scores can be read from either.
 */
export const optionKeys = ['A', 'B', 'C', 'D'] as const;
export type OptionKey = (typeof optionKeys)[number];

export const matchModes = ['normal', 'ranked'] as const;
export type MatchMode = (typeof matchModes)[number];

export type BattleStatus = 'running' | 'done' | 'cancelled';

export interface PkHome {
  /** No tier before the first ranked duel. */
  rating: { score: number; tier: string };
  stats: { wins: number; losses: number; win_rate: number; max_score: number };
}

export interface PkMatch {
  match_id: number;
  status: 'searching' | 'matched' | 'cancelled';
  /** 0 until it is matched. */
  battle_id: number;
  is_ai: 0 | 1;
}

export interface PkStanding {
  status: BattleStatus;
  current_q: number;
  total_q: number;
  score_left: number;
  score_right: number;
  my_score: number;
  opponent_score: number;
}

export interface PkBattleState {
  battle: PkStanding;
  /** Absent for a player who has answered all. */
  question?: { prompt: string; options: Record<OptionKey, string>; limit_sec: number };
  opponent: { answered: boolean };
}

/**
 * Brings no next question: that comes with `PkBattleState`.
 */
export interface PkAnswerResult {
  last_answer: { is_right: boolean; score_gain: number };
  battle: PkStanding;
  opponent: { answered: boolean };
}

export interface PkBattleResult {
  /**
   * There is no value for a draw, so equal scores too must be told as one of these.
   */
  result: 'win' | 'lose';
  my_score: number;
  opponent_score: number;
  score_delta: number;
  point_reward: number;
  wrong_words: { entry_id: number; headword: string }[];
}
