import type { Db } from '../database/database';

/** Takes rows out of the learner's error books, words and questions alike. Ids of other learners' rows count for nothing. */
export const deleteWrongRows = (db: Db, userId: number, ids: readonly number[]): number =>
  db
    .prepare('DELETE FROM wrong_row WHERE user_id = ? AND id IN (SELECT value FROM json_each(?))')
    .run(userId, JSON.stringify(ids)).changes;
