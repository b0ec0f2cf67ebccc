// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newApp, type TestApp } from '../../../testing/openApp';

const HOME = '/pages/profile/index';

/**
 * Books the study on the server before the page opens; the figures expected below follow from
 * these amounts.
 */
async function afterStudy(): Promise<TestApp> {
  const app = await newApp();
  const study = { words: 12, learned: 12, dictations: 3 } as const;
  // Object.entries gives the keys as plain strings, which is why the kind is cast back.
  for (const [kind, amount] of Object.entries(study)) {
    app.server.house.studyEvents.add(app.learner.id, { kind: kind as keyof typeof study, amount });
  }
  return app;
}

it("shows the learner, today's tasks and what the study has earned, which the achievements agree with", async () => {
  const app = await afterStudy();
  app.network.fail('/user/todayTask');
  const arrive = app.network.hold('/points/account');
  await app.open(HOME);
  // While the account's answer is on hold, zeros would pass for real figures, so none may be on
  // the page.
  expect(app.text()).not.toMatch(/连续 0 天|0\/30|0 \/ 5,000/);
  arrive();
  await app.settle();
  expect(app.text()).not.toContain('0/30');
  // One load that fails hides nothing of the others.
  expect(app.text()).toMatch(/连续 1 天.*20 \/ 5,000 积分.*--\/30.*20分.*1项/);
  // Loads again what had failed: the dashes before the 30 become 12, and the dictations appear as
  // 3 of 5.
  await app.tap('重新加载');
  expect(app.text()).toMatch(/Lv\.1 ?日语学习中 · 连续 1 天.*ID: 0{7}1 ?20 \/ 5,000 积分/);
  expect(app.text()).toMatch(/12\/30.*0\/10.*3\/5.*20分.*第 1 名.*1项/);

  await app.tap('我的成就');
  // One of 24 is a little over 4%. The 12 words pass the goal of 10 and stand at 12 of the next
  // one's 100.
  expect(app.text()).toMatch(/1 已获得 ?24 全部 ?4% 完成率.*初识单词.*百词起步.*12\/100/);
  await app.tap('未解锁');
  expect(app.text()).not.toContain('初识单词');
  await app.tap('已获得');
  expect(app.text()).toMatch(/初识单词 ?学会 10 个单词$/);
});

it('shows a frame that was put on elsewhere at its next show', async () => {
  const app = await newApp();
  await app.open('/pages/index/index');
  // The frame is put on past the app, after the first page has loaded. The profile page doesn't
  // have it at its first show, but must on the return from another page.
  app.server.house.frames.grant(app.learner.id, 'koi');
  await app.learner.post('/avatar_frame/equip', { source: 'legacy', id: 202 });
  const isFramed = () => app.root().querySelector('img[src$="koi.png"]') !== null;
  await app.open(HOME);
  expect(isFramed()).toBe(false);
  await app.tap('关于我们');
  await app.pressBack();
  expect(isFramed()).toBe(true);
});

it('logs out at once, and the request still carries the login', async () => {
  const app = await newApp();
  await app.open(HOME);
  // The answer to the logout stays on hold, so the page and the storage must change without it.
  app.network.hold('/user/logout');
  await app.tap('退出登录');
  await app.tap('确定');
  expect([app.address(), app.storage.get('token')]).toEqual(['/pages/login/index', undefined]);
  // A 401 proves that the server ended the session, so the request had the token with it although
  // the phone had dropped its copy.
  expect((await app.learner.get('/user/index')).code).toBe(401);
});
