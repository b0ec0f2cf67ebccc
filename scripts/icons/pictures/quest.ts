/*
 * Turns a table of named motifs into square pictures for the quest's maps. Each motif is one
 * string of SVG shapes, joined from back to front, and its key becomes the file name. The helpers
 * petals and frond serve motifs that repeat one shape at several angles: petals turns a single
 * petal in five steps of 72 degrees about (50, 52) and then lays the heart over the point where
 * they meet. Nothing is computed later than module load, so the exported list is fixed data.
 */
import type { Picture } from '../picture';
import { disc, line, rect, shape } from './shapes';

// What stands beside the way on the quest's sample maps, on a plane of 100 by 100.

const petals = (colour: string, heart: string) =>
  [0, 72, 144, 216, 288]
    .map(
      (turn) =>
        `<path transform="translate(50 52) rotate(${turn})" d="M0 -5C-21 -17 -20 -41 -7 -46L0 -39L7 -46C20 -41 21 -17 0 -5Z" fill="${colour}"/>`,
    )
    .join('') + disc(50, 52, 8, heart);

/**
 * The stalk end sits at the origin, so each frond swings about (52, 38), the crown of the palm,
 * whatever its turn. A positive turn lowers the tip and a negative one raises it. At a scale of .9
 * the 42 unit leaf reaches about 38 units from the crown.
 */
const frond = (turn: number, colour: string) =>
  `<path transform="translate(52 38) rotate(${turn}) scale(.9)" d="M0 0C10 -16 30 -18 42 -4C30 -6 14 -2 0 0Z" fill="${colour}"/>`;

/**
 * Order within an entry matters, since later shapes cover earlier ones: the planet's ring crosses
 * its disc, the lantern's caps hide the ends of its body, and the darker half of the tree is laid
 * over the full outline from x 50 on. The palm's left side is its right side mirrored by x to 104
 * - x, which keeps the crown at 52 in place; moving the crown in frond therefore means changing
 * 104 to twice the new x. The rocket and the satellite are drawn upright and turned as a whole
 * about (50, 50), so their parts can be edited on straight axes.
 */
const motifs: Record<string, string> = {
  boat:
    shape('M47 8V64H14C24 44 36 24 47 8Z', '#ff8d75') +
    shape('M53 18C66 30 78 48 82 64H53Z', '#fff1d6') +
    shape('M8 70H92C88 84 80 92 70 92H28C18 92 11 82 8 70Z', '#2f7f86') +
    line('M50 6V70', '#8a5a44', 4),
  volcano:
    shape('M4 92C22 80 32 52 38 36H62C68 52 78 80 96 92Z', '#7d6a86') +
    shape('M38 36H62L68 54L59 48L52 66L44 48L33 52Z', '#ff8a4c') +
    disc(44, 22, 9, '#e9e4ea') +
    disc(56, 16, 12, '#fff'),
  palm:
    line('M52 40C50 58 46 74 42 90', '#b57b4e', 8) +
    frond(-8, '#2b9c6f') +
    frond(38, '#3fb485') +
    frond(-58, '#3fb485') +
    `<g transform="translate(104 0) scale(-1 1)">${frond(-8, '#2b9c6f')}${frond(38, '#3fb485')}${frond(-58, '#3fb485')}</g>` +
    disc(47, 44, 5, '#8a5a44') +
    disc(57, 45, 5, '#8a5a44') +
    `<ellipse cx="44" cy="92" rx="26" ry="6" fill="#f3ddb0"/>`,
  duck:
    shape(
      'M14 58C22 62 34 60 40 54C36 46 34 40 36 32C39 18 60 16 64 32C66 42 62 48 66 52C84 56 86 84 62 88H34C18 86 12 72 14 58Z',
      '#ffd45e',
    ) +
    shape('M36 34C28 32 22 36 20 40C26 44 32 44 37 42Z', '#f58f3c') +
    disc(46, 32, 4, '#3b2a20') +
    shape('M46 64C58 60 70 64 74 72C66 80 52 80 46 64Z', '#f5b93a'),
  fuji:
    shape('M2 90C22 80 34 48 40 28H60C66 48 78 80 98 90Z', '#6f95dd') +
    shape('M40 28H60C63 38 67 49 72 60L63 53L56 64L49 53L41 63L28 60C33 49 37 38 40 28Z', '#fff'),
  torii:
    shape('M6 18C34 26 66 26 94 18L97 32C68 39 32 39 3 32Z', '#e2504a') +
    rect(14, 44, 72, 9, '#e2504a', 2) +
    rect(45, 34, 10, 12, '#b8353a') +
    rect(22, 34, 11, 58, '#e2504a') +
    rect(67, 34, 11, 58, '#e2504a') +
    rect(19, 84, 17, 9, '#7d2a33', 2) +
    rect(64, 84, 17, 9, '#7d2a33', 2),
  blossom: petals('#fff', '#f06a9f'),
  lantern:
    line('M50 4V16', '#7d4a3a', 4) +
    `<ellipse cx="50" cy="50" rx="31" ry="34" fill="#f0573f"/>` +
    line('M21 40H79M20 55H80M27 70H73', '#cf3d2b', 3) +
    rect(34, 12, 32, 9, '#4a3029', 3) +
    rect(34, 79, 32, 9, '#4a3029', 3) +
    line('M50 88V97', '#ffd45e', 5),
  planet:
    disc(50, 50, 28, '#ffc37a') +
    shape('M24 40C42 46 62 42 75 36C77 40 78 44 78 48C62 55 40 57 22 52C22 47 23 43 24 40Z', '#f79f5c') +
    line('M26 62C8 72 6 80 22 78C44 75 84 52 92 36C96 28 88 26 75 33', '#d9c6ff', 6),
  rocket: `<g transform="rotate(40 50 50)">${shape('M50 2C66 16 70 38 66 66H34C30 38 34 16 50 2Z', '#fff')}${shape('M50 2C57 8 61 15 64 24H36C39 15 43 8 50 2Z', '#ff6f61')}${shape('M34 46L20 66V76L36 68ZM66 46L80 66V76L64 68Z', '#ff6f61')}${disc(50, 38, 8, '#5b95f7')}${shape('M40 70H60C60 82 54 88 50 98C46 88 40 82 40 70Z', '#ffc247')}</g>`,
  star: shape('M50 8L62 36L92 39L69 59L76 89L50 73L24 89L31 59L8 39L38 36Z', '#ffd45e'),
  satellite: `<g transform="rotate(-28 50 50)">${rect(38, 34, 24, 32, '#e8ecf8', 5)}${rect(2, 38, 30, 24, '#5b95f7', 3)}${rect(68, 38, 30, 24, '#5b95f7', 3)}${line('M12 38V62M22 38V62M78 38V62M88 38V62M2 50H32M68 50H98', '#bcd6ff', 2)}${line('M50 34V22', '#e8ecf8', 4)}${disc(50, 20, 6, '#ffd45e')}</g>`,
  comet:
    shape('M94 6C70 16 44 30 26 50L50 74C68 56 84 30 94 6Z', '#8d7bff') +
    shape('M84 16C66 26 48 40 36 56L46 66C62 52 76 34 84 16Z', '#c9bcff') +
    disc(32, 68, 22, '#ffd772') +
    disc(27, 63, 6, '#fff1c4'),
  visitor:
    shape('M50 18C72 18 84 34 84 54V84L73 76L62 86L50 76L38 86L27 76L16 84V54C16 34 28 18 50 18Z', '#a98bfb') +
    disc(37, 50, 10, '#fff') +
    disc(63, 50, 10, '#fff') +
    disc(39, 52, 5, '#2b1b58') +
    disc(61, 52, 5, '#2b1b58') +
    line('M34 20L28 8M66 20L72 8', '#a98bfb', 5),
  tree:
    rect(44, 74, 12, 22, '#9a6a48', 2) +
    shape('M50 4L76 36H66L84 58H72L92 82H8L28 58H16L34 36H24Z', '#2b8f5f') +
    shape('M50 4L76 36H66L84 58H72L92 82H50Z', '#237a50'),
  mushroom:
    shape('M36 52H64C62 66 66 78 68 90C58 96 42 96 32 90C34 78 38 66 36 52Z', '#fff3e0') +
    shape('M50 10C76 10 92 30 92 50C92 58 84 60 50 60C16 60 8 58 8 50C8 30 24 10 50 10Z', '#f0573f') +
    disc(36, 30, 8, '#fff') +
    disc(64, 26, 6, '#fff') +
    disc(72, 46, 6, '#fff') +
    disc(24, 48, 5, '#fff') +
    disc(50, 46, 5, '#fff'),
  tent:
    shape('M50 14L94 88H6Z', '#ffb24a') +
    shape('M50 14L94 88H66L50 40Z', '#f28a1e') +
    shape('M50 40L66 88H34Z', '#5c3a1c') +
    line('M50 14L46 6M50 14L54 6', '#8a5a44', 4),
  butterfly:
    shape('M48 48C36 14 6 12 8 34C9 50 28 56 48 52ZM48 54C28 56 16 66 24 80C32 92 46 78 49 58Z', '#5b95f7') +
    shape('M52 48C64 14 94 12 92 34C91 50 72 56 52 52ZM52 54C72 56 84 66 76 80C68 92 54 78 51 58Z', '#7db0ff') +
    disc(26, 34, 6, '#fff') +
    disc(74, 34, 6, '#fff') +
    line('M50 40V72M50 40L42 26M50 40L58 26', '#2b3f6b', 4),
  log:
    rect(16, 40, 66, 34, '#a8744d', 17) +
    `<ellipse cx="80" cy="57" rx="12" ry="17" fill="#f1d3a6"/><ellipse cx="80" cy="57" rx="6" ry="9" fill="none" stroke="#c99b68" stroke-width="3"/>` +
    line('M28 52H52M36 64H60', '#87593a', 4) +
    shape('M34 40C30 28 38 22 46 26C46 34 42 40 34 40Z', '#6cc04a'),
};

/**
 * Adding an entry to motifs is enough to get another picture, and renaming a key moves its file.
 * All share one frame of 216 pixels for 100 units, or 2.16 pixels per unit, so a shape drawn
 * outside 0 to 100 falls beyond the view. No backing is added here, unlike the cream sheet of the
 * notes.
 */
export const questPictures: Picture[] = Object.entries(motifs).map(([name, shapes]) => ({
  path: `static/quest/${name}.png`,
  width: 216,
  height: 216,
  shapes,
  view: [0, 0, 100, 100],
}));
