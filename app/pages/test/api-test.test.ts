// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { refuse } from '../../../platform/fake/fakePlatform';
import { openApp } from '../../testing/openApp';

it('logs in as the login page does, shows no token, and keeps one line a test', async () => {
  const app = await openApp('/pages/test/api-test');
  await app.tap('1. 测试发送验证码');
  await app.tap('2. 测试手机号登录');
  await app.fill('输入验证码', app.lastCode());
  await app.tap('确定');
  const token = app.storage.get('token') as string;
  // Calls the server with the stored token, which proves that the login works and is not merely
  // kept.
  expect((await app.server.caller(token).get('/user/index')).data).toMatchObject({
    userinfo: { mobile: '13800138000' },
  });
  expect(app.text()).toContain('"token": "******"');
  expect(app.text()).not.toContain(token);

  // A logout that fails must leave the token in place; the later one removes it.
  app.network.fail('/user/logout');
  await app.tap('4. 测试退出登录');
  expect([app.storage.get('token'), app.phone.toasts.at(-1)]).toEqual([token, '退出失败']);
  await app.tap('5. 测试获取积分账户');
  // The prompt is confirmed without typing, so the id asked for is 0.
  app.phone.answer('/shop/items/id/0', refuse('商品不存在'));
  await app.tap('8. 测试获取商品详情');
  await app.tap('确定');
  await app.tap('4. 测试退出登录');
  expect(app.storage.get('token')).toBeUndefined();
  // Logout was tried twice but has one line, showing the later result in its old place.
  expect(app.text()).toMatch(/手机号登录 ?成功 ?退出登录 ?成功 ?积分账户 ?积分: 0 ?商品详情 ?商品不存在 ?登录注册接口/);
});
