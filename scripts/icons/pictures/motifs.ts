/*
 * Builds shared motifs on a plane of 100 by 100 out of full, pale and white layers. No fixed hue
 * is named: the tone is picked later, as when the scenes pass openBook to paint with an orange
 * tone. Within a motif the order of joining is the order of painting, so later layers cover
 * earlier ones.
 */
import { box, disc, FULL, full, lines, pale, shape, star, white } from './twoTone';

// Drawings that several pictures share, each in the tone of its place.

export const openBook =
  full(shape('M47 26C39 18 26 15 13 16C9 16 6 19 6 23V73C6 77 9 80 13 80C26 79 39 82 47 89Z')) +
  pale(shape('M53 26C61 18 74 15 87 16C91 16 94 19 94 23V73C94 77 91 80 87 80C74 79 61 82 53 89Z'));

export const flame =
  full(
    shape(
      'M52 5C56 3 59 5 60 9C63 23 84 33 84 59C84 79 69 95 50 95C31 95 16 80 16 60C16 46 23 36 30 28C33 25 36 27 37 30C38 34 40 37 43 38C49 32 48 18 50 8C50 7 51 6 52 5Z',
    ),
  ) + pale(shape('M51 50C52 49 54 49 55 51C58 58 67 62 67 72C67 82 60 88 50 88C40 88 33 82 33 73C33 63 46 60 51 50Z'));

/**
 * The full disc is 10 units smaller in radius than the pale one, which leaves a pale rim of that
 * width.
 */
export const coin = pale(disc(50, 50, 44)) + full(disc(50, 50, 34)) + white(star(50, 51, 18));

export const crown =
  full(shape('M8 32C7 26 13 23 17 27L33 42L46 16C48 12 52 12 54 16L67 42L83 27C87 23 93 26 92 32L84 72H16Z')) +
  pale(box(16, 78, 68, 13, 6.5)) +
  white(disc(50, 55, 6));

/**
 * The handles come first so that the bowl covers their inner ends.
 */
export const cup =
  lines('M30 26H14C13 42 20 52 33 54M70 26H86C87 42 80 52 67 54', 8, 'var-pale') +
  full(
    box(30, 82, 40, 11, 5) +
      shape('M44 62H56V84H44Z') +
      shape('M26 14C26 11 28 9 31 9H69C72 9 74 11 74 14V40C74 56 64 68 50 68C36 68 26 56 26 40Z'),
  ) +
  white(star(50, 37, 13));

/**
 * The header repeats the box's 16 unit corners; with another radius, pale corners would show
 * behind it.
 */
export const calendar =
  pale(box(10, 16, 80, 76, 16)) +
  full(shape('M26 16H74C83 16 90 23 90 32V42H10V32C10 23 17 16 26 16Z')) +
  lines('M31 9V22M69 9V22', 8, FULL);

/**
 * The second arc is the first turned half round (50, 50): the end at (24, 69) answers to (76, 31).
 */
export const turning =
  lines('M82 50C82 68 68 82 50 82C39 82 30 77 24 69', 10, FULL) +
  lines('M18 50C18 32 32 18 50 18C61 18 70 23 76 31', 10, 'var-pale') +
  full(shape('M14 84V61C14 58 16 57 18 57H38C42 57 43 61 40 64L21 86C18 89 14 88 14 84Z')) +
  pale(shape('M86 16V39C86 42 84 43 82 43H62C58 43 57 39 60 36L79 14C82 11 86 12 86 16Z'));

export const cap =
  pale(shape('M24 46H76V66C76 76 64 82 50 82C36 82 24 76 24 66Z')) +
  full(shape('M46 15C49 14 51 14 54 15L92 32C97 34 97 40 92 42L54 59C51 60 49 60 46 59L8 42C3 40 3 34 8 32Z')) +
  lines('M88 42V66', 6, FULL) +
  full(disc(88, 70, 6));

/**
 * Ear pads and microphone come last to hide the ends of the band and its arm.
 */
export const headset =
  pale(disc(50, 50, 32.5)) +
  white(disc(39, 50, 5) + disc(61, 50, 5)) +
  lines('M41 63Q50 70 59 63', 5) +
  lines('M17 50V46C17 27 31 14 50 14C69 14 83 27 83 46V50M82 66C80 80 70 87 56 88', 8, FULL) +
  full(box(8, 44, 18, 27, 9) + box(74, 44, 18, 27, 9) + box(42, 81, 19, 13, 6.5));
