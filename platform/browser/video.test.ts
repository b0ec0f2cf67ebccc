/*
 * Checks how the video player treats the moment when the length becomes known, for the picture's
 * size and for an early seek. A bare event target with hand-set fields plays the element, and fake
 * timers replace the waiting.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createVideo } from './video';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each([
  ['told once its size is known', 640],
  ['told to have none if no size has come', 0],
])('the picture of a video whose length is known first is %s', (_, width) => {
  const element = Object.assign(new EventTarget(), { videoWidth: 0, videoHeight: 0, duration: 45 });
  const video = createVideo(element as unknown as HTMLVideoElement, {
    src: '/scene.mp4',
    startTime: 0,
    autoplay: false,
  });
  const told: unknown[] = [];
  video.on('loadedmetadata', (metadata) => told.push(metadata));
  element.dispatchEvent(new Event('loadedmetadata'));
  expect(told).toEqual([]);

  if (width) {
    element.videoWidth = width;
    element.dispatchEvent(new Event('resize'));
  }
  // Well past the limit of 2000 ms: without a size the event now comes with width 0, and with one
  // no second event may follow.
  vi.advanceTimersByTime(5000);
  expect(told).toEqual([{ duration: 45, width, height: 0 }]);
});

it('goes where it was sent before its length was known, and no sooner', () => {
  const element = Object.assign(new EventTarget(), {
    currentTime: 0,
    duration: 45,
    videoWidth: 640,
    readyState: 0,
    HAVE_NOTHING: 0,
  });
  const video = createVideo(element as unknown as HTMLVideoElement, {
    src: '/scene.mp4',
    startTime: 3,
    autoplay: false,
  });
  // With `readyState` at `HAVE_NOTHING` the player just remembers 12.5, which replaces the start
  // time of 3.
  video.seek(12.5);
  expect(element.currentTime).toBe(0);
  element.dispatchEvent(new Event('loadedmetadata'));
  expect(element.currentTime).toBe(12.5);
});
