/*
 * Moves sound to the phone's own speaker with whichever set of calls the audio manager offers, and
 * reports where sound goes. `createSpeakerRoute` picks one of two implementations, and each
 * remembers between calls what it changed itself. That is how repeated `choose` calls notice
 * another output taking over, and how `release` undoes only its own change. A route lost to
 * another output stays lost, even after `release`.
 */
import type { AndroidAudioManager, AudioDevice } from '../../../platform/androidSystem';
import type { TakeCapabilities } from './capabilities';

export const BUILT_IN_SPEAKER = 2;

type Route = TakeCapabilities['route'];

/** Turns the phone's own speaker on. As soon as somebody else chooses another output, it stays with that. */
export interface SpeakerRoute {
  choose(): Route;
  /** Gives back what it took. */
  release(): void;
}

type With<Name extends keyof AndroidAudioManager> = AndroidAudioManager & Required<Pick<AndroidAudioManager, Name>>;

/**
 * Narrows the type as well, so that optional calls can be used without further checks.
 */
export const offers = <Name extends keyof AndroidAudioManager>(
  manager: AndroidAudioManager,
  ...names: Name[]
): manager is With<Name> => names.every((name) => manager[name] !== undefined);

/** Newer phones choose a device, older ones turn the speakerphone on. */
export function createSpeakerRoute(manager: AndroidAudioManager): SpeakerRoute {
  if (
    offers(
      manager,
      'getCommunicationDevice',
      'getAvailableCommunicationDevices',
      'setCommunicationDevice',
      'clearCommunicationDevice',
    )
  )
    return createDeviceRoute(manager);
  if (offers(manager, 'isSpeakerphoneOn', 'setSpeakerphoneOn')) return createSpeakerphoneRoute(manager);
  return { choose: () => 'unavailable', release: () => {} };
}

function createDeviceRoute(
  manager: With<
    | 'getCommunicationDevice'
    | 'getAvailableCommunicationDevices'
    | 'setCommunicationDevice'
    | 'clearCommunicationDevice'
  >,
): SpeakerRoute {
  const current = (): AudioDevice | null => manager.getCommunicationDevice();
  const isSpeaker = (device: AudioDevice | null): boolean => device?.getType() === BUILT_IN_SPEAKER;
  let ours: AudioDevice | undefined;
  // Compared by id, as the same device may come back as another object.
  const isOurs = (): boolean => current()?.getId() === ours?.getId();
  /** The phone takes a moment to change over: only from "taken" on is another output somebody's choice. */
  let hold: 'none' | 'asked' | 'taken' | 'lost' = 'none';

  return {
    choose() {
      // A usual course: the first `choose` asks and answers 'pending', a later one finds the
      // speaker on and holds it as 'taken', and another device after that means 'lost'.
      if (hold === 'taken' && !isOurs()) hold = 'lost';
      if (hold === 'lost') return 'system';
      // If the speaker is on already, `hold` stays 'none' and `release` leaves it on.
      if (!isSpeaker(current())) {
        ours = manager.getAvailableCommunicationDevices().find(isSpeaker);
        if (!ours || !manager.setCommunicationDevice(ours)) return 'unavailable';
        hold = 'asked';
      }
      if (!isSpeaker(current())) return 'pending';
      if (hold === 'asked') hold = 'taken';
      return 'speaker';
    },
    release() {
      // A request still under way is withdrawn as well.
      if (hold === 'asked' || (hold === 'taken' && isOurs())) manager.clearCommunicationDevice();
      if (hold !== 'lost') hold = 'none';
    },
  };
}

function createSpeakerphoneRoute(manager: With<'isSpeakerphoneOn' | 'setSpeakerphoneOn'>): SpeakerRoute {
  // Read when the route is created, before `choose` can change it.
  const wasOn = manager.isSpeakerphoneOn();
  let isOurs = false;
  let route: Route = 'unknown';
  return {
    choose() {
      // It was on at the last look and is off now, so somebody else turned it off.
      if (route === 'speaker' && !manager.isSpeakerphoneOn()) route = 'system';
      if (route === 'system') return route;
      if (!manager.isSpeakerphoneOn()) {
        manager.setSpeakerphoneOn(true);
        isOurs = true;
      }
      route = manager.isSpeakerphoneOn() ? 'speaker' : 'unavailable';
      return route;
    },
    release() {
      if (isOurs && !wasOn) manager.setSpeakerphoneOn(false);
      isOurs = false;
      if (route !== 'system') route = 'unknown';
    },
  };
}
