import type { Db } from '../database/database';
import type { Slice } from '../http/paging';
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
  word_count: number;
  updatetime: number;
  joined: 0 | 1;
  /** How often the learner has started it anew. */
  generation: number;
  collected: 0 | 1;
  /** All three are empty in the catalogue. */
  creator_nickname: string;
  creator_avatar: string;
  creator_frame: string;
}

export interface BookSearch {
  shelf: keyof typeof shelves;
  /** Either may be empty. */
  keyword: string;
  category: string;
}

export interface Chapter {
  no: number;
  title: string;
  entryIds: number[];
}

const WORDS_A_STAGE = 20;

/** Catalogue books, one's own, and public ones that are not taken down: the one rule on who sees the book `b`. */
export const IS_VISIBLE = `b.deleted = 0 AND (b.user_id = :userId OR (b.is_public = 1
  AND NOT EXISTS (SELECT 1 FROM taken_down d WHERE d.kind = 'workbook' AND d.target_id = b.id)))`;

/** With the membership of `:userId` as `m`. */
const VISIBLE_BOOKS = `
  SELECT b.id, b.user_id, b.title, b.description, b.cover, b.category, b.category_secondary, b.level, b.is_public,
    b.allow_collect, b.member_count, b.word_count, b.updatetime,
    COALESCE(m.joined, 0) AS joined, COALESCE(m.generation, 0) AS generation,
    EXISTS (SELECT 1 FROM collected_workbook c WHERE c.user_id = :userId AND c.workbook_id = b.id) AS collected,
    COALESCE(u.nickname, '') AS creator_nickname, COALESCE(u.avatar, '') AS creator_avatar,
    COALESCE(u.avatar_frame_url, '') AS creator_frame
  FROM workbook b LEFT JOIN workbook_member m ON m.workbook_id = b.id AND m.user_id = :userId
    LEFT JOIN user u ON u.id = b.user_id
  WHERE ${IS_VISIBLE}`;

/** The lists of books: which belong to each, and in what order. */
const shelves = {
  all: { books: 'workbook b WHERE 1', order: 'b.key IS NULL, b.place, b.id DESC' },
  own: { books: 'workbook b WHERE b.user_id = :userId', order: 'b.id DESC' },
  joined: {
    books: 'workbook_member m JOIN workbook b ON b.id = m.workbook_id WHERE m.user_id = :userId AND m.joined = 1',
    order: 'm.recency DESC',
  },
  collected: {
    books: 'collected_workbook c JOIN workbook b ON b.id = c.workbook_id WHERE c.user_id = :userId',
    order: 'c.id DESC',
  },
} as const;

const IS_WANTED = `(:category = '' OR b.category = :category) AND (:pattern = '' OR b.title GLOB :pattern
  OR b.category_secondary GLOB :pattern OR (b.level > 0 AND ('N' || b.level) GLOB :pattern))`;

/** Finds the text as it stands, in either case: LIKE knows the cases of ASCII letters only. */
function holding(text: string): string {
  const signs = [...text].map((sign) => {
    const cases = [...new Set([sign, sign.toLowerCase(), sign.toUpperCase()])].filter((one) => [...one].length === 1);
    return cases.length > 1 || '*?['.includes(sign) ? `[${cases.join('')}]` : sign;
  });
  return text && `*${signs.join('')}*`;
}

/** A word that the dictionary has lost is in no book. */
const LIST_CONTENTS = `
  INSERT OR REPLACE INTO workbook_contents (workbook_id, entry_ids, chapter_nos)
  SELECT :bookId, json_group_array(entry_id ORDER BY position), json_group_array(chapter_no ORDER BY position)
  FROM workbook_word w
  WHERE workbook_id = :bookId AND EXISTS (SELECT 1 FROM dictionary_part p WHERE p.entry_id = w.entry_id)`;

const COUNT_CONTENTS = `UPDATE workbook SET word_count =
  (SELECT json_array_length(entry_ids) FROM workbook_contents WHERE workbook_id = :bookId) WHERE id = :bookId`;

/** The books, their words, and who learns from which. */
export class Workbooks {
  readonly #find;

  constructor(private readonly db: Db) {
    this.#find = db.prepare<object, Book>(`${VISIBLE_BOOKS} AND b.id = :bookId`);
  }

  find(userId: number, bookId: number): Book | undefined {
    return this.#find.get({ userId, bookId });
  }

  search(userId: number, { shelf, keyword, category }: BookSearch, slice: Slice): { books: Book[]; total: number } {
    const { books, order } = shelves[shelf];
    const found = `FROM ${books} AND ${IS_VISIBLE} AND ${IS_WANTED}`;
    const values = { userId, category, pattern: holding(keyword.trim()), ...slice };
    const ids = this.db.prepare<object, number>(`SELECT b.id ${found} ORDER BY ${order} LIMIT :limit OFFSET :offset`);
    return {
      books: ids
        .pluck()
        .all(values)
        .flatMap((id) => this.find(userId, id) ?? []),
      total: this.db.prepare<object, number>(`SELECT COUNT(*) ${found}`).pluck().get(values)!,
    };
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
    return this.#contents(bookId, 'entry_ids');
  }

  #contents(bookId: number, list: 'entry_ids' | 'chapter_nos'): number[] {
    const stored = this.db.prepare<[number], string>(`SELECT ${list} FROM workbook_contents WHERE workbook_id = ?`);
    return JSON.parse(stored.pluck().get(bookId) ?? '[]') as number[];
  }

  /** After a change of a book's words, which shows only from here on. */
  recount(bookId: number): void {
    for (const sql of [LIST_CONTENTS, COUNT_CONTENTS]) this.db.prepare(sql).run({ bookId });
  }

  /** After a change of the dictionary. */
  recountAll(): void {
    for (const id of this.db.prepare<[], number>('SELECT id FROM workbook').pluck().all()) this.recount(id);
  }

  chapters(bookId: number): Chapter[] {
    const chapters = this.db
      .prepare<[number], Omit<Chapter, 'entryIds'>>(
        'SELECT no, title FROM workbook_chapter WHERE workbook_id = ? ORDER BY no',
      )
      .all(bookId)
      .map((chapter): Chapter => ({ ...chapter, entryIds: [] }));
    if (chapters.length === 0) return chapters;
    const numbers = this.#contents(bookId, 'chapter_nos');
    this.words(bookId).forEach((entryId, at) => chapters[numbers[at]! - 1]?.entryIds.push(entryId));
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
