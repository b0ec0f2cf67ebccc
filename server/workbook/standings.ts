import type { StudySetting } from '../../contract/study';
import { businessDay, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import { codedRefusal } from '../http/refusal';
import { sha256 } from '../sha256';
import type { StudySettings } from '../study/studySettings';
import type { LearnedWords } from './learnedWords';
import type { Book, Workbooks } from './workbooks';

/** Where one learner stands in one book today. Every figure that a page shows of it is read from here. */
export interface Standing {
  userId: number;
  book: Book;
  day: string;
  setting: StudySetting;
  /** All words, in the book's order. */
  words: number[];
  /** Those still to be learned, in the learner's order. */
  unlearned: number[];
  learnedToday: number;
  /** Taken off today's list. */
  excluded: ReadonlySet<number>;
  /** The daily goal, less the places of today's words that were taken off. */
  goal: number;
  /** What today has left: the next words up to the goal, less the excluded ones, whose places stay empty. */
  share: number[];
}

export const progressOf = ({ words, unlearned }: Standing): number => words.length - unlearned.length;

export class Standings {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly workbooks: Workbooks,
    private readonly learnedWords: LearnedWords,
    private readonly studySettings: StudySettings,
  ) {}

  of(userId: number, book: Book): Standing {
    const day = businessDay(this.clock);
    const setting = this.studySettings.of(userId);
    const words = this.workbooks.words(book.id);
    const { learned, ofDay: learnedToday } = this.learnedWords.progress(userId, book, day);
    // Whoever begins a book anew wants all of it again: with the filter, one that is known from others would stay finished for ever.
    const isFiltered = setting.filter_mode && book.generation === 0;
    const known = new Set(learned.concat(isFiltered ? this.learnedWords.inOtherBooks(userId, book.id) : []));
    const inOrder = (ids: number[]) => (setting.sort_order === 'random' ? inOwnShuffle(ids, userId, book) : ids);
    const unlearned = inOrder(words.filter((id) => !known.has(id)));
    const excluded = new Set(
      this.db
        .prepare<unknown[], number>(
          'SELECT entry_id FROM excluded_word WHERE user_id = ? AND workbook_id = ? AND day = ?',
        )
        .pluck()
        .all(userId, book.id, day),
    );
    const share = unlearned.slice(0, Math.max(0, setting.daily_goal - learnedToday)).filter((id) => !excluded.has(id));
    let goal = setting.daily_goal;
    if (excluded.size > 0) {
      const learnedOn = this.learnedWords.inRound(userId, book);
      const openThisMorning = inOrder(words.filter((id) => !known.has(id) || learnedOn.get(id) === day));
      goal -= openThisMorning.slice(0, goal).filter((id) => excluded.has(id)).length;
    }
    return { userId, book, day, setting, words, unlearned, learnedToday, excluded, goal, share };
  }

  /** Today's words: those that were learned today, and then what the goal has left. */
  todaysWords({ userId, book, words, share, day }: Standing): number[] {
    const learnedOn = this.learnedWords.inRound(userId, book);
    return [...words.filter((id) => learnedOn.get(id) === day), ...share];
  }

  /** The progress in each of many books, without reading the words of those that the learner has never touched. */
  progressIn(userId: number, books: readonly Book[]): number[] {
    const touched = new Set(this.learnedWords.books(userId));
    const countsOtherBooks = touched.size > 0 && this.studySettings.of(userId).filter_mode;
    return books.map((book) => (countsOtherBooks || touched.has(book.id) ? progressOf(this.of(userId, book)) : 0));
  }

  /** Takes exactly these words off today's list. */
  exclude(userId: number, book: Book, entryIds: readonly number[]): void {
    requireInBook(this.workbooks.words(book.id), entryIds);
    inTransaction(this.db, () => {
      this.db.prepare('DELETE FROM excluded_word WHERE user_id = ? AND workbook_id = ?').run(userId, book.id);
      const add = this.db.prepare(
        'INSERT INTO excluded_word (user_id, workbook_id, day, entry_id) VALUES (?, ?, ?, ?)',
      );
      for (const id of new Set(entryIds)) add.run(userId, book.id, businessDay(this.clock), id);
    });
  }
}

/** Those of a few words that stand among the many of a book. A set of the many would take far longer to make. */
export function foundIn(words: readonly number[], entryIds: readonly number[]): number[] {
  const missing = new Set(entryIds);
  for (const id of words) if (missing.delete(id) && missing.size === 0) break;
  return entryIds.filter((id) => !missing.has(id));
}

export const isAllInBook = (words: readonly number[], entryIds: readonly number[]): boolean =>
  foundIn(words, entryIds).length === entryIds.length;

export function requireInBook(words: readonly number[], entryIds: readonly number[]): void {
  if (!isAllInBook(words, entryIds)) throw codedRefusal('entry_not_in_workbook');
}

/** The name of the one shuffle that a learner has for one round of a book. */
export const shuffleVersion = (userId: number, book: Book): string =>
  sha256(`${userId}:${book.id}:${book.generation}`).slice(0, 8);

/** Two words always come in the same order, whichever others are learned, added or removed. */
export function inOwnShuffle(entryIds: readonly number[], userId: number, book: Book): number[] {
  const seed = parseInt(shuffleVersion(userId, book), 16);
  return entryIds
    .map((id) => ({ id, lot: scrambled(id ^ seed) }))
    .sort((one, other) => one.lot - other.lot)
    .map(({ id }) => id);
}

/** Multiplying by an odd number and folding the upper bits down both lose nothing: no two ids get the same lot. */
function scrambled(value: number): number {
  let bits = value;
  for (let round = 0; round < 3; round += 1) bits = Math.imul(bits ^ (bits >>> 15), 0x9e3779b1);
  return bits;
}
