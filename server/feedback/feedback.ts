import { seconds, type Clock } from '../clock';
import type { Db } from '../database/database';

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
}
