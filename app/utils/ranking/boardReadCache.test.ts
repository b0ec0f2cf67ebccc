/*
 * Tests the board cache against a fake phone's storage and a scripted server, on fake timers. Each
 * test changes the storage or the server between steps and then looks at three things: what peek
 * shows, how a read ends and how many requests went out.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ApiEnvelope } from '../../../contract/envelope';
import { createFakePhone, succeed } from '../../../platform/fake/fakePlatform';
import { type BoardParams, createBoardReadCache } from './boardReadCache';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A cache before a server that answers every board, after `server.delayMs`. */
function setUp() {
  const { storage } = createFakePhone().platform;
  storage.set('token', 'token-1');
  storage.set('userInfo', { id: 7, avatar_frame_url: '' });
  const server = { asked: [] as BoardParams[], status: 'ready', delayMs: 0, failure: null as unknown };
  const cache = createBoardReadCache(
    () => storage,
    async (params) => {
      server.asked.push(params);
      // Echoes the board with the cache's own defaults, since an answer for another metric or
      // period is not kept.
      const { metric = 'words', period = 'all' } = params;
      const answer = succeed({ metric, period, source_status: server.status, list: [] }).data as ApiEnvelope;
      if (server.delayMs) await new Promise((resolve) => setTimeout(resolve, server.delayMs));
      if (server.failure) throw server.failure;
      return answer;
    },
  );
  return { storage, server, cache };
}

/**
 * Turns a rejection into its code. The handler is attached at once, so a read that fails while the
 * test is still advancing the clock is not reported as unhandled.
 */
const outcome = (read: Promise<unknown>) =>
  read.then(
    () => 'answered',
    (failure: { code?: string }) => failure.code,
  );

it('asks once for the same board and shows it again at once for half a minute', async () => {
  const { server, cache } = setUp();
  // The second call spells out the defaults of the first, so both have the same key and share one
  // request.
  const reads = [cache.read({ metric: 'words' }), cache.read({ metric: 'words', period: 'all', limit: 50 })];
  expect(cache.peek()).toBeNull();
  await Promise.all(reads);
  expect(server.asked).toHaveLength(1);
  vi.advanceTimersByTime(29_999);
  expect(cache.peek()?.data).toMatchObject({ source_status: 'ready' });
  vi.advanceTimersByTime(1);
  expect(cache.peek()).toBeNull();
});

it('hands on a board that is out of date without keeping it, and keeps six others', async () => {
  const { server, cache } = setUp();
  server.status = 'stale';
  await cache.read();
  expect(cache.peek()).toBeNull();
  server.status = 'ready';
  // Seven ready boards for six places: the one with limit 1 is the oldest and goes.
  for (let limit = 1; limit <= 7; limit += 1) await cache.read({ limit });
  expect([1, 2, 7].map((limit) => cache.peek({ limit }) !== null)).toEqual([false, true, true]);
});

it('keeps nothing from one learner, or from one look of them, to the next', async () => {
  const { storage, server, cache } = setUp();
  await cache.read();
  server.delayMs = 1000;
  const running = outcome(cache.read({ period: 'week' }));
  // Lets the queued request go out, so that the change below meets a read already on its way.
  await vi.advanceTimersByTimeAsync(1);
  storage.set('userInfo', { id: 7, avatar_frame_url: '/frame.png' });
  expect(cache.peek()).toBeNull();
  expect(await running).toBe('ranking_scope_changed');

  // Here nobody calls the cache after the token changes; the read finds out by itself when its
  // answer arrives.
  const late = outcome(cache.read());
  await vi.advanceTimersByTimeAsync(1);
  storage.set('token', 'token-2');
  await vi.advanceTimersByTimeAsync(1000);
  expect(await late).toBe('ranking_scope_changed');
});

it('sends nothing for a learner who leaves in the same moment', async () => {
  const { storage, server, cache } = setUp();
  const read = outcome(cache.read());
  // The request waits for a microtask, so this still comes before it.
  storage.remove('token');
  expect(await read).toBe('ranking_scope_changed');
  expect(server.asked).toEqual([]);
});

it('ends a read by its time, by whoever called it off or by the failure of its request', async () => {
  const { server, cache } = setUp();
  // Longer than either time limit: 14 seconds for the words of all time, 32 for the others.
  server.delayMs = 60_000;
  const [words, week, cancelled] = [{}, { period: 'week' }, { limit: 1 }].map((params) => outcome(cache.read(params)));
  await vi.advanceTimersByTimeAsync(10);
  cache.invalidate({ limit: 1 });
  expect(await cancelled).toBe('ranking_read_cancelled');
  await vi.advanceTimersByTimeAsync(14_000);
  expect(await words).toBe('ranking_board_timeout');
  // Joins the week's read begun 14,010 ms ago. It therefore ends with it at 32,000 ms, and not 32
  // seconds from now.
  const again = cache.read({ period: 'week' });
  expect(server.asked).toHaveLength(3);
  await vi.advanceTimersByTimeAsync(18_000);
  expect([await week, await outcome(again)]).toEqual(['ranking_board_timeout', 'ranking_board_timeout']);
  server.delayMs = 0;
  server.failure = { code: 'refused' };
  expect(await outcome(cache.read())).toBe('refused');
});
