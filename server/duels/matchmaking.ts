/*
 * Pairs learners for duels through rows of pk_match, whose status goes from searching to matched
 * or cancelled. A search starts a battle at once if the trainer was asked for or if someone is
 * waiting in the same mode. Otherwise it stays open, and later polls renew it, hand it to the
 * trainer or let it lapse. Searching and polling end by reading the row again, so the answer
 * carries the battle id that matching has just written.
 */
import type { MatchMode, PkMatch } from '../../contract/duel';
import type { Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import { keepNewest } from '../database/leftovers';
import { Refusal } from '../http/refusal';
import type { Battles } from './battles';

interface Search extends PkMatch {
  user_id: number;
  match_mode: MatchMode;
  created_ms: number;
  polled_ms: number;
}

/** Going back and running out of time send no cancel: a search lives only while its page asks. */
const LAPSES_AFTER_MS = 5000;
const TRAINER_AFTER_MS = 15_000;

const SEARCHES = 'SELECT id AS match_id, * FROM pk_match';

/** Brings two learners together, or one and the trainer. */
export class Matchmaking {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly battles: Battles,
  ) {}

  search(userId: number, opponent: 'ai' | 'random', mode: MatchMode): PkMatch {
    return inTransaction(this.db, () => {
      const now = this.clock.now();
      // Has to run before the lookup below, which would otherwise find the learner's own earlier
      // search and pair them with themselves.
      this.db
        .prepare(`UPDATE pk_match SET status = 'cancelled' WHERE user_id = ? AND status = 'searching'`)
        .run(userId);
      // Whoever began first is served first. With now at 20000, a search last polled at 15000
      // still counts and one at 14999 does not, the same border as in poll.
      const waiting = this.db
        .prepare<unknown[], Search>(
          `${SEARCHES} WHERE status = 'searching' AND polled_ms >= ? AND match_mode = ? ORDER BY created_ms LIMIT 1`,
        )
        .get(now - LAPSES_AFTER_MS, mode);
      const { lastInsertRowid } = this.db
        .prepare(
          `INSERT INTO pk_match (user_id, match_mode, status, created_ms, polled_ms) VALUES (?, ?, 'searching', ?, ?)`,
        )
        .run(userId, mode, now, now);
      keepNewest(this.db, 'pk_match', userId);
      const search = this.#own(userId, Number(lastInsertRowid));
      if (opponent === 'ai') this.#match(search);
      else if (waiting) this.#match(waiting, search);
      return this.#told(search);
    });
  }

  poll(userId: number, id: number): PkMatch {
    return inTransaction(this.db, () => {
      const search = this.#own(userId, id);
      const now = this.clock.now();
      if (search.status !== 'searching') return this.#told(search);
      // Silence is tested before age: a search 16 s old but last polled 6 s ago is cancelled, not
      // given the trainer.
      if (now - search.polled_ms > LAPSES_AFTER_MS) this.cancel(userId, id);
      else if (now - search.created_ms >= TRAINER_AFTER_MS) this.#match(search);
      else this.db.prepare('UPDATE pk_match SET polled_ms = ? WHERE id = ?').run(now, id);
      return this.#told(search);
    });
  }

  cancel(userId: number, id: number): void {
    this.#own(userId, id);
    // The condition on status keeps a late cancel from touching a search that is already matched.
    this.db.prepare(`UPDATE pk_match SET status = 'cancelled' WHERE id = ? AND status = 'searching'`).run(id);
  }

  #match(...searches: [Search] | [Search, Search]): void {
    const players = searches.map((search) => search.user_id);
    const battleId = this.battles.begin(searches[0].match_mode, players);
    const tell = this.db.prepare(`UPDATE pk_match SET status = 'matched', battle_id = ?, is_ai = ? WHERE id = ?`);
    for (const search of searches) tell.run(battleId, Number(players.length === 1), search.match_id);
  }

  /** As it stands now. */
  #told(search: Search): PkMatch {
    const { match_id, status, battle_id, is_ai } = this.#own(search.user_id, search.match_id);
    return { match_id, status, battle_id, is_ai };
  }

  #own(userId: number, id: number): Search {
    const search = this.db.prepare<unknown[], Search>(`${SEARCHES} WHERE id = ? AND user_id = ?`).get(id, userId);
    if (!search) throw new Refusal('匹配不存在，请重新开始');
    return search;
  }
}
