/*
 * Checks that overlapping runs share one call of the task and that a settled flight, even a
 * rejected one, makes room for the next.
 */
import { expect, it, vi } from 'vitest';
import { createSingleFlight } from './singleFlight';

it('makes one request of a double tap, and another of the next tap, also after a failure', async () => {
  const toggle = vi.fn(async (id: number) => {
    if (id === 3) throw new Error('refused');
    return `toggled ${id}`;
  });
  const flight = createSingleFlight(toggle);
  // Both runs start before anything is awaited, so argument 2 never reaches the task.
  const taps = [flight.run(1), flight.run(2)];
  expect(flight.pending).toBe(true);
  expect(await Promise.all(taps)).toEqual(['toggled 1', 'toggled 1']);
  await expect(flight.run(3)).rejects.toThrow('refused');
  expect(flight.pending).toBe(false);
  expect(await flight.run(4)).toBe('toggled 4');
  expect(toggle).toHaveBeenCalledTimes(3);
});
