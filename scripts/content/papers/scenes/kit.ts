/** The figures and furniture of which the scenes are drawn. A scene is 600 by 340, and all that stands in it stands on `FLOOR`. */

export const FLOOR = 300;

const INK = '#374151';
const SKIN = '#fde7d3';
const WOOD = '#e7c9a0';
export const GLASS = '#dff1fb';

/**
 * Sets no stroke of its own and so takes the outline of the group that `scene` puts around its
 * parts. The same goes for `disc` and `shape`.
 */
export const box = (x: number, y: number, width: number, height: number, fill: string, radius = 4): string =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}" fill="${fill}"/>`;

export const disc = (x: number, y: number, radius: number, fill: string): string =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}"/>`;

export const shape = (path: string, fill = 'none'): string => `<path d="${path}" fill="${fill}"/>`;

const stroke = (path: string, color: string, width: number): string =>
  `<path d="${path}" fill="none" stroke="${color}" stroke-width="${width}"/>`;

/**
 * The wide line in ink has to come first. The coloured one on top leaves 2.5 of it on either side,
 * as thick as the other outlines.
 */
const limb = (path: string, color: string, width: number): string =>
  stroke(path, INK, width + 5) + stroke(path, color, width);

/**
 * `x` is the middle of the text and `y` its baseline. The outline is switched off because the
 * inherited one would thicken the letters. The text goes in as it is, so it must be valid within
 * XML.
 */
export const words = (x: number, y: number, text: string, size = 22, color = INK): string =>
  `<text x="${x}" y="${y}" font-size="${size}" font-weight="bold" text-anchor="middle" fill="${color}" stroke="none">${text}</text>`;

/**
 * Parts are painted in the order given, later ones over earlier ones. The floor begins at 288, a
 * little above `FLOOR`, so that feet stand on it and not at its edge.
 */
export const scene = (...parts: string[]): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 340">` +
  `<rect width="600" height="340" fill="#fbfaf7"/><rect y="${FLOOR - 12}" width="600" height="52" fill="#ece8df"/>` +
  `<g stroke="${INK}" stroke-width="2.5" stroke-linecap="round" stroke-linejoin="round">${parts.join('')}</g></svg>`;

const FRINGE = 'M-28 -2C-32 -42 32 -42 28 -6C14 -8 2 -14 -4 -20C-10 -10 -18 -4 -28 -2Z';

/** What lies behind the head. */
const hairstyles = { short: '', long: 'M-29 -8Q-38 36 -24 36H20Q34 34 28 -8Z', bun: 'M-16 -24A14 14 0 1 1 8 -30Z' };

/**
 * Drawn around the middle of the head, but to the right of it like the eyes: that makes the face
 * look to the right.
 */
const mouths = { calm: 'M4 13h9', smiling: 'M2 11q7 8 14 0', troubled: 'M3 16q6 -6 12 0' };

/** From the shoulder, by the elbow, to the hand. */
const gestures = {
  resting: [4, 30, 6, 56],
  reaching: [26, 22, 56, 18],
  raised: [36, -4, 46, -40],
  holding: [12, 32, 40, 34],
} as const;

interface Person {
  x: number;
  shirt: string;
  /** 1 looks to the right. */
  facing?: 1 | -1;
  hair?: keyof typeof hairstyles;
  isOld?: boolean;
  mood?: keyof typeof mouths;
  /**
   * Decides the height of the hip, and with it that of all above it.
   */
  pose?: 'standing' | 'walking' | 'sitting';
  gesture?: keyof typeof gestures;
  /** An arrow points at them. */
  speaks?: boolean;
  /** Drawn from the hand, from the middle of the face and from the shoulder, for one who looks to the right. */
  inHand?: string;
  onFace?: string;
  /**
   * Painted before all else, so the body covers part of it.
   */
  onBack?: string;
}

/**
 * Draws around a point on the floor between the feet, where up is negative, and moves the whole to
 * `x` at the end. Heights build on one another: standing, the hip is at -74, the shoulder at -132
 * and the head at -170, which is 130 in the scene.
 */
export function person({ x, shirt, facing = 1, hair = 'short', pose = 'standing', ...more }: Person): string {
  const { isOld, mood = 'calm', gesture = 'resting', speaks, inHand = '', onFace = '', onBack = '' } = more;
  const hip = pose === 'sitting' ? -52 : -74;
  const shoulder = hip - 58;
  const head = shoulder - 38;
  // Legs end at -8 because a limb of 13 is 18 wide with its outline: half of that brings the soles
  // to the floor. The thigh of one who sits lies at -56, just above the seat of `chair`.
  const legs = {
    standing: `M-9 ${hip}V-8h6M10 ${hip}V-8h6`,
    walking: `M-5 ${hip}L-26 -9l6 1M6 ${hip}L26 -8h6`,
    sitting: `M-6 ${hip - 4}H40V-8h6`,
  }[pose];
  const [elbowX, elbowY, handX, handY] = gestures[gesture];
  const hairColor = isOld ? '#d1d5db' : '#4b3a33';
  // Moves the origin, so that each piece can be drawn around its own zero.
  const at = (left: number, top: number, drawn: string) => `<g transform="translate(${left} ${top})">${drawn}</g>`;
  // From back to front: hair, head, fringe, eyes and mouth, then what is worn on the face. Short
  // hair has no path and adds nothing.
  const face = [
    hairstyles[hair] && shape(hairstyles[hair], hairColor),
    disc(0, 0, 27, SKIN) + shape(FRINGE, hairColor),
    disc(0, 1, 1.4, INK) + disc(17, 1, 1.4, INK) + shape(mouths[mood]) + onFace,
  ];
  // The order is what covers what. The shirt reaches 2 below the hip and hides the tops of the
  // legs, the arm lies over the shirt, and the hand comes after the thing it holds, so that it
  // seems to grip it.
  const figure = [
    at(0, shoulder, onBack),
    limb(legs, '#64748b', 13),
    box(-23, shoulder - 12, 46, 72, shirt, 16),
    at(0, head, face.join('')),
    at(0, shoulder + 2, limb(`M0 0L${elbowX} ${elbowY}L${handX} ${handY}`, shirt, 10)),
    at(handX, shoulder + 2 + handY, inHand + disc(0, 0, 7, SKIN)),
    speaks ? at(0, head - 46, shape('M0 0L-19 -24H-8V-52H8V-24H19Z', '#ef4444')) : '',
  ];
  // Facing left is a mirror image about `x`, which includes what is held or worn: letters on it
  // would read backwards.
  return `<g transform="translate(${x} ${FLOOR}) scale(${facing} 1)">${figure.join('')}</g>`;
}

/** For one who sits at `x`. */
export const chair = (x: number, facing: 1 | -1 = 1): string =>
  `<g transform="translate(${x} ${FLOOR}) scale(${facing} 1)">${box(-36, -116, 9, 116, WOOD)}${box(16, -44, 8, 44, WOOD)}${box(-36, -46, 64, 9, WOOD)}</g>`;

export const TABLE_TOP = FLOOR - 82;

/**
 * The right leg begins 23 before the end, its own 9 and the 14 by which the left one is set in.
 * The top comes last and covers the ends of both.
 */
export const table = (x: number, width: number): string =>
  box(x + 14, TABLE_TOP, 9, 82, WOOD) +
  box(x + width - 23, TABLE_TOP, 9, 82, WOOD) +
  box(x, TABLE_TOP, width, 11, WOOD);

/**
 * The opening ends at 288, where the floor begins. The door leaf swings out to the left and takes
 * 44 more on that side of `x`.
 */
export const openDoor = (x: number): string =>
  box(x, 62, 112, FLOOR - 74, GLASS, 0) +
  shape(`M${x} 62l-44 14V${FLOOR + 6}l44 -18Z`, WOOD) +
  disc(x - 34, 196, 4, 'white');

export const sash = (x: number, y: number, width = 130, height = 84): string =>
  box(x, y, width, height, GLASS, 8) + shape(`M${x + width / 2} ${y}v${height}`);

/**
 * `hands` goes on with the path from the centre: "v-14" is a hand that points straight up.
 */
export const clock = (x: number, y: number, hands: string): string =>
  disc(x, y, 24, 'white') + shape(`M${x} ${y}${hands}`);

/** A bench under the windows of a train, with straps above it. */
export const carriage = (): string =>
  [
    sash(40, 74, 230, 84) + sash(330, 74, 230, 84) + shape('M0 14H600'),
    ...[60, 280, 540].map((x) => shape(`M${x} 14v18`) + disc(x, 43, 11, 'none')),
    box(250, 182, 320, 68, '#a7d7c5', 12) + box(262, 262, 296, 30, '#cbd5e1') + box(244, 244, 332, 22, '#7cc4a8', 10),
  ].join('');

/** Things for `inHand`. */
export const bag = (color: string, width = 46, height = 38): string =>
  shape('M-11 14Q0 -12 11 14') + box(-width / 2, 12, width, height, color, 6);
