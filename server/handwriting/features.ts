import type { Point } from './ink';

const SIDE = 48;
const GRID = 8;
const DIRECTIONS = 4;

export const FEATURE_COUNT = GRID * GRID * DIRECTIONS;

/** The square reaches so many standard deviations of the ink from its centre. */
const REACH = 2.3;

/** A narrow character is widened only half way, and a single line hardly at all: its wobble is no shape. */
const FLATTEST = 0.25;

const BLUR = [1, 4, 6, 4, 1].map((weight) => weight / 16);

/** How much line of each direction lies in each part of a character, whatever its size and place. The result has the length 1. */
export function featuresOf(points: readonly Point[]): Float64Array {
  const picture = blurred(blurred(centred(points), 1), SIDE);
  const sums = new Float64Array(FEATURE_COUNT);
  for (let y = 1; y < SIDE - 1; y += 1) {
    for (let x = 1; x < SIDE - 1; x += 1) {
      const at = y * SIDE + x;
      const across = picture[at + 1]! - picture[at - 1]!;
      const down = picture[at + SIDE]! - picture[at - SIDE]!;
      if (across === 0 && down === 0) continue;
      const strength = Math.sqrt(across * across + down * down);
      const direction = (Math.atan2(down, across) / Math.PI + 1) * DIRECTIONS;
      const [lower, upperShare] = [Math.floor(direction), direction % 1];
      const [cellX, cellY] = [((x + 0.5) * GRID) / SIDE - 0.5, ((y + 0.5) * GRID) / SIDE - 0.5];
      spread(sums, (lower % DIRECTIONS) * GRID * GRID, GRID, cellX, cellY, strength * (1 - upperShare));
      spread(sums, ((lower + 1) % DIRECTIONS) * GRID * GRID, GRID, cellX, cellY, strength * upperShare);
    }
  }
  const total = sums.reduce((sum, value) => sum + value, 0) || 1;
  return sums.map((value) => Math.sqrt(value / total));
}

function centred(points: readonly Point[]): Float64Array {
  const mean = (of: (point: Point) => number) => points.reduce((sum, point) => sum + of(point), 0) / points.length;
  const [centreX, centreY] = [mean(([x]) => x), mean(([, y]) => y)];
  const spreadX = Math.sqrt(mean(([x]) => (x - centreX) ** 2));
  const spreadY = Math.sqrt(mean(([, y]) => (y - centreY) ** 2));
  const larger = Math.max(spreadX, spreadY, 1);
  const scale = (own: number): number => SIDE / 2 / REACH / Math.sqrt(larger * Math.max(own, larger * FLATTEST));
  const [scaleX, scaleY] = [scale(spreadX), scale(spreadY)];

  const picture = new Float64Array(SIDE * SIDE);
  const within = (place: number): number => Math.min(SIDE - 2, Math.max(1, place + (SIDE - 1) / 2));
  for (const [x, y] of points)
    spread(picture, 0, SIDE, within((x - centreX) * scaleX), within((y - centreY) * scaleY), 1);
  return picture;
}

/** Shares an amount among the four cells around a place of the square that begins at `offset`. */
function spread(cells: Float64Array, offset: number, side: number, x: number, y: number, amount: number): void {
  const [left, top] = [Math.floor(x), Math.floor(y)];
  for (let row = Math.max(0, top); row <= Math.min(side - 1, top + 1); row += 1) {
    for (let column = Math.max(0, left); column <= Math.min(side - 1, left + 1); column += 1) {
      cells[offset + row * side + column]! += amount * (1 - Math.abs(x - column)) * (1 - Math.abs(y - row));
    }
  }
}

/** Along the rows with a `step` of 1, along the columns with one of `SIDE`. */
function blurred(picture: Float64Array, step: number): Float64Array {
  const result = new Float64Array(picture.length);
  for (let at = 0; at < picture.length; at += 1) {
    const value = picture[at]!;
    if (value === 0) continue;
    const place = Math.floor(at / step) % SIDE;
    for (let offset = Math.max(-2, -place); offset <= Math.min(2, SIDE - 1 - place); offset += 1)
      result[at + offset * step]! += value * BLUR[offset + 2]!;
  }
  return result;
}
