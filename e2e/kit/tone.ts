import { wavHeader } from '../../platform/wavHeader';

const SAMPLE_RATE = 16_000;
export const TONE_HZ = 440;

/** A tone as a WAV file: what the microphone hears, and what a page plays. */
export function toneWav(seconds: number): Uint8Array<ArrayBuffer> {
  const samples = new Int16Array(Math.round(seconds * SAMPLE_RATE));
  samples.forEach((_, at) => (samples[at] = Math.sin((2 * Math.PI * TONE_HZ * at) / SAMPLE_RATE) * 16_000));
  const header = wavHeader({ sampleRate: SAMPLE_RATE, channels: 1 }, samples.byteLength);
  const file = new Uint8Array(header.length + samples.byteLength);
  file.set(header);
  file.set(new Uint8Array(samples.buffer), header.length);
  return file;
}
