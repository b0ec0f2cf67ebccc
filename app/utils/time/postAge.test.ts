/*
 * Checks the age of a post at the edges between units, for lists that word it differently, with
 * the clock held still.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { usePlatform } from '../../../platform/current';
import { createFakePhone } from '../../../platform/fake/fakePlatform';
import { postAge } from './timeText';

usePlatform(createFakePhone().platform);

/**
 * Months count from 0, so 3 is April, and 30 days back from the 6th is 7 March, the "3-7" below.
 */
const NOW = new Date(2026, 3, 6, 12).getTime() / 1000;

afterEach(() => void vi.useRealTimers());

it.each([
  [-50, 'note', '1分钟前'],
  [3599, 'note', '59分钟前'],
  [86_399, 'note', '23小时前'],
  [86_400, 'question', '昨天'],
  [86_400, 'favorite', '1天前'],
  [172_800, 'note', '2天前'],
  [604_800, 'note', '1周前'],
  [604_800, 'comment', '7天前'],
  [2_591_999, 'question', '29天前'],
  [2_592_000, 'note', '3-7'],
  [NOW, 'note', ''],
] as const)('an age of %i s reads, for a %s, "%s"', (age, variant, text) => {
  vi.useFakeTimers({ now: NOW * 1000 });
  expect(postAge(NOW - age, variant)).toBe(text);
});
