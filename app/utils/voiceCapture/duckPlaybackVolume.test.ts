/*
 * Checks turning players down and back up, with a gap and a duplicate in the list.
 */
import { expect, it } from 'vitest';
import { duckPlaybackVolume } from './duckPlaybackVolume';

it('sounds are turned down together, and each is as loud as before afterwards', () => {
  const [loud, quiet] = [{ volume: 1 }, { volume: 0.5 }];
  const restore = duckPlaybackVolume([loud, null, quiet, loud]);
  expect([loud.volume, quiet.volume]).toEqual([0.7, 0.5]);
  restore();
  expect([loud.volume, quiet.volume]).toEqual([1, 0.5]);
  loud.volume = 0.9;
  // The second call does nothing, so a volume set since then stays.
  restore();
  expect(loud.volume).toBe(0.9);
});
