/*
 * Pins which id wins: a nested `workbook` before the dashboard itself, `id` before `workbook_id`,
 * and 0 without a book.
 */
import { expect, it } from 'vitest';
import { bookIdIn } from './dashboardBook';

it.each([
  [{ workbook: { id: 7, workbook_id: 8 } }, 7],
  [{ workbook: { workbook_id: '8' } }, 8],
  [{ id: 9 }, 9],
  [{ workbook_id: 5 }, 5],
  [{ has_selected: 0, workbook: null }, 0],
  [undefined, 0],
])('the current book of %j is %i', (dashboard, id) => {
  expect(bookIdIn(dashboard)).toBe(id);
});
