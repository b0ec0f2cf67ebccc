import type { NativeRuntime } from '../../../platform/platform';
import { configureAndroidAudioSession } from './android/androidAudioSession';
import type { TakeCapabilities } from './capabilities';
import { configureIosAudioSession } from './iosAudioSession';
import type { AudioSessionController } from './sessionController';

/**
 * Sets the phone up for recording over playback, and writes into the capabilities what came of it. Answers nothing where there is nothing to
 * put back; a take is recorded all the same.
 */
export function configureAudioSession(
  native: NativeRuntime | undefined,
  capabilities: TakeCapabilities,
): AudioSessionController | undefined {
  if (native?.android) return configureAndroidAudioSession(native.android, capabilities);
  if (native?.audioSession) return configureIosAudioSession(native.audioSession, capabilities);
  return undefined;
}
