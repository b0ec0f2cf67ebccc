/*
 * Holds the small SVG drawings that the avatar frames place around their ring. Each is a string
 * centred on or rooted at the origin, so that a frame can scale, turn and shift it without knowing
 * its shape. Ornaments with fixed colours are strings, the others are functions that take colours
 * and return one. The turning helpers repeat a shape about the origin, and later pieces of a
 * string cover earlier ones.
 */
import { disc, line, shape } from './shapes';

// What stands around the ring of an avatar frame. Each is drawn upright around the origin, and is 20 to 40 units wide.

export type Ornament = string;

/**
 * Draws one copy per angle about the origin. A shape must therefore reach away from the origin, or
 * the copies fall on top of each other.
 */
const turned = (angles: number[], shapes: string): string =>
  angles.map((angle) => `<g transform="rotate(${angle})">${shapes}</g>`).join('');
/**
 * Spreads the copies evenly over the full circle: five give 0, 72, 144, 216 and 288 degrees, and
 * first shifts them all.
 */
const spokes = (count: number, shapes: string, first = 0): string =>
  turned(
    Array.from({ length: count }, (_, step) => first + (step * 360) / count),
    shapes,
  );

/**
 * Rooted at the origin with its tip 18 units up, so turning it keeps the root in place.
 */
const leaf = (colour: string): Ornament => shape('M0 0C-7 -5 -6 -13 0 -18C6 -13 7 -5 0 0Z', colour);
/**
 * The turn depends on x, so neighbours don't look stamped: at x -7 the petals turn by -49 degrees,
 * at 0 not at all.
 */
const floret = (x: number, y: number, colour: string): string =>
  `<g transform="translate(${x} ${y}) rotate(${x * 7})">${spokes(4, disc(0, -2.7, 2.7, colour))}${disc(0, 0, 1, '#fff')}</g>`;

/**
 * A caller uses the plain entries directly and has to call the others with their colours first.
 */
export const frameOrnaments = {
  leaf,
  sprout:
    line('M0 2V-7', '#1f9d63', 2.4) +
    `<g transform="translate(0 -6)">${turned([-58], leaf('#7edc8f')) + turned([52], leaf('#34b877'))}</g>`,
  blossom:
    spokes(
      5,
      '<path d="M0 0C-8 -4 -6 -11 -2.5 -12.5L0 -10L2.5 -12.5C6 -11 8 -4 0 0Z" fill="#ffc2d6" stroke="#f584a9" stroke-width=".8"/>',
    ) +
    spokes(5, line('M0 0V-4.5', '#e8558a', 1)) +
    disc(0, 0, 1.8, '#ffd95e'),
  // The middle floret is added last and lies over its neighbours.
  florets: (deep: string, light: string): Ornament =>
    floret(-7, -4, light) +
    floret(7, -4, light) +
    floret(0, -8, deep) +
    floret(-5, 6, deep) +
    floret(5, 6, deep) +
    floret(0, 0, light),
  drop: shape('M0 -5C3 -1 3.5 1 3.5 2A3.5 3.5 0 0 1 -3.5 2C-3.5 1 -3 -1 0 -5Z', '#9ccbfa'),
  // Five large lobes stand 42 degrees apart and two small ones point backwards at 126. Each starts
  // slightly behind the origin, so no hole opens where they meet.
  maple: (colour: string): Ornament =>
    turned([-84, -42, 0, 42, 84], shape('M0 3C-4.5 -3 -3.5 -8 0 -14C3.5 -8 4.5 -3 0 3Z', colour)) +
    turned([-126, 126], shape('M0 1C-3 -2 -2 -5 0 -8C2 -5 3 -2 0 1Z', colour)) +
    line('M0 -7V10', '#9c2f18', 0.9),
  snowflake: spokes(6, line('M0 0V-11M-3.2 -9L0 -6L3.2 -9', '#58a6ee', 1.7)),
  snowman:
    '<g fill="#fff" stroke="#8fc3f2" stroke-width="1.1"><circle cy="6" r="10"/><circle cy="-7" r="7"/></g>' +
    line('M-6 -1Q0 2 6 -1M4 0L6 6', '#ef5350', 2.6) +
    disc(-2.5, -8, 0.9, '#334') +
    disc(2.5, -8, 0.9, '#334') +
    disc(0, -5.5, 1, '#f59e0b'),
  // The flat side is at y 1, and the two white arcs keep the same baseline. Frames set waves in
  // rows, where the next row hides that side.
  wave: (colour: string): Ornament =>
    shape('M-12 1A12 13 0 0 1 12 1Z', colour) + line('M-9 1A9 10 0 0 1 9 1M-5.5 1A5.5 6.5 0 0 1 5.5 1', '#fff', 1.1),
  bambooLeaves:
    turned([-48, 44], shape('M0 0C-4 -7 -3 -14 0 -20C3 -14 4 -7 0 0Z', '#7cc465')) +
    shape('M0 0C-4.5 -8 -3 -16 0 -23C3 -16 4.5 -8 0 0Z', '#3f9a4f'),
  pennant: shape('M-5.5 0L0 -11L5.5 0Z', '#ffc93c'),
  lantern:
    '<ellipse rx="10.5" ry="12.5" fill="#e53935"/><ellipse rx="5.5" ry="11" fill="#ff8a5c"/>' +
    line('M-9 -5H9M-10 0H10M-9 5H9', '#c62828', 0.7) +
    line('M-4.5 -12.5H4.5M-4.5 12.5H4.5', '#3d2b24', 3) +
    line('M0 15V22', '#ffc93c', 2.4),
  // The sheet lies between radii of about 10 and 25 and opens some 61 degrees to each side, so the
  // outer ribs at 56 stay under it. The folds are turned by their own steps of 21 degrees and run
  // from 10.5 to 24.5, just inside both edges.
  fan: (colour: string): Ornament =>
    turned([-56, -28, 0, 28, 56], line('M0 2V-12', '#7a4719', 1.2)) +
    shape('M-22 -12A25 25 0 0 1 22 -12L8.8 -4.8A10 10 0 0 0 -8.8 -4.8Z', colour) +
    turned([-42, -21, 0, 21, 42], line('M0 -10.5V-24.5', '#ffe9ad', 0.7)) +
    disc(0, -17.5, 4, '#fff4d6'),
  torii:
    line('M-11 -9L-12.5 10M11 -9L12.5 10', '#dd3a2a', 4) +
    line('M-18 -1H18M0 -8V-1', '#dd3a2a', 3) +
    line('M-20 -10Q0 -6 20 -10', '#dd3a2a', 4) +
    line('M-23 -14Q0 -9 23 -14', '#33292b', 3),
  // Two strokes 7 wide and 6 apart overlap by one unit and read as a single shape.
  cloud: (colour: string): Ornament => line('M-12 3H9M-4 -3H13', colour, 7),
  // One light wing lies behind the body and one in front. The last line repeats the front wing's
  // two long edges and leaves its base open.
  crane: (deep: string, light: string): Ornament =>
    shape('M-2 5L3 -16L8 4Z', light) +
    shape('M-5 9L-14 -8L-19 -4L-14.5 -11L-1 3ZM3 9L18 -7L7 2Z', deep) +
    shape('M-6 9L0 1L9 4L4 10Z', deep) +
    shape('M-3 7L-7 -14L5 4Z', light) +
    line('M-3 7L-7 -14L5 4', deep, 0.7),
  // The base is left plain at y 2, because the ring is painted over it.
  catEar: (colour: string): Ornament =>
    shape('M-15 2C-13 -11 -6 -20 0 -24C6 -20 13 -11 15 2Z', colour) +
    shape('M-8 0C-7 -7 -3 -13 0 -16C3 -13 7 -7 8 0Z', '#ffc4c4'),
  bell:
    shape('M0 -6L-14 -11V1ZM0 -6L14 -11V1Z', '#e8453c') +
    disc(0, 0, 7.5, '#ffc93c') +
    line('M-6.5 -1.5H6.5M0 3V6.5', '#b87913', 1.3) +
    disc(0, 2.5, 1.5, '#b87913'),
  onigiri:
    '<path d="M-4 -11Q0 -16 4 -11L13 5Q16 12 8 12H-8Q-16 12 -13 5Z" fill="#fff" stroke="#c9cfc9" stroke-width="1"/>' +
    shape('M-5 4H5V12.5H-5Z', '#27402f') +
    disc(-3.5, -2, 1, '#333') +
    disc(3.5, -2, 1, '#333') +
    disc(-7.5, 1.5, 1.8, '#ffc4c4') +
    disc(7.5, 1.5, 1.8, '#ffc4c4'),
  sparkle: (colour: string): Ornament => shape('M0 -9Q1.5 -1.5 9 0Q1.5 1.5 0 9Q-1.5 1.5 -9 0Q-1.5 -1.5 0 -9Z', colour),
  moon: shape('M1 -13A13 13 0 1 1 -12 5A10.5 10.5 0 0 0 1 -13Z', '#ffd45c'),
  daruma:
    shape('M0 -14C9 -14 12 -6 13 2C14 10 8 14 0 14C-8 14 -14 10 -13 2C-12 -6 -9 -14 0 -14Z', '#dc2f36') +
    '<ellipse cy="-3.5" rx="8" ry="6.5" fill="#fff3e2"/>' +
    disc(-3.2, -4, 1.6, '#222') +
    disc(3.2, -4, 1.6, '#222') +
    line('M-5.5 -7.5L-1.5 -7M5.5 -7.5L1.5 -7M-2 0.5H2', '#222', 0.9) +
    line('M-6 6L-5 10M0 6.5V11M6 6L5 10', '#ffd45c', 1.5),
  crown:
    shape('M-13 8L-16 -8L-7 -1L0 -12L7 -1L16 -8L13 8Z', '#f5bd33') +
    line('M-12 7.5H12', '#d9951a', 2.5) +
    disc(0, 1, 2.4, '#1ba874') +
    disc(-16, -8, 2, '#ffe08a') +
    disc(0, -12, 2, '#ffe08a') +
    disc(16, -8, 2, '#ffe08a'),
  // Rooted near y 2, where the ring covers its flat foot.
  flame: (colour: string): Ornament => shape('M-10 2C-11 -7 -2 -10 1 -21C8 -14 5 -11 8 -8C11 -5 11 -1 10 2Z', colour),
  cap:
    shape('M-13 -3H13V7Q0 2 -13 7Z', '#2c3a63') +
    shape('M0 -15L25 -6L0 2L-25 -6Z', '#1c2747') +
    line('M0 -7L19 -4V6', '#ffc93c', 1.3) +
    line('M19 6V10', '#ffc93c', 3.2),
  scroll:
    '<rect x="-20" y="-5" width="40" height="10" rx="5" fill="#fff6dc" stroke="#dcc07e"/>' +
    line('M0 -4V4M0 4L-5 12M0 4L5 12', '#e0403a', 3.4),
  earCup:
    '<rect x="-9" y="-16" width="12" height="32" rx="6" fill="#8a5a12"/><rect x="-2" y="-12.5" width="14" height="25" rx="7" fill="#f3bf42"/>' +
    line('M7 -5V5', '#fff1c2', 2),
  note: line('M-2 5V-7L8 -9V3', '#d9951a', 1.8) + disc(-4.5, 5, 3.2, '#d9951a') + disc(5.5, 3, 3.2, '#d9951a'),
  fuji:
    shape('M-34 13Q-16 3 -7 -13H7Q16 3 34 13Z', '#3f74c9') +
    shape('M-7 -13H7Q10 -7 14 -3L8 -5L4.5 0L0 -5L-4.5 0L-8 -5L-14 -3Q-10 -7 -7 -13Z', '#fff'),
  // The head points right. At the top of a ring that is the clockwise direction, so a tilt equal
  // to the position keeps the fish swimming along the ring.
  koi: (colour: string): Ornament =>
    shape('M-13 3L-24 1Q-20 6 -21 13ZM7 -5L0 -12L0 -4ZM7 4L1 10L0 3Z', colour) +
    `<path d="M19 2C15 -8 -4 -8 -16 5C-4 2 13 10 19 2Z" fill="#fff" stroke="${colour}" stroke-width=".9"/>` +
    `<g fill="${colour}"><ellipse cx="8" cy="-0.5" rx="4.5" ry="4"/><ellipse cx="-3" cy="-0.5" rx="4" ry="2.6"/></g>` +
    disc(15, -0.5, 0.9, '#222') +
    disc(14.5, 3.6, 0.9, '#222'),
  // Twelve outer rays stand every 30 degrees; the six inner ones start at 15 and so fall between
  // them.
  burst: (outer: string, inner: string): Ornament =>
    spokes(12, line('M0 -8V-12.5', outer, 1.8) + disc(0, -15.5, 1, outer)) +
    spokes(6, line('M0 -2.5V-6', inner, 1.8), 15),
};
