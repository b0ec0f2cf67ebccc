// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newApp, type TestApp } from './openApp';

const commentsOf = (app: TestApp): string =>
  `/pages/word/comments?id=${app.server.house.dictionary.named('猫', 'ねこ')?.id}`;

async function comment(app: TestApp, text: string): Promise<void> {
  await app.tap('写下你的评论');
  await app.fill('说点什么', text);
  await app.tap(/发布|发送/);
}

// A lost answer differs from a lost request: the server has already done the work, so the comment
// is there although the phone saw a failure.
it.each([
  { fault: 'request-lost', kept: false },
  { fault: 503, kept: false },
  { fault: 'answer-lost', kept: true },
] as const)('after $fault and a restart the server has the comment: $kept', async ({ fault, kept }) => {
  const app = await newApp();
  await app.open(commentsOf(app));
  // The lookahead spares the list request, which would otherwise use up the single fault before
  // the comment is posted.
  app.network.fail(/\/comment\/(?!list)/, fault);
  await comment(app, '很可爱');
  // Without the restart, text still in the page's memory could pass for a comment that the server
  // has.
  await app.restart(commentsOf(app));
  expect(app.text().includes('很可爱')).toBe(kept);
});

it('lets a delayed answer arrive when its time has passed, and a held one time out', async () => {
  const app = await newApp();
  app.network.fail('/comment/list', { delayMs: 5000 });
  await app.open(commentsOf(app));
  // Opening lets no time pass, so 4999 + 1 ms meets the delay of 5000 exactly.
  await app.pass({ ms: 4999 });
  expect(app.text()).not.toContain('还没有评论');
  await app.pass({ ms: 1 });
  expect(app.text()).toContain('还没有评论');

  // The release function is dropped, so only a timeout can end this loading.
  app.network.hold('/comment/list');
  await app.tap('最热');
  await app.pass({ seconds: 30 });
  expect(app.text()).toContain('加载超时');
});

it('starts cold on the first tab, from which real pages open', async () => {
  const app = await newApp();
  await app.launch();
  expect(app.address()).toBe('/pages/index/index');
  expect(app.phone.asked('/user/index')).not.toHaveLength(0);
  await app.tap('资讯');
  expect(app.address()).toBe('/pages/shop/home');
});
