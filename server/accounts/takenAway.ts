import type { Db } from '../database/database';

/** What others see of a learner everywhere. */
export type Face = 'nickname' | 'avatar';

/** Names and pictures that the operator has taken away. Nobody can open such a picture, whoever has its address. */
export class TakenAway {
  constructor(private readonly db: Db) {}

  /** Within the caller's transaction, as is `takeOut`. The name that has come in the place of one is none to be kept. */
  keep(userId: number, part: Face, value: string): void {
    const { changes } = this.db
      .prepare('INSERT OR IGNORE INTO taken_away (user_id, part, value) VALUES (?, ?, ?)')
      .run(userId, part, value);
    if (changes === 0) throw new Error(`The ${part} of this account is taken away already.`);
    this.#withhold(value, 1);
  }

  takeOut(userId: number, part: Face): string | undefined {
    const value = this.db
      .prepare<unknown[], string>('DELETE FROM taken_away WHERE user_id = ? AND part = ? RETURNING value')
      .pluck()
      .get(userId, part);
    if (value !== undefined) this.#withhold(value, 0);
    return value;
  }

  #withhold(path: string, withheld: 0 | 1): void {
    this.db.prepare('UPDATE attachment SET withheld = ? WHERE path = ?').run(withheld, path);
  }
}
