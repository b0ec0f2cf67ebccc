export const boardMetrics = ['words', 'points'] as const;
export type BoardMetric = (typeof boardMetrics)[number];

export const boardPeriods = ['all', 'month', 'week'] as const;
export type BoardPeriod = (typeof boardPeriods)[number];

export interface BoardRow {
  user_id: number;
  rank: number;
  /** Words or points. */
  value: number;
  nickname: string;
  avatar: string;
  avatar_frame_url: string;
  is_me: boolean;
}

export interface LeaderboardAnswer {
  metric: BoardMetric;
  period: BoardPeriod;
  source_status: 'ready';
  /** Unix seconds. */
  snapshot_as_of: number;
  list: BoardRow[];
  /** 0 for a learner without a place. */
  my_rank: number;
  my_value: number;
  /** Share of the others whom the learner is ahead of; null without a place, and without others. */
  beat_percent: number | null;
}
