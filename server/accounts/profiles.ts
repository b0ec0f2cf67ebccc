/*
 * Puts together the answers about one learner from the stores that hold the facts; it keeps
 * nothing itself and reads afresh at each call. `record` gives the account with its frame and
 * level, which the login answers also carry, while `stats` and `todayTask` give sums over study.
 * Only `stats` settles the learner's exams first, because its achievement count can depend on
 * that.
 */
import type { TodayTask, UserRecord, UserStats } from '../../contract/account';
import type { Achievements } from '../achievements/achievements';
import { businessDay, type Clock } from '../clock';
import type { Exams } from '../exam/exams';
import type { Frames } from '../frames/frames';
import type { Leaderboard } from '../leaderboard/leaderboard';
import { levelOf } from '../points/level';
import type { Points } from '../points/points';
import type { StudyDays } from '../study/studyDays';
import type { StudyEvents, StudyKind } from '../study/studyEvents';
import type { Workbooks } from '../workbook/workbooks';
import type { Accounts } from './accounts';

interface Sources {
  clock: Clock;
  accounts: Accounts;
  achievements: Achievements;
  exams: Exams;
  frames: Frames;
  leaderboard: Leaderboard;
  points: Points;
  studyDays: StudyDays;
  studyEvents: StudyEvents;
  workbooks: Workbooks;
}

/** What learners are told of themselves: the account, with what their study has made of it. */
export class Profiles {
  constructor(private readonly sources: Sources) {}

  /**
   * The account's own fields are spread first, so the frame and level fields after them win
   * wherever a key is the same.
   */
  record(userId: number): UserRecord {
    const { accounts, frames, points, workbooks } = this.sources;
    const { image_url: frame, ...selection } = frames.worn(userId);
    // Undefined while there is no current workbook. Level 3 gives `N3 学习中`, no level gives
    // `日语学习中`.
    const bookLevel = workbooks.current(userId)?.level;
    return {
      ...accounts.userInfo(userId),
      avatar_frame_url: frame,
      avatar_frame_selection: selection,
      level: levelOf(points.totals(userId).earned),
      level_name: bookLevel ? `N${bookLevel} 学习中` : '日语学习中',
    };
  }

  stats(userId: number): UserStats {
    const { achievements, exams, leaderboard, studyDays, studyEvents } = this.sources;
    // A paper whose time has run out may bring an achievement.
    exams.sessions.settle(userId);
    const streak = studyDays.streak(userId);
    return {
      successions: streak,
      streak_days: streak,
      learned_words: studyEvents.sum(userId, 'words'),
      ranking: leaderboard.board(userId, 'words', 'all', 1).my_rank,
      achievement_count: achievements.count(userId),
    };
  }

  todayTask(userId: number): TodayTask {
    const { clock, studyEvents } = this.sources;
    // Each count covers the current business day alone, whereas `stats` passes no day for its
    // words.
    const today = (kind: StudyKind): number => studyEvents.sum(userId, kind, businessDay(clock));
    return { new_learn: today('learned'), reviewed: today('reviews'), quiz_count: today('dictations') };
  }
}
