import { DAY_SECONDS } from '../../contract/businessDate';
import { seconds, type Clock } from '../clock';
import type { Db } from '../database/database';

interface Secret {
  kind: 'code' | 'password';
  /** Of the code, or of the account that has the password. */
  id: number;
}

/** Of one network within a day. A code doesn't even live that long. */
const MOST_TRIES = { code: 5, password: 10 } as const satisfies Record<Secret['kind'], number>;

/** Of all networks together, for whoever has many. */
const NETWORKS = 5;

/** Wrong tries at a secret, of each network apart, as of each browser that its owner is known to use: a stranger who guesses shall not keep them out. */
export class WrongTries {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {}

  /** Whether this network may try no more. When others have guessed too often, one that the owner is known to use still may. */
  areUsedUp({ kind, id }: Secret, network: string, isFamiliar: () => boolean): boolean {
    const now = seconds(this.clock);
    const { own, all } = this.db
      .prepare<unknown[], { own: number; all: number }>(
        `SELECT TOTAL(tries) FILTER (WHERE network = ?) AS own, TOTAL(tries) AS "all" FROM wrong_try
         WHERE kind = ? AND secret_id = ? AND tried_at > ? AND tried_at <= ?`,
      )
      .get(network, kind, id, now - DAY_SECONDS, now)!;
    return own >= MOST_TRIES[kind] || (all >= NETWORKS * MOST_TRIES[kind] && !isFamiliar());
  }

  /** Whether nobody has tried in vain. */
  isUntried({ kind, id }: Secret): boolean {
    return !this.db.prepare('SELECT 1 FROM wrong_try WHERE kind = ? AND secret_id = ?').get(kind, id);
  }

  count({ kind, id }: Secret, network: string): void {
    const now = seconds(this.clock);
    this.db.prepare('DELETE FROM wrong_try WHERE tried_at <= ? OR tried_at > ?').run(now - DAY_SECONDS, now);
    this.db
      .prepare(
        `INSERT INTO wrong_try (kind, secret_id, network, tries, tried_at) VALUES (?, ?, ?, 1, ?)
         ON CONFLICT DO UPDATE SET tries = tries + 1, tried_at = excluded.tried_at`,
      )
      .run(kind, id, network, now);
  }

  /** Of one network, which has found the secret; of all when there is a new one. */
  forget({ kind, id }: Secret, network?: string): void {
    this.db
      .prepare('DELETE FROM wrong_try WHERE kind = ? AND secret_id = ? AND network = COALESCE(?, network)')
      .run(kind, id, network);
  }
}
