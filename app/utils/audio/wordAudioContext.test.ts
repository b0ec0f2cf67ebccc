/*
 * Checks that a word's sound is destroyed on release on ordinary phones, but reset and reused on
 * HarmonyOS.
 */
import { expect, test, vi } from 'vitest';
import { createFakePhone } from '../../../platform/fake/fakePlatform';
import { createWordAudioContext, releaseWordAudioContext } from './wordAudioContext';

test('each word gets a sound of its own, which ends when it is given back', () => {
  const phone = createFakePhone();
  const first = createWordAudioContext(phone.platform);
  expect(createWordAudioContext(phone.platform)).not.toBe(first);
  releaseWordAudioContext(first);
  expect(phone.sounds.map(({ destroyed }) => destroyed)).toEqual([true, false]);
});

test('on HarmonyOS all words share one sound, which forgets the word before', () => {
  const phone = createFakePhone();
  // Must be set before the first context is made, since the answer is remembered for each phone
  // object.
  phone.systemInfo.system = 'HarmonyOS 4.2';
  const first = createWordAudioContext(phone.platform);
  const heard = vi.fn();
  first.on('ended', heard);
  first.src = 'a.mp3';
  first.seek(2);
  first.play();

  // Asking for the next word releases the previous one, which is what clears the listener, the
  // address and the position checked below.
  expect(createWordAudioContext(phone.platform)).toBe(first);
  expect(first).toMatchObject({ src: '', currentTime: 0, paused: true, destroyed: false });
  phone.sounds[0]?.fire('ended');
  expect(heard).not.toHaveBeenCalled();

  releaseWordAudioContext(first);
  expect(phone.sounds[0]?.destroyed).toBe(false);
});
