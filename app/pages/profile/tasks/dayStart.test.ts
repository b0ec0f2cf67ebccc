/*
 * Checks that the study day begins everywhere at one instant, midnight at UTC+8, with half-hour
 * and negative offsets among the cases.
 */
import { expect, it } from 'vitest';
import { localDayStart } from './dayStart';

it.each([
  ['Shanghai', 8, ''],
  ['Tokyo', 9, '01:00'],
  ['Kolkata', 5.5, '21:30'],
  ['New York', -5, '11:00'],
  ['Pago Pago', -11, '05:00'],
  ['Kiritimati', 14, '06:00'],
])('in %s, %d hours ahead of UTC, the study day begins at "%s"', (_place, hours, start) => {
  expect(localDayStart(hours * 60)).toBe(start);
});
