import { endsBeat } from './labels';

/** Height of each beat in semitones, null where it has no voice. */
export type Melody = (number | null)[];

const FRAMES_PER_UNIT = 1 / 50_000;
const FEWEST_FRAMES = 3;

/** Reads the engine's own files: the logarithm of the pitch for each 5 ms, and where each sound begins and ends. */
export function readMelody(pitches: Buffer, durations: string, sounds: string[]): Melody {
  const frames = Array.from({ length: pitches.length / 4 }, (_, index) => pitches.readFloatLE(index * 4));
  // The first and the last line are the silence around the word.
  const spans = durations.trim().split('\n').slice(1, -1);
  return sounds.flatMap((sound, index) => {
    if (!endsBeat(sound)) return [];
    const [start = 0, end = 0] = (spans[index] ?? '').split(' ').map((time) => Number(time) * FRAMES_PER_UNIT);
    const voiced = frames.slice(start, end).filter((pitch) => pitch > 0);
    const middle = voiced.sort((left, right) => left - right)[voiced.length >> 1];
    return [middle === undefined || voiced.length < FEWEST_FRAMES ? null : (12 * middle) / Math.LN2];
  });
}

const RISE = 2;
const FALL = 3;

/**
 * How far a melody is from its accent, in semitones: 0 when the voice rises after the first beat and falls after the
 * accented one, as a listener expects.
 */
export function accentError(melody: Melody, accent: number): number {
  const isHigh = (beat: number): boolean => (accent === 1 ? beat === 1 : beat > 1 && (accent === 0 || beat <= accent));
  let error = 0;
  let before: { pitch: number; high: boolean } | null = null;
  melody.forEach((pitch, index) => {
    if (pitch === null) return;
    const high = isHigh(index + 1);
    if (before !== null) {
      const step = pitch - before.pitch;
      if (before.high && !high) error += Math.max(0, step + FALL);
      else if (!before.high && high) error += Math.max(0, RISE - step);
      else error += Math.max(0, step - 1.5, -2.5 - step);
    }
    before = { pitch, high };
  });
  return error;
}
