/*
 * Checks that `configureAudioSession` sets a phone up for recording and that `restore` puts back
 * what it found. The Android and iOS devices are simulated ones, whose state the tests read
 * before, during and after a session. Several cases have the learner or another app change
 * something in between, which the session must then respect.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { AndroidAudioManager, AndroidSystem } from '../../../platform/androidSystem';
import { createAudioManager } from '../../../platform/devices/android/audioManager';
import { createAudioSession } from '../../../platform/devices/ios/audioSession';
import type { IosAudioSession } from '../../../platform/iosAudioSession';
import { configureAudioSession } from './audioSession';
import { newCapabilities } from './capabilities';

// The Android session looks at its route every 400 ms; with fake timers the tests decide when that
// happens.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/**
 * The capabilities are filled in by the call itself, so both are handed back for checking.
 */
function recordOnAndroid(manager: AndroidAudioManager) {
  const capabilities = newCapabilities('android');
  const android = { audioManager: () => manager } as AndroidSystem;
  const session = configureAudioSession({ os: 'Android', android }, capabilities);
  return { capabilities, session };
}

function recordOnIos(audioSession: IosAudioSession) {
  const capabilities = newCapabilities('ios');
  return { capabilities, session: configureAudioSession({ os: 'iOS', audioSession }, capabilities) };
}

const EARPIECE = 1;
const SPEAKER = 2;

it('Android plays on the speaker while it records, and as before afterwards', () => {
  const manager = createAudioManager({});
  const { capabilities, session } = recordOnAndroid(manager);
  expect(capabilities).toMatchObject({ audioSession: 'configured', route: 'speaker' });
  // Mode 3 is the one for communication, set together with the speaker; 0 below is the normal
  // mode.
  expect([manager.getMode(), manager.getCommunicationDevice?.()?.getType()]).toEqual([3, SPEAKER]);
  session?.restore();
  expect([manager.getMode(), manager.getCommunicationDevice?.()?.getType()]).toEqual([0, EARPIECE]);
  // A timer left running would go on changing the route after the take.
  expect(vi.getTimerCount()).toBe(0);
});

it('Android leaves headsets and phone calls alone', () => {
  const withHeadset = createAudioManager({ headset: true });
  expect(recordOnAndroid(withHeadset).capabilities.route).toBe('external');
  // The headset is only noticed: the communication device stays the one it was.
  expect(withHeadset.getCommunicationDevice?.()?.getType()).toBe(EARPIECE);

  const inCall = createAudioManager({ inCall: true });
  const { capabilities, session } = recordOnAndroid(inCall);
  expect(capabilities).toMatchObject({ audioSession: 'external_session', route: 'system' });
  // The call keeps its mode 2, and without a session there is nothing that could later reset it.
  expect([inCall.getMode(), session]).toEqual([2, undefined]);
});

// Once the learner has moved away from the speaker, the route stays `system`, even when the
// speaker is chosen again. Restoring then leaves that last choice in place.
it('Android stays with the output that the learner chooses meanwhile', () => {
  const manager = createAudioManager({});
  const { capabilities, session } = recordOnAndroid(manager);
  const [earpiece, speaker] = manager.getAvailableCommunicationDevices?.() ?? [];
  manager.setCommunicationDevice?.(earpiece!);
  // Exactly one refresh interval, enough for the session to notice.
  vi.advanceTimersByTime(400);
  expect(capabilities.route).toBe('system');
  manager.setCommunicationDevice?.(speaker!);
  vi.advanceTimersByTime(400);
  session?.restore();
  expect([capabilities.route, manager.getCommunicationDevice?.()]).toEqual(['system', speaker]);
});

// Only the speakerphone switch is offered here, without communication devices. Starting with it on
// matters as much as off: restoring must return to the former state, not simply switch it off.
it.each([true, false])('an older Android has its speakerphone as it was before: %s', (wasOn) => {
  let isOn = wasOn;
  const { getMode, setMode, getDevices } = createAudioManager({});
  const { capabilities, session } = recordOnAndroid({
    getMode,
    setMode,
    getDevices,
    isSpeakerphoneOn: () => isOn,
    setSpeakerphoneOn: (on) => void (isOn = on),
  });
  expect([isOn, capabilities.route]).toEqual([true, 'speaker']);
  session?.restore();
  expect(isOn).toBe(wasOn);
});

// Without a headset the options are 12, which is 4 with the bit 8 added, and the speaker becomes
// the default. With one they are 4 and the system keeps the route.
it.each([
  [false, 12, 'speaker_default'],
  [true, 4, 'system'],
])('iOS plays and records at once, and is as before afterwards; headset: %s', (headset, options, route) => {
  const audio = createAudioSession({ headset });
  const state = () => [
    audio.category(),
    audio.categoryOptions?.(),
    audio.inputGain(),
    audio.prefersEchoCancelledInput?.(),
  ];
  // Taken before the session starts, so that the last line compares all four values with the
  // untouched state.
  const before = state();
  const { capabilities, session } = recordOnIos(audio);
  expect(state()).toEqual(['AVAudioSessionCategoryPlayAndRecord', options, 0.65, true]);
  expect(capabilities).toMatchObject({
    audioSession: 'configured',
    route,
    aec: { available: true, enabled: true, source: 'echo_cancelled_input' },
    inputGain: { settable: true, before: 0.4, after: 0.65, changed: true },
  });
  session?.restore();
  expect(state()).toEqual(before);
});

it('iOS keeps an input gain that somebody else has changed, and one that refuses is left as it was', () => {
  const audio = createAudioSession();
  const { session } = recordOnIos(audio);
  // The session had set 0.65. A gain of 0.9 is therefore not its own, and neither refresh nor
  // restore may overwrite it.
  audio.setInputGain(0.9);
  session?.refresh();
  session?.restore();
  expect(audio.inputGain()).toBe(0.9);

  // Activation fails here, so no session comes back to restore anything; the playback category
  // must be in place regardless.
  const refusing = createAudioSession();
  refusing.setActive = () => {
    throw new Error('busy');
  };
  const failed = recordOnIos(refusing);
  expect([failed.capabilities.audioSession, failed.session]).toEqual(['failed', undefined]);
  expect(refusing.category()).toBe('AVAudioSessionCategoryPlayback');
});
