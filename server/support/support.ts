/*
 * Stores learners' messages with an automatic answer and lets staff answer or close them later. A
 * staff answer is written twice, as a support_reply row for the history and as a notification for
 * the unread count, and the reply keeps the notification's id to join the two. A message is open
 * while it is not settled and has no reply. Answering or closing one message settles all that its
 * learner has open, within one transaction.
 */
import type { SupportHistory, SupportMessage, SupportReadAnswer, SupportUnread } from '../../contract/support';
import { seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import type { Slice } from '../http/paging';
import type { Receipts } from '../http/receipts';
import { Refusal } from '../http/refusal';
import type { Notifications } from '../messages/notifications';
import type { Uploads } from '../uploads/uploads';
import { automaticAnswer } from './answers';

interface Draft {
  content: string;
  request_id: string;
  attachment_ids?: number[];
  question_id?: number;
}

/**
 * A support_message row as stored. The images are a JSON array of paths in one text column, which
 * messageOf parses.
 */
interface MessageRow {
  id: number;
  request_id: string;
  content: string;
  images: string;
  auto_reply: string;
  createtime: number;
}

export interface OpenMessage {
  id: number;
  user_id: number;
  nickname: string;
  content: string;
  images: string;
  createtime: number;
}

/**
 * Marks the notifications that belong to support. answer writes it, while unread and markRead
 * filter by it, so all three must use the same value.
 */
const REPLY = 'support_reply';

/** The customer service: learners write, a text answers at once, and a person answers when there is one. */
export class Support {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly receipts: Receipts,
    private readonly notifications: Notifications,
    private readonly uploads: Uploads,
  ) {}

  /**
   * The work runs inside receipts.once, keyed by learner and request_id, so a repeated request
   * gets the first answer and no second row. The refusals are thrown inside the callback, which
   * lets a corrected message reuse its request_id.
   */
  send(userId: number, draft: Draft): SupportMessage {
    const request = {
      kind: 'support_message',
      clientToken: draft.request_id,
      body: draft,
      conflict: '消息已发送，请刷新后查看',
    };
    return this.receipts.once(userId, request, () => {
      // Each attachment is looked up among the learner's own uploads and must be an image. One bad
      // id refuses the whole message before anything is inserted.
      const images = (draft.attachment_ids ?? []).map((id) => {
        const image = this.uploads.own(userId, id);
        if (image?.kind !== 'image') throw new Refusal('图片无效，请重新选择');
        return image.path;
      });
      // Blank text is accepted when at least one image comes with it. The check has to follow the
      // lookup of the images.
      if (!draft.content.trim() && images.length === 0) throw new Refusal('请输入内容');
      // The automatic answer also decides whether the message starts out settled. If it does, open
      // never lists it.
      const answer = automaticAnswer(draft.question_id);
      const row = this.db
        .prepare<unknown[], MessageRow>(
          `INSERT INTO support_message (user_id, request_id, content, images, auto_reply, settled, createtime)
           VALUES (?, ?, ?, ?, ?, ?, ?) RETURNING *`,
        )
        .get(
          userId,
          draft.request_id,
          draft.content,
          JSON.stringify(images),
          answer.text,
          Number(answer.settled),
          seconds(this.clock),
        )!;
      return messageOf(row, []);
    });
  }

  history(userId: number, { limit, offset }: Slice): SupportHistory {
    const rows = this.db
      .prepare<unknown[], MessageRow>(
        'SELECT * FROM support_message WHERE user_id = ? ORDER BY id DESC LIMIT ? OFFSET ?',
      )
      .all(userId, limit, offset);
    const repliesTo = this.db.prepare<[number], { content: string; time: number; notification_id: number }>(
      'SELECT content, createtime AS time, notification_id FROM support_reply WHERE message_id = ? ORDER BY id',
    );
    // The highest notification id among the replies on this page, or 0 without replies. A late
    // reply to an old message can have a higher id than one to a newer message: with 7 and then 9
    // the cursor is 9. Passed to markRead, it leaves later replies unread.
    let cursor = 0;
    const list = rows.map((row) => {
      const replies = repliesTo.all(row.id);
      for (const { notification_id: id } of replies) cursor = Math.max(cursor, id);
      return messageOf(
        row,
        replies.map(({ content, time }) => ({ content, time })),
      );
    });
    // Counts all the learner's messages, not just this page, so the phone can tell whether more
    // follow.
    const total = this.db
      .prepare('SELECT COUNT(*) FROM support_message WHERE user_id = ?')
      .pluck()
      .get(userId) as number;
    return { list, total, read_cursor: cursor };
  }

  /**
   * An aggregate without GROUP BY gives one row even when nothing matches, hence the non-null
   * assertion; COALESCE turns the empty maximum into 0. The latest time and id include replies
   * that were read already.
   */
  unread(userId: number): SupportUnread {
    return this.db
      .prepare<unknown[], SupportUnread>(
        `SELECT COUNT(*) FILTER (WHERE is_read = 0) AS unread_count, COALESCE(MAX(createtime), 0) AS latest_reply_time,
           COALESCE(MAX(id), 0) AS latest_notification_id
         FROM notification WHERE user_id = ? AND biz_type = ?`,
      )
      .get(userId, REPLY)!;
  }

  /** Marks the replies up to this notification as read, or all of them. */
  markRead(userId: number, upTo = Number.MAX_SAFE_INTEGER): SupportReadAnswer {
    // The is_read condition limits the number of changes to replies that were still unread, so a
    // second call reports 0. The unread figures are taken after the update.
    const { changes } = this.db
      .prepare('UPDATE notification SET is_read = 1 WHERE user_id = ? AND biz_type = ? AND id <= ? AND is_read = 0')
      .run(userId, REPLY, upTo);
    return { affected: changes, ...this.unread(userId) };
  }

  /** What waits for a person's answer, oldest first. */
  open({ limit, offset }: Slice = { limit: 100, offset: 0 }): OpenMessage[] {
    // The 1 is a condition that holds for each row, since #open needs one before the ordering.
    return this.#open('1 ORDER BY m.id LIMIT ? OFFSET ?', limit, offset);
  }

  /** Settles all that its learner has open, and answers with the rest of it: a message that nobody has read yet may be among them. */
  answer(messageId: number, content: string): OpenMessage[] {
    // Notification, reply and settling succeed or fail together. Otherwise a learner could be told
    // of an answer that the history lacks.
    return inTransaction(this.db, () => {
      const userId = this.authorOf(messageId);
      const sent = this.db.prepare('SELECT 1 FROM support_reply WHERE message_id = ? AND content = ?');
      // The same text for the same message is refused before the notification is added. A
      // different text is a further answer, even on a settled message.
      if (sent.get(messageId, content)) throw new Error(`Message ${messageId} has this answer already.`);
      const notification = this.notifications.add(userId, { category: 'reply', bizType: REPLY, content });
      this.db
        .prepare('INSERT INTO support_reply (message_id, notification_id, content, createtime) VALUES (?, ?, ?, ?)')
        .run(messageId, notification, content, seconds(this.clock));
      return this.#settle(userId);
    });
  }

  /** As `answer`, without one. */
  close(messageId: number): OpenMessage[] {
    return inTransaction(this.db, () => this.#settle(this.authorOf(messageId)));
  }

  /**
   * A missing row gives undefined, so the type check turns an unknown id into an error before
   * anything is written.
   */
  authorOf(messageId: number): number {
    const userId = this.db.prepare('SELECT user_id FROM support_message WHERE id = ?').pluck().get(messageId);
    if (typeof userId !== 'number') throw new Error(`There is no message ${messageId}.`);
    return userId;
  }

  /**
   * The list is read before the update, as afterwards nothing would match. After answer the
   * message itself is absent, because its reply row already exists; after close it is included.
   */
  #settle(userId: number): OpenMessage[] {
    const settled = this.#open('m.user_id = ? ORDER BY m.id', userId);
    this.db.prepare('UPDATE support_message SET settled = 1 WHERE user_id = ? AND NOT settled').run(userId);
    return settled;
  }

  /**
   * The condition is pasted in as SQL text at the end, so it may carry its own ORDER BY and LIMIT.
   * Callers pass fixed text, and the values go in as bound parameters.
   */
  #open(condition: string, ...values: number[]): OpenMessage[] {
    return this.db
      .prepare<number[], OpenMessage>(
        `SELECT m.id, m.user_id, u.nickname, m.content, m.images, m.createtime
         FROM support_message m JOIN user u ON u.id = m.user_id
         WHERE NOT m.settled AND NOT EXISTS (SELECT 1 FROM support_reply r WHERE r.message_id = m.id) AND ${condition}`,
      )
      .all(...values);
  }
}

/**
 * The status follows the replies of a person, not the settled flag: a message closed without an
 * answer stays pending for the learner.
 */
const messageOf = (row: MessageRow, replies: SupportMessage['replies']): SupportMessage => ({
  id: row.id,
  request_id: row.request_id,
  content: row.content,
  images: JSON.parse(row.images) as string[],
  createtime: row.createtime,
  status: replies.length > 0 ? 'replied' : 'pending',
  reply: row.auto_reply,
  auto_reply: row.auto_reply,
  replies,
});
