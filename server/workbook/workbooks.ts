import type { Db } from '../database/database';
import { codedRefusal } from '../http/refusal';

/** A book that a learner may see, with their own standing in it. */
export interface Book {
  id: number;
  /** Who made it; null in the catalogue. */
  user_id: number | null;
  title: string;
  description: string;
  cover: string;
  category: string;
  category_secondary: string;
  level: number;
  is_public: 0 | 1;
  allow_collect: 0 | 1;
  member_count: number;
  updatetime: number;
  joined: 0 | 1;
  /** How often the learner has started it anew. */
  generation: number;
}

export interface Chapter {
  no: number;
  title: string;
  entryIds: number[];
}

const WORDS_A_STAGE = 20;

/** Catalogue books, public ones and one's own, as `b`, with the membership of `:userId` as `m`. Every read of a book begins so. */
const VISIBLE_BOOKS = `
  SELECT b.id, b.user_id, b.title, b.description, b.cover, b.category, b.category_secondary, b.level, b.is_public,
    b.allow_collect, b.member_count, b.updatetime, COALESCE(m.joined, 0) AS joined, COALESCE(m.generation, 0) AS generation
  FROM workbook b LEFT JOIN workbook_member m ON m.workbook_id = b.id AND m.user_id = :userId
  WHERE b.deleted = 0 AND (b.is_public = 1 OR b.user_id = :userId)`;

/** A word that the dictionary has lost is in no book. */
const WORDS_OF_BOOK = `
  FROM workbook_word w WHERE workbook_id = ? AND EXISTS (SELECT 1 FROM dictionary_part p WHERE p.entry_id = w.entry_id)
  ORDER BY position`;

/** The books, their words, and who learns from which. */
export class Workbooks {
  constructor(private readonly db: Db) {}

  find(userId: number, bookId: number): Book | undefined {
    return this.db.prepare<object, Book>(`${VISIBLE_BOOKS} AND b.id = :bookId`).get({ userId, bookId });
  }

  /** A book that the learner may not see is one that does not exist. */
  visible(userId: number, bookId: number): Book {
    const book = this.find(userId, bookId);
    if (!book) throw codedRefusal('workbook_not_found');
    return book;
  }

  /** The current book first, then those that were current before it. */
  joined(userId: number): Book[] {
    return this.db
      .prepare<object, Book>(`${VISIBLE_BOOKS} AND m.user_id = :userId AND m.joined = 1 ORDER BY m.recency DESC`)
      .all({ userId });
  }

  current(userId: number): Book | undefined {
    return this.joined(userId)[0];
  }

  /** The book that a request names, or the current one where it names none. */
  namedOrCurrent(userId: number, bookId = 0): Book {
    return this.visible(userId, bookId || (this.current(userId)?.id ?? 0));
  }

  /** Joins a book and makes it the current one. */
  join(userId: number, bookId: number): Book {
    const book = this.visible(userId, bookId);
    this.db
      .prepare(
        `INSERT INTO workbook_member (user_id, workbook_id, joined, recency)
         VALUES (:userId, :bookId, 1, (SELECT COALESCE(MAX(recency), 0) + 1 FROM workbook_member WHERE user_id = :userId))
         ON CONFLICT DO UPDATE SET joined = 1, recency = excluded.recency`,
      )
      .run({ userId, bookId });
    return this.visible(userId, book.id);
  }

  /** Entry ids in the book's order. */
  words(bookId: number): number[] {
    return this.db.prepare<[number], number>(`SELECT entry_id ${WORDS_OF_BOOK}`).pluck().all(bookId);
  }

  chapters(bookId: number): Chapter[] {
    const chapters = this.db
      .prepare<[number], Omit<Chapter, 'entryIds'>>(
        'SELECT no, title FROM workbook_chapter WHERE workbook_id = ? ORDER BY no',
      )
      .all(bookId)
      .map((chapter): Chapter => ({ ...chapter, entryIds: [] }));
    if (chapters.length === 0) return chapters;
    const words = this.db.prepare<[number], [number, number]>(`SELECT entry_id, chapter_no ${WORDS_OF_BOOK}`).raw();
    for (const [entryId, no] of words.all(bookId)) chapters[no - 1]?.entryIds.push(entryId);
    return chapters;
  }

  /** The words of each stage, from stage 1 on: the chapters, or runs of twenty in a book without any. */
  stages(bookId: number): number[][] {
    const chapters = this.chapters(bookId);
    if (chapters.length > 0) return chapters.map(({ entryIds }) => entryIds);
    const words = this.words(bookId);
    return Array.from({ length: Math.ceil(words.length / WORDS_A_STAGE) }, (_, index) =>
      words.slice(index * WORDS_A_STAGE, (index + 1) * WORDS_A_STAGE),
    );
  }
}
