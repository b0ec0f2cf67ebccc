/*
 * Plays a pretended film under fake time and checks how often it was started and whether it ends
 * paused. The film's clock advances only once play has been called often enough, which is how a
 * row makes it stand still.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { keepMoving } from './keepMoving';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A film that says it plays, but moves only after so many starts, or has not loaded what comes next. */
it.each([
  ['that moves is left alone', { movesAfter: 1, readyState: 4 }, 1, false],
  ['that waits for the network is left alone', { movesAfter: 9, readyState: 2 }, 1, false],
  ['that stands still is woken', { movesAfter: 3, readyState: 4 }, 3, false],
  ['that cannot be woken is shown as paused', { movesAfter: 9, readyState: 4 }, 4, true],
])('a film %s', async (_name, { movesAfter, readyState }, starts, paused) => {
  // The test's own start counts too: 4 starts are the first one and three wakes.
  const play = vi.fn(async () => {
    element.paused = false;
    element.dispatchEvent(new Event('play'));
  });
  const pause = () => void (element.paused = true);
  const element = Object.assign(new EventTarget(), {
    currentTime: 5,
    paused: true,
    seeking: false,
    readyState,
    play,
    pause,
  });
  keepMoving(element as unknown as HTMLMediaElement);
  void element.play();
  // Long enough for the whole series: looks follow after 1, 2, 3 and 4 seconds, so the last wake
  // comes at 6 and the film is given up at 10.
  for (let second = 0; second < 20; second += 1) {
    if (play.mock.calls.length >= movesAfter) element.currentTime += 1;
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect([play.mock.calls.length, element.paused]).toEqual([starts, paused]);
});
