import { seconds, type Clock } from '../clock';
import type { Db } from '../database/database';

interface FeedbackRow {
  id: number;
  nickname: string;
  type: string;
  content: string;
  details: string;
  createtime: number;
}

/** What learners write to the makers of the app. */
export class Feedback {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {}

  add(userId: number, type: string, content: string, details: Record<string, string | number> = {}): void {
    this.db
      .prepare('INSERT INTO feedback (user_id, type, content, details, createtime) VALUES (?, ?, ?, ?, ?)')
      .run(userId, type, content.trim(), JSON.stringify(details), seconds(this.clock));
  }

  latest(): FeedbackRow[] {
    return this.db
      .prepare<[], FeedbackRow>(
        `SELECT f.id, u.nickname, f.type, f.content, f.details, f.createtime
         FROM feedback f JOIN user u ON u.id = f.user_id ORDER BY f.id DESC LIMIT 100`,
      )
      .all();
  }
}
