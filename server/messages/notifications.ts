/*
 * Stores messages for learners as rows of `notification` and reads them back as pages and unread
 * counts. Senders insert a row, and the reading and changing methods find it again by `user_id`
 * together with the message's id, category or kind. An id that belongs to another learner
 * therefore behaves like one that doesn't exist.
 */
import type { NotificationCategory, NotificationRow, UnreadCounts } from '../../contract/message';
import { seconds, type Clock } from '../clock';
import type { Db } from '../database/database';
import { addOnce } from '../database/repeats';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';

interface Note {
  category: NotificationCategory;
  /**
   * Stored as `biz_type`. `removeUnread` matches on it exactly, so a sender that replaces its
   * older messages must keep using the same string.
   */
  bizType: string;
  /** Without one, the app names the message by its kind. */
  title?: string;
  content: string;
}

export const welcomeNote: Note = {
  category: 'notice',
  bizType: 'welcome',
  title: '欢迎来到 Varnelo',
  content:
    '查词、背词、刷题、跟读，都从这里开始。\n\n每天学习可以获得积分，达成成就还有额外奖励；积分可以在“编辑资料 › 修改头像框”里兑换头像框。\n\n遇到问题或有建议，请通过“联系客服”告诉我们，回复会出现在消息中心。',
};

/** What is new to a learner: replies to what they asked, and notices. */
export class Notifications {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {}

  /**
   * Inserts without looking for an equal message, so two calls leave two rows. A missing title is
   * stored as an empty string. Answers the id of the new row.
   */
  add(userId: number, { category, bizType, title = '', content }: Note): number {
    return Number(
      this.db
        .prepare(
          'INSERT INTO notification (user_id, category, biz_type, title, content, createtime) VALUES (?, ?, ?, ?, ?, ?)',
        )
        .run(userId, category, bizType, title, content, seconds(this.clock)).lastInsertRowid,
    );
  }

  /** From the operator. The same again at once is a command that was typed twice, or the rest of a notice to all that has broken off. */
  sendOnce(userId: number, { category, bizType, title = '', content }: Note): void {
    const row = { category, biz_type: bizType, title, content };
    addOnce(this.db, 'notification', { user_id: userId, createtime: seconds(this.clock), ...row });
  }

  list(
    userId: number,
    category: NotificationCategory | 'all',
    { limit, offset }: Slice,
  ): { list: NotificationRow[]; total: number } {
    // Shared by the page and the count, so `total` covers the same rows without the limit. Bound
    // to 'all', the second condition holds for each row; bound to 'reply', only where the column
    // says 'reply'.
    const rows = "FROM notification WHERE user_id = ? AND ? IN ('all', category)";
    return {
      list: this.db
        .prepare<unknown[], NotificationRow>(
          `SELECT id, category, biz_type, title, content, is_read, createtime ${rows} ORDER BY id DESC LIMIT ? OFFSET ?`,
        )
        .all(userId, category, limit, offset),
      total: this.db.prepare<unknown[], number>(`SELECT COUNT(*) ${rows}`).pluck().get(userId, category)!,
    };
  }

  unread(userId: number): UnreadCounts {
    // Starts from zeros because GROUP BY gives no row for a category without unread messages. With
    // three unread replies alone, the answer is reply 3, notice 0, total 3.
    const by_category = { reply: 0, notice: 0 };
    const rows = this.db
      .prepare<unknown[], { category: NotificationCategory; unread: number }>(
        'SELECT category, COUNT(*) AS unread FROM notification WHERE user_id = ? AND is_read = 0 GROUP BY category',
      )
      .all(userId);
    for (const { category, unread } of rows) by_category[category] = unread;
    return { total: by_category.reply + by_category.notice, by_category };
  }

  markRead(userId: number, id: number): void {
    const { changes } = this.db
      .prepare('UPDATE notification SET is_read = 1 WHERE id = ? AND user_id = ?')
      .run(id, userId);
    // SQLite counts matched rows, even if the value stays the same, so marking a message twice is
    // no error. Zero means that this learner has no such message.
    if (changes === 0) throw new Refusal('该消息已删除');
  }

  /**
   * Messages of this kind that were already read stay in the list.
   */
  removeUnread(userId: number, bizType: string): void {
    this.db.prepare('DELETE FROM notification WHERE user_id = ? AND biz_type = ? AND is_read = 0').run(userId, bizType);
  }

  /** Answers how many of them were the learner's. */
  remove(userId: number, ids: number[]): number {
    // The ids travel as one JSON parameter, so the SQL is the same for any number of them. An
    // empty list deletes nothing, and a repeated id counts once.
    return this.db
      .prepare('DELETE FROM notification WHERE user_id = ? AND id IN (SELECT value FROM json_each(?))')
      .run(userId, JSON.stringify(ids)).changes;
  }
}
