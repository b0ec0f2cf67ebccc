/*
 * Composes each avatar frame from one ring and ornaments set around it in polar coordinates. The
 * size of the opening and its middle come from the same values in avatarLook that the app exports,
 * so the drawings follow when those change. Helpers place one ornament, a row, a full circle or a
 * mirrored pair, and each returns a string. In a frame the order of these strings decides what the
 * ring hides and what lies over it.
 */
import { avatarFrameInnerOffset, avatarFrameInnerScale } from '../../../app/utils/pictures/avatarLook';
import type { Picture } from '../picture';
import { frameOrnaments, type Ornament } from './frameOrnaments';

// Avatar frames, on a plane whose origin is the middle of the avatar. Each is a ring with ornaments around it.

const SIDE = 148;
/**
 * Radius of the avatar in frame units; the scale is a share of the frame's side.
 */
const OPENING = (SIDE * avatarFrameInnerScale) / 2;
/**
 * Distance from the frame's left and top edge to the middle of the avatar.
 */
const MIDDLE = SIDE * avatarFrameInnerOffset + OPENING;
/**
 * The stroke spreads 3.5 to both sides of RING, so its inner edge ends up at OPENING - 0.5 and its
 * outer edge at OPENING + 6.5.
 */
const RING_WIDTH = 7;
/** The ring covers the edge of the avatar by a hair, so that no ground shows between them. */
const RING = OPENING + RING_WIDTH / 2 - 0.5;

/**
 * Defines the id ring, so a frame calls this once and never inside mirrored, which would repeat
 * the id. The thin white circle sits 1.4 inside the middle of the stroke, as a gleam.
 */
const ring = (from: string, to: string): string =>
  `<linearGradient id="ring" x1="0" y1="0" x2="1" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>` +
  `<circle r="${RING}" fill="none" stroke="url(#ring)" stroke-width="${RING_WIDTH}"/>` +
  `<circle r="${RING - 1.4}" fill="none" stroke="#fff" stroke-opacity=".55" stroke-width=".9"/>`;

/** Upright, at so many degrees clockwise from the top and so far from the middle. */
function at(degrees: number, distance: number, ornament: Ornament, size = 1, tilt = 0): string {
  // Math.sin and Math.cos take radians.
  const angle = (degrees * Math.PI) / 180;
  // Zero degrees is the top and y grows downwards in SVG, hence sine for x and a negated cosine
  // for y. For 30 degrees and a distance of 50 this gives 25.0 -43.3.
  const place = `${(distance * Math.sin(angle)).toFixed(1)} ${(-distance * Math.cos(angle)).toFixed(1)}`;
  // The ornament is scaled, then tilted about its own origin, then moved. The position doesn't
  // tilt it, so an ornament at 180 degrees still stands upright unless a tilt is given.
  return `<g transform="translate(${place}) rotate(${tilt}) scale(${size})">${ornament}</g>`;
}

/** In a row along the ring, each pointing away from the middle. */
const along = (from: number, to: number, count: number, distance: number, ornament: Ornament, size = 1, tilt = 0) =>
  Array.from({ length: count }, (_, step) => {
    // Both ends are included: 112 to 160 with a count of 3 gives 112, 136 and 160. The count must
    // be at least 2, as it is reduced by one in the divisor.
    const degrees = from + ((to - from) * step) / (count - 1);
    return at(degrees, distance, ornament, size, degrees + tilt);
  }).join('');

/**
 * Stops one step short of the full turn, since the last ornament would otherwise land on the
 * first. Twelve from 15 run from 15 to 345 in steps of 30.
 */
const around = (count: number, distance: number, ornament: Ornament, size = 1, first = 0): string =>
  along(first, first + 360 - 360 / count, count, distance, ornament, size);

/**
 * Adds a copy flipped from right to left. The shapes should keep to one side, because anything on
 * the vertical axis would be drawn twice in the same place.
 */
const mirrored = (shapes: string): string => `${shapes}<g transform="scale(-1 1)">${shapes}</g>`;

const o = frameOrnaments;
/**
 * Declared as a constant pair, so that it can be spread into the two parameters of ring.
 */
const GOLD = ['#ffe08a', '#d9951a'] as const;

/**
 * Each key becomes a file name. Pieces before ring have their roots hidden beneath it, like the
 * sunflower petals, whose back row is shifted by 11.25 degrees, half a step of sixteen. Pieces
 * after ring lie on top of it, like the blossoms of sakura.
 */
const frames: Record<string, string> = {
  sprout:
    mirrored(along(112, 160, 3, 48, o.leaf('#63cf8e'), 0.9, -50)) +
    ring('#a4e8b4', '#1ba874') +
    at(0, 47, o.sprout, 1.15),
  sakura:
    ring('#ffd3e0', '#f584a9') +
    at(-44, 51, o.blossom, 1.3) +
    at(-16, 52, o.blossom, 0.8, 30) +
    at(-72, 52, o.blossom, 0.7, 12) +
    at(138, 51, o.blossom, 1.1, 20) +
    at(163, 51, o.blossom, 0.7) +
    at(70, 58, o.leaf('#f9a8c4'), 0.5, 60) +
    at(98, 61, o.leaf('#fbc4d7'), 0.45, 140),
  hydrangea:
    ring('#b9d4ff', '#8b7be8') +
    along(108, 172, 2, 50, o.leaf('#4fae7d'), 1.1, 0) +
    at(140, 51, o.florets('#8f9bf5', '#b9a4f7'), 1.25) +
    at(-46, 51, o.florets('#7db8f7', '#a9cffb'), 0.95) +
    [40, 62, -120].map((degrees) => at(degrees, 58, o.drop)).join(''),
  sunflower:
    around(16, 45, o.leaf('#f5a91e'), 1.15, 11.25) +
    around(16, 45, o.leaf('#ffd23f'), 1.25) +
    ring('#b9772c', '#7a4719'),
  maple:
    ring('#ffc46b', '#dd4a2b') +
    at(42, 53, o.maple('#e8442e'), 1.3, 30) +
    at(12, 53, o.maple('#f7a325'), 0.8, -20) +
    at(74, 53, o.maple('#f2742c'), 0.75, 80) +
    at(-136, 53, o.maple('#f2742c'), 1.15, -130) +
    at(-166, 52, o.maple('#e8442e'), 0.75, 170),
  snow:
    ring('#d9efff', '#62aaf0') +
    at(-42, 54, o.snowflake, 1.25) +
    at(-10, 57, o.snowflake, 0.6) +
    at(62, 57, o.snowflake, 0.75, 15) +
    at(-104, 58, o.snowflake, 0.55) +
    at(140, 54, o.snowman, 1.1),
  waves:
    around(12, 49, o.wave('#79b7ee'), 1.1, 15) + around(12, 44, o.wave('#2a6bc9'), 1.15) + ring('#4b94e0', '#1c4a9c'),
  bamboo:
    ring('#b5dd7d', '#3f9a4f') +
    around(10, RING, '<rect x="-1" y="-4.6" width="2" height="9.2" rx="1" fill="#2f7d40"/>', 1, 18) +
    at(-54, 47, o.bambooLeaves, 1.1, -30) +
    at(126, 47, o.bambooLeaves, 1.1, 150) +
    at(54, 47, o.bambooLeaves, 0.7, 80),
  lantern:
    ring('#ff9a62', '#c9262b') +
    along(-36, 36, 5, 48, o.pennant, 1) +
    mirrored(at(74, 57, o.lantern, 1.1)) +
    at(180, 49, o.sparkle('#ffd23f'), 1),
  fan:
    ring(...GOLD) +
    at(150, 62, o.fan('#d9374a'), 1.1, -28) +
    at(-38, 44, o.fan('#e3a92b'), 0.85, -38) +
    at(52, 57, o.sparkle('#f0b93a'), 0.9) +
    at(-124, 56, o.blossom, 0.6),
  torii: ring('#ff8566', '#cf2f24') + at(0, 55, o.torii, 1) + mirrored(at(142, 53, o.cloud('#ffe3b8'), 1)),
  crane:
    around(36, 53, '<circle r="1.3" fill="#e9b949"/>') +
    ring(...GOLD) +
    at(38, 54, o.crane('#f26d7d', '#ffb3bd'), 1.15, 8) +
    at(-78, 55, o.crane('#4fa3ee', '#b5dafb'), 0.8, -10) +
    at(156, 53, o.crane('#3cbf8c', '#aee8cf'), 0.9),
  cat:
    at(-36, 44, o.catEar('#f2a04a'), 1, -36) +
    at(36, 44, o.catEar('#4b4340'), 1, 36) +
    mirrored(
      '<path d="M46 6L64 1M46 13L65 14M44 20L61 27" stroke="#8a7668" stroke-width="2" stroke-linecap="round"/>',
    ) +
    ring('#fbd9ae', '#ee9a45') +
    at(180, 50, o.bell),
  onigiri:
    ring('#5f8a6c', '#27402f') +
    around(18, RING, '<ellipse rx="1.9" ry="1" fill="#fff" fill-opacity=".85" transform="rotate(35)"/>') +
    at(138, 53, o.onigiri, 1.2, 8) +
    at(-42, 53, o.onigiri, 0.85, -16),
  stars:
    ring('#7c83f0', '#2b2a7c') +
    at(44, 53, o.moon, 1.1) +
    [-28, -62, -128, 104, 152]
      .map((degrees, step) => at(degrees, 52, o.sparkle('#ffc93c'), step % 2 ? 0.7 : 1.1))
      .join('') +
    [4, -95, 128, 196].map((degrees) => at(degrees, 58, '<circle r="1.6" fill="#9aa0f5"/>')).join(''),
  daruma:
    ring('#ff7a6b', '#c41f2e') +
    around(12, RING, o.sparkle('#ffe08a'), 0.35) +
    at(140, 52, o.daruma, 1.15, 8) +
    at(-42, 52, o.blossom, 0.9) +
    at(-66, 52, o.blossom, 0.6),
  laurel:
    mirrored(along(52, 168, 7, 49, o.leaf('#e5ad2f'), 0.95, -42) + along(60, 160, 6, 46, o.leaf('#f6cf5f'), 0.8, -80)) +
    ring(...GOLD) +
    at(0, 55, o.crown),
  flame:
    around(12, 45, o.flame('#f0502b'), 1.2) + around(12, 45, o.flame('#ffb52e'), 0.85, 15) + ring('#ffcf4a', '#ee5a24'),
  scholar: ring('#6f9bf2', '#24429c') + at(14, 50, o.cap, 1.1, 14) + at(180, 49, o.scroll),
  headphones:
    '<path d="M-52 0A52 54 0 0 1 52 0" fill="none" stroke="#8a5a12" stroke-width="6"/>' +
    ring(...GOLD) +
    mirrored(at(92, 51, o.earCup)) +
    at(146, 59, o.note, 1),
  fuji:
    ring('#aed9ff', '#3b7ddb') +
    at(-44, 53, '<circle r="10" fill="#f2554a"/>') +
    at(-58, 55, o.cloud('#dcecfd'), 0.8) +
    at(180, 51, o.fuji) +
    mirrored(at(150, 60, o.cloud('#dcecfd'), 0.8)),
  koi:
    '<circle r="54" fill="none" stroke="#a5e3ea" stroke-width="1.6" stroke-dasharray="26 14" stroke-linecap="round"/>' +
    ring('#9be7e0', '#1d9db8') +
    at(46, 52, o.koi('#f2542d'), 1.1, 46) +
    at(226, 52, o.koi('#f5a623'), 1.1, 226),
  fireworks:
    ring('#8a6cf0', '#2c2470') +
    at(-42, 53, o.burst('#ff5f8f', '#ffc93c'), 1.15) +
    at(56, 56, o.burst('#38c6e8', '#a98bfb'), 0.8) +
    at(142, 54, o.burst('#ffb02e', '#ff6b57'), 1) +
    at(-128, 56, o.burst('#4fd69c', '#ffc93c'), 0.6),
};

/**
 * The view starts at -MIDDLE on both axes, which puts the origin in the middle of the avatar. It
 * shows 148 units, so whatever an ornament reaches beyond them is cut off. The picture has two
 * pixels per unit, 296 on each side.
 */
export const framePictures: Picture[] = Object.entries(frames).map(([name, shapes]) => ({
  path: `static/frames/${name}.png`,
  shapes,
  view: [-MIDDLE, -MIDDLE, SIDE, SIDE],
  width: 2 * SIDE,
  height: 2 * SIDE,
}));
