/*
 * Pins down how a book gets its picture and gradient, and which books are picked for the home.
 */
import { expect, it } from 'vitest';
import { pickDistinctWorkbooks, workbookCoverStyle, workbookGradient } from './workbookCover';

// An exact title wins over the level, so "N5" with level N4 gives n5. "N50" has no word boundary
// after the 5 and names no level, and a custom title hides the title behind it.
it.each([
  [{ title: '日语高频词汇1000' }, 'gaopin'],
  [{ title: 'JLPT n5 必备词', level: '' }, 'n5'],
  [{ title: 'N3 到 N4', level_max: 'n4' }, 'n4'],
  [{ title: 'N5', level: 'N4' }, 'n5'],
  [{ title: 'N50 词' }, ''],
  [{ title: 'N3核心词汇', level: 'N3' }, ''],
  [{ custom_title: '我的词', title: '考研核心词汇' }, ''],
])('gives the book %j the cover "%s"', (book, name) => {
  expect(workbookCoverStyle(book).cover).toBe(name && `/static/learn/covers/${name}.png`);
});

it('prefers the picture that a book brings', () => {
  // Ids 3 and 7 both leave 3 when divided by the four gradients, so they share one.
  const book = { title: 'N5', cover_image: '/uploads/own.png', level: 'N5', id: 3 };
  expect(workbookCoverStyle(book)).toEqual({ cover: '/uploads/own.png', level: 'N5', gradient: workbookGradient(7) });
});

it('gives a book the same ground whichever way its id is written', () => {
  // All five come to index 0: 12 and -12 divide evenly by 4, "12abc" is parsed as 12, and the last
  // two count as 0.
  expect([12, -12, '12abc', 'abc', undefined].map(workbookGradient)).toEqual(Array(5).fill(workbookGradient(0)));
  expect(new Set([0, 1, 2, 3].map(workbookGradient)).size).toBe(4);
});

it('picks the current book and two others for the home', () => {
  // The 0 counts as no id and is dropped, and the second 7 is a duplicate, so 7, 9 and 11 fill the
  // limit of three.
  const books = [7, 0, 9, 11, 13].map((id) => ({ id }));
  const ids = (current: { id?: number } | null, maximum?: number) =>
    pickDistinctWorkbooks(current, books, maximum).map(({ id }) => id);
  expect(ids({ id: 7 })).toEqual([7, 9, 11]);
  expect(ids({})).toEqual([7, 9, 11]);
  expect(ids({ id: 11 }, 1)).toEqual([11]);
});
