import type { Author } from '../../contract/community';
import type { Db } from '../database/database';
import { type MarkTable, toggleMark } from '../database/marks';
import { Refusal } from '../http/refusal';
import { hasVisibleText } from '../http/visibleText';

/** What notes, questions and teams have in common. */

const PREVIEW_LENGTH = 80;

/** Texts that agree in so many signs are the same. Each one more would be compared at every place of every post. */
const MAX_KEYWORD = 100;

/** The text without blanks around it. Refuses one that shows nothing or is too long, and calls it by `name`. */
export function writtenText(text: string, name: string, most: number): string {
  const written = text.trim();
  if (!hasVisibleText(written)) throw new Refusal(`请输入${name}`);
  if ([...written].length > most) throw new Refusal(`${name}最多 ${most} 字`);
  return written;
}

export function previewOf(content: string): string {
  const signs = [...content.replace(/\s+/g, ' ')];
  return signs.slice(0, PREVIEW_LENGTH).join('') + (signs.length > PREVIEW_LENGTH ? '…' : '');
}

/** SQL for rows that hold `:pattern` in one of these columns. */
export const holding = (...columns: string[]): string =>
  `(${columns.map((column) => `${column} LIKE :pattern ESCAPE '\\'`).join(' OR ')})`;

/** What is searched for: the keyword without blanks around it. */
export const signsOf = (keyword: string): string[] => [...keyword.replaceAll('\0', '').trim()].slice(0, MAX_KEYWORD);

/** Finds the keyword as it stands, also its `%` and `_`. */
export const patternOf = (keyword: string): string =>
  `%${signsOf(keyword)
    .join('')
    .replace(/[\\%_]/g, '\\$&')}%`;

/** Columns of the user `u`, which `withAuthor` gathers. */
export const AUTHOR = 'u.nickname, u.avatar, u.avatar_frame_url';

export type Authored<Record> = Omit<Record, 'author'> & Author;

export const withAuthor = <Row extends Author>({ nickname, avatar, avatar_frame_url, ...row }: Row) => ({
  ...row,
  author: { nickname, avatar, avatar_frame_url },
});

/** SQL for the number of marks on the row `of`, and for whether `:viewer` has set one. */
export const markCount = (table: MarkTable, of: string): string =>
  `(SELECT COUNT(*) FROM ${table} m WHERE m.target_id = ${of}.id)`;

export const isMarked = (table: MarkTable, of: string): string =>
  `EXISTS (SELECT 1 FROM ${table} m WHERE m.target_id = ${of}.id AND m.user_id = :viewer)`;

export function toggleLike(db: Db, table: MarkTable, id: number, userId: number) {
  const { set, count } = toggleMark(db, table, id, userId);
  return { liked: Number(set), like_count: count };
}
