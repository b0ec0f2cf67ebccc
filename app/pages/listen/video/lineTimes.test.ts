/*
 * Checks where a line ends and which line a moment belongs to, on bare lists of start and end
 * times with null for a missing one.
 */
import { expect, it } from 'vitest';
import { lineAt, sentenceRange } from './lineTimes';

const lines = (...times: [number | null, number | null][]) => times.map(([start, end]) => ({ start, end }));

it.each([
  ['its own end', lines([1, 2], [3, 4]), 10, 2],
  ['the next start, without an end', lines([1, null], [3, 4]), 10, 3],
  ['the next start, when its end lies beyond', lines([1, 5], [3, 4]), 10, 3],
  ['the end of the media, as the last line', lines([1, 1]), 10, 10],
  ['the end of the media, when its own lies beyond', lines([1, 12]), 10, 10],
  ['nowhere, as the last line of a media of unknown length', lines([1, null]), 0, undefined],
  ['nowhere, when the next begins no later', lines([1, 2], [1, 4]), 10, undefined],
  ['nowhere, before a line without times', lines([1, null], [null, null]), 10, undefined],
])('a line ends at %s', (_name, list, duration, end) => {
  expect(sentenceRange(list, 0, duration)?.end).toBe(end);
});

it('finds the line of a time, also in the silence after it, but none before a line without times', () => {
  const list = lines([1, 2], [3, 4], [null, null], [8, 9]);
  // 2.9 lies after the first line's end but before the next start, so it still gives 0. 3.5 gives
  // −1 although it lies between 3 and 4, because the following line has no times.
  expect([0.5, 1, 2.9, 3.5, 20].map((time) => lineAt(list, time))).toEqual([-1, 0, 0, -1, 3]);
});
