// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newApp, type TestApp } from '../../../testing/openApp';

/**
 * Books the points before the page opens, so that its first load already finds the balance.
 */
async function withPoints(change: number): Promise<TestApp> {
  const app = await newApp();
  app.server.house.points.book(app.learner.id, { bizType: 'admin_manual_recharge', cause: 1, change });
  await app.open('/pages/profile/avatar-frame');
  return app;
}

it('buys a frame, wears it for every page to see, and takes it off', async () => {
  const app = await withPoints(40);
  await app.tap('樱花，60积分');
  // 60 points less the 40 at hand leaves 20 to go.
  expect(app.text()).toMatch(/樱花 · 预览.*还差 20 积分.*积分不足/);
  await app.tap('新年达摩');
  expect(app.text()).toContain('暂不可兑换');

  await app.tap('新芽');
  // Declines the first question, which must keep the request from being sent. The second tap finds
  // no queued answer and goes through.
  app.phone.modalAnswers.push(false);
  await app.tap('30 积分兑换');
  expect(app.phone.asked('/avatar_frame/redeem')).toEqual([]);
  await app.tap('30 积分兑换');
  await app.tap('立即佩戴');
  await app.tap('已拥有');
  // 40 - 30 leaves 10 points. The list of owned frames has no place for the one that was too dear.
  expect(app.text()).toMatch(/新芽 · 使用中.*可用积分 10.*正在使用/);
  expect(app.text()).not.toContain('樱花');
  expect(app.storage.get('userInfo')).toMatchObject({
    avatar_frame_url: '/static/frames/sprout.png',
    avatar_frame_selection: { source: 'catalog', id: 1 },
  });

  const { fetchShareProfile } = await import('../../../utils/share/shareProfile');
  // Both start together: awaiting the fetch first would keep settle from running until the fetch
  // had ended.
  const [poster] = await Promise.all([fetchShareProfile(), app.settle()]);
  expect(poster.avatarFrame).toContain('/static/frames/sprout.png');

  await app.tap('停止使用头像框');
  expect(app.phone.toasts).toEqual(['兑换成功，可立即佩戴', '佩戴成功', '已停用']);
  expect(app.storage.get('userInfo')).toMatchObject({ avatar_frame_url: '' });
  expect(app.text()).toContain('选择一个头像框');
});

it('finds out that a frame was bought when the answer is lost', async () => {
  const app = await withPoints(100);
  // The server carries out the purchase and just its answer is lost, so the balance read
  // afterwards is 100 - 30 = 70 and the frame can be worn.
  app.network.fail('/avatar_frame/redeem', 'answer-lost');
  await app.tap('新芽');
  await app.tap('30 积分兑换');
  expect(app.phone.toasts).toEqual(['兑换结果未确认，请刷新查看']);
  expect(app.text()).toMatch(/可用积分 70.*立即佩戴/);
});

it('spends nothing of somebody who logged in while the question was open', async () => {
  const app = await withPoints(100);
  // Changes the account while the dialog is open and then confirms, so the consent belongs to a
  // learner who is no longer logged in.
  app.phone.platform.ui.modal = async () => {
    app.logIn(app.server.learner());
    return { confirm: true, cancel: false };
  };
  await app.tap('新芽');
  await app.tap('30 积分兑换');
  expect([app.phone.toasts, app.phone.asked('/avatar_frame/redeem')]).toEqual([['登录状态已变化，请重新确认兑换'], []]);
  expect(app.text()).toContain('可用积分 0');
});
