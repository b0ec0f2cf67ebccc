/*
 * Runs finger paths from the origin through a row swipe and checks the offset, hint and verdict at
 * the end.
 */
import { expect, it } from 'vitest';
import { beginSwipe, moveSwipe, swipeHint, swipeVerdict } from './rowSwipe';

// The rows sit on the limits: 6 chooses no axis, 63 only hints, 64 judges, and -400 stops at -150.
// In the two-step ways the first move fixes the axis, so 90 down changes nothing.
it.each([
  { way: [[6, 0]], offset: 0, hint: null, verdict: null },
  { way: [[20, 3]], offset: 20, hint: null, verdict: null },
  { way: [[63, 0]], offset: 63, hint: 'known', verdict: null },
  {
    way: [
      [7, 0],
      [64, 90],
    ],
    offset: 64,
    hint: 'known',
    verdict: 'known',
  },
  { way: [[-400, 0]], offset: -150, hint: 'unknown', verdict: 'unknown' },
  {
    way: [
      [90, 0],
      [-21, 0],
    ],
    offset: -21,
    hint: 'unknown',
    verdict: null,
  },
  {
    way: [
      [0, 7],
      [200, 7],
    ],
    offset: 0,
    hint: null,
    verdict: null,
  },
])('a finger that goes $way moves its row by $offset and judges $verdict', ({ way, ...expected }) => {
  const { offset } = way.reduce(
    (swipe, [clientX = 0, clientY = 0]) => moveSwipe(swipe, { clientX, clientY }),
    beginSwipe(0, { clientX: 0, clientY: 0 }),
  );
  expect({ offset, hint: swipeHint(offset), verdict: swipeVerdict(offset) }).toEqual(expected);
});
