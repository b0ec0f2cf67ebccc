import type { WordState } from '../../contract/vocabulary/workbook';
import { businessDay, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import type { Schedules } from '../review/schedules';
import type { StudyEvents } from '../study/studyEvents';
import type { Book } from './workbooks';
import type { WordStates } from './wordStates';

interface Learning {
  entryId: number;
  state: WordState;
  /** Without a wrong answer, or judged as known: the reviews of such a word may lie further apart. */
  flawless: boolean;
}

/** A book in one of its rounds: a restart begins the next. */
type BookRound = Pick<Book, 'id' | 'generation'>;

/** Which words a learner has learned, in which book and when. */
export class LearnedWords {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly wordStates: WordStates,
    private readonly studyEvents: StudyEvents,
    private readonly schedules: Schedules,
  ) {}

  /**
   * The one way by which a word becomes learned, whatever the mode of study: progress, today's count, tasks, diary and reviews all
   * follow from it. False, and nothing changes, when the word is learned already in this round of the book.
   */
  learn(userId: number, book: BookRound, { entryId, state, flawless }: Learning): boolean {
    return inTransaction(this.db, () => {
      const { changes } = this.db
        .prepare(
          'INSERT OR IGNORE INTO learned_word (user_id, workbook_id, generation, entry_id, day) VALUES (?, ?, ?, ?, ?)',
        )
        .run(userId, book.id, book.generation, entryId, businessDay(this.clock));
      if (changes === 0) return false;

      this.wordStates.raise(userId, entryId, state);
      const event = { amount: 1, targetId: entryId, workbookId: book.id };
      this.studyEvents.add(userId, { kind: 'learned', ...event });
      if (this.schedules.begin(userId, entryId, flawless)) this.studyEvents.add(userId, { kind: 'words', ...event });
      return true;
    });
  }

  /** The business day on which each word was learned, by entry id. */
  inRound(userId: number, book: BookRound): Map<number, string> {
    const rows = this.db
      .prepare<[number, number, number], [number, string]>(
        'SELECT entry_id, day FROM learned_word WHERE user_id = ? AND workbook_id = ? AND generation = ?',
      )
      .raw();
    return new Map(rows.all(userId, book.id, book.generation));
  }

  /** The words of `inRound`, and how many of them are of one day. In one row: every answer asks, and thousands of rows are slow to read. */
  progress(userId: number, book: BookRound, day: string): { learned: number[]; ofDay: number } {
    const { ids, ofDay } = this.db
      .prepare<unknown[], { ids: string; ofDay: number }>(
        `SELECT json_group_array(entry_id) AS ids, TOTAL(day = ?) AS ofDay FROM learned_word
         WHERE user_id = ? AND workbook_id = ? AND generation = ?`,
      )
      .get(day, userId, book.id, book.generation)!;
    return { learned: JSON.parse(ids) as number[], ofDay };
  }

  /** The books in which the learner has ever learned a word. */
  books(userId: number): number[] {
    return this.db
      .prepare<[number], number>('SELECT DISTINCT workbook_id FROM learned_word WHERE user_id = ?')
      .pluck()
      .all(userId);
  }

  inOtherBooks(userId: number, bookId: number): number[] {
    return this.db
      .prepare<[number, number], number>('SELECT entry_id FROM learned_word WHERE user_id = ? AND workbook_id <> ?')
      .pluck()
      .all(userId, bookId);
  }
}
