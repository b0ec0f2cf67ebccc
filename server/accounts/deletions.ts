import { rmSync } from 'node:fs';
import { carryOver } from '../database/carryOver';
import { inTransaction, type Db } from '../database/database';
import { forMany } from '../database/forMany';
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
  async remove(userId: number): Promise<void> {
    const { db, uploads } = this;
    inTransaction(db, () => {
      const holds = this.holds(userId);
      if (holds.length > 0) throw new Error(`The account cannot be deleted yet: ${holds.join('; ')}.`);
      // Nothing is added any more, also if this breaks off and waits for the command to be given again.
      db.prepare('UPDATE user SET locked = 1 WHERE id = ?').run(userId);
      db.prepare('DELETE FROM session WHERE user_id = ?').run(userId);
    });
    await forMany(db, this.#steps(userId), (step) => db.prepare(step).run(userId));
    const files = inTransaction(db, () => {
      const paths = db.prepare<[number], string>('SELECT path FROM attachment WHERE user_id = ?').pluck();
      const uploaded = paths.all(userId);
      db.prepare(
        'DELETE FROM one_time_code WHERE mobile IN (SELECT mobile FROM user WHERE id = ? UNION SELECT email FROM user WHERE id = ?)',
      ).run(userId, userId);
      db.prepare('DELETE FROM user WHERE id = ?').run(userId);
      return uploaded;
    });
    for (const path of files) rmSync(uploads.placeOf({ path }), { force: true });
    carryOver(db);
  }

  /**
   * SQL that deletes one row each: years of study in one change would keep all others from writing, and a single long note takes some hundredths of a
   * second to leave the index of the search. The rest goes with the account.
   */
  #steps(userId: number): string[] {
    // By these the files are found at the end, and the account again should this break off.
    const own = this.#hangingOn('user').filter(({ table }) => table !== 'attachment' && table !== 'feedback');
    return own.flatMap(({ table, key }) =>
      [
        ...this.#hangingOn(table).map(
          (part) => `${part.table} WHERE ${part.key} IN (SELECT id FROM ${table} WHERE ${key} = ?)`,
        ),
        `${table} WHERE ${key} = ?`,
      ].flatMap((rows) => {
        const count = this.db.prepare<[number], number>(`SELECT COUNT(*) FROM ${rows}`).pluck().get(userId)!;
        return Array<string>(count).fill(`DELETE FROM ${rows} LIMIT 1`);
      }),
    );
  }

  #hangingOn(table: string): { table: string; key: string }[] {
    return this.db
      .prepare<[string], { table: string; key: string }>(
        `SELECT t.name AS "table", k."from" AS "key" FROM sqlite_schema t JOIN pragma_foreign_key_list(t.name) k
         WHERE t.type = 'table' AND k."table" = ? AND k.on_delete = 'CASCADE'`,
      )
      .all(table);
  }
}
