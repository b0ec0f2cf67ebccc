// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { openApp } from '../../testing/openApp';
import { enterApp, wishStartAddress } from './startAddress';

// Each row gives the query, the pages on the stack, the address on top and, where one is expected,
// the toast. What follows `open=` belongs to the page, so `&b=2` goes with it. The login page
// exists but is one of the doors, so the first tab opens without a toast, while an unknown page
// brings one.
it.each([
  ['?open=/pages/kana/index', ['index/index', 'kana/index'], '/pages/kana/index'],
  ['?device=ios&open=/pages/kana/index?a=%25&b=2', ['index/index', 'kana/index'], '/pages/kana/index?a=%25&b=2'],
  ['?open=%2Fpages%2Fkana%2Findex%3Fa%3D1', ['index/index', 'kana/index'], '/pages/kana/index?a=1'],
  ['?open=/pages/shop/home', ['shop/home'], '/pages/shop/home'],
  ['?open=/pages/login/index', ['index/index'], '/pages/index/index'],
  ['', ['index/index'], '/pages/index/index'],
  ['?open=/pages/pk/home', ['index/index'], '/pages/index/index', '没有找到这个页面，已打开首页'],
  [
    '?open=https://elsewhere.example/pages/kana/index',
    ['index/index'],
    '/pages/index/index',
    '没有找到这个页面，已打开首页',
  ],
])('%s leads to %j', async (search, pages, address, ...said) => {
  const app = await openApp('/pages/index/index');
  wishStartAddress(search);
  await enterApp();
  expect(app.stack.pages().map(({ route }) => route.replace('pages/', ''))).toEqual(pages);
  // `said` is empty for rows without a text, so this also checks that no toast came up.
  expect([app.address(), app.phone.toasts]).toEqual([address, said]);
});
