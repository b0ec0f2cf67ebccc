import type { RecorderOptions } from '../../../platform/platform';
import type { RecordingLevel } from './recordingLevel';

export interface VoiceCaptureStartOptions extends Omit<RecorderOptions, 'durationMs'> {
  /** Milliseconds, after which the take ends by itself. */
  duration?: number;
}

export interface VoiceCaptureResult {
  tempFilePath: string;
  /** Milliseconds. */
  duration: number;
  /** The file as it was recorded, when `tempFilePath` is a louder copy. */
  originalTempFilePath?: string;
  level?: RecordingLevel;
}
