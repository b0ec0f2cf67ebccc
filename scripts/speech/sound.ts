/** Sound as the voice gives it: 16 bit, one channel. */
export interface Sound {
  samples: Int16Array;
  rate: number;
}

const HEADER_BYTES = 44;

export function readWav(file: Buffer): Sound {
  const samples = new Int16Array((file.length - HEADER_BYTES) >> 1);
  for (let index = 0; index < samples.length; index += 1) samples[index] = file.readInt16LE(HEADER_BYTES + index * 2);
  return { samples, rate: file.readUInt32LE(24) };
}

const WINDOW_S = 0.01;
const SILENCE_RATIO = 0.02;
const LEAD_S = 0.03;
const TAIL_S = 0.08;
/** Speech at this level is loud enough on a phone and never has to be clipped. */
const LEVEL = 0.11 * 32768;
const PEAK = 0.9 * 32768;

/** Cuts the silence around the speech and brings all clips to one loudness. */
export function trimAndLevel({ samples, rate }: Sound): Sound {
  const size = Math.round(WINDOW_S * rate);
  const levels: number[] = [];
  for (let at = 0; at < samples.length; at += size) levels.push(levelOf(samples.subarray(at, at + size)));
  const silence = Math.max(...levels) * SILENCE_RATIO;
  const first = levels.findIndex((level) => level > silence);
  const last = levels.findLastIndex((level) => level > silence);
  if (first === -1) throw new Error('the sound is silent');
  const from = Math.max(0, first * size - Math.round(LEAD_S * rate));
  const speech = samples.slice(from, (last + 1) * size + Math.round(TAIL_S * rate));
  const voiced = levels.filter((level) => level > silence * 5);
  const level = Math.sqrt(voiced.reduce((sum, value) => sum + value * value, 0) / voiced.length);
  const peak = speech.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  const gain = Math.min(LEVEL / level, PEAK / peak);
  return { samples: speech.map((sample) => Math.round(sample * gain)), rate };
}

function levelOf(samples: Int16Array): number {
  return Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / Math.max(1, samples.length));
}
