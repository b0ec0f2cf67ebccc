/*
 * Keeps what learners have starred, as one row for each star: a thing is starred as long as its
 * row is there.
 */
import { type Db, inTransaction } from '../database/database';
import type { ListenCatalogue, ListenKind } from './catalogue';

type StarKind = Exclude<ListenKind, 'group'>;

export class ListenStars {
  constructor(
    private readonly db: Db,
    private readonly catalogue: ListenCatalogue,
  ) {}

  of(userId: number, kind: StarKind): Set<number> {
    const ids = this.db.prepare<unknown[], number>('SELECT target_id FROM listen_star WHERE user_id = ? AND kind = ?');
    // With pluck each row comes as its bare first column, so the set holds plain ids.
    return new Set(ids.pluck().all(userId, kind));
  }

  /** Answers whether it is starred now. */
  toggle(userId: number, kind: StarKind, id: number): boolean {
    this.catalogue.require(kind, id);
    return inTransaction(this.db, () => {
      // The delete is also the question: a removed row means it was starred and now is not, and
      // none removed means the star has yet to be set.
      const { changes } = this.db
        .prepare('DELETE FROM listen_star WHERE user_id = ? AND kind = ? AND target_id = ?')
        .run(userId, kind, id);
      if (changes === 0) this.db.prepare('INSERT INTO listen_star VALUES (?, ?, ?)').run(userId, kind, id);
      return changes === 0;
    });
  }
}
