/** A picture of two colours, row by row: 1 is ink. */
export interface Ink {
  width: number;
  height: number;
  cells: Uint8Array;
}

export type Point = readonly [x: number, y: number];

export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Strokes that touch one another, as the pixels of their centre lines. */
export interface Piece extends Box {
  points: Point[];
}

export const blankInk = (width: number, height: number): Ink => ({
  width,
  height,
  cells: new Uint8Array(width * height),
});

export const widthOf = ({ left, right }: Box): number => right - left + 1;
export const heightOf = ({ top, bottom }: Box): number => bottom - top + 1;

export const boxAround = (boxes: readonly Box[]): Box =>
  boxes.reduce((all, box) => ({
    left: Math.min(all.left, box.left),
    top: Math.min(all.top, box.top),
    right: Math.max(all.right, box.right),
    bottom: Math.max(all.bottom, box.bottom),
  }));

/** The connected pieces of the ink, thinned to lines of one pixel: how broad the pen was says nothing about a kana. */
export function piecesOf(ink: Ink): Piece[] {
  // With a blank border, every pixel has all eight neighbours.
  const stride = ink.width + 2;
  const cells = new Uint8Array(stride * (ink.height + 2));
  const inked: number[] = [];
  for (let at = ink.cells.indexOf(1); at >= 0; at = ink.cells.indexOf(1, at + 1)) {
    const place = (Math.floor(at / ink.width) + 1) * stride + (at % ink.width) + 1;
    cells[place] = 1;
    inked.push(place);
  }
  const around = [-stride, 1 - stride, 1, stride + 1, stride, stride - 1, -1, -1 - stride];

  const pieces: Piece[] = [];
  for (const start of thin(cells, inked, around)) {
    if (!cells[start]) continue;
    cells[start] = 0;
    const places = [start];
    for (const place of places) {
      for (const step of around) {
        if (cells[place + step]) places.push(place + step);
        cells[place + step] = 0;
      }
    }
    const points = places.map((place): Point => [(place % stride) - 1, Math.floor(place / stride) - 1]);
    pieces.push({ points, ...boxAround(points.map(([x, y]) => ({ left: x, right: x, top: y, bottom: y }))) });
  }
  return pieces;
}

/**
 * Peels the ink from each of the four sides in turn, and answers what is left. A pixel stays where a line ends in it or would break without
 * it. `around` leads to the neighbours, clockwise from the one above.
 */
function thin(cells: Uint8Array, inked: number[], around: number[]): number[] {
  const isSpare = (place: number): boolean => {
    let neighbours = 0;
    let branches = 0;
    for (let side = 0; side < 8; side += 2) {
      const straight = cells[place + around[side]!]!;
      const corner = cells[place + around[side + 1]!]!;
      neighbours += straight + corner;
      if (!straight && (corner || cells[place + around[(side + 2) % 8]!])) branches += 1;
    }
    return neighbours > 1 && branches === 1;
  };

  let left = inked;
  for (let before = Infinity; left.length < before; left = left.filter((place) => cells[place])) {
    before = left.length;
    for (const side of [0, 4, 2, 6]) {
      const peeled = left.filter((place) => cells[place] && !cells[place + around[side]!] && isSpare(place));
      for (const place of peeled) cells[place] = 0;
    }
  }
  return left;
}
