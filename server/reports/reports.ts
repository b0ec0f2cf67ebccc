import { seconds, type Clock } from '../clock';
import type { Db } from '../database/database';
import { Refusal } from '../http/refusal';

export const reportReasons = ['内容错误', '不当内容', '广告营销', '侵权', '其他'];

/** What can be reported, and the table it stands in. */
const targets = {
  article: 'article',
  dict_comment: 'word_comment',
  pronunciation_ugc: 'pronunciation',
  community_note: 'community_note',
  qa_question: 'qa_question',
} as const;

export type ReportTarget = keyof typeof targets;
export const reportTargets = Object.keys(targets) as ReportTarget[];

interface Report {
  target_type: ReportTarget;
  target_id: number;
  reason: string;
}

/** What learners find wrong with what others wrote or said. */
export class Reports {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {}

  create(userId: number, { target_type: type, target_id: id, reason }: Report): void {
    if (!this.target(type, id)) throw new Refusal('该内容已删除');
    this.db
      .prepare(
        'INSERT OR REPLACE INTO report (user_id, target_type, target_id, reason, createtime) VALUES (?, ?, ?, ?, ?)',
      )
      .run(userId, type, id, reason, seconds(this.clock));
  }

  /** With its owner, where it has one. */
  target(type: ReportTarget, id: number): { user_id?: number } | undefined {
    return this.db.prepare<[number], { user_id?: number }>(`SELECT * FROM ${targets[type]} WHERE id = ?`).get(id);
  }

  /** A note that turned private after its report can be published again at any time, and so stays within the operator's reach. */
  removable(type: ReportTarget, id: number): { user_id?: number } | undefined {
    const reportedNote = this.db.prepare<[ReportTarget, number], { user_id: number }>(
      `SELECT n.user_id FROM report r JOIN note n ON r.target_type = 'community_note' AND n.id = r.target_id
       WHERE r.target_type = ? AND r.target_id = ?`,
    );
    return this.target(type, id) ?? reportedNote.get(type, id);
  }

  close(type: ReportTarget, id: number): void {
    this.db.prepare('DELETE FROM report WHERE target_type = ? AND target_id = ?').run(type, id);
  }

  latest(): (Report & { nickname: string; createtime: number })[] {
    return this.db
      .prepare<[], Report & { nickname: string; createtime: number }>(
        `SELECT r.target_type, r.target_id, r.reason, u.nickname, r.createtime
         FROM report r JOIN user u ON u.id = r.user_id ORDER BY r.id DESC LIMIT 100`,
      )
      .all();
  }
}
