/*
 * Checks with plain numbers how much height a keyboard leaves and how far an answer has to be
 * scrolled to come into view.
 */
import { expect, test } from 'vitest';
import { scrollTopShowing, SpellViewportTracker } from './viewport';

// Turning changes the width, so the base height becomes 90 + 300 = 390, and 90 is left.
test.each([
  ['covers the window', { windowWidth: 390, windowHeight: 844 }, 544],
  ['shrinks the window too', { windowWidth: 390, windowHeight: 544 }, 544],
  ['stays while the phone is turned', { windowWidth: 844, windowHeight: 90 }, 90],
])('a keyboard that %s is taken off once', (_name, size, height) => {
  const tracker = new SpellViewportTracker({ windowWidth: 390, windowHeight: 844 });
  tracker.keyboard(300);
  tracker.resize(size);
  expect(tracker.height).toBe(height);
});

const between = (top: number, bottom: number) => ({ top, bottom, height: bottom - top, left: 0, right: 1, width: 1 });

// With the margin of 8, 470 − 400 + 8 scrolls 78 down and 108 − 80 scrolls 28 up.
test.each([
  ['below', between(420, 470), 178],
  ['above', between(80, 130), 72],
  ['within', between(200, 250), 100],
])('an answer %s the area is brought into it', (_name, answer, scrollTop) => {
  expect(scrollTopShowing(answer, between(100, 400), 100)).toBe(scrollTop);
});
