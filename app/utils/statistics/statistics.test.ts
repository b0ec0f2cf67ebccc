/*
 * Checks three pure readers with plain data: the learning statistics, the open plan of a word book
 * and the cells of a calendar month. The statistics start from one acceptable answer, and each
 * refusal changes a single part of it. The plan and the calendar are tables of inputs with their
 * expected results.
 */
import { describe, expect, it } from 'vitest';
import { readOpenPlan } from '../wordbook/dashboardBook';
import { calendarCells } from './calendar';
import { normalizeLearningStats } from './learningStats';

describe('the learning statistics', () => {
  // Seven days in a row across New Year, so that adding days must change month and year as well.
  const days = ['2024-12-29', '2024-12-30', '2024-12-31', '2025-01-01', '2025-01-02', '2025-01-03', '2025-01-04'];
  // The learned counts are digits with a blank before them, which must still be read as numbers.
  const trend = days.map((date, at) => ({ date, learned: ` ${at}`, reviewed: 1 }));
  const summary = { learned_words: '12', review_words: 0, streak_days: 3 };
  // Values at the edge that must pass: an id of 0, an empty name and a total that is explicitly
  // unknown.
  const detail = { id: 0, name: '', learned: 1, reviewed: '2', total: null };
  // Changes replace whole fields of `data`, so a case that alters one nested field has to spread
  // the rest itself.
  const read = (changes: object) =>
    normalizeLearningStats({
      code: 1,
      data: {
        status: 'ready',
        summary,
        history_status: 'complete',
        missing_history_words: 0,
        history_note: '',
        period: { start: days[0], end: days[6] },
        trend,
        details: [detail],
        ...changes,
      },
    });

  it('are read across the end of a year, with counts in digits', () => {
    const stats = read({ history_status: 'partial', history_note: '缺少记录' });
    expect(stats).toMatchObject({ learnedWords: 12, historyIncomplete: true, details: [{ reviewed: 2, total: null }] });
    expect(stats?.trend[3]).toEqual({ date: '2025-01-01', label: '01-01', value: 3, reviewed: 1 });
  });

  // Everything but the named change is acceptable, so a `null` can only come from that change.
  it.each(
    Object.entries({
      'still being prepared': { status: 'preparing' },
      'an empty count': { summary: { ...summary, review_words: '' } },
      'a negative count': { summary: { ...summary, streak_days: -1 } },
      'a fraction': { trend: trend.with(2, { ...trend[2]!, reviewed: 1.5 }) },
      'a gap without a note': { history_status: 'partial', history_note: ' ' },
      'a period of eight days': { period: { start: days[0], end: '2025-01-05' } },
      'a day that does not exist': { period: { start: '2024-12-32', end: days[6] } },
      'six days': { trend: trend.slice(0, 6) },
      'days out of order': { trend: trend.toReversed() },
      'a book without a total': { details: [{ ...detail, total: undefined }] },
      'a book without an id': { details: [{ ...detail, id: null }] },
    }),
  )('are refused whole for %s', (_, changes) => expect(read(changes)).toBeNull());
});

// In the first row an explicit 0 wins over the other fields: `need_review` over a total of 7,
// `new_total` over a goal of 30. In the second, 25 done of 20 leaves 0, not -5.
it.each([
  [{ need_review: 0, review_total: 7, new_total: 0, new_learn_goal: 30 }, 0, 0],
  [{ review_total: 7, new_count: 20, new_done: 25 }, 0, 7],
  [{ new_learn_goal: 20, new_learn: 5 }, 15, 0],
  [{ new_count: 'many' }, 0, 0],
])('a plan of %j leaves %i new words and %i reviews', (plan, remainingNewWords, reviewCount) => {
  expect(readOpenPlan(plan)).toEqual({ remainingNewWords, reviewCount });
});

// Weeks start on Sunday and are filled up. February 2026 starts on one and needs exactly 28 cells;
// August starts on a Saturday, so 6 blanks and 31 days make 37, filled up to 42.
it.each([
  ['2026-02', 28, 0, '2026-02-28'],
  ['2026-08', 42, 6, '2026-08-31'],
  ['2028-02', 35, 2, '2028-02-29'],
])('the calendar of %s has %i cells, %i of them before the first', (month, count, blanks, last) => {
  const cells = calendarCells(month);
  expect([cells.length, cells.findIndex(({ day }) => day === 1)]).toEqual([count, blanks]);
  // Blank cells have no positive day, so this passes over those after the end of the month.
  expect(cells.findLast(({ day }) => day > 0)?.date).toBe(last);
});
