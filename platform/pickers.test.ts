/*
 * Checks `pickDate` on the fake phone, whose picker settles the queued date wheel by wheel.
 */
import { expect, it } from 'vitest';
import { createFakePhone } from './fake/fakePlatform';
import { pickDate } from './pickers';

// In the last row month 12 falls back to 03, and then day 31 to 05.
it.each([
  ['a day that the month has', '2000-02-29', '2000-02-29'],
  ['the last day of a shorter month', '2001-02-31', '2001-02-28'],
  ['the latest date that is allowed', '2026-12-31', '2026-03-05'],
])('the wheels of a date come to rest on %s', async (_case, turnedTo, date) => {
  const phone = createFakePhone();
  phone.pickerAnswers.push(turnedTo.split('-'));
  expect(await pickDate(phone.platform.ui, { title: '生日', value: '2000-01-01', last: '2026-03-05' })).toBe(date);
});
