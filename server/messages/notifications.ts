import { seconds, type Clock } from '../clock';
import type { Db } from '../database/database';

export type NotificationCategory = 'reply' | 'notice';

interface Note {
  category: NotificationCategory;
  bizType: string;
  /** Without one, the app names the message by its kind. */
  title?: string;
  content: string;
}

export interface UnreadCounts {
  total: number;
  by_category: Record<NotificationCategory, number>;
}

/** What is new to a learner: replies to what they asked, and notices. */
export class Notifications {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {}

  add(userId: number, { category, bizType, title = '', content }: Note): number {
    return Number(
      this.db
        .prepare(
          'INSERT INTO notification (user_id, category, biz_type, title, content, createtime) VALUES (?, ?, ?, ?, ?, ?)',
        )
        .run(userId, category, bizType, title, content, seconds(this.clock)).lastInsertRowid,
    );
  }

  unread(userId: number): UnreadCounts {
    const by_category = { reply: 0, notice: 0 };
    const rows = this.db
      .prepare<unknown[], { category: NotificationCategory; unread: number }>(
        'SELECT category, COUNT(*) AS unread FROM notification WHERE user_id = ? AND is_read = 0 GROUP BY category',
      )
      .all(userId);
    for (const { category, unread } of rows) by_category[category] = unread;
    return { total: by_category.reply + by_category.notice, by_category };
  }
}
