import { type Box, boxAround, heightOf, type Piece, widthOf } from './ink';

/** Shares of the height of all the writing: the least that a row has of it, and how far two rows may reach into each other. */
const LOWEST_ROW = 0.28;
const DEEPEST_OVERLAP = 0.1;

/** Nobody begins a second row after one kana. In heights of the first. */
const SHORTEST_FIRST_ROW = 1.8;

const leftToRight = (pieces: readonly Piece[]): Piece[] =>
  [...pieces].sort((one, other) => one.left + one.right - other.left - other.right);

const middleOf = ({ top, bottom }: Box): number => (top + bottom) / 2;

/**
 * The ways in which the pieces may have been meant, each as its rows in reading order: one row, and two where the writing parts so. A gap
 * alone cannot decide it, as こ and ニ have one too.
 */
export function layoutsOf(pieces: readonly Piece[]): Piece[][][] {
  const height = heightOf(boxAround(pieces));
  const downwards = [...pieces].sort((one, other) => middleOf(one) - middleOf(other));
  let rows: Piece[][] | undefined;
  let widestGap = -DEEPEST_OVERLAP * height;
  for (let count = 1; count < pieces.length; count += 1) {
    const [upper, lower] = [downwards.slice(0, count), downwards.slice(count)];
    const [first, second] = [boxAround(upper), boxAround(lower)];
    const gap = second.top - first.bottom;
    const areRows =
      Math.min(heightOf(first), heightOf(second)) >= LOWEST_ROW * height &&
      widthOf(first) >= SHORTEST_FIRST_ROW * heightOf(first);
    if (areRows && gap > widestGap) [rows, widestGap] = [[upper, lower].map(leftToRight), gap];
  }
  return [[leftToRight(pieces)], ...(rows ? [rows] : [])];
}
