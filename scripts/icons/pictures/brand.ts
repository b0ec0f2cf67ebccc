import { brand } from '../palette';
import type { Picture } from '../picture';

// The sign is the kana の, which looks like a listening ear and an open eye; its inner stroke is a stem that grows
// through the ring and bears two leaves.
const KANA = 'M53 38C51 54 46 68 38 75C30 82 19 74 19 61C19 44 33 33 51 33C70 33 83 45 83 62C83 77 73 87 59 90';
const STEM = 'M53 40C54 34 54.4 30 54.4 26';
const LEAVES = 'M54.4 27C50 12 37 6 24 9C27 22 39 30 54.4 27ZM54.4 27C56 10 69 2 85 4C85 19 72 30 54.4 27Z';

function sign(ink: string, leaf: string): string {
  return `<g stroke-linecap="round" stroke-linejoin="round"><path d="${STEM}" fill="none" stroke="${leaf}" stroke-width="5"/>
<path d="${LEAVES}" fill="${leaf}" stroke="${leaf}" stroke-width="2"/><path d="${KANA}" fill="none" stroke="${ink}" stroke-width="12"/></g>`;
}

const appIcon = `<defs><linearGradient id="ground" x1="0" y1="0" x2="0" y2="1"><stop stop-color="#2cc48c"/><stop offset="1" stop-color="#16a06d"/></linearGradient></defs>
<rect width="100" height="100" rx="23" fill="url(#ground)"/><g transform="translate(50 50) scale(.77) translate(-52 -49.5)">${sign('#fff', '#d8f58f')}</g>`;

/** The letters of the name as lines, each with the room it takes. */
const LETTERS: readonly (readonly [path: string, width: number])[] = [
  ['M0 30L19.5 80L39 30', 39],
  ['M34 46V80M34 63A17 17 0 1 1 0 63A17 17 0 1 1 34 63', 34],
  ['M0 46V80M0 62C0 51 7 46 16 46', 16],
  ['M0 46V80M0 61.5A15 15.5 0 0 1 30 61.5V80', 30],
  ['M.5 63.5H34A17 17 0 1 0 29.5 74.5', 34],
  ['M0 26V80', 0],
  ['M0 63A17 17 0 1 1 34 63A17 17 0 1 1 0 63', 34],
];
const LETTER_GAPS = [12, 18, 14, 18, 18, 18, 0];

function name(ink: string): string {
  let x = 0;
  const letters = LETTERS.map(([path, width], at) => {
    const letter = `<path d="${path}" transform="translate(${x} 0)"/>`;
    x += width + (LETTER_GAPS[at] ?? 0);
    return letter;
  });
  return `<g fill="none" stroke="${ink}" stroke-width="9.5" stroke-linecap="round" stroke-linejoin="round">${letters.join('')}</g>`;
}

const wordMark = `${sign(brand, '#8ccf3f')}<g transform="translate(105 20) scale(.84)">${name('#14493a')}</g>`;

export const brandPictures: Picture[] = [
  { path: 'static/app-icon-1024.png', width: 1024, height: 1024, shapes: appIcon, view: [0, 0, 100, 100] },
  { path: 'static/dict/logo-orvessa.png', width: 904, height: 256, shapes: wordMark, view: [12, 1.4, 339, 96] },
];
