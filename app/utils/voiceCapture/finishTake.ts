import { withinOr } from '../async/within';
import { FULL_SCALE, roundDecibels, toDecibels } from './decibels';
import type { LevelledRecording, LevelOptions, RecordingLevel } from './recordingLevel';
import type { VoiceCaptureResult } from './take';

/** The learner waits no longer for a louder take. */
const LATENCY_BUDGET_MS = 500;

interface FinishOptions {
  /** Nobody knows whether only the learner is heard: the take stays as it is. */
  isMarked(): boolean;
  /** Nobody waits for it any more. */
  isCancelled(): boolean;
  prepareRecordingLevel(filePath: string, options: LevelOptions): Promise<LevelledRecording>;
}

/** Hands over a take of Android's recorder, louder where that helps. */
export async function finishTake(
  { tempFilePath, duration, peak }: { tempFilePath: string; duration: number; peak?: number },
  { isMarked, isCancelled, prepareRecordingLevel }: FinishOptions,
): Promise<VoiceCaptureResult> {
  const unprocessed = (reason: RecordingLevel['reason'], nativePeakDb?: number): VoiceCaptureResult => {
    const level: RecordingLevel = { processed: false, reason, analysis: 'volume_only', gainDb: 0 };
    if (nativePeakDb !== undefined) level.nativePeakDb = roundDecibels(nativePeakDb);
    return { tempFilePath, duration, level };
  };
  if (isMarked()) return unprocessed('reference_playback_or_unknown');
  if (peak !== undefined) {
    const peakDb = toDecibels(peak / FULL_SCALE);
    if (peakDb >= -18) return unprocessed('peak_already_present', peakDb);
    if (peakDb <= -40) return unprocessed('low_signal', peakDb);
  }

  let isLate = false;
  const levelled = prepareRecordingLevel(tempFilePath, {
    maxTimeMs: LATENCY_BUDGET_MS,
    isCancelled: () => isLate || isMarked() || isCancelled(),
  }).then(
    (recording) => ({ ...recording, duration }),
    () => ({ tempFilePath, duration }),
  );
  const result = await withinOr(LATENCY_BUDGET_MS, levelled, () => {
    isLate = true;
    return unprocessed('latency_budget');
  });
  return isMarked() ? unprocessed('reference_playback_or_unknown') : result;
}
