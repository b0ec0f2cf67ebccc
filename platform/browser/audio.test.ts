import { afterEach, expect, it, vi } from 'vitest';
import { createAudio } from './audio';

afterEach(() => vi.unstubAllGlobals());

/** A sound that is to start at 4 s, on an element that does only what the test does. */
function loadingSound() {
  const element = Object.assign(new EventTarget(), { currentTime: 0 });
  vi.stubGlobal('Audio', function () {
    return element;
  });
  const sound = Object.assign(createAudio(), { startTime: 4, src: '/first.mp3' });
  return { sound, element, tellLength: () => element.dispatchEvent(new Event('loadedmetadata')) };
}

it('goes to its start time also when a busy browser has begun to play before it tells the length', () => {
  const { sound, element, tellLength } = loadingSound();
  element.currentTime = 0.003;
  tellLength();
  expect(sound.currentTime).toBe(4);
});

it('keeps a seek that was made while loading, for that source alone', () => {
  const { sound, tellLength } = loadingSound();
  sound.seek(9);
  tellLength();
  expect(sound.currentTime).toBe(9);
  sound.src = '/second.mp3';
  tellLength();
  expect(sound.currentTime).toBe(4);
});
