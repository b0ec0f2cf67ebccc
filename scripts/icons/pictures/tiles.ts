/*
 * Draws the larger two-tone illustrations; each key is the path of its file below `static`,
 * without the extension. Shapes are layered on a plane of 100 by 100, and `paint` supplies the
 * colours of the tone at the end. Where a pencil or an arrow overlaps a card, `without` cuts a
 * wider outline of it from the card, and the thing itself is added afterwards, outside the mask.
 * `pencilGap` and `pencil` therefore need the same three numbers. The mask has a fixed id, so a
 * drawing can hold one such gap. Strokes inside `place` shrink too: 10.5 at 0.76 is about 8.
 */
import type { Picture } from '../picture';
import { KANA_A, KANA_NO, place } from './shapes';
import {
  box,
  disc,
  FULL,
  full,
  lines,
  paint,
  pale,
  pencil,
  pencilGap,
  shape,
  star,
  white,
  without,
  type TwoTone,
} from './twoTone';
import { calendar, cap, coin, crown, flame, headset, openBook, turning } from './motifs';

// Illustrations that pages show at the size of their file: entries, categories and figures.

const tiles: Record<string, TwoTone> = {
  'learn/ic-today': { tone: 'green', shapes: calendar + place(30, 42, 0.41, lines(KANA_NO, 14, FULL)) },
  'learn/ic-review': {
    tone: 'purple',
    shapes: pale(disc(50, 50, 42)) + full(disc(50, 50, 31)) + lines('M50 33V52L63 60', 7.5),
  },
  'learn/ic-kana': { tone: 'blue', shapes: full(box(8, 8, 84, 84, 22)) + place(11, 10, 0.76, lines(KANA_A, 10.5)) },
  'learn/ic-spell': {
    tone: 'orange',
    shapes:
      full(box(4, 22, 92, 60, 14)) +
      white(
        [20, 35, 50, 65, 80].map((x) => disc(x, 39, 4.5)).join('') +
          [27.5, 42.5, 57.5, 72.5].map((x) => disc(x, 53, 4.5)).join(''),
      ) +
      lines('M34 68H66', 8, 'var-pale'),
  },
  'learn/ic-dictation': {
    tone: 'red',
    shapes:
      without(
        pencilGap(72, 62, 1),
        pale(box(8, 10, 66, 80, 14)) + lines('M22 62V70M35 46V70M48 54V70', 7) + lines('M22 28H52', 7),
      ) + pencil(72, 62, 1),
  },
  'learn/st-learn': { tone: 'green', shapes: openBook },
  'learn/st-review': { tone: 'purple', shapes: turning },
  'learn/st-streak': { tone: 'orange', shapes: flame },
  'learn/ic-swap': {
    tone: 'green',
    shapes: lines('M16 36H82M64 16L84 36', 11, FULL) + lines('M84 66H18M36 86L16 66', 11, 'var-pale'),
  },
  'learn/cat/gaokao': {
    tone: 'purple',
    shapes:
      without(pencilGap(70, 58, 1.1), pale(box(10, 10, 66, 80, 14)) + lines('M26 30H56M26 48H46M26 66H38', 7)) +
      pencil(70, 58, 1.1),
  },
  'learn/cat/jlpt': {
    tone: 'green',
    shapes: full(box(8, 8, 84, 84, 22)) + lines('M25 67V33L45 67V33M59 42C59 30 77 30 77 42C77 51 65 56 59 67H78', 8.5),
  },
  'learn/cat/kaoyan': { tone: 'blue', shapes: cap },
  'learn/cat/gaopin': {
    tone: 'orange',
    shapes: pale(box(8, 56, 22, 36, 8) + box(39, 38, 22, 54, 8)) + full(box(70, 10, 22, 82, 8)),
  },
  'learn/cat/scene': {
    tone: 'red',
    shapes:
      pale(
        shape('M50 34H80C88 34 94 40 94 48V68C94 76 88 82 80 82V94L66 82H50C42 82 36 76 36 68V48C36 40 42 34 50 34Z'),
      ) +
      full(shape('M22 8H56C65 8 71 14 71 23V41C71 50 65 56 56 56H36L20 70V56C12 55 6 49 6 41V23C6 14 13 8 22 8Z')) +
      white(disc(25, 32, 5) + disc(39, 32, 5) + disc(53, 32, 5)),
  },

  'shop/ic-coin': { tone: 'orange', shapes: coin },
  'shop/cat-hot': { tone: 'red', shapes: flame },
  'shop/cat-book': { tone: 'blue', shapes: openBook },
  'shop/cat-abroad': {
    tone: 'green',
    shapes:
      pale(disc(47, 53, 42)) +
      full(
        shape(
          'M88 14C93 19 92 27 86 32L70 46L78 76C79 78 78 80 77 81L71 86C69 88 66 87 65 84L54 60L36 75L37 86C37 88 37 89 36 90L33 93C31 95 28 94 27 92L20 78L6 71C4 70 3 67 5 65L8 62C9 61 10 61 12 61L23 62L38 44L14 33C11 32 10 29 12 27L17 21C18 20 20 19 22 20L52 28L68 12C73 6 83 8 88 14Z',
        ),
      ),
  },
  'shop/cat-vip': {
    tone: 'purple',
    shapes: crown,
  },
  'shop/cat-points': { tone: 'orange', shapes: coin },
  'shop/gift': {
    tone: 'red',
    shapes:
      lines('M50 30C34 30 22 20 30 11C38 3 48 16 50 30C52 16 62 3 70 11C78 20 66 30 50 30Z', 8, FULL) +
      pale(box(14, 50, 72, 42, 10)) +
      full(box(6, 30, 88, 24, 8) + box(42, 50, 16, 42, 0)),
  },
  'shop/mine-favorites': {
    tone: 'red',
    shapes:
      full(shape('M50 88C22 70 7 55 7 37C7 14 38 6 50 28C62 6 93 14 93 37C93 55 78 70 50 88Z')) +
      lines('M21 38C21 31 25 27 31 27', 6),
  },
  'shop/mine-coupons': {
    tone: 'purple',
    shapes:
      full(
        shape(
          'M16 20H84Q94 20 94 30V40A10 10 0 0 0 94 60V70Q94 80 84 80H16Q6 80 6 70V60A10 10 0 0 0 6 40V30Q6 20 16 20Z',
        ),
      ) + lines('M40 35L50 47L60 35M50 47V67M39 54H61', 6),
  },
  'shop/mine-cart': {
    tone: 'green',
    shapes:
      lines('M8 14H18L24 34', 8, FULL) +
      full(shape('M20 26H86Q94 26 92 34L85 61Q83 69 75 69H39Q31 69 29 61Z')) +
      pale(disc(40, 84, 8) + disc(75, 84, 8)) +
      lines('M44 47H70', 7),
  },
  'shop/mine-unrated': {
    tone: 'orange',
    shapes:
      full(shape('M24 12H76Q92 12 92 28V60Q92 76 76 76H50L31 90V76H24Q8 76 8 60V28Q8 12 24 12Z')) +
      white(star(50, 45, 18)),
  },
  'shop/mine-aftersale': { tone: 'orange', shapes: turning },

  'study-group/jlpt': {
    tone: 'green',
    shapes:
      pale(shape('M32 60L22 90L38 86L48 96L52 70ZM68 60L78 90L62 86L52 96L48 70Z')) +
      full(disc(50, 42, 36)) +
      white(star(50, 43, 19)),
  },
  'study-group/gaokao': {
    tone: 'purple',
    shapes:
      without(pencilGap(70, 58, 1.1), pale(box(10, 10, 66, 80, 14)) + lines('M26 30H56M26 48H46M26 66H38', 7)) +
      pencil(70, 58, 1.1),
  },
  'study-group/kaoyan': { tone: 'blue', shapes: cap },
  'study-group/abroad': {
    tone: 'red',
    shapes:
      pale(disc(50, 50, 40)) +
      full(
        shape(
          'M8 20C30 27 70 27 92 20L95 33C72 40 28 40 5 33ZM16 48H84V58H16ZM24 36H36L38 90H24ZM64 36H76V90H62ZM45 38H55V50H45Z',
        ),
      ),
  },
  'study-group/interest': {
    tone: 'orange',
    shapes:
      full(
        shape(
          'M50 88C44 84 8 62 8 36C8 21 19 11 32 11C40 11 46 15 50 21C54 15 60 11 68 11C81 11 92 21 92 36C92 62 56 84 50 88Z',
        ),
      ) + lines('M26 34C26 29 29 26 34 26', 7, 'var-pale'),
  },
  'study-group/service': { tone: 'green', shapes: headset },
  'study-group/chat': {
    tone: 'green',
    shapes:
      full(
        shape(
          'M24 12H76C86 12 92 19 92 28V60C92 70 86 76 76 76H50L30 92C28 93 26 92 26 90V76H24C14 76 8 70 8 60V28C8 19 14 12 24 12Z',
        ),
      ) + white(disc(30, 44, 6) + disc(50, 44, 6) + disc(70, 44, 6)),
  },
  'study-group/selected': { tone: 'green', shapes: full(disc(50, 50, 44)) + lines('M30 52L44 66L71 37', 10) },

  'menu/ranking': {
    tone: 'purple',
    shapes:
      pale(box(6, 52, 27, 40, 7) + box(67, 62, 27, 30, 7)) +
      full(box(34, 14, 32, 78, 7)) +
      lines('M44 38L52 32V58', 7.5),
  },
  'menu/messages': {
    tone: 'orange',
    shapes:
      pale(shape('M36 82H64C64 91 58 96 50 96C42 96 36 91 36 82Z')) +
      full(shape('M50 6C70 6 79 21 79 40V54L89 67C92 72 89 77 84 77H16C11 77 8 72 11 67L21 54V40C21 21 30 6 50 6Z')) +
      lines('M36 40C36 30 40 24 47 22', 6.5),
  },
  'menu/settings': {
    tone: 'blue',
    shapes:
      lines('M50 12V88M12 50H88M23 23L77 77M77 23L23 77', 17, 'var-pale') +
      full(disc(50, 50, 32)) +
      white(disc(50, 50, 12)),
  },
  'menu/security': {
    tone: 'green',
    shapes:
      full(shape('M50 5L86 18C88 19 89 20 89 22V48C89 72 73 88 50 96C27 88 11 72 11 48V22C11 20 12 19 14 18Z')) +
      lines('M32 49L45 62L69 36', 9.5),
  },
  'menu/about': {
    tone: 'blue',
    shapes: pale(disc(50, 50, 44)) + full(disc(50, 50, 34)) + white(disc(50, 34, 5.5)) + lines('M50 49V67', 9),
  },
  'menu/logout': {
    tone: 'red',
    shapes: pale(box(8, 8, 56, 84, 14)) + lines('M42 50H90M73 32L91 50L73 68', 11, FULL),
  },
  'menu/phone': {
    tone: 'blue',
    shapes: full(box(22, 5, 56, 90, 14)) + pale(box(31, 16, 38, 56, 6)) + white(disc(50, 83, 5)),
  },
  'menu/computer': {
    tone: 'purple',
    shapes: full(box(8, 14, 84, 58, 12)) + pale(box(18, 24, 64, 38, 5)) + lines('M32 87H68', 10, 'var-pale'),
  },
  'menu/laptop': {
    tone: 'purple',
    shapes: full(box(14, 14, 72, 54, 10)) + pale(box(23, 23, 54, 36, 4)) + full(box(3, 74, 94, 13, 6.5)),
  },
  'menu/called-phone': {
    tone: 'red',
    shapes:
      without(
        '<path d="M5 44H56M42 28L58 44L42 60" stroke="#000" stroke-width="22" stroke-linecap="round" stroke-linejoin="round" fill="none"/>',
        full(box(36, 5, 56, 90, 14)) + white(disc(64, 83, 5)),
      ) + lines('M5 44H56M42 28L58 44L42 60', 9, FULL),
  },
  'menu/password': {
    tone: 'orange',
    shapes:
      lines('M30 46V32C30 6 70 6 70 32V46', 11, 'var-pale') +
      full(box(14, 42, 72, 52, 14)) +
      white(disc(50, 63, 7)) +
      lines('M50 64V78', 6.5),
  },
  'menu/email': {
    tone: 'purple',
    shapes: full(box(6, 16, 88, 68, 14)) + lines('M21 35L50 57L79 35', 8.5),
  },
  'menu/profile-link': {
    tone: 'red',
    shapes: pale(box(24, 8, 62, 84, 12)) + full(box(14, 8, 62, 84, 12)) + lines('M32 32H58M32 50H50', 8),
  },

  'icons/ic_stat_clipboard': {
    tone: 'blue',
    shapes: full(box(14, 12, 72, 80, 16)) + pale(box(32, 5, 36, 18, 9)) + lines('M32 44H68M32 62H54', 8),
  },
  'icons/ic_stat_calendar': { tone: 'orange', shapes: calendar + lines('M30 60H44M30 76H60', 8, FULL) },
  'icons/ic_stat_check': { tone: 'green', shapes: full(disc(50, 50, 42)) + lines('M31 52L44 65L70 38', 9) },
  'icons/ic_stat_refresh': { tone: 'red', shapes: turning },
};

/**
 * The view is the same area, -20 to 120, that the mask of `without` covers, so change them
 * together or masked drawings are cut at the old edge. With a `share` of 0.9, `shownView` measures
 * the drawing and frames it anew, so where it sits on the plane does not matter. The bars of
 * `learn/cat/gaopin` span 8 to 92 across and 10 to 92 down, 84 by 82 units: the side becomes 84 /
 * 0.9 = 93.3, the view starts near 3.3 and 4.3, and the bars fill about 130 of the 144 pixels
 * across.
 */
export const tilePictures: Picture[] = Object.entries(tiles).map(([name, tile]) => ({
  path: `static/${name}.png`,
  width: 144,
  height: 144,
  shapes: paint(tile),
  view: [-20, -20, 140, 140],
  share: 0.9,
}));
