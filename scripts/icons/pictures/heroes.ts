/*
 * Builds the wide banners and the square scenes that share the `static/hero` folder. Small helpers
 * return SVG strings, and these are joined back to front, since later shapes cover earlier ones.
 * `studies` and `blocks` are drawn once on their own plane and then placed at different sizes in a
 * banner and in a scene, so an edit to either shows in both. The export at the end pairs each
 * drawing with its output size and its view.
 */
import type { Picture } from '../picture';
import { bird } from './bird';
import { line, place } from './shapes';

// Banners lie behind text: everything that catches the eye stands at the right, the ground is left to the page.

const WIDTH = 358;
/**
 * Together with `WIDTH` this is the banner's view, and `grove` closes its hills on these edges.
 * Most positions in `banners` are plain numbers, so they do not follow when the two constants
 * change.
 */
const HEIGHT = 150;

/**
 * The path is about 46 wide before scaling. `size` acts on the path alone, not on the position: at
 * 0.62 and x 240 the cloud ends near 240 + 28.5.
 */
const cloud = (x: number, y: number, size: number, colour = '#fff', opacity = 0.9) =>
  `<path transform="translate(${x} ${y}) scale(${size})" d="M12 24C4 24 0 19 0 14C0 8 5 4 11 5C14 -2 28 -3 32 4C40 2 46 7 46 14C46 20 42 24 35 24Z" fill="${colour}" opacity="${opacity}"/>`;

/**
 * The upper part of the snow repeats the points of the peak's outline; change the summit in both
 * paths or the snow will stick out.
 */
const fuji = (peak: string, snow: string) =>
  `<path d="M0 100C28 92 48 50 58 22C60 17 63 15 68 15H80C85 15 88 17 90 22C100 50 120 92 150 100Z" fill="${peak}"/><path d="M47 49C52 39 55 30 58 22C60 17 63 15 68 15H80C85 15 88 17 90 22C93 30 96 39 101 49L91 43L83 53L74 43L65 53L57 43Z" fill="${snow}"/>`;

/**
 * Takes `y` before `x`, unlike the other helpers here. A book is 18 high, so the ones in `studies`
 * at 42, 60 and 78 rest on each other without a gap.
 */
const book = (y: number, x: number, width: number, cover: string, edge: string) =>
  `<rect x="${x}" y="${y}" width="${width}" height="18" rx="5" fill="${cover}"/><path d="M${x + 12} ${y + 3.5}H${x + width}V${y + 14.5}H${x + 12}C${x + 8} ${y + 14.5} ${x + 8} ${y + 3.5} ${x + 12} ${y + 3.5}Z" fill="#fff"/><path d="M${x + 16} ${y + 7.5}H${x + width}M${x + 16} ${y + 11}H${x + width}" stroke="${edge}" stroke-width="1.2"/>`;

/** On a plane of 100 by 100. */
const studies =
  book(78, 8, 80, '#2f6ff0', '#c9dcfb') +
  book(60, 16, 70, '#ff9b57', '#f6dcc8') +
  book(42, 10, 74, '#5b95f7', '#c9dcfb') +
  '<path d="M28 22H68V34C68 41 58 44 48 44C38 44 28 41 28 34Z" fill="#1f4fbf"/><path d="M44 1C47 0 49 0 52 1L88 15C92 17 92 21 88 23L52 37C49 38 47 38 44 37L8 23C4 21 4 17 8 15Z" fill="#16398f"/><path d="M82 20V40" stroke="#ffc83d" stroke-width="3" stroke-linecap="round"/><circle cx="82" cy="42" r="4" fill="#ffc83d"/>';

/**
 * `sign` is drawn in the tile's own coordinates, 0 to 46. Tiles at 2 and 52 leave a gap of 4
 * between them and a margin of 2 on the plane of 100.
 */
const tile = (x: number, y: number, colour: string, sign: string) =>
  `<g transform="translate(${x} ${y})"><rect width="46" height="46" rx="13" fill="${colour}"/>${sign}</g>`;
const stroke = (d: string, width = 5) => line(d, '#fff', width);

/** Building blocks of one's own course, on a plane of 100 by 100. */
const blocks =
  tile(2, 2, '#ff9d58', stroke('M13 18H33M13 28H26')) +
  tile(
    52,
    2,
    '#ffc24d',
    stroke('M12 28V24A11 11 0 0 1 34 24V28') +
      '<rect x="9" y="25" width="8" height="12" rx="4" fill="#fff"/><rect x="29" y="25" width="8" height="12" rx="4" fill="#fff"/>',
  ) +
  tile(2, 52, '#ffb38a', stroke('M13 24L20 31L33 16')) +
  '<rect x="54" y="54" width="42" height="42" rx="12" fill="#fff" fill-opacity=".6" stroke="#fe6e0e" stroke-width="3" stroke-dasharray="7 6"/><path d="M75 65V85M65 75H85" stroke="#fe6e0e" stroke-width="5" stroke-linecap="round"/>';

/**
 * Uses the coordinates of the bird's plane, with its middle at x 100, because it is handed to
 * `bird` as `worn`.
 */
const headband =
  '<path d="M46 74C70 60 130 60 154 74L157 84C130 71 70 71 43 84Z" fill="#fff"/><circle cx="100" cy="69" r="7" fill="#f0524b"/><path d="M44 76L22 64L27 77L15 87L42 87Z" fill="#f1f0f7"/>';
/**
 * SVG applies the rightmost transform first: the upright pencil turns 12 degrees about (100, 130)
 * and is then moved, which takes its middle from (101, 135) to about (178, 77).
 */
const pencil =
  '<g transform="translate(78 -58) rotate(12 100 130)"><rect x="94" y="98" width="14" height="60" fill="#8b5cf6"/><path d="M94 98C94 90 108 90 108 98V104H94Z" fill="#ff9fa8"/><path d="M94 158H108L101 172Z" fill="#ffe0b8"/><path d="M98.5 167H103.5L101 172Z" fill="#4c2a9a"/></g>';

/**
 * The first colour is the hill behind, the second the one in front. Both start at x 170 or later,
 * which keeps the left side free for text.
 */
const grove = (colours: readonly string[]) =>
  `<path d="M170 ${HEIGHT}C214 122 262 124 300 130C326 134 344 128 ${WIDTH} 120V${HEIGHT}Z" fill="${colours[0]}"/><path d="M226 ${HEIGHT}C262 132 310 140 ${WIDTH} 134V${HEIGHT}Z" fill="${colours[1]}"/>`;

/**
 * No shape starts left of x 170. Some run past the right edge and are cut by the view, such as the
 * circle that reaches 318 + 58 = 376. In 'kaoyan-bg' the plane of `studies` ends at 42 + 76 = 118,
 * the height of the line under it.
 */
const banners: Record<string, string> = {
  'jlpt-bg':
    '<circle cx="330" cy="36" r="17" fill="#ff9d85"/>' +
    cloud(240, 26, 0.62) +
    place(214, 22, 1.15, fuji('#8ed5b8', '#fff')) +
    grove(['#63c49c', '#35ab7c']) +
    place(264, 56, 0.45, bird({ right: 125 })),
  'kaoyan-bg':
    `<circle cx="318" cy="84" r="58" fill="#fff" opacity=".45"/>` +
    place(276, 42, 0.76, studies) +
    `<path d="M262 118H${WIDTH}" stroke="#9cc2f7" stroke-width="4" stroke-linecap="round"/>`,
  'others-bg': `<circle cx="286" cy="78" r="66" fill="#fff" opacity=".55"/>` + place(232, 24, 1.05, blocks),
};

const scenes: Record<string, string> = {
  gaokao:
    '<circle cx="100" cy="104" r="92" fill="#d9c8fb" opacity=".6"/><ellipse cx="100" cy="184" rx="60" ry="7" fill="#6d28d9" opacity=".16"/>' +
    bird({ sprout: false, left: 0, right: 130, held: pencil, worn: headband }),
  kaoyan: '<circle cx="100" cy="104" r="92" fill="#fff" opacity=".55"/>' + place(28, 32, 1.48, studies),
  others: '<circle cx="100" cy="104" r="92" fill="#fff" opacity=".6"/>' + place(36, 38, 1.3, blocks),
};

/**
 * Banners are exported at three times their view, 1074 by 450, and scenes at twice theirs. Both
 * kinds go to one folder; the `-bg` ending of the banner keys keeps the file names apart.
 */
export const heroPictures: Picture[] = [
  ...Object.entries(banners).map(([name, shapes]): Picture => ({
    path: `static/hero/${name}.png`,
    width: WIDTH * 3,
    height: HEIGHT * 3,
    shapes,
    view: [0, 0, WIDTH, HEIGHT],
  })),
  ...Object.entries(scenes).map(([name, shapes]): Picture => ({
    path: `static/hero/${name}.png`,
    width: 400,
    height: 400,
    shapes,
    view: [0, 0, 200, 200],
  })),
];
