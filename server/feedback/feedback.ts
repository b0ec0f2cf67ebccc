import { seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import type { Notifications } from '../messages/notifications';
import type { Points } from '../points/points';

interface FeedbackRow {
  id: number;
  user_id: number;
  nickname: string;
  type: string;
  content: string;
  details: string;
  answered: 0 | 1;
  createtime: number;
}

export const CONSULTATION = 'consultation';
export const DELETION_REQUEST = 'account_deletion';

const ROWS = `SELECT f.id, f.user_id, u.nickname, f.type, f.content, f.details, f.answered, f.createtime
  FROM feedback f JOIN user u ON u.id = f.user_id`;

/** What learners write to the makers of the app. */
export class Feedback {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly notifications: Notifications,
    private readonly points: Points,
  ) {}

  add(userId: number, type: string, content: string, details: Record<string, string | number> = {}): number {
    return Number(
      this.db
        .prepare('INSERT INTO feedback (user_id, type, content, details, createtime) VALUES (?, ?, ?, ?, ?)')
        .run(userId, type, content.trim(), JSON.stringify(details), seconds(this.clock)).lastInsertRowid,
    );
  }

  /** A learner has one such request, which is pending for as long as the account is there. */
  requestDeletion(userId: number): { id: number; status: 'pending' } {
    const id = inTransaction(this.db, () => {
      const filed = this.db
        .prepare<unknown[], number>('SELECT id FROM feedback WHERE user_id = ? AND type = ?')
        .pluck();
      return filed.get(userId, DELETION_REQUEST) ?? this.add(userId, DELETION_REQUEST, '注销账号');
    });
    return { id, status: 'pending' };
  }

  /** Oldest first. */
  deletionRequests(): FeedbackRow[] {
    return this.db.prepare<[string], FeedbackRow>(`${ROWS} WHERE f.type = ? ORDER BY f.id`).all(DELETION_REQUEST);
  }

  latest(): FeedbackRow[] {
    return this.db.prepare<[], FeedbackRow>(`${ROWS} ORDER BY f.id DESC LIMIT 100`).all();
  }

  /** One piece of feedback may be answered often, and is rewarded once. */
  answer(id: number, text: string, reward = 0): void {
    inTransaction(this.db, () => {
      const feedback = this.db.prepare<[number], FeedbackRow>(`${ROWS} WHERE f.id = ?`).get(id);
      if (!feedback) throw new Error(`There is no feedback ${id}.`);
      const { user_id: userId, type } = feedback;
      if (reward > 0 && !this.points.book(userId, { bizType: 'feedback_reward', cause: id, change: reward })) {
        throw new Error(`Feedback ${id} has been rewarded before.`);
      }
      this.notifications.add(userId, {
        category: 'reply',
        bizType: type === CONSULTATION ? 'study_abroad_reply' : 'feedback_reply',
        ...(type === DELETION_REQUEST && { title: '关于你的注销申请' }),
        content: reward > 0 ? `${text}\n\n感谢你的反馈，${reward} 积分已到账。` : text,
      });
      this.db.prepare('UPDATE feedback SET answered = 1 WHERE id = ?').run(id);
    });
  }
}
