/*
 * Builds the table of icon drawings by name, from two origins: simple signs drawn here as lines,
 * and shapes read from the SVG files of Font Awesome. The files are read while the module loads,
 * so an icon that is absent or has another form stops the import. Drawings from Font Awesome carry
 * a `share`, given by hand or worked out from their proportions; the lines carry none.
 */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { Drawing } from './render';

/**
 * An ES module has no `require` of its own; this one is used for its `resolve`, which finds the
 * package's files wherever it is installed.
 */
const require = createRequire(import.meta.url);

/** A drawing on a grid of 24 units with a line of even weight and round ends; it keeps its own size and place. */
function line(paths: string, weight = 2.3): Drawing {
  return {
    shapes: `<g fill="none" stroke="#000" stroke-width="${weight}" stroke-linecap="round" stroke-linejoin="round">${paths}</g>`,
    view: [0, 0, 24, 24],
  };
}

/**
 * Has no colour or stroke of its own: inside `line` it takes both from the group around it.
 */
function path(d: string): string {
  return `<path d="${d}"/>`;
}

/**
 * Without `share` the size follows from the proportions of the icon.
 */
export const solid = (name: string, share?: number) => fontAwesome('solid', name, share);

function fontAwesome(style: 'solid' | 'regular', name: string, share?: number): Drawing {
  const file = require.resolve(`@fortawesome/fontawesome-free/svgs/${style}/${name}.svg`);
  const svg = readFileSync(file, 'utf8');
  // Expects a view box that starts at 0 0 and has whole numbers; any other leaves `width`
  // undefined and ends in the error below.
  const [, width, height] = /viewBox="0 0 (\d+) (\d+)"/.exec(svg) ?? [];
  // Takes the first path alone, so an icon made of several would lose the others.
  const d = /<path [^>]*d="([^"]+)"/.exec(svg)?.[1];
  if (!width || !height || !d) throw new Error(`No path in the icon ${name}`);
  return {
    shapes: path(d),
    view: [0, 0, Number(width), Number(height)],
    share: share ?? evenShare(Number(width), Number(height)),
  };
}

/** Shapes that are close to a square look larger than long ones of the same length. */
function evenShare(width: number, height: number): number {
  // A square of 512 by 512 gets 0.8, and 256 by 512 gets 0.85; very long shapes come near 0.9.
  return 0.8 + 0.1 * (1 - Math.min(width, height) / Math.max(width, height));
}

/**
 * Sets its own fill and stroke against those of the group in `line`, which would make it a hollow
 * ring.
 */
function dot(x: number, y: number, radius: number): string {
  return `<circle cx="${x}" cy="${y}" r="${radius}" fill="#000" stroke="none"/>`;
}

/**
 * The keys are the names the app uses and may differ from those of Font Awesome, as `grid` does. A
 * number after the name replaces the share from `evenShare`.
 */
export const glyphs: Record<string, Drawing> = {
  // Ways and signs: thin enough to stand beside text
  'arrow-left': line(path('M20 12H4.5M11 5l-7 7 7 7')),
  'arrow-right': line(path('M4 12h15.5M13 5l7 7-7 7')),
  'chevron-down': line(path('M5.5 9l6.5 6.5L18.5 9')),
  'chevron-left': line(path('M15 5.5L8.5 12l6.5 6.5')),
  'chevron-right': line(path('M9 5.5l6.5 6.5L9 18.5')),
  'chevron-up': line(path('M5.5 15L12 8.5l6.5 6.5')),
  check: line(path('M4.5 12.5l5 5L19.5 7'), 2.6),
  ellipsis: line(dot(4.8, 12, 1.9) + dot(12, 12, 1.9) + dot(19.2, 12, 1.9)),
  list: line(path('M9 6h11.5M9 12h11.5M9 18h11.5') + dot(4.3, 6, 1.5) + dot(4.3, 12, 1.5) + dot(4.3, 18, 1.5)),
  minus: line(path('M5 12h14')),
  plus: line(path('M12 4.5v15M4.5 12h15')),
  search: line('<circle cx="10.8" cy="10.8" r="6.8"/>' + path('M16 16l4.8 4.8')),
  x: line(path('M6 6l12 12M18 6L6 18')),
  xmark: line(path('M6 6l12 12M18 6L6 18')),

  // Things
  bell: solid('bell'),
  bolt: solid('bolt'),
  book: solid('book'),
  'book-open': solid('book-open'),
  bookmark: solid('bookmark'),
  camera: solid('camera'),
  'check-circle': solid('circle-check'),
  'circle-question': solid('circle-question'),
  clock: solid('clock'),
  comment: solid('comment-dots'),
  copy: solid('copy'),
  download: solid('download'),
  eraser: solid('eraser'),
  eye: solid('eye'),
  'eye-slash': solid('eye-slash'),
  'face-smile': fontAwesome('regular', 'face-smile'),
  'file-lines': solid('file-lines'),
  filter: solid('filter'),
  fire: solid('fire'),
  flag: solid('flag'),
  folder: solid('folder'),
  gear: solid('gear'),
  gift: solid('gift'),
  grid: solid('table-cells-large', 0.74),
  headphones: solid('headphones'),
  heart: solid('heart'),
  image: solid('image', 0.76),
  language: solid('language'),
  layers: solid('layer-group'),
  leaf: solid('leaf'),
  lightbulb: solid('lightbulb'),
  location: solid('location-dot'),
  lock: solid('lock'),
  microphone: solid('microphone'),
  pause: solid('pause', 0.72),
  pen: solid('pen'),
  phone: solid('phone'),
  // Its weight, not its box, stands in the middle, as a round button needs
  play: line('<path d="M8.2 5.8V18.2L18.9 12Z" fill="#000"/>', 2.8),
  repeat: solid('repeat'),
  robot: solid('robot'),
  rotate: solid('rotate'),
  'rotate-left': solid('rotate-left'),
  share: solid('share-nodes'),
  shuffle: solid('shuffle'),
  slider: solid('sliders'),
  star: solid('star'),
  stop: solid('stop', 0.66),
  'thumbs-up': solid('thumbs-up'),
  trash: solid('trash'),
  'triangle-exclamation': solid('triangle-exclamation'),
  trophy: solid('trophy'),
  user: solid('user'),
  users: solid('users'),
  video: solid('video'),
  volume: solid('volume-high'),
};
