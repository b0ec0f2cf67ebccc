// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { newPhone, openPage, settle } from '../../testing/openPage';
import SplashPage from './index.vue';

// Has to run before the page opens, since the splash page starts its wait then. With `void` the
// hook returns nothing; Vitest would take a returned function for a cleanup.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function openSplash(phone: ReturnType<typeof newPhone>) {
  const page = await openPage(phone, SplashPage, '/pages/splash/index');
  // Moving the clock only fires the timer. The settling afterwards lets the navigation that it
  // started finish before the address is read.
  const wait = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    await settle();
  };
  return { page, wait };
}

it.each([
  ['token-1', '/pages/index/index'],
  ['', '/pages/login/index'],
])('leads on after a moment, with the token "%s" to %s', async (token, next) => {
  const { page, wait } = await openSplash(newPhone({ token }));
  // Together with the single millisecond below this pins the wait to exactly 1600 ms.
  await wait(1599);
  expect(page.address()).toBe('/pages/splash/index');
  await wait(1);
  expect(page.address()).toBe(next);
});

it('offers another try when the next page cannot be fetched', async () => {
  const { page, wait } = await openSplash(newPhone());
  // Only the first call is rejected; later ones reach the real relaunch, so the retry can arrive.
  // The wait starts anew after the retry, hence the second 1600 ms.
  const fetching = vi.spyOn(page.stack, 'relaunch').mockRejectedValueOnce(new Error('offline'));
  await wait(1600);
  expect(page.text()).toContain('网络连接失败');
  await page.tap('重试');
  expect(page.text()).not.toContain('网络连接失败');
  await wait(1600);
  expect(page.address()).toBe('/pages/index/index');
  expect(fetching).toHaveBeenCalledTimes(2);
});

it('leads nowhere once another page has taken its place', async () => {
  const { page, wait } = await openSplash(newPhone());
  await page.stack.relaunch('/pages/kana/index');
  // Longer than the 1600 ms of the splash page, so a timer left running would have shown itself.
  await wait(2000);
  expect(page.address()).toBe('/pages/kana/index');
});
