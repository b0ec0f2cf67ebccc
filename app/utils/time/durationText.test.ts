/*
 * Checks how durations are written: NaN and negative ones as zero, fractions cut off, or rounded
 * where hundredths are shown.
 */
import { expect, it } from 'vitest';
import { exactPlayTime, hoursTime, playTime, shortPlayTime } from './durationText';

it.each([
  [NaN, '0:00', '00:00', '00:00:00'],
  [-3, '0:00', '00:00', '00:00:00'],
  [75.9, '1:15', '01:15', '00:01:15'],
  [5399, '89:59', '89:59', '01:29:59'],
  [360_061, '6001:01', '6001:01', '100:01:01'],
])('writes %d seconds as %s, %s or %s', (seconds, ...texts) => {
  expect([shortPlayTime(seconds), playTime(seconds), hoursTime(seconds)]).toEqual(texts);
});

it('rounds to hundredths before it counts minutes', () => {
  // 59.999 s becomes 6000 hundredths, which carry into a whole minute instead of reading
  // "00:60.00".
  expect([65.456, 59.999, undefined].map((time) => exactPlayTime(time))).toEqual(['01:05.46', '01:00.00', '00:00.00']);
});
