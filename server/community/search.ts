import type { Db } from '../database/database';
import { signsOf } from './posts';

/** A text that is in more posts is soon met by reading them in the order in which they are shown. */
const FEW = 1000;

/** The index leads from so many signs in a row to the posts that have them. */
const ROW = 3;

/** Stands before and behind each tag in the index. */
export const TAG_MARK = '\u0001';

/** SQL for posts that are among `:few`, a JSON list. */
export const AMONG_FEW = 'id IN (SELECT value FROM json_each(:few))';

/**
 * The posts that may hold a text, or undefined when they are many. Whoever reads only these searches as quickly when everybody has written for years:
 * what is rare would be looked for in all posts.
 */
export function fewHolding(db: Db, table: 'note' | 'qa_question', keyword: string): number[] | undefined {
  const signs = signsOf(keyword.toLowerCase());
  if (signs.length === 0) return undefined;
  const text = signs.join('');
  const found =
    signs.length < ROW
      ? db
          .prepare<string[], number>(
            `SELECT DISTINCT doc FROM ${table}_signs WHERE term > ? AND term < ? LIMIT ${FEW + 1}`,
          )
          .pluck()
          // Rows that begin so, but for those that end a tag.
          .all(`${text}\u0002`, `${text}\u{10ffff}`)
      : db
          .prepare<[string], number>(`SELECT rowid FROM ${table}_text WHERE ${table}_text MATCH ? LIMIT ${FEW + 1}`)
          .pluck()
          .all(rowsOf(signs).map(quoted).join(' '));
  return found.length > FEW ? undefined : found;
}

const rowsOf = (signs: string[]): string[] => signs.slice(ROW - 1).map((_, at) => signs.slice(at, at + ROW).join(''));

const quoted = (text: string): string => `"${text.replaceAll('"', '""')}"`;
