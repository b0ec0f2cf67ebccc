/*
 * Defines the two-tone icons and turns them into pictures of 192 by 192. Each entry names a tone
 * and joins shape strings from back to front; `paint` then makes the final shapes from both.
 * `share` adds the ratio that the app has on record for the same file name, which ties the
 * drawings to the layout of the app. One more picture reuses a drawing of the tab bar. The list is
 * built on import, so a new icon needs its ratio in `opticalAssetRatios` before this module can
 * load.
 */
import { opticalAssetRatios } from '../../../app/components/icons/iconPictures';
import { brand } from '../palette';
import type { Picture } from '../picture';
import { cap, coin, cup, flame, headset } from './motifs';
import { drawTab, tabDrawings } from './tabBar';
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
  white,
  without,
  type TwoTone,
} from './twoTone';

/** `OpticalAssetIcon` relies on how much of its square each drawing fills. */
function share(name: string): number {
  // The table is keyed by file name with its ending, so 'exam-mock' is looked up as
  // 'exam-mock.png'. A ratio of 0 is refused just like a missing one. The check works in one
  // direction only: a ratio without a drawing goes unnoticed here and is caught by the test, which
  // looks for a picture for each ratio.
  const ratio = opticalAssetRatios[`${name}.png`];
  if (!ratio) throw new Error(`The app does not know the size of ${name}`);
  return ratio;
}

/**
 * Drawn on a plane of 100 by 100. Where a front shape overlaps a back one, `without` cuts a
 * slightly larger outline from the back one, leaving a gap between them. In 'practice-count' the
 * front box is at (11, 23), 62 by 70 with corner 14; the cut is 5 larger on each side: (6, 18), 72
 * by 80, corner 19. Resize both together, and keep the front shape outside the call or it is cut
 * as well. In 'vocab-learned' the scale of .64 also thins the stroke, from 11 to about 7.
 */
const illustrations: Record<string, TwoTone> = {
  achievements: {
    tone: 'orange',
    shapes: cup,
  },
  'customer-service': {
    tone: 'green',
    shapes: headset,
  },
  'exam-cloze': {
    tone: 'blue',
    shapes:
      full(box(12, 8, 76, 84, 15)) +
      lines('M27 27H73M27 73H55M27 50H33M67 50H73', 7) +
      `<rect x="40" y="40" width="20" height="20" rx="5" fill="var-pale"/>`,
  },
  'exam-essay': {
    tone: 'blue',
    shapes:
      without(pencilGap(66, 56, 1.15), pale(box(10, 14, 66, 78, 14)) + lines('M26 34H52M26 52H44M26 70H38', 7)) +
      pencil(66, 56, 1.15),
  },
  'exam-gaokao-essay': {
    tone: 'purple',
    shapes:
      without(
        pencilGap(68, 60, 1.1),
        full(shape('M26 10H27V90H26C17 90 12 84 12 76V24C12 16 17 10 26 10Z')) +
          pale(shape('M32 10H62C71 10 76 16 76 24V76C76 84 71 90 62 90H32Z')) +
          lines('M44 30H58M44 47H52', 7),
      ) + pencil(68, 60, 1.1),
  },
  'exam-mock': {
    tone: 'orange',
    shapes:
      without(disc(66, 68, 28), pale(box(12, 12, 62, 80, 14)) + lines('M28 36H58M28 54H42', 7)) +
      full(disc(66, 68, 23) + box(32, 6, 22, 14, 7)) +
      lines('M66 56V69L74 74', 6),
  },
  'exam-real': {
    tone: 'green',
    shapes:
      full(shape('M12 22C12 14 18 8 26 8H58L84 34V78C84 86 78 92 70 92H26C18 92 12 86 12 78Z')) +
      `<path d="M58 8L84 34H66C61 34 58 31 58 26Z" fill="var-pale"/>` +
      lines('M35 61l10 10l18 -20', 8),
  },
  'exam-translation': {
    tone: 'blue',
    shapes:
      without(
        box(4, 4, 64, 56, 16),
        pale(
          shape(
            'M42 40H80C87 40 92 45 92 52V78C92 85 87 90 80 90H78V98L66 90H42C35 90 30 85 30 78V52C30 45 35 40 42 40Z',
          ),
        ),
      ) +
      full(shape('M20 8H52C59 8 64 13 64 20V44C64 51 59 56 52 56H28L18 64V56C12 55 8 50 8 44V20C8 13 13 8 20 8Z')) +
      lines('M36 17V22M22 24H50M27 29C30 38 36 43 47 47M45 29C42 38 36 43 25 47', 4.5) +
      lines('M67 80L76 60L85 80M70.5 74H81.5', 5),
  },
  'practice-accuracy': {
    tone: 'green',
    shapes:
      `<circle cx="46" cy="54" r="34" fill="none" stroke="var-pale" stroke-width="12"/>` +
      full(disc(46, 54, 17)) +
      lines('M46 54L80 20', 7, FULL) +
      full(shape('M72 14L82 4L84 16L96 18L86 28H72Z')),
  },
  'practice-count': {
    tone: 'blue',
    shapes:
      without(box(6, 18, 72, 80, 19), pale(box(28, 8, 62, 70, 14))) +
      full(box(11, 23, 62, 70, 14)) +
      lines('M26 43H58M26 58H58M26 73H44', 7),
  },
  'practice-days': {
    tone: 'orange',
    shapes:
      pale(box(10, 16, 80, 76, 16)) +
      full(shape('M26 16H74C83 16 90 23 90 32V42H10V32C10 23 17 16 26 16Z')) +
      lines('M31 9V22M69 9V22', 8, FULL) +
      lines('M35 66l11 11l19 -20', 8, FULL),
  },
  'practice-stats': {
    tone: 'green',
    shapes: pale(box(9, 50, 22, 42, 8) + box(69, 30, 22, 62, 8)) + full(box(39, 10, 22, 82, 8)),
  },
  'report-basic': {
    tone: 'green',
    shapes:
      full(box(6, 16, 88, 68, 15)) +
      `<circle cx="31" cy="42" r="9" fill="#fff"/><path d="M17 66C17 57 23 54 31 54C39 54 45 57 45 66Z" fill="#fff"/>` +
      lines('M58 36H80M58 50H80M58 64H70', 6, 'var-pale'),
  },
  'report-definition': {
    tone: 'green',
    shapes:
      full(shape('M50 26C42 17 28 14 14 15C9 15 6 18 6 23V73C6 78 9 81 14 81C28 80 42 82 50 90Z')) +
      pale(shape('M50 26C58 17 72 14 86 15C91 15 94 18 94 23V73C94 78 91 81 86 81C72 80 58 82 50 90Z')) +
      lines('M19 35C27 35 33 37 38 40M19 52C27 52 33 54 38 57', 6) +
      lines('M62 40C67 37 73 35 81 35M62 57C67 54 73 52 81 52', 6),
  },
  'report-example': {
    tone: 'green',
    shapes:
      full(
        shape(
          'M24 12H76C86 12 92 19 92 28V60C92 70 86 76 76 76H50L30 92C28 93 26 92 26 90V76H24C14 76 8 70 8 60V28C8 19 14 12 24 12Z',
        ),
      ) +
      lines('M27 35H73', 7) +
      lines('M27 54H55', 7, 'var-pale'),
  },
  'report-pronunciation': {
    tone: 'green',
    shapes:
      lines('M18 12V88', 9, 'var-pale') +
      full(shape('M18 14C38 4 54 24 82 14C85 13 88 15 88 18V56C88 58 87 60 85 61C56 72 40 52 18 62Z')),
  },
  'report-related': {
    tone: 'green',
    shapes:
      lines('M30 50L70 24M30 50L70 76', 8, 'var-pale') +
      full(disc(26, 50, 19)) +
      full(disc(76, 22, 14) + disc(76, 78, 14)),
  },
  'shop-shipping': {
    tone: 'orange',
    shapes:
      without(
        disc(27, 74, 14) + disc(75, 74, 14),
        full(box(4, 22, 56, 50, 10)) +
          pale(shape('M64 36H78C82 36 84 37 86 40L94 52C95 54 96 56 96 58V66C96 70 94 72 90 72H64Z')),
      ) +
      full(disc(27, 74, 9.5) + disc(75, 74, 9.5)) +
      lines('M18 38H40', 7),
  },
  'shop-unpaid': {
    tone: 'orange',
    shapes:
      pale(shape('M18 30L66 10C72 8 77 11 78 16L80 34H18Z')) +
      full(box(8, 26, 84, 62, 15)) +
      `<path d="M68 46H92V68H68C62 68 57 63 57 57C57 51 62 46 68 46Z" fill="var-pale"/>` +
      full(disc(70, 57, 5)),
  },
  'shop-unshipped': {
    tone: 'orange',
    shapes:
      full(shape('M10 38H90V78C90 86 85 91 77 91H23C15 91 10 86 10 78Z')) +
      pale(shape('M25 12C26 10 28 9 31 9H69C72 9 74 10 75 12L90 34H10Z')) +
      lines('M38 56H62', 8),
  },
  'study-consult': {
    tone: 'blue',
    shapes: cap,
  },
  'study-group': {
    tone: 'green',
    shapes:
      without(
        shape('M0 90C0 60 16 47 36 47C56 47 70 60 70 90Z'),
        pale(disc(71, 34, 14) + shape('M48 88V70C50 59 58 54 71 54C86 54 95 63 95 80C95 85 92 88 87 88Z')),
      ) +
      full(disc(36, 29, 17) + shape('M7 80C7 62 18 52 36 52C54 52 65 62 65 80C65 85 62 88 57 88H15C10 88 7 85 7 80Z')),
  },
  'task-checkin': {
    tone: 'orange',
    shapes:
      pale(box(8, 14, 84, 78, 18)) +
      lines('M30 8V22M70 8V22', 8, FULL) +
      full(disc(50, 55, 24)) +
      lines('M39 56l8 8l14 -17', 7),
  },
  'task-new': {
    tone: 'green',
    shapes:
      full(shape('M24 8H80C84 8 87 11 87 15V69H26C20 69 14 73 14 80V18C14 12 18 8 24 8Z')) +
      pale(shape('M26 72H87V86C87 90 84 92 80 92H26C19 92 14 88 14 82C14 76 19 72 26 72Z')) +
      lines('M50 24V54M35 39H65', 8),
  },
  'task-quiz': {
    tone: 'blue',
    shapes:
      full(box(14, 12, 72, 80, 16)) +
      `<rect x="32" y="5" width="36" height="18" rx="9" fill="var-pale"/>` +
      lines('M40 44C40 36 60 36 60 46C60 54 50 53 50 61', 7.5) +
      white(disc(50, 75, 5)),
  },
  'task-review': {
    tone: 'purple',
    shapes:
      lines('M14 54C12 30 28 14 50 14C62 14 72 19 79 28', 10, FULL) +
      full(shape('M90 12V36C90 39 88 40 86 40H63C59 40 58 36 61 33L83 10C86 7 90 8 90 12Z')) +
      lines('M86 46C88 70 72 86 50 86C38 86 28 81 21 72', 10, 'var-pale') +
      pale(shape('M10 88V64C10 61 12 60 14 60H37C41 60 42 64 39 67L17 90C14 93 10 92 10 88Z')),
  },
  'training-workbook': {
    tone: 'green',
    shapes:
      without(box(5, 13, 76, 86, 17), pale(box(22, 8, 68, 78, 12))) +
      full(box(10, 18, 66, 76, 12)) +
      `<path d="M50 18H66V46L58 40L50 46Z" fill="#fff"/>` +
      lines('M24 62H60M24 77H46', 6.5, 'var-pale'),
  },
  'vocab-learned': {
    tone: 'green',
    shapes:
      without(
        disc(78, 78, 23),
        full(box(10, 10, 74, 74, 18)) +
          `<g transform="translate(13 10) scale(.64)">` +
          lines(
            'M53 31C51 50 46 64 38 72C30 79 19 70 19 56C19 39 33 27 51 27C70 27 83 39 83 56C83 71 73 81 59 84',
            11,
          ) +
          '</g>',
      ) +
      pale(disc(78, 78, 18)) +
      lines('M70 79l6 6l11 -13', 6, FULL),
  },
  'vocab-points': {
    tone: 'orange',
    shapes: coin,
  },
  'vocab-reviewed': {
    tone: 'purple',
    shapes:
      without(box(5, 23, 74, 74, 20), pale(box(28, 8, 62, 62, 15))) +
      full(box(10, 28, 64, 64, 15)) +
      lines('M27 62C27 51 34 45 43 45C48 45 52 47 55 50M57 41V52H46M57 62C55 71 49 75 42 75C36 75 31 72 28 68', 6),
  },
  'vocab-stats': {
    tone: 'blue',
    shapes:
      full(
        shape(
          'M44 16C44 12 41 10 37 11C19 15 8 31 8 50C8 73 26 92 49 92C68 92 84 80 88 63C89 59 87 56 83 56H52C47 56 44 53 44 48Z',
        ),
      ) + pale(shape('M55 14C55 10 58 7 62 8C78 11 90 23 92 39C93 43 90 46 86 46H62C58 46 55 43 55 39Z')),
  },
  'vocab-streak': {
    tone: 'orange',
    shapes: flame,
  },
  'wrong-questions': {
    tone: 'red',
    shapes:
      full(box(14, 8, 72, 84, 15)) +
      `<path d="M14 23C14 14 20 8 29 8H32V92H29C20 92 14 86 14 77Z" fill="var-pale"/>` +
      lines('M48 39L70 61M70 39L48 61', 8),
  },
  'wrong-words-copy': {
    tone: 'red',
    shapes:
      without(box(5, 19, 70, 78, 19), pale(box(30, 8, 60, 66, 14))) +
      full(box(10, 24, 60, 68, 14)) +
      lines('M30 48L50 68M50 48L30 68', 8),
  },
};

/**
 * The view starts at -20 and is 140 wide, which leaves 20 units around the plane of 100. The tab
 * drawing at the end uses a plane of 24 instead, so it carries its own view; `share` is a fraction
 * and therefore means the same for both. File names must match the keys of `opticalAssetRatios`,
 * since `share` stops the import otherwise and the test finds pictures by the end of their path.
 */
export const illustrationPictures: Picture[] = [
  ...Object.entries(illustrations).map(([name, illustration]): Picture => ({
    path: `static/frontend7-icons/${name}.png`,
    width: 192,
    height: 192,
    shapes: paint(illustration),
    view: [-20, -20, 140, 140],
    share: share(name),
  })),
  // Stands in the tab bar beside the other tabs
  {
    path: 'static/frontend7-icons/follow-nav.png',
    width: 192,
    height: 192,
    shapes: drawTab(tabDrawings.headphones, brand, true),
    view: [0, 0, 24, 24],
    share: share('follow-nav'),
  },
];
