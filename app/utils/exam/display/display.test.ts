/*
 * Checks the bounds of the drawer, and how handwritten strokes are limited and erased.
 */
import { describe, expect, it } from 'vitest';
import { drawerBounds } from './drawerBounds';
import { clampCanvasPoint, erasedAt, withinLimits } from './handwriting';

const wishes = { minHeight: 180, defaultHeight: 360, maxHeight: 460, minimumVisibleHeight: 0, viewportRatio: 0.58 };

// Heights are min, defaultHeight, max, in the order of the returned keys. With 800 and 600, the
// viewport allows 464 and the area 600 - 120 = 480, so the wished 460 stands; half the area caps
// the default at 300.
it.each([
  [{}, 0, 0, [180, 360, 460]],
  [{}, 800, 0, [180, 320, 460]],
  [{}, 800, 600, [180, 300, 460]],
  [{ minimumVisibleHeight: 140 }, 800, 300, [150, 150, 252]],
  [{}, 800, 80, [44, 44, 52]],
  [{ defaultHeight: 430, maxHeight: 560, viewportRatio: 0.68 }, 800, 700, [180, 350, 544]],
])('a drawer of %j in a window of %i with %i to share may be %j high', (change, viewport, area, heights) =>
  expect(Object.values(drawerBounds({ ...wishes, ...change }, viewport, area))).toEqual(heights),
);

describe('scribbling', () => {
  const stroke = (length: number, y = 0) => ({ points: Array.from({ length }, (_, at) => ({ x: at * 10, y })) });
  const lengths = (strokes: ReturnType<typeof stroke>[]) => strokes.map(({ points }) => points.length);

  it('keeps the newest strokes within its limits', () => {
    expect(withinLimits(Array.from({ length: 41 }, (_, y) => stroke(1, y)))[0]).toEqual(stroke(1, 1));
    expect(lengths(withinLimits([stroke(1500)]))).toEqual([1200]);
    // These 40 strokes have 5700 + 500 + 1 = 6201 points. Dropping one leaves 6051, dropping two
    // 5901, which fits.
    expect(withinLimits([...Array.from({ length: 38 }, () => stroke(150)), stroke(500), stroke(1)])).toHaveLength(38);
    expect(clampCanvasPoint(-5, 700, 320, 640)).toEqual({ x: 0, y: 640 });
  });

  // Points lie 10 px apart and the eraser reaches 18 px, so those at 30, 40 and 50 go.
  it('parts a stroke where it is erased', () =>
    expect(lengths(erasedAt([stroke(10), stroke(2, 100)], { x: 40, y: 0 }))).toEqual([3, 4, 2]));
});
