/*
 * Checks the switch, the pause between ticks and the remembered setting on a fake phone.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { newPhone } from '../testing/openPage';
import { createHaptics } from './haptics';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('ticks once the learner wants it, and not twice within 90 ms', () => {
  const { platform } = newPhone();
  const vibrate = vi.fn();
  platform.device.vibrate = vibrate;
  const haptics = createHaptics(() => platform);
  haptics.light();
  expect(vibrate).not.toHaveBeenCalled();

  haptics.setEnabled(true);
  // The calls fall at 0, 50 and 90 ms: the first ticks, the second comes too early, the third is
  // exactly 90 ms after the first.
  for (const pause of [0, 50, 40]) {
    vi.advanceTimersByTime(pause);
    haptics.medium();
  }
  expect(vibrate).toHaveBeenCalledTimes(2);

  platform.storage.set('haptic_enabled', 'no');
  expect(haptics.isEnabled()).toBe(true);
  haptics.reset();
  expect(haptics.isEnabled()).toBe(false);
});
