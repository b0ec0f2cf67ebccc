/*
 * Pins down the two caches that let an exercise start early: bundles with the right options, and
 * audio files fetched ahead. The clock is faked and the phone replaced before each test, so
 * lifetimes are checked by moving time and not by waiting. Bundle tests change one valid bundle in
 * one respect at a time. Sound tests end each faked download by hand and then ask which addresses
 * now resolve to a local file.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createFakePhone } from '../../../../platform/fake/fakePlatform';
import { usePlatform } from '../../../../platform/current';
import type { TransferProgress } from '../../../../platform/platform';
import { classicGroupRequest } from '../groups/groupRequest';
import { learnerStorage } from '../testing';
import { AudioPrefetchCache, isPrefetchableAudioUrl } from './audioPrefetch';
import { classicBundleCache, getClassicBundleIdentity, validateClassicClientBundle } from './classicBundle';

const NOW = Date.parse('2026-12-01T04:00:00Z');
beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  usePlatform(createFakePhone().platform);
});
afterEach(() => void vi.useRealTimers());

describe('the preview of an exercise', () => {
  const request = classicGroupRequest({ workbook_id: 12, entry_ids: [1, 2], task_id: 345 });
  // A function because the body of `describe` runs at collection, before `beforeEach` has set the
  // clock and the phone.
  const identity = () => getClassicBundleIdentity(learnerStorage(), request);
  const key = 'a'.repeat(64);
  const options = [...'ABCD'].map((letter) => ({ key: letter, text: `选${letter}` }));
  const question = { id: 1, entry_id: 2, question_key: key, options };
  // `owner_id` and `business_date` must agree with the account and date in `identity()`, the rest
  // with `request`.
  const scope = { ...request, owner_id: 7, business_date: '2026-12-01' };
  const row = { question_key: key, correct_option: 'C' };
  const bundle = {
    bundle_version: 1,
    bundle_digest: key,
    expires_at: NOW / 1000 + 600,
    scope,
    questions: [question],
    feedback: [row],
  };

  it('tells the right options, whether its end is in seconds or milliseconds', () => {
    // The first value is below 1e12 and is multiplied by 1000; the second is above it and stays.
    // Both give the same end.
    for (const expires_at of [NOW / 1000 + 600, NOW + 600_000]) {
      const validated = validateClassicClientBundle({ ...bundle, expires_at }, identity(), request);
      expect([validated?.feedback.get(key), validated?.expires]).toEqual(['C', NOW + 600_000]);
    }
  });

  // Each case spoils one thing. The limit is 600 s plus 10 s of slack, so 611 s is too long, and
  // an end equal to now is already over. The cases with three options, a doubled option and a
  // placeholder all still contain C, so they fail for their own reason and not for a missing right
  // option.
  it.each([
    ['that lasts too long', { expires_at: NOW / 1000 + 611 }],
    ['that is over', { expires_at: NOW / 1000 }],
    ['of another learner', { scope: { ...scope, owner_id: 8 } }],
    ['of another task', { scope: { ...scope, task_id: 346 } }],
    ['of the words in another order', { scope: { ...scope, entry_ids: [2, 1] } }],
    ['with a question on another word', { questions: [{ ...question, entry_id: 3 }] }],
    ['with a question twice', { questions: [question, { ...question, id: 2 }] }],
    ['with three options', { questions: [{ ...question, options: options.slice(1) }] }],
    ['with one option twice', { questions: [{ ...question, options: options.with(0, options[1]!) }] }],
    ['with a verdict on a placeholder', { questions: [{ ...question, pending_generation: 1 }] }],
    ['whose right option is none', { feedback: [{ ...row, correct_option: 'E' }] }],
    ['with two verdicts on one question', { feedback: [row, row] }],
  ])('%s is void', (_, changes) => {
    expect(validateClassicClientBundle({ ...bundle, ...changes }, identity(), request)).toBeNull();
  });

  it('is taken once, and four are kept, each until its end', () => {
    const take = (token: string) => classicBundleCache.take(token, identity(), request) !== null;
    for (const token of 'abcde') classicBundleCache.remember(token, identity(), request, bundle);
    classicBundleCache.forget('c');
    // The fifth bundle pushed out `a`, the first `b` uses up its entry, and `c` was forgotten. `e`
    // stays untaken for the check of its end below.
    expect([...'abbcd'].map(take)).toEqual([false, true, false, false, true]);
    vi.advanceTimersByTime(600_000);
    expect(take('e')).toBe(false);
  });
});

describe('sounds that are fetched ahead', () => {
  const MIB = 1024 * 1024;
  const url = (name: string) => `https://media.test/${name}.mp3`;

  // Builds a cache on faked downloads that stay open until `end` or `abort` is called. Every file
  // is reported as `size` bytes.
  function newCache(size = 100) {
    const { http, files } = createFakePhone().platform;
    const onDevice = new Set<string>();
    const running: { url: string; end(): void; tell?(progress: TransferProgress): void }[] = [];
    http.download = ({ url: address }) => {
      const download: (typeof running)[number] = { url: address, end: () => {} };
      let abort = () => {};
      const result = new Promise<{ statusCode: number; tempFilePath: string }>((resolve, reject) => {
        abort = () => reject(new Error('abort'));
        download.end = () => resolve({ statusCode: 200, tempFilePath: `file:${address}` });
      }).finally(() => running.splice(running.indexOf(download), 1));
      running.push(download);
      return { result, abort, onProgress: (listener) => (download.tell = listener) };
    };
    // No file is written: a path counts as on the device once its size is asked for, and until it
    // is removed.
    files.info = async (path) => (onDevice.add(path), { size });
    files.remove = async (path) => void onDevice.delete(path);
    const cache = new AudioPrefetchCache(() => ({ http, files }));
    const arrive = async () => {
      // Ends downloads one by one and insists that no two run together. Advancing by 0 ms lets
      // pending promises settle, which starts the next download.
      while (running.length > 0) {
        expect(running).toHaveLength(1);
        running[0]!.end();
        await vi.advanceTimersByTimeAsync(0);
      }
    };
    // `resolve` gives the address itself back when no file is held, so a different result means a
    // kept sound.
    const kept = (names: string) =>
      [...names].filter((name) => cache.resolve('group', url(name)) !== url(name)).join('');
    return { cache, running, onDevice, arrive, kept };
  }

  // The ending counts in any case, but only in the path, not in the query. Plain http passes for
  // the loopback address alone, and a `Token` parameter refuses an address that `v=2` would not.
  it.each([
    ['https://a.test/a.MP3#t', true],
    ['http://127.0.0.1:8787/a.m4a?v=2', true],
    ['http://a.test/a.mp3', false],
    ['https://a.test/a.mp3?v=2&Token=1', false],
    ['https://a.test/speech?name=a.mp3', false],
  ])('%s is one of them: %s', (address, is) => expect(isPrefetchableAudioUrl(address)).toBe(is));

  // Eight small files leave the last six. At 1.5 MiB five make 7.5 MiB and a sixth would make 9,
  // so `c` goes too: asking for it again does not renew its place. At 3 MiB each file is refused
  // by itself, although two would fit.
  it.each([
    [100, 'cdefgh'],
    [1.5 * MIB, 'defgh'],
    [3 * MIB, ''],
  ])('of %i bytes each stay within six files and eight megabytes', async (size, names) => {
    const { cache, onDevice, arrive, kept } = newCache(size);
    for (const some of ['abcd', 'cefgh']) {
      cache.prefetch('group', [...some].map(url));
      await arrive();
    }
    expect([kept('abcdefgh'), onDevice.size]).toEqual([names, names.length]);
  });

  it('give way to the next when one is too large or never comes', async () => {
    const { cache, running, arrive, kept } = newCache();
    cache.prefetch('group', [...'abc'].map(url));
    // `a` is given up for its announced size, before a byte has arrived. `b` then starts and is
    // never ended, so the 15 seconds below must use it up before `c` can run.
    running[0]!.tell!({ percent: 0, transferred: 0, expected: 3 * MIB });
    await vi.advanceTimersByTimeAsync(15_000);
    await arrive();
    expect(kept('abc')).toBe('c');
  });

  it('leave the device with their group, also one that arrives just then, and after ten minutes', async () => {
    const { cache, running, onDevice, arrive, kept } = newCache();
    cache.prefetch('group', [url('a')]);
    await arrive();
    cache.prefetch('group', [url('b')]);
    // The download of `b` has succeeded, but its handlers have not run yet when the next line
    // changes the group. Its file must not stay behind.
    running[0]!.end();
    expect(cache.resolve('other', url('a'))).toBe(url('a'));
    await vi.advanceTimersByTimeAsync(0);
    expect(onDevice.size).toBe(0);

    cache.prefetch('group', [url('c')]);
    await arrive();
    vi.advanceTimersByTime(600_000);
    expect([kept('c'), onDevice.size]).toEqual(['', 0]);
  });
});
