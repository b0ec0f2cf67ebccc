/*
 * Checks the geometry of the line plot, the choice of its date labels and the markup of its
 * picture, each by calling the functions directly without a page.
 */
import { expect, it } from 'vitest';
import { dateTicks, plotPicture, plotPoints } from './linePlot';

// With 100 as the maximum, 120 is held at the top, and 'none' counts as 0 at the bottom.
it.each([
  [[{ accuracy: '50' }], ['150,60']],
  [
    [{ accuracy: 120 }, { accuracy: 80, count: 0 }, { accuracy: 'none', count: 2 }],
    ['0,2', '300,118'],
  ],
])('plots %j', (points, expected) => {
  expect(plotPoints(points, 100).map(({ x, y }) => `${x},${y}`)).toEqual(expected);
});

// Of 12 points, steps 2 and 3 give 4 to 6 labels; step 2 wins, as it leaves out one point at the
// start instead of two.
it.each([
  [6, '0 1 2 3 4 5'],
  [7, '0 2 4 6'],
  [12, '1 3 5 7 9 11'],
  [30, '1 8 15 22 29'],
])('labels of %i dates those that lie evenly, up to the last', (length, labels) => {
  const points = Array.from({ length }, (_, date) => ({ date }));
  expect(dateTicks(points).map(({ text }) => text)).toEqual(labels.split(' '));
});

it('draws a line through two points or more, and lets nothing but a colour into the picture', () => {
  const picture = (count: number) =>
    decodeURIComponent(plotPicture(plotPoints(Array(count).fill({ accuracy: 100 }), 100), '"><script>'));
  expect(picture(1)).not.toContain('polyline');
  expect(picture(2)).toContain('<polygon points="0,2 300,2 300,120 0,120" fill="#16a34a"');
});
