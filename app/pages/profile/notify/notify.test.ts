// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newApp, type TestApp } from '../../../testing/openApp';
import type MessageCenterPage from '../notify.vue';

const PAGE = '/pages/profile/notify';

const page = (app: TestApp) => app.state<InstanceType<typeof MessageCenterPage>>();

/**
 * Adds the replies before any page is open, numbered so that rows can be told apart. The caller
 * opens the page itself.
 */
async function withReplies(count: number): Promise<TestApp> {
  const app = await newApp();
  for (let number = 1; number <= count; number++) {
    const reply = { category: 'reply', bizType: 'feedback_reply', content: `答复${number}。` } as const;
    app.server.house.notifications.add(app.learner.id, reply);
  }
  return app;
}

it('opens a reply of the customer service whole, marks it read and leads on to the chat', async () => {
  const app = await newApp();
  const { support } = app.server.house;
  support.answer(support.send(app.learner.id, { content: '你好', request_id: 'one' }).id, '请问有什么问题？');
  await app.open(PAGE);
  // The second unread message is the welcome notice that a new learner already has.
  expect(app.controls('全部，2条未读')).toHaveLength(1);
  await app.tap('官方回复，客服回复了你的咨询，未读');
  expect(app.text()).toMatch(/2026年1[12]月\d+日.*请问有什么问题？.*前往客服会话查看/);
  expect(support.unread(app.learner.id).unread_count).toBe(0);

  // The address of the detail page is kept and opened once more after going back: it then shows
  // the empty state and not the message.
  const address = app.address();
  await app.pressBack();
  expect(app.controls(/官方回复，0条未读|咨询，已读/)).toHaveLength(2);
  await app.open(address);
  expect(app.text()).toContain('暂无消息内容');
});

// Either 30,001 ms pass between storing the message and opening it, or another learner logs in
// meanwhile. Both must end at the request to go back to the message centre.
it.each(['too late', 'to another login'])('hands no message over %s', async (how) => {
  const app = await newApp();
  await app.open(PAGE);
  const { storeNotificationHandover } = await import('../../../utils/messages/handover');
  const key = storeNotificationHandover(page(app).messages.rows[0]!);
  if (how === 'too late') app.skip({ ms: 30_001 });
  else app.logIn(app.server.learner());
  await app.open(`/pages/profile/notify-detail?detailKey=${key}`);
  expect(app.text()).toContain('请返回消息中心重新打开');
});

it('gives a message its dot back when the server could not be told', async () => {
  const app = await withReplies(1);
  await app.open(PAGE);
  const list = page(app);
  app.network.fail('/notification/read');
  await app.tap('我们已回复，未读');
  // The row is unread again and the counts are back too: 2 in all, made of 1 reply and 1 notice.
  expect([list.messages.rows[0]?.unread, list.unreadCounts]).toEqual([true, { all: 2, reply: 1, notice: 1 }]);
});

it('shows the rows of the tab that was chosen last, and no empty list for one that failed', async () => {
  const app = await withReplies(2);
  await app.open(PAGE);
  // The list of replies is held back while the list of notices fails. When the replies arrive
  // late, the tab has moved on, so they must not appear; nor may 暂无, since a failed load doesn't
  // prove an empty list.
  const release = app.network.hold('/notification/list');
  await app.tap(/^官方回复，\d/);
  app.network.fail('/notification/list');
  await app.tap(/^官方通知，\d/);
  release();
  await app.settle();
  expect(app.text()).not.toMatch(/答复|暂无/);
  await app.tap('重新加载');
  expect(app.text()).toMatch(/欢迎来到 Varnelo.*没有更多消息了/);
});

// The 130 replies and the welcome notice make 131 messages, deleted as 100 and 31. With `lost: 2`
// the second request fails and 31 stay; `lost: 0` matches no request, because the count starts at
// 1.
it.each([
  { lost: 0, toast: '已删除131条消息', left: 0 },
  { lost: 2, toast: '网络请求失败', left: 31 },
])('deletes all loaded pages in hundreds, and shows the $left that are left', async ({ lost, toast, left }) => {
  const app = await withReplies(130);
  await app.open(PAGE);
  // Selecting all takes only the rows that are loaded, so every page has to be fetched first.
  while (page(app).messages.hasMore) await Promise.all([page(app).fetchMessages('next'), app.settle()]);
  let requests = 0;
  app.network.faultOf = (path) => (path === '/notification/delete' && ++requests === lost ? 'request-lost' : undefined);
  await app.tap('管理消息');
  await app.tap('全选已加载消息');
  await app.tap('删除已选131条消息');
  // Managing stays on while messages are left, so that the learner can try again.
  expect([requests, app.phone.toasts, page(app).messages.total, page(app).managing]).toEqual([
    2,
    [toast],
    left,
    left > 0,
  ]);
});
