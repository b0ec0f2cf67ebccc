import type { MissingWordCounts } from '../../../contract/vocabulary/workbook';
import { seconds, type Clock } from '../../clock';
import { inTransaction, type Db } from '../../database/database';
import type { Dictionary } from '../../dictionary/dictionary';
import { hasVisibleText } from '../../http/visibleText';
import { matchWord, plainWord } from './matchWord';
import { MAX_BOOK_WORDS, type OwnBooks } from './ownBooks';

const MAX_WORD_LENGTH = 40;

/** In all books of one learner: books cost nothing, and words without an entry could fill the disk. */
const MAX_WAITING_WORDS = 10_000;

interface WaitingWord {
  /** The number of its first request. */
  id: number;
  word: string;
  /** So many books have asked for it. */
  books: number;
  createtime: number;
}

/** Words that learners want in their books, or tap in a video, and the dictionary lacks. Each joins its books as soon as it has an entry. */
export class WaitingWords {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly dictionary: Dictionary,
    private readonly ownBooks: OwnBooks,
  ) {}

  submit(userId: number, bookId: number, words: readonly string[]): MissingWordCounts {
    return inTransaction(this.db, () => {
      const book = this.ownBooks.owned(userId, bookId);
      const waiting = this.db.prepare<[number], string>('SELECT word FROM waiting_word WHERE workbook_id = ?').pluck();
      const waits = new Set(waiting.all(bookId));
      let waitingInAll = this.db
        .prepare<[number], number>(
          'SELECT COUNT(*) FROM waiting_word WHERE workbook_id IN (SELECT id FROM workbook WHERE user_id = ?)',
        )
        .pluck()
        .get(userId)!;
      const add = this.db.prepare('INSERT INTO waiting_word (workbook_id, word, createtime) VALUES (?, ?, ?)');
      const outcomeOf = (word: string): keyof MissingWordCounts => {
        const match = matchWord(this.dictionary, word);
        if (match.is === 'found')
          return this.ownBooks.append(bookId, [match.entry.id]) ? 'added_count' : 'failed_count';
        if (waits.has(word)) return 'pending_count';
        const hasRoom = book.word_count + waits.size < MAX_BOOK_WORDS && waitingInAll < MAX_WAITING_WORDS;
        if (!hasRoom || !hasVisibleText(word) || [...word].length > MAX_WORD_LENGTH) return 'failed_count';
        add.run(bookId, word, seconds(this.clock));
        waits.add(word);
        waitingInAll += 1;
        return 'pending_count';
      };
      const counts = { pending_count: 0, added_count: 0, failed_count: 0 };
      for (const word of words) counts[outcomeOf(plainWord(word))] += 1;
      return counts;
    });
  }

  /** A word that was met outside of any book. It is listed once, however often it is met. */
  note(word: string): void {
    this.db
      .prepare('INSERT OR IGNORE INTO waiting_word (word, createtime) VALUES (?, ?)')
      .run(word, seconds(this.clock));
  }

  /** The most wanted first. */
  all(): WaitingWord[] {
    return this.db
      .prepare<[], WaitingWord>(
        `SELECT MIN(id) AS id, word, COUNT(workbook_id) AS books, MIN(createtime) AS createtime FROM waiting_word
         GROUP BY word ORDER BY books DESC, id`,
      )
      .all();
  }

  /** Lets in those that the dictionary has by now. */
  admitKnown(): void {
    for (const { word } of this.all()) {
      const match = matchWord(this.dictionary, word);
      if (match.is === 'found') this.admit(word, match.entry.id);
    }
  }

  /** Puts the entry into every book that waits for the word, and answers how many took it: a full book does not. */
  admit(word: string, entryId: number): number {
    return inTransaction(
      this.db,
      () => this.#endWait(word).filter((bookId) => this.ownBooks.append(bookId, [entryId])).length,
    );
  }

  reject(word: string): void {
    this.#endWait(word);
  }

  #endWait(word: string): number[] {
    return this.db
      .prepare<[string], number | null>('DELETE FROM waiting_word WHERE word = ? RETURNING workbook_id')
      .pluck()
      .all(word)
      .filter((bookId) => bookId !== null);
  }
}
