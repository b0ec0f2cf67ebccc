/*
 * Checks both sides of the day's turn: 16:00 UTC is midnight at UTC+8.
 */
import { expect, it } from 'vitest';
import { getBusinessDate } from './businessDate';

it('begins the learning day at midnight in China', () => {
  expect(getBusinessDate(Date.UTC(2026, 11, 31, 15, 59, 59))).toBe('2026-12-31');
  expect(getBusinessDate(Date.UTC(2026, 11, 31, 16))).toBe('2027-01-01');
});
