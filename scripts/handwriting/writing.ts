/*
 * Turns the centre lines of a font into ink, either one kana on a square or a whole word on a pad.
 * Both ways bend the points with `distorted` when randomness is given, scale them from ems to
 * pixels and leave the stroke to `dab`. `canWrite` has to be asked before `writeWord`, which takes
 * for granted that the hand has each kana.
 */
import { blankInk, type Ink, type Point } from '../../server/handwriting/ink';
import { dab } from '../../server/handwriting/pen';
import type { Random } from '../../server/questions/random';
import type { Hand } from './glyphs';

/** Writes with a font as a finger would: with the page's pen, and never twice alike. */

const PAD = { width: 350, height: 180 };
const LARGEST_EM_PX = 84;
/** Longer words take two rows. */
const LONGEST_ROW = 7;

const SMALL_KANA = 'ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮ';
const SMALL_SHARE = 0.68;

/**
 * An even spread from -limit to limit.
 */
const upTo = (random: Random, limit: number): number => (2 * random() - 1) * limit;

/** Turned, slanted, stretched and wobbled. */
function distorted(glyph: readonly Point[], random: Random): Point[] {
  const [turn, slant, stretch] = [upTo(random, 0.14), upTo(random, 0.18), 1 + upTo(random, 0.16)];
  // The numbers are drawn once per wave and not per point, so neighbouring points move together
  // and lines bend without breaking up.
  const wave = () => {
    const [height, overX, overY, phase] = [upTo(random, 0.04), upTo(random, 7), upTo(random, 7), upTo(random, Math.PI)];
    return (x: number, y: number): number => height * Math.sin(overX * x + overY * y + phase);
  };
  const [waveX, waveY] = [wave(), wave()];
  return glyph.map(([glyphX, glyphY]) => {
    // Height is divided by the root by which width is multiplied, so the area stays: a stretch of
    // 1.16 makes a kana about 1.08 wide and 0.93 high.
    const y = (glyphY + waveY(glyphX, glyphY)) / Math.sqrt(stretch);
    const x = (glyphX + waveX(glyphX, glyphY) + slant * y) * Math.sqrt(stretch);
    return [x * Math.cos(turn) - y * Math.sin(turn), x * Math.sin(turn) + y * Math.cos(turn)];
  });
}

/** One kana alone; as the font has it without `random`. */
export function writeKana(glyph: readonly Point[], random?: Random): Ink {
  // Between 40 and 84 pixels with `random`.
  const em = random ? 62 + upTo(random, 22) : 62;
  // Leaves a quarter of an em around the square for strokes that distortion pushes out.
  const side = Math.ceil(em * 1.5);
  const ink = blankInk(side, side);
  const points = random ? distorted(glyph, random) : glyph;
  dab(
    ink,
    points.map(([x, y]) => [side / 2 + x * em, side / 2 + y * em]),
  );
  return ink;
}

/** A small kana is the next sign of the character set, drawn smaller. */
const largeOf = (kana: string): string =>
  SMALL_KANA.includes(kana) ? String.fromCharCode(kana.charCodeAt(0) + 1) : kana;

export const canWrite = (hand: Hand, word: string): boolean => [...word].every((kana) => hand.has(largeOf(kana)));

export function writeWord(hand: Hand, word: string, random: Random): Ink {
  const ink = blankInk(PAD.width, PAD.height);
  // 9 kana are written as 5 and 4.
  const firstRow = word.length > LONGEST_ROW ? Math.ceil(word.length / 2) : word.length;
  const rows = [word.slice(0, firstRow), word.slice(firstRow)].filter(Boolean);
  // The tightest of three limits. 4 kana: 350 / 4.48 gives 78 pixels. 9 kana in two rows: 350 /
  // 5.6 gives 62.5, less than the 72 that the height allows. 2 kana would get 156 and are held at
  // 84.
  const em = Math.min(LARGEST_EM_PX, PAD.width / (firstRow * 1.12), PAD.height / (rows.length * 1.25));
  rows.forEach((row, rowNo) => {
    let left = 4;
    for (const kana of row) {
      const isSmall = largeOf(kana) !== kana;
      const size = em * (isSmall ? SMALL_SHARE : 1) * (0.95 + upTo(random, 0.08));
      // y grows downwards, so the 0.12 sets small kana lower, towards the foot of the row.
      const middle = ((rowNo + 0.5) * PAD.height) / rows.length + em * (upTo(random, 0.07) + (isSmall ? 0.12 : 0));
      const points = distorted(hand.get(largeOf(kana))!, random);
      const across = points.map(([x]) => x * size);
      // Places the leftmost point at `left`. Kana follow one another by their ink and not by their
      // squares, so narrow ones take less room.
      const shift = left - Math.min(...across);
      dab(
        ink,
        points.map(([x, y]) => [shift + x * size, middle + y * size]),
      );
      // The gap is 3 pixels and 0.06 to 0.3 em.
      left = shift + Math.max(...across) + 3 + em * (0.18 + upTo(random, 0.12));
    }
  });
  return ink;
}
