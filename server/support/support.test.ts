import { expect, it } from 'vitest';
import type { SupportHistory, SupportMessage, SupportUnread } from '../../contract/support';
import { testServer } from '../testing';

it('answers at once, and lets the unread count follow what a person answers later', async () => {
  const { learner, house, clock } = await testServer();
  const phone = learner();
  const message = { content: '单词没有声音', request_id: 'support_1_a', attachment_ids: [] };
  const sent = await phone.post<SupportMessage>('/support/send', message);
  expect(sent.data).toMatchObject({ content: '单词没有声音', status: 'pending', replies: [] });
  expect(sent.data.reply).not.toBe('');
  await phone.post('/support/send', { content: '怎样获得积分？', request_id: 'support_2_b', question_id: 6 });
  expect(house.support.open()).toMatchObject([{ id: sent.data.id, content: '单词没有声音' }]);

  const unread = async () => (await phone.get<SupportUnread>('/support/unreadCount')).data.unread_count;
  expect(await unread()).toBe(0);
  clock.pass({ hours: 1 });
  house.support.answer(sent.data.id, '请再点一次喇叭');
  house.support.answer(sent.data.id, '现在好了吗？');
  expect(await unread()).toBe(2);
  expect((await phone.get('/notification/unreadCount')).data).toEqual({
    total: 3,
    by_category: { reply: 2, notice: 1 },
  });
  expect(house.support.open()).toEqual([]);

  const { list, total, read_cursor: cursor } = (await phone.get<SupportHistory>('/support/history')).data;
  expect(total).toBe(2);
  expect(list[1]).toMatchObject({
    status: 'replied',
    replies: [{ content: '请再点一次喇叭' }, { content: '现在好了吗？' }],
  });

  house.support.answer(sent.data.id, '又想到一点');
  const read = await phone.post('/support/markRead', { up_to_id: cursor });
  expect(read.data).toMatchObject({ affected: 2, unread_count: 1, latest_notification_id: cursor + 1 });
  expect((await learner().post('/support/markRead')).data).toMatchObject({ affected: 0 });
  expect(await unread()).toBe(1);
});

it('takes a message once, however often the phone repeats it', async () => {
  const { learner } = await testServer();
  const [phone, other] = [learner(), learner()];
  const send = (body: object, from = phone) =>
    from.post<SupportMessage>('/support/send', { request_id: 'r1', content: '你好', ...body });
  const first = await send({});
  expect(await send({})).toEqual(first);
  expect(await send({ content: '另一条' })).toMatchObject({ code: 0, msg: '消息已发送，请刷新后查看' });
  expect((await send({}, other)).data.id).not.toBe(first.data.id);
  expect((await phone.get<SupportHistory>('/support/history')).data.total).toBe(1);

  // A refused message leaves no receipt behind: it may be sent again when it is right.
  expect(await send({ request_id: 'r2', content: ' ' })).toMatchObject({ code: 0 });
  expect(await send({ request_id: 'r2', content: '好了' })).toMatchObject({ code: 1 });
});

it('pages through older messages, newest first', async () => {
  const { learner } = await testServer();
  const phone = learner();
  for (const content of ['一', '二', '三']) await phone.post('/support/send', { content, request_id: content });
  const page = async (number: number) =>
    (await phone.get<SupportHistory>('/support/history', { page: number, pageSize: 2 })).data.list.map(
      (m) => m.content,
    );
  expect([await page(1), await page(2)]).toEqual([['三', '二'], ['一']]);
});
