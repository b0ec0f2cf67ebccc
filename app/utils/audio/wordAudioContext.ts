import { audioEvents } from '../../../platform/audioEvents';
import { platform } from '../../../platform/current';
import type { AudioContext, Platform } from '../../../platform/platform';
import { quietly } from './quietly';

/** HarmonyOS has few sound contexts to give and is slow to take them back: there, all words sound from one. */
let shared: { phone: Platform; context: AudioContext } | undefined;

/** A sound for one word. Give it back with `releaseWordAudioContext`. */
export function createWordAudioContext(phone: Platform = platform): AudioContext {
  if (!isHarmony(phone)) return phone.media.createAudio();
  if (shared) releaseWordAudioContext(shared.context);
  if (shared?.phone !== phone) shared = { phone, context: phone.media.createAudio() };
  return shared.context;
}

export function releaseWordAudioContext(context: AudioContext | null | undefined): void {
  if (!context) return;
  removeWordAudioListeners(context);
  quietly(() => context.stop());
  if (context === shared?.context) {
    quietly(() => context.seek(0));
    quietly(() => (context.src = ''));
  } else {
    quietly(() => context.destroy());
  }
}

function removeWordAudioListeners(context: AudioContext): void {
  for (const event of audioEvents) quietly(() => context.off(event));
}

/** Asked once a phone: its answer measures the screen, too, which would lay out each new study card before its time. */
const harmonyPhones = new WeakMap<Platform, boolean>();

function isHarmony(phone: Platform): boolean {
  const known = harmonyPhones.get(phone);
  if (known !== undefined) return known;
  const { platform: kind, osName, osVersion, system, brand } = phone.device.systemInfo();
  const found = /harmony/i.test([kind, osName, osVersion, system, brand].join());
  harmonyPhones.set(phone, found);
  return found;
}
