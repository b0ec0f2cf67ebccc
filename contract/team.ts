/*
 * Describes study teams for the app: the constants hold the permitted choices and limits at run
 * time, the interfaces shape the answers. `TeamSummary` is the shared core, which the home, detail
 * and daily task answers reuse and extend with members or personal figures.
 */
import type { Author } from './community';

/**
 * `TeamMode` is derived from this list, so a mode added here widens the type as well.
 */
export const teamModes = ['daily_words', 'challenge', 'free'] as const;
export type TeamMode = (typeof teamModes)[number];

export const teamIcons = ['📖', '🌸', '🏯', '🗻', '🎌', '🍣', '🎎', '📚', '💯', '🎯'] as const;

export const MAX_TEAM_NAME = 20;

/**
 * `duration_days` has no counterpart in `TeamSummary`, unlike the other two.
 */
export const teamBounds = {
  daily_target: { minimum: 10, maximum: 200 },
  max_members: { minimum: 2, maximum: 50 },
  duration_days: { minimum: 7, maximum: 365 },
} as const;

export interface TeamSummary {
  team_id: number;
  name: string;
  icon: string;
  member_count: number;
  max_members: number;
  daily_target: number;
  status: 'recruiting' | 'studying';
  mode: TeamMode;
}

/** The team that was just founded. */
export interface NewTeam {
  team: { id: number };
}

export interface TeamHomeData {
  my_teams: (TeamSummary & { my_done_words: number; my_rank: number })[];
  hot_teams: TeamSummary[];
}

export interface TeamMember extends Author {
  user_id: number;
  role: 'owner' | 'member';
  /** Today's. */
  done_words: number;
  streak_days: number;
}

export interface TeamDetail {
  /** The code is empty for whoever is no member. */
  team: TeamSummary & { invite_code: string };
  members: TeamMember[];
  feed: { content: string; createtime: number }[];
}

export interface TeamTaskToday {
  team: TeamSummary;
  members: TeamMember[];
  week_stats: { week_total_done_words: number; week_completion_rate: number; avg_streak_days: number };
}
