import { clamp } from '../../../contract/arithmetic';
import { FULL_SCALE, SILENCE_DB, toDecibels } from './decibels';

/** Of 16-bit samples, little-endian, the channels interleaved. */
export interface PcmFormat {
  sampleRate: number;
  channels: number;
  /** As the file says; what was decoded may differ. */
  durationSec?: number;
}

export interface LevelAnalysis {
  peakDb: number;
  rmsDb: number;
  /** Loudness of the speech alone, without the silence around it. */
  activeRmsDb: number;
  /** The loudest 20 ms. */
  strongestDb: number;
  activeSeconds: number;
  durationSec: number;
}

/** Samples by number and energy. */
interface Sum {
  samples: number;
  energy: number;
}

const WINDOW_SEC = 0.02;
/** Windows are gathered by their loudness, in steps of half a decibel from -90 dB up. */
const LOWEST_BIN_DB = -90;
const BINS = 181;
/** What is this much quieter than the loudest window is silence, and so is everything below the floor. */
const ACTIVE_RANGE_DB = 18;
const ACTIVE_FLOOR_DB = -48;

const emptySum = (): Sum => ({ samples: 0, energy: 0 });

function add(to: Sum, { samples, energy }: Sum): void {
  to.samples += samples;
  to.energy += energy;
}

const loudness = ({ samples, energy }: Sum): number => toDecibels(Math.sqrt(energy / Math.max(1, samples)));

/** Measures how loud a recording is, chunk by chunk. */
export function createLevelAnalyser({ sampleRate, channels }: PcmFormat) {
  const windowSize = Math.max(1, Math.round(sampleRate * channels * WINDOW_SEC));
  const bins = Array.from({ length: BINS }, emptySum);
  const all = emptySum();
  let window = emptySum();
  let peak = 0;
  let strongestDb = SILENCE_DB;

  function closeWindow(): void {
    if (window.samples === 0) return;
    const windowDb = loudness(window);
    strongestDb = Math.max(strongestDb, windowDb);
    const bin = clamp(Math.floor(2 * (windowDb - LOWEST_BIN_DB)), 0, BINS - 1);
    add(bins[bin]!, window);
    add(all, window);
    window = emptySum();
  }

  return {
    add(pcm: Uint8Array): void {
      const samples = new DataView(pcm.buffer, pcm.byteOffset, pcm.byteLength);
      for (let at = 0; at < samples.byteLength; at += 2) {
        const sample = samples.getInt16(at, true) / FULL_SCALE;
        peak = Math.max(peak, Math.abs(sample));
        window.energy += sample * sample;
        window.samples += 1;
        if (window.samples === windowSize) closeWindow();
      }
    },
    finish(): LevelAnalysis {
      closeWindow();
      const gate = Math.max(ACTIVE_FLOOR_DB, strongestDb - ACTIVE_RANGE_DB);
      const active = emptySum();
      bins.forEach((sum, bin) => {
        if (bin / 2 + LOWEST_BIN_DB >= gate) add(active, sum);
      });
      const seconds = ({ samples }: Sum): number => samples / sampleRate / channels;
      return {
        peakDb: toDecibels(peak),
        rmsDb: loudness(all),
        activeRmsDb: loudness(active),
        strongestDb,
        activeSeconds: seconds(active),
        durationSec: seconds(all),
      };
    },
  };
}
