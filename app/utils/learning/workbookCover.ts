import { clamp } from '../../../contract/arithmetic';
import type { WorkbookRow } from '../../../contract/vocabulary/workbook';
import { type FieldsOf, textIn } from '../records/fields';

/** A wordbook's record. Some lists name its title, picture and level differently. */
type CoveredWorkbook = FieldsOf<WorkbookRow, 'custom_title' | 'name' | 'cover_image_full' | 'cover' | 'level'>;

export interface WorkbookCover {
  /** Empty for a book without a picture: the gradient stands in for it. */
  cover: string;
  gradient: string;
  /** Such as "N4", or empty. */
  level: string;
}

const coverPicture = (name: string): string => `/static/learn/covers/${name}.png`;

const workbookCoverSlugs: ReadonlyMap<string, string> = new Map([
  ['考研核心词汇', 'kaoyan'],
  ['日语高频词汇1000', 'gaopin'],
  ['日语高频词汇', 'gaopin'],
  ['日本文化基础词汇', 'wenhua'],
  ['N5基础词汇', 'n5'],
  ['N4核心词汇', 'n4'],
  ['生活日常词汇', 'shenghuo'],
  ['N5', 'n5'],
  ['N4', 'n4'],
]);

/** The other levels have no picture. */
const workbookLevelCoverSlugs: ReadonlyMap<string, string> = new Map([
  ['N5', 'n5'],
  ['N4', 'n4'],
]);

const workbookGradients = [
  'linear-gradient(135deg, #4ade80, #15803d)',
  'linear-gradient(135deg, #6ee7b7, #0f766e)',
  'linear-gradient(135deg, #a7f3d0, #10b981)',
  'linear-gradient(135deg, #bbf7d0, #22c55e)',
] as const;

const MAX_SHOWN_BOOKS = 3;

/** The book's own picture, else one that fits its title or level, else an empty text. */
export function resolveWorkbookCover(title: string, ownCover = '', level = ''): string {
  if (ownCover.trim()) return ownCover.trim();
  const levelInTitle = /\bN[1-5]\b/i.exec(title)?.[0] ?? '';
  const name =
    workbookCoverSlugs.get(title.trim()) ??
    workbookLevelCoverSlugs.get(level.toUpperCase()) ??
    workbookLevelCoverSlugs.get(levelInTitle.toUpperCase());
  return name ? coverPicture(name) : '';
}

/** Always the same one for a book. */
export function workbookGradient(id: number | string = 0): string {
  return workbookGradients[Math.abs(parseInt(String(id), 10) || 0) % workbookGradients.length]!;
}

export function workbookCoverStyle(book: CoveredWorkbook): WorkbookCover {
  const title = textIn(book, 'custom_title', 'title', 'name');
  const cover = textIn(book, 'cover_image_full', 'cover_image', 'cover');
  const level = textIn(book, 'level_min', 'level_max', 'level', 'category_secondary');
  return { cover: resolveWorkbookCover(title, cover, level), gradient: workbookGradient(textIn(book, 'id')), level };
}

/** The current book and the next others, each once. */
export function pickDistinctWorkbooks<Book extends Pick<CoveredWorkbook, 'id'>>(
  current: Book | null,
  others: readonly Book[] = [],
  maximum = MAX_SHOWN_BOOKS,
): Book[] {
  const limit = clamp(maximum || MAX_SHOWN_BOOKS, 1, MAX_SHOWN_BOOKS);
  const books = new Map<number, Book>();
  for (const book of current ? [current, ...others] : others) {
    const id = Number(book.id) || 0;
    if (id !== 0 && !books.has(id) && books.size < limit) books.set(id, book);
  }
  return [...books.values()];
}
