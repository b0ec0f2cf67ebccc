import { Achievements } from '../achievements/achievements';
import { measuresOf } from '../achievements/rules';
import type { Db } from '../database/database';
import type { Exams } from '../exam/exams';
import type { Frames } from '../frames/frames';
import type { Leaderboard } from '../leaderboard/leaderboard';
import { MessageSettings } from '../messages/messageSettings';
import { type Notifications, welcomeNote } from '../messages/notifications';
import { Reminders } from '../messages/reminders';
import { type Rewarded, rewardStudy } from '../points/rewards';
import { StudyDays } from '../study/studyDays';
import type { Accounts } from './accounts';
import type { Codes } from './codes';
import { Emails } from './emails';
import { Profiles } from './profiles';

interface Ground extends Rewarded {
  db: Db;
  accounts: Accounts;
  codes: Codes;
  exams: Exams;
  frames: Frames;
  leaderboard: Leaderboard;
  notifications: Notifications;
}

export type AccountStores = ReturnType<typeof openAccountStores>;

/** The wing of the house that follows from all the others: what study earns, and what a learner is told of it. */
export function openAccountStores(ground: Ground) {
  const { db, clock, accounts, codes, exams, frames, schedules, notifications, points } = ground;
  const studyDays = new StudyDays(db, clock);
  // Before the achievements, which count its answers: an exam whose time has run out is ended.
  points.beforeReading((userId) => exams.sessions.settle(userId));
  const achievements = new Achievements(db, points, frames, measuresOf(db, studyDays));
  rewardStudy(ground);
  accounts.onCreated((userId) => notifications.add(userId, welcomeNote));
  return {
    studyDays,
    achievements,
    profiles: new Profiles({ ...ground, achievements, studyDays }),
    emails: new Emails(db, clock, codes),
    messageSettings: new MessageSettings(db),
    reminders: new Reminders(db, clock, notifications, studyDays, (userId) => schedules.today(userId).due),
  };
}
