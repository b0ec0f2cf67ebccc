/*
 * Checks `percentOf` at its edges: 99.6 gives 99, 150 stays, nothing gives 0.
 */
import { expect, it } from 'vitest';
import { percentOf } from './arithmetic';

it.each([
  [1, 3, 33],
  [722, 725, 99],
  [725, 725, 100],
  [30, 20, 150],
  [0, 0, 0],
])('%i of %i are %i %%', (part, whole, percent) => {
  expect(percentOf(part, whole)).toBe(percent);
});
