/*
 * Checks the short-lived store of word headers on a fake phone, with fake timers so that its
 * minute can be stepped through. The store is module state that outlives a test, so each test logs
 * in with a token of its own, which makes the store drop what was left before.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createFakePhone } from '../../../platform/fake/fakePlatform';
import { readWordHeader, rememberWordHeader, type WordHeader } from './wordHeader';

const { storage } = createFakePhone().platform;
const remember = (id: number, fields: Partial<WordHeader>) => rememberWordHeader(id, fields, storage);
const read = (id: number, posId?: number) => readWordHeader(id, posId, storage);

let login = 0;
beforeEach(() => {
  vi.useFakeTimers();
  login += 1;
  storage.set('token', `token-${login}`);
});
afterEach(() => vi.useRealTimers());

it('hands a word to the next page for a minute, with what pages change meanwhile', () => {
  remember(1, { word: '食べる', entryPosId: 5, collected: false });
  vi.advanceTimersByTime(40_000);
  remember(1, { collected: true });
  expect(read(1, 5)).toMatchObject({ word: '食べる', collected: true });
  expect(read(1, 6)).toBeNull();
  expect(read(1)).not.toBeNull();
  // The write at 40 s began a new minute. An age of exactly 60 s is no longer fresh.
  vi.advanceTimersByTime(60_000);
  expect(read(1)).toBeNull();
});

it('shows no header that only knows whether the word is a favourite', () => {
  remember(1, { collected: true });
  expect(read(1)).toBeNull();
});

it('holds 30 words, of one login only', () => {
  for (let id = 1; id <= 30; id += 1) remember(id, { word: `語${id}` });
  // Writing word 1 again moves it to the end of the order, so word 2 is the one to go when the
  // 31st arrives.
  remember(1, { collected: true });
  remember(31, { word: '語31' });
  expect([read(1), read(2), read(31)].map(Boolean)).toEqual([true, false, true]);
  storage.set('token', 'somebody else');
  expect(read(31)).toBeNull();
});
