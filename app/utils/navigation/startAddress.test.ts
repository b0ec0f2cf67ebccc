// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { openApp } from '../../testing/openApp';
import { enterApp, wishStartAddress } from './startAddress';

it.each([
  ['?open=/pages/kana/index', ['index/index', 'kana/index'], '/pages/kana/index'],
  ['?device=ios&open=/pages/kana/index?a=%25&b=2', ['index/index', 'kana/index'], '/pages/kana/index?a=%25&b=2'],
  ['?open=%2Fpages%2Fkana%2Findex%3Fa%3D1', ['index/index', 'kana/index'], '/pages/kana/index?a=1'],
  ['?open=/pages/shop/home', ['shop/home'], '/pages/shop/home'],
  ['?open=/pages/login/index', ['index/index'], '/pages/index/index'],
  ['?open=https://elsewhere.example/pages/kana/index', ['index/index'], '/pages/index/index'],
])('%s leads to %j', async (search, pages, address) => {
  const app = await openApp('/pages/index/index');
  wishStartAddress(search);
  await enterApp();
  expect(app.stack.pages().map(({ route }) => route.replace('pages/', ''))).toEqual(pages);
  expect(app.address()).toBe(address);
});
