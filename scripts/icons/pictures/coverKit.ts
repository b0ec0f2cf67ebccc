import type { Picture } from '../picture';
import { line } from './shapes';

/** The two colours that a cover's ground runs between. */
export type Ground = readonly [string, string];

/** Lists crop a cover to their own frame: what matters stands in the middle of this plane, above the soft disc. */
const VIEW = [0, 0, 400, 300] as const;

export function coverAt(path: string, [from, to]: Ground, motif: string, disc = '#fff'): Picture {
  const ground = `<defs><linearGradient id="ground" x1="0" y1="0" x2="1" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient></defs>
<rect width="400" height="300" fill="url(#ground)"/><circle cx="200" cy="150" r="122" fill="${disc}" opacity=".38"/>`;
  return { path, width: 400, height: 300, view: VIEW, shapes: ground + motif };
}

export const mint = ['#d8f5e6', '#a5e3c6'] as const;
export const peach = ['#ffe9d6', '#ffcba6'] as const;
export const pink = ['#ffe6ee', '#ffc1d5'] as const;
export const sky = ['#dff1ff', '#acd7fa'] as const;
export const lemon = ['#fff5cf', '#ffe08a'] as const;
export const lilac = ['#ece7ff', '#cabfff'] as const;
export const night = ['#2a3a6b', '#182247'] as const;

export function around(count: number, shape: (turn: number) => string): string {
  return Array.from({ length: count }, (_, at) => shape((360 / count) * at)).join('');
}

export function shadow(y: number, width: number): string {
  return `<ellipse cx="200" cy="${y}" rx="${width}" ry="9" fill="#21433a" opacity=".13"/>`;
}

export function steam(x: number, y: number, colour = '#fff'): string {
  return line(`M${x} ${y}c-9 -12 9 -20 0 -34`, colour, 6);
}

export const INK = '#29424f';
export const PAPER = '#fffdf6';

/** A motif at another size, with its middle at this point. */
export const placed = (motif: string, x: number, y: number, scale: number): string =>
  `<g transform="translate(${x} ${y}) scale(${scale}) translate(-200 -150)">${motif}</g>`;
