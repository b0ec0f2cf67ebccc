import { encode } from 'fast-png';
import type { Ink, Point } from './ink';

/** Draws as the handwriting page does, for the making of the table and for tests. */

const PEN_RADIUS_PX = 1.5;

/** Sets the pen down at each point. What lies beyond the edge is lost. */
export function dab({ width, height, cells }: Ink, points: readonly Point[]): void {
  for (const [x, y] of points) {
    for (let row = Math.ceil(y - PEN_RADIUS_PX); row <= y + PEN_RADIUS_PX; row += 1) {
      for (let column = Math.ceil(x - PEN_RADIUS_PX); column <= x + PEN_RADIUS_PX; column += 1) {
        const isOnPaper = column >= 0 && column < width && row >= 0 && row < height;
        if (isOnPaper && Math.hypot(column - x, row - y) <= PEN_RADIUS_PX) cells[row * width + column] = 1;
      }
    }
  }
}

export const pngOf = ({ width, height, cells }: Ink): Buffer =>
  Buffer.from(encode({ width, height, channels: 1, data: cells.map((cell) => (cell ? 20 : 255)) }));
