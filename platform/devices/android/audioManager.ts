/*
 * Keeps the audio mode and the chosen device in variables that one manager's getters and setters
 * share, so that whatever is set can be read back.
 */
import type { AndroidAudioManager, AudioDevice } from '../../androidSystem';

const EARPIECE = 1;
const SPEAKER = 2;
const WIRED_HEADSET = 3;
const PHONE_CALL = 2;

/** Remembers what it is told: a browser leaves it to the system where sound goes. */
export function createAudioManager({ headset = false, inCall = false }): AndroidAudioManager {
  const types = [EARPIECE, SPEAKER, ...(headset ? [WIRED_HEADSET] : [])];
  // The type doubles as the id, which stays unique because no type is listed twice.
  const devices = types.map((type): AudioDevice => ({ getId: () => type, getType: () => type }));
  let mode = inCall ? PHONE_CALL : 0;
  let chosen: AudioDevice | null = null;
  return {
    getMode: () => mode,
    setMode: (next) => void (mode = next),
    getDevices: () => devices,
    getAvailableCommunicationDevices: () => devices,
    // Before a choice, and again after clearing, this is the earpiece, the first entry of the
    // list.
    getCommunicationDevice: () => chosen ?? devices[0]!,
    setCommunicationDevice(device) {
      chosen = device;
      return true;
    },
    clearCommunicationDevice: () => void (chosen = null),
  };
}
