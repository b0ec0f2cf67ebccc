import type { HotSearchRow, QueryType, SearchHistoryRow } from '../../contract/dictionary';
import { seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';
import { type Dictionary, isEntry } from './dictionary';

interface Row {
  id: number;
  entry_id: number;
  query: string;
  query_type: QueryType;
  createtime: number;
}

const WEEK_SECONDS = 7 * 86_400;

/** One learner alone does not decide what everybody is shown. */
const HOT_FROM_LEARNERS = 3;

/** The latest are enough to tell what is looked up most, however many learners there are. */
const HOT_FROM_LOOK_UPS = 10_000;

export const MOST_HOT = 50;

/** Every start of the app asks for them. */
const HOT_KEPT_MS = 60_000;

/** Shown as long as few people search. */
const popularWords =
  '勉強 大丈夫 友達 電車 楽しい 頑張る お疲れ様でした 天気 美味しい 旅行 約束 桜 花火 大切 可愛い'.split(' ');

/** What learners looked up: each sees their own, and all together what is looked up most. */
export class SearchHistory {
  #hot: { until: number; list: HotSearchRow[] } = { until: 0, list: [] };

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly dictionary: Dictionary,
  ) {}

  list(userId: number, { limit, offset }: Slice): { list: SearchHistoryRow[]; total: number } {
    // An entry may have left the dictionary since.
    const rows = `FROM search_history h WHERE user_id = ?
      AND (entry_id = 0 OR ${isEntry('h.entry_id')})`;
    const total = this.db.prepare<[number], number>(`SELECT COUNT(*) ${rows}`).pluck().get(userId)!;
    const list = this.db
      .prepare<unknown[], Row>(
        `SELECT id, entry_id, query, query_type, createtime ${rows} ORDER BY id DESC LIMIT ? OFFSET ?`,
      )
      .all(userId, limit, offset);
    return { list: list.map((row) => this.#shown(row)), total };
  }

  #shown(row: Row): SearchHistoryRow {
    const entry = this.dictionary.hitOf(row.entry_id);
    return {
      ...row,
      query: entry?.headword ?? row.query,
      entry_pos_id: entry?.matched_entry_pos_id ?? 0,
      entry_headword: entry?.headword ?? '',
      entry_kana: entry?.kana ?? '',
      entry_romaji: entry?.romaji ?? '',
      entry_gloss: entry?.primary_gloss ?? '',
      entry_pos: entry?.pos ?? '',
    };
  }

  record(userId: number, entryId: number, type: QueryType): void {
    if (!this.dictionary.hitOf(entryId)) throw new Refusal('entry_not_found');
    this.#add(userId, entryId, '', type);
  }

  /** A Chinese word that has no entry. Every pause in typing brings one, so each takes the place of its own beginning. */
  recordMissed(userId: number, query: string): void {
    inTransaction(this.db, () => {
      const last = this.db
        .prepare<[number], Row>(
          'SELECT * FROM search_history WHERE user_id = ? AND entry_id = 0 ORDER BY id DESC LIMIT 1',
        )
        .get(userId);
      if (last && (last.query.startsWith(query) || query.startsWith(last.query))) this.remove(userId, last.id);
      this.#add(userId, 0, query, 'zh');
    });
  }

  #add(userId: number, entryId: number, query: string, type: QueryType): void {
    this.db
      .prepare(
        'INSERT OR REPLACE INTO search_history (user_id, entry_id, query, query_type, createtime) VALUES (?, ?, ?, ?, ?)',
      )
      .run(userId, entryId, query, type, seconds(this.clock));
  }

  remove(userId: number, id: number): void {
    this.db.prepare('DELETE FROM search_history WHERE id = ? AND user_id = ?').run(id, userId);
  }

  clear(userId: number): void {
    this.db.prepare('DELETE FROM search_history WHERE user_id = ?').run(userId);
  }

  /** What most learners looked up this week, then words that are always worth a look. Counted anew once a minute, for all who ask. */
  hot(limit: number): HotSearchRow[] {
    const now = this.clock.now();
    if (now >= this.#hot.until) this.#hot = { until: now + HOT_KEPT_MS, list: this.#findHot() };
    return this.#hot.list.slice(0, limit);
  }

  #findHot(): HotSearchRow[] {
    const searched = this.db
      .prepare<unknown[], number>(
        `SELECT entry_id FROM (
           SELECT * FROM search_history WHERE createtime > ? AND entry_id > 0 ORDER BY createtime DESC LIMIT ${HOT_FROM_LOOK_UPS})
         GROUP BY entry_id HAVING COUNT(DISTINCT user_id) >= ${HOT_FROM_LEARNERS} ORDER BY COUNT(*) DESC, MAX(id) DESC LIMIT ${MOST_HOT}`,
      )
      .pluck()
      .all(seconds(this.clock) - WEEK_SECONDS);
    const entries = [
      ...searched.map((id) => this.dictionary.hitOf(id)),
      ...popularWords.map((word) => this.dictionary.exactly('jp', word)),
    ].flatMap((entry) => entry ?? []);
    return [...new Map(entries.map((entry) => [entry.id, entry])).values()].map((entry) => ({
      entry_id: entry.id,
      entry_pos_id: entry.matched_entry_pos_id,
      keyword: entry.headword,
      query: entry.headword,
      query_type: 'jp',
    }));
  }
}
