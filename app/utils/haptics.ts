import { platform as currentPlatform } from '../../platform/current';
import type { Platform } from '../../platform/platform';

const ENABLED_KEY = 'haptic_enabled';
const MIN_INTERVAL_MS = 90;

export interface Haptics {
  light(): void;
  medium(): void;
  heavy(): void;
  success(): void;
  error(): void;
  isEnabled(): boolean;
  setEnabled(on: boolean): void;
  /** Forgets what was read, after the storage was emptied. */
  reset(): void;
}

/** A short tick under the finger, once the learner has switched it on. Phones without it stay still. */
export function createHaptics(phone: () => Pick<Platform, 'storage' | 'device'>): Haptics {
  let enabled: boolean | null = null;
  let lastTick = -Infinity;

  const isEnabled = (): boolean => {
    if (enabled === null) {
      try {
        const stored = phone().storage.get(ENABLED_KEY);
        enabled = stored === true || stored === 'true' || stored === 1;
      } catch {
        enabled = false;
      }
    }
    return enabled;
  };

  const tick = (): void => {
    const now = Date.now();
    if (!isEnabled() || now - lastTick < MIN_INTERVAL_MS) return;
    lastTick = now;
    try {
      phone().device.vibrate?.();
    } catch {
      // A tick that fails is no reason to stop a tap.
    }
  };

  return {
    light: tick,
    medium: tick,
    heavy: tick,
    success: tick,
    error: tick,
    isEnabled,
    setEnabled(on) {
      enabled = Boolean(on);
      try {
        phone().storage.set(ENABLED_KEY, enabled);
      } catch {
        // It holds until the app ends.
      }
    },
    reset: () => void (enabled = null),
  };
}

export const haptics = createHaptics(() => currentPlatform);
