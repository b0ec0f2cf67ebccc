import type { KeyValueStore } from '../../../platform/platform';
import { learningKeys, readRecord } from './storageKeys';

const switches = [
  'showKana',
  'showRomaji',
  'defaultReveal',
  'autoPlay',
  'shuffle',
  'errorFirst',
  'speedSwipe',
  'speedAutoCard',
] as const;

/** How words are drilled on this device. */
export type DrillSettings = Record<(typeof switches)[number], boolean> & {
  /** Words of a round that is no daily task. */
  batchSize: number;
  dailyGoal: number;
  /** Playback rate of words. */
  audioSpeed: number;
};

const numbers = ['batchSize', 'dailyGoal', 'audioSpeed'] as const;

/**
 * Only what was set: each page has its own defaults, and a device whose settings page was never saved holds the two switches of the order
 * at most. `null` when nothing is stored at all.
 */
export function readDrillSettings(storage: Pick<KeyValueStore, 'get'>): Partial<DrillSettings> | null {
  const stored = readRecord<DrillSettings>(storage, learningKeys.drillSettings);
  if (!stored) return null;
  const settings: Partial<DrillSettings> = {};
  for (const name of switches) {
    if (stored[name] !== undefined && stored[name] !== null) settings[name] = Boolean(stored[name]);
  }
  for (const name of numbers) {
    const value = Number(stored[name]);
    if (value) settings[name] = value;
  }
  return settings;
}
