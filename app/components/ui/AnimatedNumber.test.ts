// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createApp, h, nextTick, reactive } from 'vue';
import AnimatedNumber from './AnimatedNumber.vue';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

function show(props: { value: number | string; decimals?: number }) {
  const given = reactive({ duration: 800, separator: true, suffix: '词', ...props });
  const root = document.createElement('div');
  createApp({ render: () => h(AnimatedNumber, given) }).mount(root);
  // With 0 ms no time passes and only the pending render is awaited.
  const after = async (ms: number) => {
    vi.advanceTimersByTime(ms);
    await nextTick();
    return root.textContent;
  };
  return { given, after };
}

it('runs up to its value and ends exactly on it', async () => {
  const { after } = show({ value: 1234567 });
  expect(await after(0)).toBe('1,234,567词');
  // Halfway through the 800 ms, 1 - 0.5³ = 0.875 of the way is done: 1,234,567 × 0.875 is about
  // 1,080,246.
  expect(await after(400)).toBe('1,080,246词');
  expect(await after(400)).toBe('1,234,567词');
});

it('starts from the old value when the value changes on the way', async () => {
  const { given, after } = show({ value: 1000 });
  await after(400);
  given.value = 2000;
  await after(0);
  // The new run starts from the former target 1000 and not from the 875 reached on the way. After
  // 16 of 800 ms it has covered 1 - 0.98³, about 0.0588, of the next 1000.
  expect(await after(16)).toBe('1,059词');
  expect(await after(784)).toBe('2,000词');
});

// Text that is no number counts as 0, and only the digits before the point are grouped.
it.each([
  ['abc', 0, '0词'],
  ['1234.567', 2, '1,234.57词'],
  [-1234567, 0, '-1,234,567词'],
  [1.23456, 4, '1.2346词'],
])('writes %s with %i decimals as %s', async (value, decimals, text) => {
  expect(await show({ value, decimals }).after(800)).toBe(text);
});
