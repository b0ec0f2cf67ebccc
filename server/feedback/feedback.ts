/*
 * Stores what learners write and lets the operator answer it, with a message and perhaps points. A
 * request to delete an account is a row of the same table with its own type, so it is listed and
 * answered like the rest. It has a second state besides answered: it counts as open until it is
 * closed, and an answer alone does not close it. Steps that must succeed or fail together share a
 * transaction.
 */
import type { DeletionRequest } from '../../contract/account';
import { seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import { addOnce } from '../database/repeats';
import type { Slice } from '../http/paging';
import type { Notifications } from '../messages/notifications';
import type { Points } from '../points/points';

interface FeedbackRow {
  id: number;
  user_id: number;
  nickname: string;
  type: string;
  content: string;
  /**
   * JSON text, '{}' if the learner's message came without extras.
   */
  details: string;
  answered: 0 | 1;
  createtime: number;
}

export const CONSULTATION = 'consultation';
/**
 * Written into stored rows and into the SQL text below. Changing it would lose sight of requests
 * already stored, and a quote in it would break the query.
 */
export const DELETION_REQUEST = 'account_deletion';

const ROWS = `SELECT f.id, f.user_id, u.nickname, f.type, f.content, f.details, f.answered, f.createtime
  FROM feedback f JOIN user u ON u.id = f.user_id`;

/**
 * Answered requests are still among these. It ends inside the WHERE clause, so callers can append
 * a further AND or an ORDER BY.
 */
const OPEN_DELETIONS = `${ROWS} WHERE f.type = '${DELETION_REQUEST}' AND NOT f.closed`;

/** What learners write to the makers of the app. */
export class Feedback {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly notifications: Notifications,
    private readonly points: Points,
  ) {}

  add(userId: number, type: string, content: string, details: Record<string, string | number> = {}): number {
    const written = { type, content: content.trim(), details: JSON.stringify(details) };
    return addOnce(this.db, 'feedback', { user_id: userId, createtime: seconds(this.clock), ...written });
  }

  /** One request is open at a time. Asked again after an answer, it is a new one, for the operator to see. */
  requestDeletion(userId: number): DeletionRequest {
    const id = inTransaction(this.db, () => {
      const open = this.db.prepare<[number], FeedbackRow>(`${OPEN_DELETIONS} AND f.user_id = ?`).get(userId);
      // A request still waiting for its answer is handed back as it is, so asking twice adds no
      // row.
      if (open && !open.answered) return open.id;
      // The old request is closed before the new one is inserted, so the query above finds at most
      // one per learner.
      if (open) this.#close(open.id);
      return this.db
        .prepare<unknown[], number>(
          "INSERT INTO feedback (user_id, type, content, details, createtime) VALUES (?, ?, '注销账号', '{}', ?) RETURNING id",
        )
        .pluck()
        .get(userId, DELETION_REQUEST, seconds(this.clock))!;
    });
    return { id, status: 'pending' };
  }

  /** Those that are open, oldest first. */
  deletionRequests(): FeedbackRow[] {
    return this.db.prepare<[], FeedbackRow>(`${OPEN_DELETIONS} ORDER BY f.id`).all();
  }

  /** The learner keeps the account, and is told so. Answers who it is. */
  closeDeletion(id: number): number {
    return inTransaction(this.db, () => {
      // Looking among the open requests also turns away ids of other feedback and of requests
      // closed earlier.
      if (!this.deletionRequests().some((request) => request.id === id))
        throw new Error(`There is no open request ${id}.`);
      this.#close(id);
      // This opens a transaction inside the present one, so inTransaction has to bear nesting. If
      // the answer fails, the request stays open.
      return this.answer(id, '注销申请已关闭，你的账号会保留。如果仍然想注销，请重新提交申请。');
    });
  }

  #close(id: number): void {
    this.db.prepare('UPDATE feedback SET closed = 1 WHERE id = ?').run(id);
  }

  /** Newest first. */
  latest({ limit, offset }: Slice = { limit: 100, offset: 0 }, unanswered = false): FeedbackRow[] {
    // With :unanswered at 0 the bracket is false and every row passes; at 1 only rows with
    // answered at 0 do. The flag is turned into a number because SQLite has no boolean to bind.
    return this.db
      .prepare<object, FeedbackRow>(
        `${ROWS} WHERE NOT (:unanswered AND f.answered) ORDER BY f.id DESC LIMIT :limit OFFSET :offset`,
      )
      .all({ unanswered: Number(unanswered), limit, offset });
  }

  /** One piece of feedback may be answered often, and is rewarded once. Answers who wrote it. */
  answer(id: number, text: string, reward = 0): number {
    return inTransaction(this.db, () => {
      const feedback = this.db.prepare<[number], FeedbackRow>(`${ROWS} WHERE f.id = ?`).get(id);
      if (!feedback) throw new Error(`There is no feedback ${id}.`);
      const { user_id: userId, type } = feedback;
      // The feedback's id is the cause of the booking, by which a second reward for it is
      // recognised. Failing here, before the message goes out, means no learner reads of points
      // that were not booked. An answer without reward skips the booking, so it can be repeated.
      if (reward > 0 && !this.points.book(userId, { bizType: 'feedback_reward', cause: id, change: reward })) {
        throw new Error(`Feedback ${id} has been rewarded before.`);
      }
      this.notifications.sendOnce(userId, {
        category: 'reply',
        bizType: type === CONSULTATION ? 'study_abroad_reply' : 'feedback_reply',
        ...(type === DELETION_REQUEST && { title: '关于你的注销申请' }),
        content: reward > 0 ? `${text}\n\n感谢你的反馈，${reward} 积分已到账。` : text,
      });
      this.db.prepare('UPDATE feedback SET answered = 1 WHERE id = ?').run(id);
      return userId;
    });
  }
}
