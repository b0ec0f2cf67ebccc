/*
 * Tests the preview cache for its day of life, its ties to one login and its refusal of bad
 * answers. The clock is fixed, and a second cache on the same storage plays a restarted app. What
 * survives such a restart can only have come from storage.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ApiEnvelope } from '../../../contract/envelope';
import { createFakePhone, succeed } from '../../../platform/fake/fakePlatform';
import { createRankingPreviewCache, normalizeRankingPreview, type RankingPreviewEvent } from './previewCache';

/**
 * A whole second, so that snapshot times derived from it are whole numbers, as the cache requires.
 */
const NOW = Date.UTC(2027, 2, 1, 12);
const HOUR_MS = 60 * 60_000;

beforeEach(() => vi.useFakeTimers({ now: NOW }));
afterEach(() => vi.useRealTimers());

const row = (user_id: number, fields: object = {}) => ({
  user_id,
  rank: user_id,
  value: 10,
  nickname: `学${user_id}`,
  ...fields,
});
const board = (changes: object = {}): ApiEnvelope =>
  succeed({
    metric: 'words',
    period: 'all',
    source_status: 'ready',
    snapshot_as_of: Date.now() / 1000,
    list: [row(1), row(2), row(3)],
    ...changes,
  }).data as ApiEnvelope;

function setUp() {
  const { storage } = createFakePhone().platform;
  storage.set('token', 'token-1');
  storage.set('userInfo', { id: 7 });
  const server = { answer: () => board() };
  const start = () =>
    createRankingPreviewCache(
      () => storage,
      async () => server.answer(),
    );
  return { storage, server, start, cache: start() };
}

it('shows the last preview for a day, also after a restart', async () => {
  const { start, cache } = setUp();
  await cache.read();
  vi.advanceTimersByTime(23 * HOUR_MS);
  const restarted = start();
  expect(restarted.peek()).toMatchObject({ preview_cached: true, data: { list: [{ nickname: '学1' }, {}, {}] } });
  // Four rows are more than a preview has. This is refused before the snapshot is looked at, so it
  // stays for the next check.
  expect(restarted.peek({ limit: 4 })).toBeNull();
  // Now exactly 24 hours old, and the limit itself is already too old.
  vi.advanceTimersByTime(HOUR_MS);
  expect(restarted.peek()).toBeNull();
});

it('forgets it with the login, also with one that changed while the app was closed', async () => {
  const { storage, start, cache } = setUp();
  const heard: RankingPreviewEvent['type'][] = [];
  cache.subscribe(({ type }) => heard.push(type));
  await cache.read();
  storage.set('token', 'token-2');
  expect(cache.peek()).toBeNull();
  // The peek noticed the new token and told the listeners; no timer or storage event is involved.
  expect(heard).toEqual(['snapshot', 'identity']);

  await cache.read();
  storage.set('token', 'token-3');
  // A new cache has no earlier identity to compare with. It is the digest of token-2 in the
  // snapshot that does not match, and the peek removes it from storage.
  expect(start().peek()).toBeNull();
  expect(storage.get('ranking_home_preview_v1')).toBeUndefined();
});

it('never keeps the token itself', async () => {
  const { storage, cache } = setUp();
  await cache.read();
  expect(JSON.stringify(storage.get('ranking_home_preview_v1'))).not.toContain('token-1');
});

// Four seconds ahead is within the five allowed, while 70 seconds is past the minute for a new
// answer. A missing list is an error only where the status claims that there is a board.
it.each([
  [{ snapshot_as_of: NOW / 1000 + 4 }, 'answered'],
  [{ snapshot_as_of: NOW / 1000 - 70 }, 'ranking_preview_snapshot_expired'],
  [{ list: [row(1), row(1)] }, 'ranking_preview_invalid_response'],
  [{ list: null, source_status: 'stale' }, 'ranking_preview_invalid_response'],
  [{ list: null, source_status: 'counting' }, 'answered'],
])('a server that answers %j: %s', async (changes, expected) => {
  const { server, cache } = setUp();
  server.answer = () => board(changes);
  const read = cache.read().then(
    () => 'answered',
    (failure: Error) => failure.message,
  );
  expect(await read).toBe(expected);
});

it('refuses what is no preview, and asks nothing for nobody or for somebody who has just left', async () => {
  const { storage, cache } = setUp();
  await expect(cache.read({ limit: 4 })).rejects.toThrow('ranking_preview_scope_invalid');
  await expect(cache.read({ period: 'week' })).rejects.toThrow('ranking_preview_scope_invalid');
  // The identity is noted now but checked again a microtask later, when the token is gone. The
  // next read finds no token from the start, hence the other failure.
  const left = cache.read();
  storage.remove('token');
  await expect(left).rejects.toThrow('ranking_preview_identity_changed');
  await expect(cache.read()).rejects.toThrow('ranking_preview_login_required');
});

it('looks at the rows that were asked for only, and cuts what is too long', () => {
  // With a limit of 2 the repeated third row is never read; with 3 it spoils the whole preview.
  const list = [row(1, { nickname: '长'.repeat(200) }), row(2), row(2)];
  const preview = normalizeRankingPreview(board({ list }), 2);
  expect(preview?.data.list.map(({ nickname }) => nickname.length)).toEqual([128, 2]);
  expect(normalizeRankingPreview(board({ list }), 3)).toBeNull();
  expect(normalizeRankingPreview(board({ list: [row(1, { value: 1.5 })] }), 3)).toBeNull();
});
