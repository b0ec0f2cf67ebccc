import { businessDay, seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';

/** The words that a learner has answered wrongly: one row a word, however often and in whichever book. */
export class WrongWords {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {}

  /** Counts one wrong answer; a word that was cleared comes back. */
  add(userId: number, entryId: number, workbookId = 0): void {
    const error = { userId, entryId, workbookId, day: businessDay(this.clock), now: seconds(this.clock) };
    inTransaction(this.db, () => {
      const { changes } = this.db
        .prepare(
          `UPDATE wrong_word SET wrong_count = wrong_count + 1, workbook_id = :workbookId, updatetime = :now,
             active_since = IIF(status = 'active', active_since, :day), status = 'active'
           WHERE user_id = :userId AND entry_id = :entryId`,
        )
        .run(error);
      if (changes > 0) return;
      const id = this.db.prepare('INSERT INTO wrong_row (user_id) VALUES (?)').run(userId).lastInsertRowid;
      this.db
        .prepare(
          `INSERT INTO wrong_word (id, user_id, entry_id, workbook_id, wrong_count, status, active_since, updatetime)
           VALUES (:id, :userId, :entryId, :workbookId, 1, 'active', :day, :now)`,
        )
        .run({ ...error, id });
    });
  }
}
