/*
 * Brings the stored catalogue in line with a list of compiled books, in one transaction. All
 * catalogue books are first marked as deleted; then each book of the list is found by its key or
 * added, brought back and given its place. Its texts, chapters, words and materials are written
 * again only when the digest of the whole book has changed.
 */
import type { CompiledWordbook } from '../../contract/content';
import { workbookCategories } from '../../contract/vocabulary/workbook';
import { seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import { sha256 } from '../sha256';
import type { BookMaterials } from './bookMaterials';
import type { Workbooks } from './workbooks';

/** The books that ship with the system. They are known by their key, so that ids and progress outlive every edit. */
export class Catalogue {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly workbooks: Workbooks,
    private readonly materials: BookMaterials,
  ) {}

  /** Puts these books in place of the catalogue; the learners' own books are not touched. */
  replace(books: CompiledWordbook[]): void {
    // Sorted by category, and within one as they were given; the index becomes `place`. A book
    // whose category is not in `workbookCategories` drops out here.
    const byCategory = workbookCategories.flatMap((category) => books.filter((book) => book.category === category));
    inTransaction(this.db, () => {
      // Only books of the catalogue have a key. One that is missing from the new list stays
      // marked, but keeps its row and its id.
      this.db.exec('UPDATE workbook SET deleted = 1 WHERE key IS NOT NULL');
      byCategory.forEach((book, place) => this.#takeIn(book, place));
    });
  }

  #takeIn(book: CompiledWordbook, place: number): void {
    const now = seconds(this.clock);
    const digest = sha256(JSON.stringify(book));
    const known = this.db
      .prepare<[string], { id: number; digest: string }>('SELECT id, digest FROM workbook WHERE key = ?')
      .get(book.key);
    const id = known?.id ?? this.#add(book.key, now);
    // Before the digest is compared: an unchanged book was marked as deleted too, and its place
    // may have moved.
    this.db.prepare('UPDATE workbook SET deleted = 0, place = ? WHERE id = ?').run(place, id);
    // A book just added has no `known` row, so it never stops here and gets its content below.
    if (known?.digest === digest) return;

    const { title, intro, cover, category, category_secondary, level } = book;
    this.db
      .prepare(
        `UPDATE workbook SET title = ?, description = ?, cover = ?, category = ?, category_secondary = ?, level = ?,
           digest = ?, updatetime = ? WHERE id = ?`,
      )
      .run(title, intro, cover, category, category_secondary, level, digest, now, id);
    this.#fill(id, book.chapters);
    this.materials.replace(id, book.materials);
    this.workbooks.recount(id);
  }

  /**
   * The empty title lasts only until `#takeIn` writes the true one, within the same transaction.
   */
  #add(key: string, now: number): number {
    const { lastInsertRowid } = this.db
      .prepare(
        `INSERT INTO workbook (key, title, is_public, allow_collect, createtime, updatetime) VALUES (?, '', 1, 1, ?, ?)`,
      )
      .run(key, now, now);
    return Number(lastInsertRowid);
  }

  #fill(id: number, chapters: CompiledWordbook['chapters']): void {
    this.db.prepare('DELETE FROM workbook_word WHERE workbook_id = ?').run(id);
    this.db.prepare('DELETE FROM workbook_chapter WHERE workbook_id = ?').run(id);
    const addChapter = this.db.prepare('INSERT INTO workbook_chapter (workbook_id, no, title) VALUES (?, ?, ?)');
    const addWord = this.db.prepare(
      'INSERT INTO workbook_word (workbook_id, position, entry_id, chapter_no) VALUES (?, ?, ?, ?)',
    );
    // Counts through the whole book, not anew in each chapter: chapters of 3 and 2 words give
    // positions 1 to 5 with chapter numbers 1, 1, 1, 2, 2.
    let position = 0;
    chapters.forEach(({ title, entry_ids: entryIds }, index) => {
      addChapter.run(id, index + 1, title);
      for (const entryId of entryIds) addWord.run(id, ++position, entryId, index + 1);
    });
  }
}
