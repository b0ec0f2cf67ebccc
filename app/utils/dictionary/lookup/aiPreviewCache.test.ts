/*
 * Exercises the store of AI proposals with a fake clock and a fake phone's storage. The store is
 * module state that outlives a test, so each test reads only by keys it registered itself, and the
 * token is set anew before each one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createFakePhone } from '../../../../platform/fake/fakePlatform';
import { currentLookupIdentity, readAiPreview, registerAiPreview } from './aiPreviewCache';

const { storage } = createFakePhone().platform;
const propose = (headword: string, identity?: string) => registerAiPreview({ entry: { headword } }, identity, storage);
const read = (key: string) => readAiPreview(key, storage);

beforeEach(() => {
  vi.useFakeTimers();
  storage.set('token', 'token-1');
});
afterEach(() => vi.useRealTimers());

it('keeps a proposal for 15 minutes, however often it is read', () => {
  const key = propose('推し活');
  // The limit is exclusive: readable one millisecond before 15 minutes, gone at 15 minutes sharp.
  // The reads in between don't extend it.
  vi.advanceTimersByTime(15 * 60_000 - 1);
  expect(read(key)).toEqual({ entry: { headword: '推し活' } });
  expect(read(key)).not.toBeNull();
  vi.advanceTimersByTime(1);
  expect(read(key)).toBeNull();
});

it('holds 40 proposals and drops the oldest first', () => {
  const keys = Array.from({ length: 41 }, (_, at) => propose(`語${at}`));
  expect(keys.map((key) => read(key) !== null)).toEqual([false, ...Array<boolean>(40).fill(true)]);
});

it('forgets everything with the login, and takes nothing for another one', () => {
  const key = propose('推し活');
  // Stands for a request sent under the first login whose answer arrives under the second. Going
  // back to the first token brings nothing back, since the change has already emptied the store.
  const asked = currentLookupIdentity(storage);
  storage.remove('token');
  storage.set('token', 'token-2');
  expect(propose('遅い答え', asked)).toBe('');
  storage.set('token', 'token-1');
  expect(read(key)).toBeNull();
});

it('takes nothing without a word', () => {
  expect(registerAiPreview({ entry: {} }, undefined, storage)).toBe('');
});
