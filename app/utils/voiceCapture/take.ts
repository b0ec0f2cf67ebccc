import { platform } from '../../../platform/current';
import type { Platform, RecorderOptions } from '../../../platform/platform';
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

/** A take lies in the memory of a browser, or on the disk of a phone, until it is removed. */
export const removeTakeFile = (path: string, { files }: Pick<Platform, 'files'> = platform): void =>
  void files.remove(path).catch(() => {});
