/*
 * Runs the levelling of takes from file to file on an Android system whose files are kept in
 * memory. `samplesOf` builds a voice of known loudness, `record` stores it under the name of a
 * take, and `prepare` levels it. The tests compare the verdict and its numbers, the bytes of the
 * louder copy, and which files are left after a cancelled or disturbed run.
 */
import { expect, it } from 'vitest';
import { createAudioManager } from '../../../platform/devices/android/audioManager';
import { createFiles } from '../../../platform/devices/android/files';
import { createAndroidSystem } from '../../../platform/devices/android/system';
import type { NativeRuntime } from '../../../platform/platform';
import { WAV_HEADER_BYTES, wavHeader } from '../../../platform/wavHeader';
import { type LevelOptions, prepareRecordingLevel } from './recordingLevel';

const SAMPLE_RATE = 16_000;
const TAKE = '_doc/voice-capture-1-abc.m4a';

interface Voice {
  /** Decibels, of all samples but one. */
  loudness: number;
  /** Of that one. */
  peak?: number;
  seconds?: number;
  /** Before and after it. */
  silence?: number;
}

/**
 * Turns decibels below full scale into a 16-bit value: -20 gives 32,768 × 0.1, rounded to 3277.
 */
const amplitude = (decibels: number): number => Math.round(32_768 * 10 ** (decibels / 20));

/**
 * The voice flips between plus and minus one amplitude, so its RMS equals its peak and the
 * loudness asked for is the one measured.
 */
function samplesOf({ loudness, peak = loudness, seconds = 1, silence = 0 }: Voice): Int16Array<ArrayBuffer> {
  const quiet = silence * SAMPLE_RATE;
  const samples = new Int16Array(quiet * 2 + seconds * SAMPLE_RATE);
  samples.forEach((_, at) => {
    if (at >= quiet && at < samples.length - quiet) samples[at] = amplitude(loudness) * (at % 2 ? 1 : -1);
  });
  // One louder sample sets the peak and hardly moves the loudness: at -20 dB among 16,000 at -35
  // dB it adds about 0.2% energy.
  samples[quiet] = amplitude(peak);
  return samples;
}

/** A phone that has just recorded this. */
function record(voice: Voice) {
  const files = createFiles({ write: () => {}, remove: () => {} });
  const microphone = { request: async () => true, open: () => ({}) as never };
  const android = createAndroidSystem(files, microphone, createAudioManager({}));
  const native: NativeRuntime = { os: 'Android', android, resolvePath: (path) => path };
  const samples = new Uint8Array(samplesOf(voice).buffer);
  const header = wavHeader({ sampleRate: SAMPLE_RATE, channels: 1 }, samples.length);
  // These are WAV bytes in spite of the .m4a name, so the copy can be compared with the take
  // sample by sample.
  files.write(TAKE, Buffer.concat([header, samples]));
  const prepare = (options: LevelOptions = {}, path = TAKE) => prepareRecordingLevel(path, { native, ...options });
  return { files, android, prepare };
}

// The gains follow from a target of -22 dB: -35 would need 13 and gets the maximum of 9, -24 gets
// 2, and -22.5 needs only 0.5, too little to bother. The click lasts 0.1 s, under the 0.12 s of
// speech required.
it.each<[string, Voice, object]>([
  ['quiet', { loudness: -35, peak: -20 }, { reason: 'gain_applied', gainDb: 9, outputPeakDb: -11 }],
  ['a little quiet', { loudness: -24, peak: -20 }, { reason: 'gain_applied', gainDb: 2, outputPeakDb: -18 }],
  ['loud enough', { loudness: -22.5, peak: -20 }, { reason: 'already_loud', gainDb: 0, inputActiveRmsDb: -22.5 }],
  ['clear for a moment', { loudness: -30, peak: -17 }, { reason: 'peak_already_present', inputPeakDb: -17 }],
  ['hardly there', { loudness: -41 }, { reason: 'low_signal', inputPeakDb: -41 }],
  ['a click', { loudness: -20, seconds: 0.1, silence: 0.5 }, { reason: 'low_signal' }],
  [
    'one syllable in a long silence',
    { loudness: -30, seconds: 0.2, silence: 1 },
    { reason: 'gain_applied', gainDb: 8, inputActiveRmsDb: -30, durationSec: 2.2 },
  ],
])('a voice that is %s', async (_name, voice, level) => {
  const { files, prepare } = record(voice);
  const result = await prepare();
  expect(result.level).toMatchObject(level);
  expect(result.level.processed).toBe(result.level.reason === 'gain_applied');
  expect(files.paths()).toHaveLength(result.level.processed ? 2 : 1);
});

it('a louder copy holds the same voice, raised', async () => {
  const { files, prepare } = record({ loudness: -30, seconds: 5 });
  const { tempFilePath, originalTempFilePath } = await prepare();
  expect(tempFilePath).toMatch(/^_doc\/voice-capture-1-abc-level-\d+-[a-z0-9]{5}\.wav$/);
  expect(originalTempFilePath).toBe(TAKE);
  const [before, after] = [TAKE, tempFilePath].map((path) => Buffer.from(files.read(path)));
  expect(after!.subarray(0, WAV_HEADER_BYTES)).toEqual(before!.subarray(0, WAV_HEADER_BYTES));
  expect(after!.length).toBe(before!.length);
  // Byte offsets into 160,000 bytes of samples: the first, one further on, and the very last,
  // which lies in the third block written.
  for (const at of [0, 32_000, 159_998]) {
    const gain = after!.readInt16LE(WAV_HEADER_BYTES + at) / before!.readInt16LE(WAV_HEADER_BYTES + at);
    expect(20 * Math.log10(gain)).toBeCloseTo(8, 2);
  }
});

it('a take that nobody waits for any more is left alone, at whatever moment that is', async () => {
  const reasons: string[] = [];
  // Each round cancels one check later than the round before, until a run gets through with no
  // cancellation.
  for (let moment = 1; reasons.at(-1) !== 'gain_applied'; moment++) {
    const { files, prepare } = record({ loudness: -30, seconds: 3 });
    let checks = 0;
    const { tempFilePath, level } = await prepare({ isCancelled: () => ++checks >= moment });
    reasons.push(level.reason);
    if (level.reason === 'cancelled') expect([tempFilePath, files.paths()]).toEqual([TAKE, [`/${TAKE}`]]);
  }
  // Makes sure that the work was really cancelled at many different moments.
  expect(reasons.length).toBeGreaterThan(8);
  expect(new Set(reasons)).toEqual(new Set(['cancelled', 'gain_applied']));
});

it('a take that changes meanwhile gets no louder copy', async () => {
  const { files, prepare } = record({ loudness: -30 });
  let checks = 0;
  const isCancelled = () => {
    // The callback never cancels; it serves as a hook to cut one sample off the file, after the
    // decoder has been opened.
    if (++checks === 3) files.write(TAKE, files.read(TAKE).slice(0, -2));
    return false;
  };
  const { level } = await prepare({ isCancelled });
  expect(level.reason).toBe('output_failed');
  expect(files.paths()).toEqual([`/${TAKE}`]);
});

it.each(['_doc/../voice-capture-1.m4a', '_doc/voice-capture-2.m4a', '_doc/notes.m4a', 'voice-capture-1-abc.m4a'])(
  'a file that is no take of the app is not opened: %s',
  async (path) => {
    const { level } = await record({ loudness: -30 }).prepare({}, path);
    // Exact equality also shows that no measurements were taken.
    expect(level).toEqual({ processed: false, reason: 'unavailable', analysis: 'volume_only', gainDb: 0 });
  },
);
