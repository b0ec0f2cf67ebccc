/*
 * Works through short lists of timed lines to show which of them can be chosen, and how the ends
 * of a stretch snap, move and stop. The last case follows the lit word from one display time to
 * the next.
 */
import { expect, it } from 'vitest';
import { sentenceRangesOf, snapAbRange, withDragged, withTapped } from './abRange';
import { nextDisplayTime, tokenAtTime } from './tokenTimes';

const lines = (...times: [number | null, number | null][]) => times.map(([start, end]) => ({ start, end }));
/** Line 2 has no times. */
const list = sentenceRangesOf(lines([0, 2], [4, 6], [null, null], [8, 10], [12, 14], [16, 18]), 20);
const ends = (range?: { aIndex: number; bIndex: number }) => range && [range.aIndex, range.bIndex];

// In the last row [0, 6] repeats a start, [2, 4] ends before 5, [3, 3] is empty, and [4, 9] is cut
// to the duration of 8. In the first the duration is unknown, so the last line gets no end and is
// dropped.
it.each([
  [lines([0, null], [null, 1], [3, null]), 0, ['0: 0-3']],
  [lines([0, null], [3, null], [9, 12]), 8, ['0: 0-3', '1: 3-8']],
  [lines([0, 5], [0, 6], [2, 4], [3, 3], [4, 9]), 8, ['0: 0-5', '4: 4-8']],
])('keeps the lines whose times make sense (%#)', (given, duration, kept) => {
  expect(sentenceRangesOf(given, duration).map(({ index, start, end }) => `${index}: ${start}-${end}`)).toEqual(kept);
});

// From 6 the starts 4 and 8 are both 2 away, so the earlier wins; for B, the end 14 is nearer to
// 12.1 than 10 is.
it('snaps to the nearest sentences, the earlier of two, and by default to the first three', () => {
  expect([undefined, { a: 6, b: 12.1 }, { a: 15, b: 15.5 }].map((times) => ends(snapAbRange(list, times)))).toEqual([
    [0, 3],
    [1, 4],
    [5, 5],
  ]);
  expect([ends(snapAbRange(list.slice(0, 1))), snapAbRange([])]).toEqual([[0, 0], undefined]);
});

// The range is 1–3: dragging A to 19 stops at 3, while a tap on 5 takes both ends along.
it('lets a tap pass the other end, and a handle not', () => {
  const range = snapAbRange(list, { a: 4, b: 10 })!;
  const moved = [
    withTapped(list, range, 'a', 5),
    withTapped(list, range, 'b', 0),
    withDragged(list, range, 'a', 19),
    withDragged(list, range, 'b', 0),
    withDragged(list, range, 'b', 15),
  ];
  expect(moved.map(ends)).toEqual([
    [5, 5],
    [0, 0],
    [3, 3],
    [1, 1],
    [1, 4],
  ]);
});

it('lights every word in turn, however far ahead the player is', () => {
  const words = ['ああ', 'い', 'う'].map((text) => ({ text }));
  const said = [
    { start: 0, end: 2, words },
    { start: 3, end: null, words },
  ];
  const lit: string[] = [];
  for (let time = 0; time < 5.9; time = nextDisplayTime(said, time, 5.9))
    lit.push(said.map((line) => tokenAtTime(line, time)).join());
  expect(lit).toEqual(['0,-1', '1,-1', '2,-1', '-1,0', '-1,1', '-1,2']);
  expect([tokenAtTime(said[0]!, 2), nextDisplayTime(said, 1, 0.5)]).toEqual([-1, 1]);
});
