/*
 * Builds the mascot pictures for guides, results and a listening banner as SVG strings, drawn in
 * units where the bird's square measures 200 by 200. Props such as the book, medal, flag and
 * headphones are handed to bird as held or worn, while sparkles, notes and confetti are joined on
 * after it and so paint over it. The two helpers guide and result put the ground first and settle
 * folder, pixel size and view. All strings are put together once, when the module loads.
 */
import type { Picture } from '../picture';
import { bird } from './bird';

/**
 * Has to come first in the shapes: SVG paints in document order, so anything joined later covers
 * this ellipse.
 */
const GROUND = '<ellipse cx="100" cy="184" rx="62" ry="7" fill="#1f7a57" opacity=".13"/>';

/**
 * Scaling acts before the shift, so x and y remain the centre at every size. The arms are 10 units
 * long, so a size of 0.9 makes them 9.
 */
const sparkle = (x: number, y: number, size: number, colour = '#ffd45e') =>
  `<path transform="translate(${x} ${y}) scale(${size})" d="M0 -10C1.5 -3 3 -1.5 10 0C3 1.5 1.5 3 0 10C-1.5 3 -3 1.5 -10 0C-3 -1.5 -1.5 -3 0 -10Z" fill="${colour}"/>`;

const note = (x: number, y: number, size: number, colour: string) =>
  `<g transform="translate(${x} ${y}) scale(${size})"><path d="M6 4V-18L20 -22V0" fill="none" stroke="${colour}" stroke-width="4" stroke-linejoin="round" stroke-linecap="round"/><ellipse cx="1" cy="5" rx="6" ry="4.8" fill="${colour}"/><ellipse cx="15" cy="1" rx="6" ry="4.8" fill="${colour}"/></g>`;

/**
 * The mark is painted last and inside the group, so it tilts with the cover. It is given in
 * picture units, not relative to the book: the cover lies right of its spine from x 76 to 134,
 * which puts a mark's middle near x 105.
 */
const book = (cover: string, edge: string, mark: string) =>
  `<g transform="rotate(-4 100 146)"><rect x="66" y="122" width="68" height="50" rx="7" fill="${edge}"/><rect x="72" y="122" width="62" height="44" rx="5" fill="#fff"/><rect x="66" y="119" width="68" height="47" rx="7" fill="${cover}"/><path d="M76 119V166" stroke="${edge}" stroke-width="3"/>${mark}</g>`;

const kana =
  '<path transform="translate(90 126) scale(.33)" d="M53 33C51 50 46 64 38 72C30 79 19 70 19 56C19 39 33 27 51 27C70 27 83 39 83 56C83 71 73 81 59 84" fill="none" stroke="#fff" stroke-width="13" stroke-linecap="round"/>';
const cross =
  '<path d="M97 133L115 151M115 133L97 151" fill="none" stroke="#fff" stroke-width="6.5" stroke-linecap="round"/>';
const star =
  '<path d="M106 129L110.2 137.8L119.8 139L112.8 145.7L114.6 155.2L106 150.6L97.4 155.2L99.2 145.7L92.2 139L101.8 137.8Z" fill="#fff" stroke="#fff" stroke-width="2" stroke-linejoin="round"/>';

const headphones =
  '<path d="M38 100C30 28 170 28 162 100" fill="none" stroke="#ff9b57" stroke-width="9" stroke-linecap="round"/><rect x="24" y="82" width="24" height="40" rx="12" fill="#f47d2f"/><rect x="152" y="82" width="24" height="40" rx="12" fill="#f47d2f"/><rect x="29" y="90" width="7" height="24" rx="3.5" fill="#ffc398"/><rect x="164" y="90" width="7" height="24" rx="3.5" fill="#ffc398"/>';

/**
 * Rows hold x, y, colour and a turn in degrees. The turn is about the piece's top left corner, so
 * x and y stay put whatever the angle.
 */
const confetti = [
  [22, 46, '#ffd45e', 20],
  [44, 20, '#ff8f7c', -30],
  [72, 34, '#7cb8ff', 50],
  [136, 14, '#ffd45e', -20],
  [160, 36, '#b89bff', 30],
  [196, 54, '#ff8f7c', 60],
  [2, 72, '#7cb8ff', 10],
]
  .map(
    ([x, y, colour, turn]) =>
      `<rect x="${x}" y="${y}" width="10" height="6" rx="2" fill="${colour}" transform="rotate(${turn} ${x} ${y})"/>`,
  )
  .join('');

/**
 * The disc hides the tip where the ribbon ends meet at (100, 150), so the ribbon must be painted
 * before it.
 */
const medal =
  '<g transform="translate(0 2)"><path d="M82 128L100 150L118 128" fill="none" stroke="#ff8f7c" stroke-width="8" stroke-linejoin="round"/><circle cx="100" cy="150" r="15" fill="#ffc83d"/><circle cx="100" cy="150" r="10" fill="#ffdf85"/><path d="M100 143.5L102 148L106.8 148.5L103.2 151.7L104.2 156.5L100 154L95.8 156.5L96.8 151.7L93.2 148.5L98 148Z" fill="#f59a1f"/></g>';

/**
 * At (180, 66) the cloth by itself reaches beyond x 200, so this prop needs the wide view; the
 * square one would cut it off.
 */
const flag = (x: number, y: number) =>
  `<g transform="translate(${x} ${y}) rotate(14)"><path d="M0 34V-30" stroke="#c98a4b" stroke-width="5" stroke-linecap="round"/><path d="M3 -30C14 -36 22 -24 36 -30V-6C22 0 14 -12 3 -6Z" fill="#ff8f7c"/></g>`;

/**
 * Views are x, y, width and height. The wide one starts at -22 and spans 244, so its middle is -22
 * + 122 = 100, the same as here, and one bird drawing is centred in both.
 */
const SQUARE = [0, 0, 200, 200] as const;
/** Pages of results show the mascot in a box of 100 by 82. */
const WIDE = [-22, 0, 244, 200] as const;

function guide(name: string, shapes: string): Picture {
  return { path: `static/learn/${name}.png`, width: 480, height: 480, shapes: GROUND + shapes, view: SQUARE };
}

/**
 * 600 by 492 pixels over 244 by 200 units is about 2.46 pixels per unit both ways. Change the size
 * and WIDE together, or the proportions no longer match.
 */
function result(name: string, shapes: string): Picture {
  return { path: `static/mascot/${name}.png`, width: 600, height: 492, shapes: GROUND + shapes, view: WIDE };
}

/**
 * The banner is written out in full because its folder fits neither helper, so it has to add
 * GROUND itself.
 */
export const mascotPictures: Picture[] = [
  guide(
    'guide-bird',
    bird({ right: 125, left: -38, held: book('#ff9b57', '#e07430', kana) }) +
      sparkle(22, 60, 0.9) +
      sparkle(38, 36, 0.55, '#8fdcbc'),
  ),
  guide(
    'guide-bird2',
    bird({ eyes: 'wink', beak: 'singing', left: 8, right: 142, lean: 4 }) +
      sparkle(186, 34, 0.9) +
      sparkle(24, 52, 0.6, '#8fdcbc'),
  ),
  guide(
    'guide-bird-eb',
    bird({ eyes: 'open', left: -40, right: -40, held: book('#f8716b', '#d94a48', cross) }) + sparkle(176, 44, 0.8),
  ),
  guide(
    'guide-penguin',
    bird({ eyes: 'happy', left: -40, right: -40, held: book('#ffb938', '#e08d12', star) }) +
      sparkle(26, 50, 0.8) +
      sparkle(180, 60, 0.6, '#8fdcbc'),
  ),
  result('pass', bird({ eyes: 'happy', beak: 'singing', left: 125, right: 125, held: medal }) + `<g>${confetti}</g>`),
  result(
    'cheer',
    bird({ eyes: 'wink', beak: 'singing', left: 20, right: 130, lean: -3, held: flag(180, 66) }) +
      sparkle(4, 70, 0.9) +
      sparkle(22, 40, 0.6, '#8fdcbc'),
  ),
  result('fail', bird({ eyes: 'sad', beak: 'sad', left: -40, right: -40, held: book('#7cb0f5', '#4f86d3', kana) })),
  {
    path: 'static/listen/banner-bird.png',
    width: 480,
    height: 480,
    shapes:
      GROUND +
      bird({ eyes: 'happy', beak: 'singing', left: 125, right: 125, sprout: false, worn: headphones }) +
      note(8, 60, 0.85, '#1ba874') +
      note(176, 42, 1, '#ff9b57'),
    view: SQUARE,
  },
];
