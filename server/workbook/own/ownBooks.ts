import { type EntryRemoval, ownBookLimits, type WorkbookCategory } from '../../../contract/vocabulary/workbook';
import { seconds, type Clock } from '../../clock';
import { inTransaction, type Db } from '../../database/database';
import { addOnce } from '../../database/repeats';
import type { Dictionary } from '../../dictionary/dictionary';
import { codedRefusal, Refusal } from '../../http/refusal';
import { hasVisibleText } from '../../http/visibleText';
import type { Uploads } from '../../uploads/uploads';
import type { Book, Workbooks } from '../workbooks';

export const MAX_BOOK_WORDS = 10_000;

/** In all books of one learner: to copy whole books again and again would fill the disk. */
const MAX_OWN_WORDS = 100_000;

/** Where the words for a book come from. */
interface WordSources {
  source_workbook_ids: number[];
  entry_ids: number[];
}

interface NewBook extends WordSources {
  title: string;
  description: string;
  category_primary: WorkbookCategory;
  /** The address of a picture that the learner has uploaded, or empty. */
  cover_image: string;
  is_public: number;
  allow_collect: number;
}

type RemovalListener = (bookId: number, entryId: number) => void;

/** The books that learners make. */
export class OwnBooks {
  readonly #listeners: RemovalListener[] = [];

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly dictionary: Dictionary,
    private readonly uploads: Uploads,
    private readonly workbooks: Workbooks,
  ) {}

  /** For whatever keeps words of a book open. The listener runs in the transaction of the removal. */
  onWordRemoved(listener: RemovalListener): void {
    this.#listeners.push(listener);
  }

  /** A book that the learner may change. */
  owned(userId: number, bookId: number): Book {
    const book = this.workbooks.visible(userId, bookId);
    if (book.user_id !== userId) throw codedRefusal('forbidden');
    return book;
  }

  /** It may begin without any word: those of a file may all have to wait for the dictionary. */
  create(userId: number, book: NewBook): number {
    if (!hasVisibleText(book.title)) throw codedRefusal('title_required');
    return inTransaction(this.db, () => {
      const words = this.#gather(userId, book);
      const row = {
        user_id: userId,
        title: book.title.trim(),
        description: book.description.trim(),
        cover: this.uploads.ownPictures(userId, book.cover_image, 1)[0] ?? '',
        category: book.category_primary,
        is_public: book.is_public,
        allow_collect: book.allow_collect,
        deleted: 0,
        createtime: seconds(this.clock),
        updatetime: 0,
      };
      const hasTheseWords = (id: number): boolean => this.workbooks.words(id).join() === [...new Set(words)].join();
      const id = addOnce(this.db, 'workbook', row, hasTheseWords);
      this.#appendAll(id, words);
      if (words.length === 0) this.#changed(id);
      return id;
    });
  }

  /** Answers how many words the book has now. */
  addWords(userId: number, bookId: number, sources: WordSources): number {
    return inTransaction(this.db, () => {
      this.owned(userId, bookId);
      const words = this.#gather(userId, sources);
      if (words.length === 0) throw codedRefusal('entry_ids_required');
      this.#appendAll(bookId, words);
      return this.owned(userId, bookId).word_count;
    });
  }

  /** Puts the words that the book lacks at its end. False, and none is added, when they do not all fit. */
  append(bookId: number, entryIds: readonly number[]): boolean {
    const held = this.db
      .prepare<[number], [entryId: number, position: number]>(
        'SELECT entry_id, position FROM workbook_word WHERE workbook_id = ? ORDER BY position',
      )
      .raw()
      .all(bookId);
    const present = new Set(held.map(([entryId]) => entryId));
    const added = [...new Set(entryIds)].filter((id) => !present.has(id));
    if (added.length === 0) return true;
    if (present.size + added.length > MAX_BOOK_WORDS || !this.#hasRoom(bookId, added.length)) return false;
    this.db
      .prepare('INSERT INTO workbook_word (workbook_id, position, entry_id) SELECT ?, ? + key, value FROM json_each(?)')
      .run(bookId, (held.at(-1)?.[1] ?? 0) + 1, JSON.stringify(added));
    this.#changed(bookId);
    return true;
  }

  removeWord(userId: number, bookId: number, entryId: number): EntryRemoval {
    return inTransaction(this.db, () => {
      this.owned(userId, bookId);
      const { changes } = this.db
        .prepare('DELETE FROM workbook_word WHERE workbook_id = ? AND entry_id = ?')
        .run(bookId, entryId);
      if (changes > 0) {
        this.#changed(bookId);
        for (const listener of this.#listeners) listener(bookId, entryId);
      }
      return { total: this.owned(userId, bookId).word_count, idempotent: changes > 0 ? 0 : 1 };
    });
  }

  setPublic(userId: number, bookId: number, isPublic: number): void {
    inTransaction(this.db, () => {
      this.owned(userId, bookId);
      this.db
        .prepare('UPDATE workbook SET is_public = ?, allow_collect = ? WHERE id = ?')
        .run(isPublic, isPublic, bookId);
      if (isPublic) return;
      // Should it turn public again, it must not push aside the books that its other learners have gone on with.
      this.db
        .prepare('UPDATE workbook_member SET recency = 0 WHERE workbook_id = ? AND user_id <> ?')
        .run(bookId, userId);
    });
  }

  /** Nobody sees it any more, which ends every task and session on it. What was learned from it stays. */
  async remove(userId: number, bookId: number): Promise<void> {
    const isGone = this.db.prepare('SELECT 1 FROM workbook WHERE id = ? AND user_id = ? AND deleted = 1');
    if (isGone.get(bookId, userId)) return;
    const { cover } = this.owned(userId, bookId);
    inTransaction(this.db, () => {
      this.db.prepare(`UPDATE workbook SET deleted = 1, cover = '' WHERE id = ?`).run(bookId);
      for (const table of ['workbook_word', 'workbook_member', 'collected_workbook', 'waiting_word'])
        this.db.prepare(`DELETE FROM ${table} WHERE workbook_id = ?`).run(bookId);
      this.workbooks.recount(bookId);
    });
    await this.uploads.release(userId, [cover]);
  }

  /** The words of the books in their order, then the single ones. */
  #gather(userId: number, sources: WordSources): number[] {
    const bookIds = [...new Set(sources.source_workbook_ids)];
    const entryIds = [...new Set(sources.entry_ids)];
    if (bookIds.length > ownBookLimits.sourceBooks) throw codedRefusal('source_workbook_too_many');
    if (entryIds.length > ownBookLimits.singleWords) throw codedRefusal('entry_ids_too_many');
    if (!bookIds.every((id) => this.workbooks.find(userId, id))) throw codedRefusal('source_workbook_not_found');
    if (!entryIds.every((id) => this.dictionary.revisionOf(id))) throw codedRefusal('entry_not_found');
    const copied = bookIds.flatMap((id) => this.workbooks.words(id));
    if (bookIds.length > 0 && copied.length === 0) throw codedRefusal('source_workbook_empty');
    return [...copied, ...entryIds];
  }

  #appendAll(bookId: number, entryIds: readonly number[]): void {
    if (this.append(bookId, entryIds)) return;
    if (!this.#hasRoom(bookId, entryIds.length)) throw new Refusal('自建词本总共最多 10 万词，请先删除不用的词本');
    throw codedRefusal('workbook_entries_limit_exceeded');
  }

  /** Whether the learner who made this book may keep so many words more. */
  #hasRoom(bookId: number, count: number): boolean {
    const kept = this.db
      .prepare<[number], number>(
        'SELECT SUM(word_count) FROM workbook WHERE user_id = (SELECT user_id FROM workbook WHERE id = ?)',
      )
      .pluck()
      .get(bookId)!;
    return kept + count <= MAX_OWN_WORDS;
  }

  /** Phones void their warm-ups by `updatetime`: it must move also for a second change within one second. */
  #changed(bookId: number): void {
    this.db
      .prepare('UPDATE workbook SET updatetime = MAX(?, updatetime + 1) WHERE id = ?')
      .run(seconds(this.clock), bookId);
    this.workbooks.recount(bookId);
  }
}
