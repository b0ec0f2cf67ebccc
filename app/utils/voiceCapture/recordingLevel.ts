/*
 * Decodes a take into 16-bit samples, measures them, and writes an amplified copy if a gain is
 * worthwhile. `decode` keeps the chunks in memory while the analyser adds them up, `chooseGain`
 * answers a gain or a verdict, and `writeLouder` uses the same chunks up. One `Turn` goes through
 * both slow stages and throws on cancellation or timeout. `prepareRecordingLevel` turns a throw
 * from any stage into an untouched result, after telling the backend to abort.
 */
import { clamp } from '../../../contract/arithmetic';
import { platform } from '../../../platform/current';
import type { NativeRuntime } from '../../../platform/platform';
import { sleep } from '../async/sleep';
import { quietly } from '../audio/quietly';
import { createAndroidLevelBackend } from './android/androidLevelBackend';
import { FULL_SCALE, roundDecibels } from './decibels';
import { createLevelAnalyser, type LevelAnalysis, type PcmFormat } from './levelAnalyser';
import type { LevelBackend } from './levelBackend';
import { LevelFailure, type LevelFailureReason } from './levelFailure';

/** What was done about the loudness of a take, and why. Loudnesses in decibels, rounded to two decimals. */
export interface RecordingLevel {
  processed: boolean;
  reason:
    | LevelFailureReason
    | LevelVerdict
    | 'gain_applied'
    | 'unavailable'
    | 'processing_failed'
    | 'reference_playback_or_unknown'
    | 'latency_budget';
  analysis: 'volume_only';
  gainDb: number;
  /** The recorder itself said so; nothing was decoded. */
  nativePeakDb?: number;
  inputRmsDb?: number;
  inputActiveRmsDb?: number;
  inputPeakDb?: number;
  durationSec?: number;
  targetDb?: number;
  maximumGainDb?: number;
  outputPeakDb?: number;
  elapsedMs?: number;
}

export interface LevelledRecording {
  tempFilePath: string;
  /** The file as it was recorded, when there is a louder one. */
  originalTempFilePath?: string;
  level: RecordingLevel;
}

export interface LevelOptions {
  native?: NativeRuntime;
  /**
   * Asked many times during one run, so it should answer quickly.
   */
  isCancelled?: () => boolean;
  /**
   * Can only shorten the time: zero, nothing, or more than 10,000 all give 10,000.
   */
  maxTimeMs?: number;
}

const TARGET_DB = -22;
const MAXIMUM_GAIN_DB = 9;
const MINIMUM_GAIN_DB = 0.75;
const PEAK_CEILING_DB = -1;
/**
 * About 0.891 of full scale, rounded down so that a clamped sample stays under the ceiling.
 */
const PEAK_CEILING = Math.floor(FULL_SCALE * 10 ** (PEAK_CEILING_DB / 20));

const TIME_CEILING_MS = 10_000;
const PAUSE_AFTER_MS = 12;
const PAUSE_AFTER_POLLS = 8;

const MAX_DURATION_SEC = 600;
/**
 * Bounds the memory, as all decoded samples are held at once. Mono at 16 kHz takes 32,000 bytes a
 * second and gets here after about 262 seconds.
 */
const MAX_PCM_BYTES = 8 * 1024 * 1024;
const DURATION_TOLERANCE_SEC = 0.15;
/**
 * Has to be even, so that two-byte samples fill a block exactly.
 */
const BLOCK_BYTES = 65_536;

/**
 * Writes a louder copy of a take that is clean and too quiet. The take itself is never touched, and whatever goes wrong leaves it as it is: this
 * never rejects.
 */
export async function prepareRecordingLevel(
  filePath: string,
  { native = platform.native, isCancelled = () => false, maxTimeMs }: LevelOptions = {},
): Promise<LevelledRecording> {
  const startedAt = Date.now();
  const untouched = (reason: RecordingLevel['reason'], analysis: Partial<RecordingLevel> = {}): LevelledRecording => ({
    tempFilePath: filePath,
    level: { processed: false, reason, analysis: 'volume_only', gainDb: 0, ...analysis },
  });

  let backend: LevelBackend | undefined;
  // Stands outside the `try` below: without a backend there is nothing to abort.
  quietly(() => (backend = createAndroidLevelBackend(filePath, native)));
  if (!backend) return untouched('unavailable');
  const turn = new Turn(startedAt, Math.min(maxTimeMs || TIME_CEILING_MS, TIME_CEILING_MS), isCancelled);
  try {
    const { chunks, format, analysis } = await decode(backend, turn);
    const measured = describe(analysis);
    const gainDb = chooseGain(analysis);
    // A verdict comes back with the measurements; nothing has been written yet.
    if (typeof gainDb !== 'number') return untouched(gainDb, measured);
    const tempFilePath = await writeLouder(chunks, format, gainDb, backend, turn);
    return {
      tempFilePath,
      originalTempFilePath: filePath,
      level: {
        ...measured,
        processed: true,
        reason: 'gain_applied',
        analysis: 'volume_only',
        gainDb: roundDecibels(gainDb),
        outputPeakDb: roundDecibels(analysis.peakDb + gainDb),
        elapsedMs: Math.max(0, Date.now() - startedAt),
      },
    };
  } catch (failure) {
    // Comes before the answer, so that a half-written copy is not left beside the take. The
    // measurements are not reported here, even if decoding had finished.
    quietly(() => backend?.abort());
    return untouched(failure instanceof LevelFailure ? failure.reason : 'processing_failed');
  }
}

/** Lets the rest of the app run in between, and ends the work when its time is over. */
class Turn {
  #pausedAt = Date.now();

  constructor(
    private readonly startedAt: number,
    private readonly budgetMs: number,
    private readonly isCancelled: () => boolean,
  ) {}

  check(): void {
    if (this.isCancelled()) throw new LevelFailure('cancelled');
    if (Date.now() - this.startedAt > this.budgetMs) throw new LevelFailure('timeout');
  }

  isLong(): boolean {
    return Date.now() - this.#pausedAt >= PAUSE_AFTER_MS;
  }

  /**
   * Other code runs during the sleep and may have cancelled, so the check follows at once. The
   * next 12 ms count from the end of the pause.
   */
  async pause(): Promise<void> {
    await sleep(0);
    this.check();
    this.#pausedAt = Date.now();
  }
}

interface Decoded {
  chunks: Uint8Array[];
  format: PcmFormat;
  analysis: LevelAnalysis;
}

async function decode(backend: LevelBackend, turn: Turn): Promise<Decoded> {
  turn.check();
  const decoder = backend.openDecoder();
  const chunks: Uint8Array[] = [];
  let format: PcmFormat | undefined;
  let analyser: ReturnType<typeof createLevelAnalyser> | undefined;
  let bytes = 0;
  try {
    for (let polls = 1; ; polls++) {
      turn.check();
      const { done, pcm } = decoder.next();
      // Read anew after each `next()`, since the format may change while decoding goes on.
      const now = decoder.format;
      checkFormat(now);
      if (pcm) {
        // A frame is two bytes per channel, four in stereo. Half a frame would swap the channels
        // of everything after it.
        if (pcm.byteLength % (2 * now.channels) !== 0) throw new LevelFailure('invalid_pcm');
        if (format && (format.channels !== now.channels || format.sampleRate !== now.sampleRate))
          throw new LevelFailure('format_changed');
        bytes += pcm.byteLength;
        // Checked before the chunk is analysed or kept.
        if (bytes > MAX_PCM_BYTES) throw new LevelFailure('size_limit');
        analyser ??= createLevelAnalyser(now);
        analyser.add(pcm);
        chunks.push(pcm);
        format = now;
      }
      if (done) break;
      // Polls without bytes count too, so a decoder that has nothing ready yet cannot keep the app
      // waiting in a tight loop.
      if (polls % PAUSE_AFTER_POLLS === 0 || turn.isLong()) await turn.pause();
    }
  } finally {
    // Also reached when a check throws.
    decoder.close();
  }
  if (!format || !analyser) throw new LevelFailure('empty_audio');
  const analysis = analyser.finish();
  // A file that states no duration is compared with itself and passes. One that states 2 s but
  // decodes to 1.8 s is off by 0.2 and fails.
  const { durationSec = analysis.durationSec } = format;
  if (Math.abs(durationSec - analysis.durationSec) > DURATION_TOLERANCE_SEC)
    throw new LevelFailure('duration_mismatch');
  return { chunks, format, analysis };
}

function checkFormat({ channels, sampleRate, durationSec = 0 }: PcmFormat): void {
  const isKnown = [1, 2].includes(channels) && sampleRate >= 8000 && sampleRate <= 48_000;
  if (!isKnown) throw new LevelFailure('unsupported_pcm');
  if (durationSec > MAX_DURATION_SEC) throw new LevelFailure('duration_limit');
}

type LevelVerdict = 'low_signal' | 'peak_already_present' | 'already_loud';

/** How much louder a take should be, in decibels, or why it stays as it is. */
function chooseGain(analysis: LevelAnalysis): number | LevelVerdict {
  const { rmsDb, strongestDb, peakDb, activeRmsDb, activeSeconds } = analysis;
  if (rmsDb < -46 || strongestDb < -45 || peakDb < -40 || activeSeconds < 0.12) return 'low_signal';
  if (peakDb > -18) return 'peak_already_present';
  // With speech at -30 dB and a peak at -20 dB this is min(9, 8, 19), a gain of 8.
  const gainDb = Math.min(MAXIMUM_GAIN_DB, TARGET_DB - activeRmsDb, PEAK_CEILING_DB - peakDb);
  // Covers negative gains too, so a take above the target is not turned down.
  return gainDb < MINIMUM_GAIN_DB ? 'already_loud' : gainDb;
}

const describe = ({ rmsDb, activeRmsDb, peakDb, durationSec }: LevelAnalysis): Partial<RecordingLevel> => ({
  inputRmsDb: roundDecibels(rmsDb),
  inputActiveRmsDb: roundDecibels(activeRmsDb),
  inputPeakDb: roundDecibels(peakDb),
  durationSec: roundDecibels(durationSec),
  targetDb: TARGET_DB,
  maximumGainDb: MAXIMUM_GAIN_DB,
});

/** Answers the path of the finished file. Uses the chunks up, so that memory is free again as the file grows. */
async function writeLouder(
  chunks: Uint8Array[],
  format: PcmFormat,
  gainDb: number,
  backend: LevelBackend,
  turn: Turn,
): Promise<string> {
  // Added up first, because the writer wants the size at opening and the loop below empties the
  // list.
  const dataBytes = chunks.reduce((sum, { byteLength }) => sum + byteLength, 0);
  // Decibels to amplitude: a gain of 8 multiplies each sample by about 2.51.
  const factor = 10 ** (gainDb / 20);
  turn.check();
  const writer = backend.openWriter(format, dataBytes);
  const block = new DataView(new ArrayBuffer(BLOCK_BYTES));
  let filled = 0;
  const write = (): void => {
    turn.check();
    // A view of the block, not a copy: the writer must be done with the bytes when it returns,
    // because the block is filled again.
    writer.write(new Uint8Array(block.buffer, 0, filled));
    filled = 0;
  };
  for (let chunk = chunks.shift(); chunk; chunk = chunks.shift()) {
    const samples = new DataView(chunk.buffer, chunk.byteOffset, chunk.byteLength);
    for (let at = 0; at < samples.byteLength; at += 2) {
      const louder = Math.round(samples.getInt16(at, true) * factor);
      block.setInt16(filled, clamp(louder, -PEAK_CEILING, PEAK_CEILING), true);
      filled += 2;
      if (filled < BLOCK_BYTES) continue;
      write();
      // Pauses after each full block, which also gives a cancellation the chance to arrive.
      await turn.pause();
    }
  }
  // The last block is usually only partly full.
  if (filled > 0) write();
  turn.check();
  const path = backend.commit(dataBytes);
  // A cancellation or timeout noticed only now still throws, and the caller's abort then takes
  // back the finished file.
  turn.check();
  return path;
}
