import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { readJtalkSettings } from '../../server/speech/openJtalk';
import { runOpenJtalk } from './openJtalk';
import { readWav, type Sound, trimAndLevel } from './sound';

/** Three people out of the one voice, which by itself lies at about 330 Hz with a timbre of 0.55. */
export const speakers = {
  narrator: { pitch: -5, timbre: 0.565, rate: 0.96 },
  woman: { pitch: -1, timbre: 0.545, rate: 1 },
  man: { pitch: -14, timbre: 0.615, rate: 0.98 },
} as const satisfies Record<string, { pitch: number; timbre: number; rate: number }>;

export type Speaker = keyof typeof speakers;

export const isSpeaker = (name: string): name is Speaker => Object.hasOwn(speakers, name);

/** One line, without silence around it. A `pace` below 1 is slower than the speaker's own. */
export async function speakAs(speaker: Speaker, text: string, pace = 1): Promise<Sound> {
  const { rate, ...voice } = speakers[speaker];
  const folder = mkdtempSync(join(tmpdir(), 'varnelo-line-'));
  const speech = join(folder, 'line.wav');
  try {
    await runOpenJtalk(readJtalkSettings(), text, { ...voice, rate: rate * pace, speech });
    return trimAndLevel(readWav(readFileSync(speech)));
  } finally {
    rmSync(folder, { recursive: true });
  }
}
