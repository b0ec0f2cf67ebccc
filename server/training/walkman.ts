import type { WalkmanEntry, WordRangeKey } from '../../contract/vocabulary/training';
import { businessDay, type Clock } from '../clock';
import type { Db } from '../database/database';
import type { Favorites } from '../favorites/favorites';
import type { Schedules } from '../review/schedules';
import type { Standings } from '../workbook/standings';
import type { WordStates } from '../workbook/wordStates';
import type { Workbooks } from '../workbook/workbooks';
import type { WrongWords } from '../wrongBook/wrongWords';

interface Needs {
  clock: Clock;
  db: Db;
  favorites: Favorites;
  schedules: Schedules;
  standings: Standings;
  wordStates: WordStates;
  workbooks: Workbooks;
  wrongWords: WrongWords;
}

/** SQLite reads a negative limit as none. */
const ALL = { limit: -1, offset: 0 };

const idsOf = (rows: readonly { entry_id: number }[]): number[] => rows.map((row) => row.entry_id);

/** Hands out a range of words in short playlists, each beginning behind the last one that was heard to its end. */
export class Walkman {
  constructor(private readonly needs: Needs) {}

  playlist(userId: number, range: WordRangeKey, askedBookId: number, size: number): WalkmanEntry[] {
    const { db, wordStates } = this.needs;
    const { bookId, words } = this.#range(userId, range, askedBookId);
    const storedStart = db
      .prepare<unknown[], number>(
        'SELECT next_start FROM walkman_playlist WHERE user_id = ? AND word_range = ? AND workbook_id = ?',
      )
      .pluck()
      .get(userId, range, bookId);
    const start = words.length > size ? (storedStart ?? 0) % words.length : 0;
    const entryIds = [...words.slice(start), ...words.slice(0, start)].slice(0, size);
    db.prepare(
      `INSERT OR REPLACE INTO walkman_playlist (user_id, word_range, workbook_id, entry_ids, next_start, start_when_played)
       VALUES (?, ?, ?, ?, ?, ?)`,
    ).run(userId, range, bookId, JSON.stringify(entryIds), start, start + entryIds.length);

    return wordStates.rows(userId, entryIds).map(({ jlpt_level: level, user_entry_state: _, ...word }) => ({
      ...word,
      level: level ? `N${level}` : '',
    }));
  }

  /** A phone names only the word on which it ended. Told twice, the playlist still moves on once. */
  played(userId: number, entryId: number): void {
    this.needs.db
      .prepare(
        `UPDATE walkman_playlist SET next_start = start_when_played WHERE id = (
           SELECT MAX(p.id) FROM walkman_playlist p, json_each(p.entry_ids) word WHERE p.user_id = ? AND word.value = ?)`,
      )
      .run(userId, entryId);
  }

  #range(userId: number, range: WordRangeKey, askedBookId: number): { bookId: number; words: number[] } {
    const { favorites, standings, workbooks, wrongWords } = this.needs;
    if (range === 'review') return { bookId: 0, words: this.#reviews(userId) };
    if (range === 'newwords') return { bookId: 0, words: idsOf(favorites.all(userId, ALL).list) };
    if (range === 'wrong') return { bookId: 0, words: wrongWords.activeIds(userId) };
    const book = workbooks.namedOrCurrent(userId, askedBookId);
    const words = range === 'all' ? workbooks.words(book.id) : standings.todaysWords(standings.of(userId, book));
    return { bookId: book.id, words };
  }

  /** Those that are done stay, as today's new words do. One that waits for its second pass is heard once. */
  #reviews(userId: number): number[] {
    const { clock, schedules } = this.needs;
    const due = idsOf(schedules.list(userId, businessDay(clock), 0, ALL));
    return [...new Set([...schedules.reviewedToday(userId), ...due])];
  }
}
