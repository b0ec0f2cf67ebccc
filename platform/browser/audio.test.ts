/*
 * Checks where a sound begins and when it reports being ready, on a fake element in place of the
 * browser's. `loadingSound` builds the pair; each test then sets the element's fields and sends
 * its events by hand.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createAudio } from './audio';

beforeEach(() => void vi.useFakeTimers());

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** A sound that is to start at 4 s, on an element that does only what the test does. */
function loadingSound() {
  const element = Object.assign(new EventTarget(), { currentTime: 0, duration: 12, load: vi.fn() });
  // No arrow function, as `new` would throw on it; the object returned here is what `new Audio()`
  // yields.
  vi.stubGlobal('Audio', function () {
    return element;
  });
  const heard: string[] = [];
  const sound = createAudio();
  sound.on('canplay', () => heard.push('canplay'));
  Object.assign(sound, { startTime: 4, src: '/first.mp3' });
  const tell = (event: string) => element.dispatchEvent(new Event(event));
  return { sound, element, heard, tell, tellLength: () => tell('loadedmetadata') };
}

it('goes to its start time also when a busy browser has begun to play before it tells the length', () => {
  const { sound, element, tellLength } = loadingSound();
  element.currentTime = 0.003;
  tellLength();
  expect(sound.currentTime).toBe(4);
});

it('keeps a seek that was made while loading, for that source alone', () => {
  const { sound, element, tellLength } = loadingSound();
  sound.seek(9);
  tellLength();
  expect(sound.currentTime).toBe(9);
  // Stands for the new source's beginning: left at 9, the place would already lie past 4 and not
  // be moved.
  element.currentTime = 0;
  sound.src = '/second.mp3';
  tellLength();
  expect(sound.currentTime).toBe(4);
});

it('is ready on an iPhone, which says so only of a sound that was asked to load, and before it knows the length', () => {
  const { sound, element, heard, tell, tellLength } = loadingSound();
  expect(element.load).toHaveBeenCalled();
  element.duration = 0;
  tellLength();
  tell('canplay');
  expect(heard).toEqual([]);

  element.duration = 12;
  // Long enough for the check after 20 ms, far short of the 2000 ms after which an unknown length
  // is accepted.
  vi.advanceTimersByTime(50);
  expect(heard).toEqual(['canplay']);
  expect(sound.currentTime).toBe(4);
});
