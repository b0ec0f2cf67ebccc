import { getChinaMinute } from '../../contract/businessDate';
import { businessDay, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import { forMany } from '../database/forMany';
import type { StudyDays } from '../study/studyDays';
import type { Notifications } from './notifications';

interface Due {
  user_id: number;
  review_remind: 0 | 1;
}

interface Now {
  day: string;
  time: string;
  weekday: string;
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

  /** Reminds all whose time has come today and who have not studied. Most have set the same minute. */
  sendAllDue(): Promise<void> {
    const now = this.#now();
    return forMany(this.db, this.db.prepare<[Now], Due>(DUE).all(now), (learner) => this.#remind(learner, now));
  }

  /** The same for one who looks at the bell. */
  sendDue(userId: number): void {
    const now = this.#now();
    const learner = this.db.prepare<object, Due>(`${DUE} AND user_id = @userId`).get({ ...now, userId });
    // Most calls find nothing, and need no lock.
    if (learner) inTransaction(this.db, () => this.#remind(learner, now));
  }

  #now(): Now {
    const day = businessDay(this.clock);
    return {
      day,
      time: getChinaMinute(this.clock.now()).slice(-5),
      weekday: String(new Date(day).getUTCDay() || 7),
    };
  }

  #remind({ user_id: userId, review_remind: namesWords }: Due, { day }: Now): void {
    const { changes } = this.db
      .prepare('UPDATE message_setting SET reminded_day = ? WHERE user_id = ? AND reminded_day < ?')
      .run(day, userId, day);
    // They may have looked at the bell meanwhile.
    if (changes === 0) return;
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
