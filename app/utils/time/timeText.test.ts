/*
 * Checks relative times and the reading of Unix seconds at a fixed moment. The tests share one
 * platform, and the last one stores a clock difference of a day, so it has to stay last: ages read
 * after it would be off by that day.
 */
import { expect, it, vi } from 'vitest';
import { usePlatform } from '../../../platform/current';
import { createFakePhone } from '../../../platform/fake/fakePlatform';
import { followServerClock } from './studyDay';
import { relativeDay, relativeTime, unixSeconds } from './timeText';

usePlatform(createFakePhone().platform);

const now = Date.parse('2026-12-01T04:00:30Z') / 1000;
vi.setSystemTime(now * 1000);
const [minute, hour, day] = [60, 3600, 86_400];

it.each([
  [-hour, '刚刚', '刚刚'],
  [minute - 1, '刚刚', '刚刚'],
  [minute, '1分钟前', '1分钟前'],
  [hour - 1, '59分钟前', '59分钟前'],
  [day - 1, '23小时前', '23小时前'],
  [30 * day - 1, '29天前', '29天前'],
  [65 * day, '2个月前', '2026-09-27'],
])('says of %i seconds ago %s, or %s', (age, time, dayOrTime) => {
  expect([relativeTime(now - age), relativeDay(now - age)]).toEqual([time, dayOrTime]);
});

it('reads times in seconds and milliseconds, and says nothing without one', () => {
  expect([now, now * 1000 + 999, String(now), 'soon', null].map(unixSeconds)).toEqual([now, now, now, 0, 0]);
  expect(relativeTime(0) + relativeDay(0)).toBe('');
});

it('goes by the clock of the server where that of the phone is wrong', () => {
  followServerClock((now + day) * 1000, now * 1000);
  // The server is a day ahead, so a time 23 hours in the phone's future is one hour old.
  expect(relativeTime(now + day - hour)).toBe('1小时前');
});
