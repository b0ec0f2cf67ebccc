/*
 * Draws the small square signs for headings, rows and cards and lists them as pictures to be
 * written under `static/signs`. A sign is a tone with a string of SVG shapes on a plane of 100 by
 * 100: drawn here by hand, taken from the shared motifs, or fetched by `glyph` as one solid icon.
 * `paint` then puts the gradients of the tone in front and replaces the placeholder colours, and
 * `picture` adds the path, size and framing. Shapes are painted in the order of the string, so
 * pale backgrounds come before what lies on them and white details come late.
 */
import { solid } from '../glyphs';
import { lettering } from '../render';
import type { Picture } from '../picture';
import { blossom } from './covers';
import { coin, crown, cup, flame, openBook } from './motifs';
import { place } from './shapes';
import { box, disc, FULL, full, fullOwn, lines, paint, pale, shape, star, white, type TwoTone } from './twoTone';

/** An icon of one shape, as large as the plane. */
const glyph = (name: string): string => {
  // `view` is the icon's own plane. Only its width and height are used below, so the centring
  // holds for a view whose origin is 0 0.
  const { shapes, view } = solid(name);
  // The longer side becomes 88 units, whatever the plane of the icon. A view of 640 by 512 gives
  // 88 / 640 = 0.1375, so it covers 88 by 70.4 units.
  const size = 88 / Math.max(view[2], view[3]);
  // Half the scaled size is taken from the middle of the plane: 640 by 512 lands at x = 50 - 44 =
  // 6 and y = 50 - 35.2 = 14.8. The fill is `fullOwn`, whose gradient follows the bounding box of
  // the filled shape. The gradient of `full` runs from 5 to 95 in the units in force where it is
  // used, and inside this scaled group those are units of the icon, so a tall icon would be in the
  // deep colour almost throughout.
  return place(50 - (view[2] * size) / 2, 50 - (view[3] * size) / 2, size, fullOwn(shapes));
};

/**
 * The blade, from the upper left down to the guard: its end at 64 60 lies on the first line of
 * `hilt`, where x + y is 124 throughout. Move both together or a gap opens between them.
 */
const sword = 'M22 18L64 60';
/**
 * First the guard, across the blade, then the grip, which carries on down to the right. It is
 * apart from `sword` because it is stroked thinner, 9 against 13.
 */
const hilt = 'M48 76L76 48M64 64L82 82';
/**
 * Flips a drawing about the vertical middle of the plane: x becomes 100 - x and y stays, so the
 * tip of the sword at 22 18 moves to 78 18. In `swords` the mirrored one is pale and comes first,
 * so the full one crosses over it.
 */
const mirrored = (drawing: string): string => `<g transform="matrix(-1 0 0 1 100 0)">${drawing}</g>`;

/** Signs in headings, rows and cards, where others would set an emoji that looks different on each phone. */
const signs: Record<string, TwoTone> = {
  bolt: { tone: 'orange', shapes: glyph('bolt') },
  book: { tone: 'green', shapes: openBook },
  bookmark: { tone: 'orange', shapes: glyph('bookmark') },
  books: {
    tone: 'blue',
    shapes:
      full(box(6, 12, 25, 78, 7)) +
      pale(box(35, 24, 21, 66, 7)) +
      `<g transform="rotate(-14 76 90)">${full(box(63, 16, 24, 75, 7))}</g>` +
      lines('M13 30H24M13 72H24', 6),
  },
  bulb: {
    tone: 'orange',
    shapes:
      full(shape('M50 6C70 6 84 20 84 39C84 53 76 59 70 68H30C24 59 16 53 16 39C16 20 30 6 50 6Z')) +
      full(box(31, 73, 38, 9, 4.5) + box(38, 86, 24, 9, 4.5)) +
      lines('M34 38C34 29 40 24 48 23', 6.5),
  },
  castle: {
    tone: 'blue',
    shapes:
      pale(shape('M24 44H76V60H24ZM16 74H84L90 94H10Z')) +
      full(
        shape(
          'M50 6L72 26C76 30 84 32 88 32L80 44H20L12 32C16 32 24 30 28 26ZM6 58C14 58 20 54 22 52H78C80 54 86 58 94 58L86 74H14Z',
        ),
      ) +
      lines('M42 84H58', 7),
  },
  coin: { tone: 'orange', shapes: coin },
  crown: { tone: 'orange', shapes: crown },
  dice: {
    tone: 'purple',
    shapes:
      pale(`<g transform="rotate(14 66 40)">${box(34, 8, 58, 58, 13)}</g>`) +
      full(box(6, 30, 64, 64, 15)) +
      white(disc(23, 47, 6) + disc(53, 47, 6) + disc(38, 62, 6) + disc(23, 77, 6) + disc(53, 77, 6)),
  },
  dolls: {
    tone: 'red',
    shapes:
      full(shape('M28 42C44 42 52 64 52 92H4C4 64 12 42 28 42Z') + disc(28, 27, 17)) +
      pale(shape('M72 42C88 42 96 64 96 92H57C57 72 56 58 60 48C63 44 67 42 72 42Z') + disc(72, 27, 17)) +
      lines('M20 52L28 62L36 52', 6),
  },
  flags: {
    tone: 'red',
    shapes:
      lines('M26 94L40 10M74 94L60 10', 7, 'var-pale') +
      pale(shape('M38 12L8 18L2 54L32 50Z') + shape('M62 12L92 18L98 54L68 50Z')) +
      full(disc(20, 34, 10) + disc(80, 34, 10)),
  },
  flame: { tone: 'orange', shapes: flame },
  frame: {
    tone: 'green',
    shapes:
      full(disc(50, 50, 44)) +
      white(disc(50, 50, 32)) +
      pale(disc(50, 41, 12) + shape('M26 71C28 60 38 56 50 56C62 56 72 60 74 71C68 78 60 82 50 82C40 82 32 78 26 71Z')),
  },
  gem: {
    tone: 'purple',
    shapes:
      pale(shape('M28 14H72C75 14 77 15 79 18L93 38H7L21 18C23 15 25 14 28 14Z')) +
      full(shape('M7 43H93L54 88C52 91 48 91 46 88Z')),
  },
  headphones: {
    tone: 'red',
    shapes:
      lines('M16 62V50C16 28 31 12 50 12C69 12 84 28 84 50V62', 10, 'var-pale') +
      full(box(8, 52, 25, 38, 11) + box(67, 52, 25, 38, 11)),
  },
  home: {
    tone: 'green',
    shapes:
      pale(shape('M18 46H82V82C82 88 78 92 72 92H28C22 92 18 88 18 82Z')) +
      full(shape('M45 10C48 7 52 7 55 10L94 45C98 49 95 55 90 55H10C5 55 2 49 6 45Z') + box(40, 66, 20, 26, 4)),
  },
  hundred: {
    tone: 'red',
    shapes: full(box(4, 14, 92, 64, 18)) + lettering('100', 50, 62, 44, '#fff') + lines('M18 91H82', 7, 'var-pale'),
  },
  medal: {
    tone: 'orange',
    shapes:
      pale(shape('M20 6H42L56 44L36 50ZM80 6H58L44 44L64 50Z')) + full(disc(50, 64, 30)) + white(star(50, 65, 16)),
  },
  ogre: {
    tone: 'red',
    shapes:
      pale(shape('M14 40C8 26 10 12 16 4C22 14 30 20 38 24ZM86 40C92 26 90 12 84 4C78 14 70 20 62 24Z')) +
      full(shape('M50 20C76 20 90 38 90 60C90 82 74 94 50 94C26 94 10 82 10 60C10 38 24 20 50 20Z')) +
      lines('M24 44L42 52M76 44L58 52', 7) +
      white(disc(35, 61, 6) + disc(65, 61, 6) + shape('M30 74H70C68 84 60 86 50 86C40 86 32 84 30 74Z')),
  },
  party: {
    tone: 'orange',
    shapes:
      full(shape('M34 30L72 68L18 90C12 92 7 87 9 82Z')) +
      lines('M60 38C70 34 70 24 64 14M66 46C76 42 84 44 92 50', 8, 'var-pale') +
      pale(disc(86, 22, 7) + disc(40, 12, 6) + disc(88, 74, 6)) +
      lines('M30 54L46 70', 6),
  },
  question: {
    tone: 'blue',
    shapes: full(disc(50, 50, 44)) + lines('M38 40C38 24 63 25 63 40C63 50 50 50 50 60', 9) + white(disc(50, 75, 5.5)),
  },
  search: {
    tone: 'green',
    shapes:
      pale(disc(42, 42, 31)) +
      `<circle cx="42" cy="42" r="32" fill="none" stroke="url(#full)" stroke-width="11"/>` +
      lines('M67 67L88 88', 15, FULL) +
      lines('M28 42C28 33 34 28 42 28', 6),
  },
  sound: { tone: 'purple', shapes: glyph('volume-high') },
  store: {
    tone: 'green',
    shapes:
      pale(shape('M14 46H86V84C86 89 83 92 78 92H22C17 92 14 89 14 84Z')) +
      full(
        shape('M20 10H80L94 38C94 54 76 56 72 44C68 56 54 56 50 44C46 56 32 56 28 44C24 56 6 54 6 38Z') +
          box(54, 62, 20, 30, 3),
      ) +
      white(box(26, 62, 20, 16, 3)),
  },
  sushi: {
    tone: 'red',
    shapes:
      `<g fill="#fff8ec">${box(10, 44, 80, 42, 19)}</g>` +
      full(shape('M4 48C6 28 26 16 50 16C74 16 94 28 96 48C97 57 89 61 81 58C61 51 39 51 19 58C11 61 3 57 4 48Z')) +
      lines('M30 25L20 42M74 25L84 42', 6) +
      `<g fill="#2d5347">${box(41, 14, 18, 73, 3)}</g>`,
  },
  swords: {
    tone: 'blue',
    shapes:
      mirrored(lines(sword, 13, 'var-pale') + lines(hilt, 9, 'var-pale')) +
      lines(sword, 13, FULL) +
      lines(hilt, 9, FULL),
  },
  target: {
    tone: 'red',
    shapes:
      full(disc(50, 50, 44)) +
      white(disc(50, 50, 31)) +
      pale(disc(50, 50, 31)) +
      white(disc(50, 50, 21)) +
      full(disc(50, 50, 12)),
  },
  thumb: { tone: 'red', shapes: glyph('thumbs-up') },
  tree: {
    tone: 'green',
    shapes:
      `<g fill="#a9764a">${box(43, 56, 14, 40, 4)}</g>` +
      full(disc(50, 32, 27) + disc(27, 49, 21) + disc(73, 49, 21) + disc(50, 54, 19)) +
      pale(disc(36, 34, 6) + disc(66, 46, 6)),
  },
  trophy: { tone: 'orange', shapes: cup },
  view: { tone: 'blue', shapes: glyph('eye') },

  bicycle: { tone: 'blue', shapes: glyph('bicycle') },
  brain: { tone: 'purple', shapes: glyph('brain') },
  bowl: { tone: 'orange', shapes: glyph('bowl-food') },
  briefcase: { tone: 'orange', shapes: glyph('briefcase') },
  building: { tone: 'blue', shapes: glyph('building') },
  ear: { tone: 'orange', shapes: glyph('ear-listen') },
  frown: { tone: 'red', shapes: glyph('face-frown') },
  globe: { tone: 'blue', shapes: glyph('earth-asia') },
  hand: { tone: 'orange', shapes: glyph('hand') },
  handshake: { tone: 'green', shapes: glyph('handshake') },
  herb: { tone: 'green', shapes: glyph('leaf') },
  hospital: { tone: 'red', shapes: glyph('hospital') },
  horn: { tone: 'red', shapes: glyph('bullhorn') },
  masks: { tone: 'purple', shapes: glyph('masks-theater') },
  microphone: { tone: 'purple', shapes: glyph('microphone') },
  page: { tone: 'blue', shapes: glyph('file-lines') },
  pencil: { tone: 'orange', shapes: glyph('pencil') },
  robot: { tone: 'blue', shapes: glyph('robot') },
  seedling: { tone: 'green', shapes: glyph('seedling') },
  star: { tone: 'orange', shapes: glyph('star') },
};

/**
 * The name becomes the file name, so renaming a key in `signs` renames its file. The view reaches
 * 20 units beyond the plane on each side, so that round line ends and turned boxes that stick out
 * are still measured; beyond that they are cut off. With a `share`, `shownView` frames the picture
 * by what is really drawn: the disc of `target` covers 6 to 94, so the side becomes 88 / 0.94 =
 * 93.6 units, starting at about 3.2, and the disc fills some 135 of the 144 pixels.
 */
const picture = (name: string, shapes: string): Picture => ({
  path: `static/signs/${name}.png`,
  width: 144,
  height: 144,
  shapes,
  view: [-20, -20, 140, 140],
  share: 0.94,
});

/**
 * `paint` has to run on each sign, since without it `url(#full)` has no gradient to point at and
 * `var-pale` is no colour. The blossom brings its own two colours instead of a tone, so it stays
 * out of `signs` and goes to `picture` unpainted. The sign `hundred` contains text, and rendering
 * it throws when the lettering font is not installed.
 */
export const signPictures: Picture[] = [
  ...Object.entries(signs).map(([name, sign]) => picture(name, paint(sign))),
  picture('blossom', blossom(50, 50, 1.6, '#ff9dbd', '#e0477f')),
];
