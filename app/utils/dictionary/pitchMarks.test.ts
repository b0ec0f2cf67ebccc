/*
 * Checks that an accent becomes number marks or one remark.
 */
import { expect, it } from 'vitest';
import { buildPitchMarks } from './pitchMarks';

it.each([
  ['０', ['0']],
  ['[2][０]', ['2', '0']],
  ['1 / 10', ['1', '10']],
  ['', []],
])('reads the accent %s as the numbers %s', (pitch, labels) => {
  const marks = buildPitchMarks(pitch);
  expect(marks.map(({ label }) => label)).toEqual(labels);
  expect(marks.every(({ numeric }) => numeric)).toBe(true);
});

// A lone "-" passes the pattern for numbers but holds no digit; 頭高２ keeps its full-width digit.
it.each(['頭高２', '待确认', '-'])('shows the remark %s as it is written', (pitch) => {
  expect(buildPitchMarks(pitch)).toEqual([{ key: `annotation:${pitch}`, label: pitch, numeric: false }]);
});
