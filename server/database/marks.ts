import { inTransaction, type Db } from './database';

/** Tables that say which learner marked what: one row for each of both. */
export type MarkTable =
  | 'word_comment_like'
  | 'pronunciation_like'
  | 'article_like'
  | 'note_like'
  | 'note_favorite'
  | 'qa_view'
  | 'qa_favorite'
  | 'qa_question_like'
  | 'qa_answer_like'
  | 'article_favorite'
  | 'shop_favorite';

/** Sets a learner's mark, or takes it back when it stands already. */
export function toggleMark(
  db: Db,
  table: MarkTable,
  targetId: number,
  userId: number,
): { set: boolean; count: number } {
  return inTransaction(db, () => {
    const { changes } = db.prepare(`DELETE FROM ${table} WHERE target_id = ? AND user_id = ?`).run(targetId, userId);
    if (changes === 0) db.prepare(`INSERT INTO ${table} (target_id, user_id) VALUES (?, ?)`).run(targetId, userId);
    const count = db.prepare<[number], number>(`SELECT COUNT(*) FROM ${table} WHERE target_id = ?`).pluck();
    return { set: changes === 0, count: count.get(targetId)! };
  });
}
