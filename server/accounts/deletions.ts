import { rmSync } from 'node:fs';
import { inTransaction, type Db } from '../database/database';
import type { Uploads } from '../uploads/uploads';

/** Says, to the operator, what is still open between us and this learner; nothing when all is settled. */
type Hold = (userId: number) => string | undefined;

/** The end of an account. */
export class AccountDeletions {
  readonly #holds: Hold[] = [];

  constructor(
    private readonly db: Db,
    private readonly uploads: Uploads,
  ) {}

  /** For a domain that must finish something before a learner's rows may go. */
  holdUpWhen(hold: Hold): void {
    this.#holds.push(hold);
  }

  holds(userId: number): string[] {
    return this.#holds.flatMap((hold) => hold(userId) ?? []);
  }

  /** Every table with rows of a learner hangs on `user`, the logins too. Only codes and files are found by other means. */
  remove(userId: number): void {
    const files = inTransaction(this.db, () => {
      const holds = this.holds(userId);
      if (holds.length > 0) throw new Error(`The account cannot be deleted yet: ${holds.join('; ')}.`);
      const paths = this.db.prepare<[number], string>('SELECT path FROM attachment WHERE user_id = ?').pluck();
      const uploaded = paths.all(userId);
      this.db
        .prepare(
          'DELETE FROM one_time_code WHERE mobile IN (SELECT mobile FROM user WHERE id = ? UNION SELECT email FROM user WHERE id = ?)',
        )
        .run(userId, userId);
      this.db.prepare('DELETE FROM user WHERE id = ?').run(userId);
      return uploaded;
    });
    for (const path of files) rmSync(this.uploads.placeOf({ path }), { force: true });
    // What was removed still stands in the log of changes, and in the database until they are carried over.
    this.db.pragma('wal_checkpoint(TRUNCATE)');
  }
}
