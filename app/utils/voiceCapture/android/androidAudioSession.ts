import type { AndroidAudioManager, AndroidSystem } from '../../../../platform/androidSystem';
import { quietly } from '../../audio/quietly';
import type { AudioSessionController } from '../sessionController';
import type { TakeCapabilities } from '../capabilities';
import { BUILT_IN_SPEAKER, createSpeakerRoute, offers, type SpeakerRoute } from '../speakerRoute';

const NORMAL = 0;
const IN_COMMUNICATION = 3;

const OUTPUTS = 2;
const MAX_OUTPUTS = 128;
/** Earpiece, speaker, telephone line, and the speaker at a safe volume. */
const BUILT_IN_OUTPUTS = [1, BUILT_IN_SPEAKER, 18, 24];

const REFRESH_MS = 400;

/** As in a call over the internet: the phone keeps its own sound out of the recording, and plays it on the speaker. */
export function configureAndroidAudioSession(
  system: AndroidSystem,
  capabilities: TakeCapabilities,
): AudioSessionController | undefined {
  try {
    const manager = system.audioManager();
    // Somebody is on the phone, or another app is in a call.
    if (manager.getMode() !== NORMAL) {
      capabilities.audioSession = 'external_session';
      capabilities.route = 'system';
      return undefined;
    }
    const speaker = createSpeakerRoute(manager);
    manager.setMode(IN_COMMUNICATION);
    capabilities.audioSession = 'configured';

    const refresh = () => refreshRoute(manager, speaker, capabilities);
    refresh();
    const timer = setInterval(refresh, REFRESH_MS);
    let isRestored = false;
    return {
      refresh,
      restore() {
        if (isRestored) return;
        isRestored = true;
        clearInterval(timer);
        releaseRoute(speaker, capabilities);
        quietly(() => manager.setMode(NORMAL));
      },
    };
  } catch {
    capabilities.audioSession = 'failed';
    return undefined;
  }
}

function refreshRoute(manager: AndroidAudioManager, speaker: SpeakerRoute, capabilities: TakeCapabilities): void {
  try {
    const other = manager.getMode() === IN_COMMUNICATION ? externalOutput(manager) : 'system';
    capabilities.route = other ?? speaker.choose();
    if (other) releaseRoute(speaker, capabilities);
  } catch {
    capabilities.route = 'unavailable';
  }
}

function releaseRoute(speaker: SpeakerRoute, capabilities: TakeCapabilities): void {
  try {
    speaker.release();
  } catch {
    capabilities.route = 'restore_failed';
  }
}

/** "external" with a headset or the like, which is then left alone. */
function externalOutput(manager: AndroidAudioManager): 'external' | 'unknown' | undefined {
  let isExternal: boolean | undefined;
  quietly(() => {
    const outputs = manager.getDevices?.(OUTPUTS).slice(0, MAX_OUTPUTS);
    isExternal = outputs?.some((device) => !BUILT_IN_OUTPUTS.includes(device.getType()));
  });
  if (isExternal === undefined) {
    if (!offers(manager, 'isWiredHeadsetOn', 'isBluetoothA2dpOn', 'isBluetoothScoOn')) return 'unknown';
    isExternal = manager.isWiredHeadsetOn() || manager.isBluetoothA2dpOn() || manager.isBluetoothScoOn();
  }
  return isExternal ? 'external' : undefined;
}
