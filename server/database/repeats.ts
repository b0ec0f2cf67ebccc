import type { Db } from './database';

/** What writes these carries no token. Only by its content can one be known that is sent again because its answer was lost. */
type Table =
  | 'article_comment'
  | 'word_comment'
  | 'note'
  | 'note_comment'
  | 'notification'
  | 'qa_question'
  | 'qa_answer'
  | 'workbook'
  | 'feedback';

/** By column. The names are the code's own, never a request's. */
type Row = { user_id: number; createtime: number } & Record<string, string | number | null>;

/** Time enough to wait for an answer in vain, find a signal and tap again. */
export const REPEAT_SECONDS = 300;

/** Adds a row and answers its id; but if the learner has just written the very same, answers that one's. `isSame` compares what lies in other tables. */
export function addOnce(db: Db, table: Table, row: Row, isSame = (_id: number) => true): number {
  const columns = Object.keys(row);
  // The plus keeps SQLite from an index on any of them: it looks among the learner's own rows, not among all of a tag.
  const alike = columns.filter((name) => !/time$|^user_id$/.test(name)).map((name) => `+${name} IS :${name}`);
  const earlier = db.prepare<Row, number>(
    `SELECT id FROM ${table} WHERE user_id = :user_id AND ${alike.join(' AND ')} AND createtime > :createtime - ${REPEAT_SECONDS}`,
  );
  const insert = db.prepare(`INSERT INTO ${table} (${columns.join()}) VALUES (:${columns.join(', :')})`);
  return earlier.pluck().all(row).find(isSame) ?? Number(insert.run(row).lastInsertRowid);
}
