// The plain shapes that pictures of every kind are made of.

export const line = (path: string, colour: string, width: number): string =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`;
export const rect = (x: number, y: number, width: number, height: number, colour: string, radius = 0): string =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}" fill="${colour}"/>`;
export const disc = (x: number, y: number, radius: number, colour: string): string =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${colour}"/>`;
export const shape = (path: string, colour: string): string => `<path d="${path}" fill="${colour}"/>`;

/** Shapes at another size, with their origin at this point. */
export const place = (x: number, y: number, size: number, shapes: string): string =>
  `<g transform="translate(${x} ${y}) scale(${size})">${shapes}</g>`;

/** The strokes of あ and の, in a square of 100. */
export const KANA_A =
  'M26 33C42 33 58 31 73 27M45 16C43 36 43 58 48 78M65 41C57 66 40 82 29 77C19 72 28 52 51 48C74 44 86 57 81 69C78 78 69 83 58 84';
export const KANA_NO =
  'M53 31C51 50 46 64 38 72C30 79 19 70 19 56C19 39 33 27 51 27C70 27 83 39 83 56C83 71 73 81 59 84';
