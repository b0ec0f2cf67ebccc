import { getChinaMinute } from '../../contract/businessDate';
import { businessDay, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import type { StudyDays } from '../study/studyDays';
import type { Notifications } from './notifications';

interface Due {
  user_id: number;
  review_remind: 0 | 1;
}

const DUE = `SELECT user_id, review_remind FROM message_setting
  WHERE is_enabled = 1 AND reminded_day < @day AND remind_time <= @time AND instr(remind_days, @weekday)`;

const REMINDER = 'study_reminder';

/** The daily reminder. Nothing can push it to a phone: it waits in the message centre. */
export class Reminders {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly notifications: Notifications,
    private readonly studyDays: StudyDays,
    private readonly wordsDue: (userId: number) => number,
  ) {}

  /** Reminds those whose time has come today and who have not studied: all of them, or one who looks at the bell. */
  sendDue(userId?: number): void {
    const day = businessDay(this.clock);
    const now = {
      day,
      time: getChinaMinute(this.clock.now()).slice(-5),
      weekday: String(new Date(day).getUTCDay() || 7),
    };
    const due = (): Due[] =>
      userId
        ? this.db.prepare<unknown[], Due>(`${DUE} AND user_id = @userId`).all({ ...now, userId })
        : this.db.prepare<unknown[], Due>(DUE).all(now);
    // Most calls find nobody, and need no lock.
    if (due().length > 0) inTransaction(this.db, () => due().forEach((learner) => this.#remind(learner, day)));
  }

  #remind({ user_id: userId, review_remind: namesWords }: Due, day: string): void {
    this.db.prepare('UPDATE message_setting SET reminded_day = ? WHERE user_id = ?').run(day, userId);
    // What it says of "today" is over.
    this.notifications.removeUnread(userId, REMINDER);
    if (this.studyDays.has(userId, day)) return;
    const words = namesWords ? this.wordsDue(userId) : 0;
    this.notifications.add(userId, {
      category: 'notice',
      bizType: REMINDER,
      title: '学习提醒',
      content: `今天还没有学习，花几分钟背几个单词吧。${words > 0 ? `还有 ${words} 个单词等你复习。` : ''}`,
    });
  }
}
