/*
 * Keeps the learners' reports in one table, from filing to closing. A report is taken only on a
 * post that others can see, and the list applies the same condition again when it is read. A
 * report can therefore vanish from the list while its row is still there, and come back when the
 * post is given back.
 */
import { seconds, type Clock } from '../clock';
import type { Db } from '../database/database';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';
import { isShown, type PostKind, readPost } from './posts';

export const reportReasons = ['内容错误', '不当内容', '广告营销', '侵权', '其他'];

/**
 * Fewer than all kinds of posts. The endpoint's schema and the query in `latest` are both built
 * from this list.
 */
export const reportTargets = [
  'article',
  'dict_comment',
  'pronunciation_ugc',
  'community_note',
  'qa_question',
] as const satisfies PostKind[];

interface Report {
  target_type: (typeof reportTargets)[number];
  target_id: number;
  reason: string;
}

interface FiledReport extends Report {
  user_id: number;
  nickname: string;
  createtime: number;
}

/** What learners find wrong with what others wrote or said. */
export class Reports {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {}

  create(userId: number, { target_type: type, target_id: id, reason }: Report): void {
    // Never existed, deleted and taken down all get the same refusal.
    if (!readPost(this.db, type, id)) throw new Refusal('该内容已删除');
    this.db
      .prepare(
        'INSERT OR REPLACE INTO report (user_id, target_type, target_id, reason, createtime) VALUES (?, ?, ?, ?, ?)',
      )
      .run(userId, type, id, reason, seconds(this.clock));
  }

  /** Answers whether there was any. */
  close(kind: PostKind, id: number): boolean {
    // Deletes the reports of all learners on this post at once.
    return this.db.prepare('DELETE FROM report WHERE target_type = ? AND target_id = ?').run(kind, id).changes > 0;
  }

  /** Newest first, without those whose subject its author has deleted. */
  latest({ limit, offset }: Slice = { limit: 100, offset: 0 }): FiledReport[] {
    return this.db
      .prepare<unknown[], FiledReport>(
        `SELECT r.target_type, r.target_id, r.reason, r.user_id, u.nickname, r.createtime
         FROM report r JOIN user u ON u.id = r.user_id
         WHERE ${reportTargets.map((kind) => `(r.target_type = '${kind}' AND ${isShown(kind, 'r.target_id')})`).join(' OR ')}
         ORDER BY r.id DESC LIMIT ? OFFSET ?`,
      )
      .all(limit, offset);
  }
}
