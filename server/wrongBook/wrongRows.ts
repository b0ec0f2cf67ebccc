import type { Db } from '../database/database';

/** Takes rows out of the learner's error books, words and questions alike. Ids of other learners' rows count for nothing. */
export const deleteWrongRows = (db: Db, userId: number, ids: readonly number[]): number =>
  db
    .prepare('DELETE FROM wrong_row WHERE user_id = ? AND id IN (SELECT value FROM json_each(?))')
    .run(userId, JSON.stringify(ids)).changes;

/** The id for a new row of either error book. */
export const addWrongRow = (db: Db, userId: number): number =>
  Number(db.prepare('INSERT INTO wrong_row (user_id) VALUES (?)').run(userId).lastInsertRowid);
