import { endsBeat } from './labels';

export const FRAME_S = 0.005;
const FRAMES_PER_UNIT = 1 / 50_000;
const SEMITONE = Math.LN2 / 12;

/** Heights in semitones above 1 Hz, within the range in which the voice speaks its sentences. */
const LOW = 96.5;
const HIGH = 103;
/** Each beat lies a little lower than it would have one beat earlier. */
const DECLINE = 0.4;

/** How high each beat of a word lies: low at first unless the accent is there, high up to the accent, low after it. */
function accentHeights(beats: number, accent: number): number[] {
  return Array.from({ length: beats }, (_, index) => {
    const beat = index + 1;
    const isHigh = accent === 1 ? beat === 1 : beat > 1 && (accent === 0 || beat <= accent);
    return (isHigh ? HIGH : LOW) - DECLINE * index;
  });
}

/** Middle of each beat in frames, and the height at which the voice would say it; null where it has no tone. */
interface Beat {
  middle: number;
  height: number | null;
}

/** First and last frame of each sound, without the silence around the word. */
export function readSpans(durations: string): { start: number; end: number }[] {
  const lines = durations.trim().split('\n').slice(1, -1);
  return lines.map((line) => {
    const [start = 0, end = 0] = line.split(' ').map((time) => Number(time) * FRAMES_PER_UNIT);
    return { start, end };
  });
}

function readBeats(pitches: number[], durations: string, sounds: string[]): Beat[] {
  const spans = readSpans(durations);
  return sounds.flatMap((sound, index) => {
    if (!endsBeat(sound)) return [];
    const { start, end } = spans[index] ?? { start: 0, end: 0 };
    const tones = pitches.slice(start, end).filter((pitch) => pitch > 0);
    const median = tones.sort((left, right) => left - right)[tones.length >> 1];
    return [{ middle: (start + end) / 2, height: median === undefined ? null : median / SEMITONE }];
  });
}

/**
 * Brings the melody of a word to its accent. The voice learned from lively sentences and often lets a short word fall a
 * beat late, which a learner hears as another accent. Each beat is moved to its height and everything between slides
 * along, so that the small movements of the voice stay.
 *
 * `pitches` are the logarithms the engine gives for each 5 ms, `durations` its lines of start, end and label.
 */
export function intone(pitches: number[], durations: string, sounds: string[], accent: number): number[] {
  const beats = readBeats(pitches, durations, sounds);
  const heights = accentHeights(beats.length, accent);
  const moves = beats.flatMap(({ middle, height }, index) =>
    height === null ? [] : [{ middle, by: (heights[index] ?? height) - height }],
  );
  return pitches.map((pitch, frame) => {
    if (pitch <= 0) return pitch;
    const next = moves.find((move) => move.middle >= frame) ?? moves.at(-1);
    const before = moves.findLast((move) => move.middle < frame) ?? next;
    if (next === undefined || before === undefined) return pitch;
    const way = next === before ? 0 : (frame - before.middle) / (next.middle - before.middle);
    return pitch + (before.by + (next.by - before.by) * way) * SEMITONE;
  });
}

/** One beat has no neighbour to stand out from: with an accent it falls by itself, without one it stays level. */
export function intoneBeat(pitches: number[], accent: number): number[] {
  const first = pitches.findIndex((pitch) => pitch > 0);
  const length = pitches.findLastIndex((pitch) => pitch > 0) - first;
  const fall = accent === 1 ? (HIGH - LOW) / 2 : DECLINE;
  return pitches.map((pitch, frame) => (pitch > 0 ? (HIGH - (fall * (frame - first)) / length) * SEMITONE : pitch));
}
