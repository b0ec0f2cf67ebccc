import { line } from './shapes';

// The language of the small illustrations on tiles and in menus, on a plane of 100 by 100. Each has one accent: a full
// shape, a pale one beside it, white details. They are shown from 17 px up, so nothing is finer than a fifteenth of the
// drawing.

const tones = {
  green: ['#3fcf9b', '#149a68', '#95ddc0'],
  blue: ['#6fb0ff', '#2a6bea', '#b5d3ff'],
  purple: ['#a98bfb', '#7238e0', '#d3c4fe'],
  orange: ['#ffbe45', '#f4820c', '#ffd99b'],
  red: ['#ff8c82', '#e93c3c', '#ffc0bb'],
} as const;

export interface TwoTone {
  tone: keyof typeof tones;
  shapes: string;
}

/** The pale shape. */
export const pale = (shape: string) => `<g fill="var-pale">${shape}</g>`;
export const full = (shape: string) => `<g fill="url(#full)">${shape}</g>`;
export const white = (shape: string) => `<g fill="#fff">${shape}</g>`;
/** Lines in white, or in another colour. */
export const lines = (d: string, width = 6, colour = '#fff') => line(d, colour, width);
export const box = (x: number, y: number, width: number, height: number, radius: number) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}"/>`;
export const disc = (x: number, y: number, radius: number) => `<circle cx="${x}" cy="${y}" r="${radius}"/>`;
export const shape = (d: string) => `<path d="${d}"/>`;
export const FULL = 'url(#full)';
/** As `full`, for a shape on a plane of another size. */
export const fullOwn = (shape: string) => `<g fill="url(#own)">${shape}</g>`;

/** Leaves a gap around a shape that stands before `body`, so that the ground shows between them. */
export const without = (gap: string, body: string) =>
  `<mask id="gap" maskUnits="userSpaceOnUse" x="-20" y="-20" width="140" height="140"><rect x="-20" y="-20" width="140" height="140" fill="#fff"/>${gap}</mask><g mask="url(#gap)">${body}</g>`;

const pencilAt = (x: number, y: number, size: number) => `translate(${x} ${y}) rotate(40) scale(${size})`;
export const pencil = (x: number, y: number, size: number) =>
  `<g transform="${pencilAt(x, y, size)}"><path d="M-8 -44C-8 -49 8 -49 8 -44V-36H-8Z" fill="var-pale"/><path d="M-8 -33H8V6L0 20L-8 6Z" fill="var-deep"/></g>`;
export const pencilGap = (x: number, y: number, size: number) =>
  `<path transform="${pencilAt(x, y, size)}" d="M-8 -48H8V6L0 20L-8 6Z" stroke="#000" stroke-width="8" stroke-linejoin="round"/>`;

export const star = (x: number, y: number, radius: number) => {
  const points = Array.from({ length: 10 }, (_, i) => {
    const r = i % 2 ? radius * 0.52 : radius;
    const angle = (Math.PI / 5) * i - Math.PI / 2;
    return `${(x + r * Math.cos(angle)).toFixed(1)} ${(y + r * Math.sin(angle)).toFixed(1)}`;
  });
  return `<path d="M${points.join('L')}Z" stroke="#fff" stroke-width="3" stroke-linejoin="round"/>`;
};

export function paint({ shapes, tone }: TwoTone): string {
  const [light, deep, soft] = tones[tone];
  const stops = `<stop stop-color="${light}"/><stop offset="1" stop-color="${deep}"/>`;
  const gradient = `<defs><linearGradient id="full" gradientUnits="userSpaceOnUse" x1="0" y1="5" x2="0" y2="95">${stops}</linearGradient><linearGradient id="own" x1="0" y1="0" x2="0" y2="1">${stops}</linearGradient></defs>`;
  return gradient + shapes.replaceAll('var-pale', soft).replaceAll('var-deep', deep);
}
