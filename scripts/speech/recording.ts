import { createHash } from 'node:crypto';
import type { Sound } from './sound';
import { speakAs, type Speaker, speakers } from './speakers';
import { encodeMp3, MP3_KILOBITS } from './voice';

interface ScriptLine {
  speaker: Speaker;
  /** As it is to be spoken: with kana where the written form would be misread. */
  text: string;
  /** Silence after the line; after the last one it ends the recording. */
  pauseMs: number;
}

/** Everything that decides how a recording sounds. A line that is to be heard twice stands in it twice. */
export interface Script {
  lines: readonly ScriptLine[];
  /** 1 is the speakers' own pace. */
  pace: number;
  /** Silence before the first line. */
  leadMs: number;
}

export interface LineTime {
  startMs: number;
  endMs: number;
}

/** Times are those that a player of the file reports. */
export interface Recording {
  mp3: Buffer;
  durationMs: number;
  /** One for each line of the script. */
  times: LineTime[];
}

/** Encoder and decoder put 1105 samples before the sound, at 24 kHz, and the file has no tag that tells a player to skip them. */
const CODEC_DELAY_MS = 46;

/** Changes whenever the recording would: it tells a recording that is older than its script, and gives a new file a new name. */
export function digestScript({ lines, pace, leadMs }: Script): string {
  const spoken = lines.map(({ speaker, text, pauseMs }) => [speakers[speaker], text, pauseMs]);
  return createHash('sha256')
    .update(JSON.stringify([spoken, pace, leadMs]))
    .digest('hex')
    .slice(0, 10);
}

/** Each line is spoken alone, so that its place in the whole is known to the sample. */
export async function record({ lines, pace, leadMs }: Script, kilobits = MP3_KILOBITS): Promise<Recording> {
  const spoken = new Map<string, Sound>();
  const pieces: Piece[] = [];
  for (const { speaker, text, pauseMs } of lines) {
    const key = `${speaker} ${text}`;
    const sound = spoken.get(key) ?? (await speakAs(speaker, text, pace));
    spoken.set(key, sound);
    pieces.push({ sound, pauseMs });
  }
  const { sound, times } = joinSounds(pieces, leadMs);
  const mp3 = await encodeMp3(sound, kilobits);
  return {
    mp3,
    // The file holds nothing but frames.
    durationMs: Math.floor((mp3.length * 8) / kilobits),
    times: times.map(({ startMs, endMs }) => ({ startMs: startMs + CODEC_DELAY_MS, endMs: endMs + CODEC_DELAY_MS })),
  };
}

interface Piece {
  sound: Sound;
  pauseMs: number;
}

/** One sound of several, with the whole milliseconds that enclose each of them. */
export function joinSounds(pieces: readonly Piece[], leadMs: number): { sound: Sound; times: LineTime[] } {
  const rate = pieces[0]?.sound.rate;
  if (rate === undefined) throw new Error('a recording needs a line');
  const samplesOf = (ms: number): number => Math.round((ms * rate) / 1000);
  let length = samplesOf(leadMs);
  const placed = pieces.map(({ sound, pauseMs }) => {
    const start = length;
    length += sound.samples.length + samplesOf(pauseMs);
    return { start, samples: sound.samples };
  });
  const whole = new Int16Array(length);
  for (const { start, samples } of placed) whole.set(samples, start);
  return {
    sound: { samples: whole, rate },
    times: placed.map(({ start, samples }) => ({
      startMs: Math.floor((start * 1000) / rate),
      endMs: Math.ceil(((start + samples.length) * 1000) / rate),
    })),
  };
}
