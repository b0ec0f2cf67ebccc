/*
 * Drives the support service over HTTP as learners and directly as staff, through house.support or
 * the operator commands, against a server made afresh for each test. Staff answers become
 * notifications, so the tests compare the history, the unread count and the list of open messages
 * after each step. Message ids and the read cursor are taken from earlier answers, which makes the
 * order of calls part of each test.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import type { SupportHistory, SupportMessage, SupportUnread } from '../../contract/support';
import { testServer } from '../testing';
import { supportCommands } from './commands';

it('answers at once, and lets the unread count follow what a person answers later', async () => {
  const { learner, house, clock } = await testServer();
  const phone = learner();
  const message = { content: '单词没有声音', request_id: 'support_1_a', attachment_ids: [] };
  const sent = await phone.post<SupportMessage>('/support/send', message);
  expect(sent.data).toMatchObject({ content: '单词没有声音', status: 'pending', replies: [] });
  expect(sent.data.reply).not.toBe('');
  await phone.post('/support/send', { content: '怎样获得积分？', request_id: 'support_2_b', question_id: 6 });
  // The second message carries a question_id whose automatic answer settles it at once, so only
  // the first one waits for a person.
  expect(house.support.open()).toMatchObject([{ id: sent.data.id, content: '单词没有声音' }]);

  const unread = async () => (await phone.get<SupportUnread>('/support/unreadCount')).data.unread_count;
  // An automatic answer is stored with the message and adds no notification, hence zero.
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
  // The newest message comes first, so index 1 is the one sent first.
  expect(list[1]).toMatchObject({
    status: 'replied',
    replies: [{ content: '请再点一次喇叭' }, { content: '现在好了吗？' }],
  });

  // This answer comes after the history was read, so its notification lies beyond the cursor.
  // Marking up to the cursor must read the two answers already seen and leave this one unread.
  house.support.answer(sent.data.id, '又想到一点');
  const read = await phone.post('/support/markRead', { up_to_id: cursor });
  expect(read.data).toMatchObject({ affected: 2, unread_count: 1, latest_notification_id: cursor + 1 });
  expect((await learner().post('/support/markRead')).data).toMatchObject({ affected: 0 });
  expect(await unread()).toBe(1);
});

it('takes a message once, however often the phone repeats it', async () => {
  const { learner } = await testServer();
  const [phone, other] = [learner(), learner()];
  // The body is spread last, so a test can replace either default. The sender changes only through
  // the second argument.
  const send = (body: object, from = phone) =>
    from.post<SupportMessage>('/support/send', { request_id: 'r1', content: '你好', ...body });
  const first = await send({});
  expect(await send({})).toEqual(first);
  expect(await send({ content: '另一条' })).toMatchObject({ code: 0, msg: '消息已发送，请刷新后查看' });
  // Receipts belong to a learner: the same request_id from another phone makes a new message.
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

it('lets one answer or one closing settle what a learner has open, and nothing of others', async () => {
  const { house, learner } = await testServer();
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  const operator = (command: string, ...words: string[]): string[] => {
    log.mockClear();
    // The return value is dropped, but an error thrown by the command still passes through, which
    // the check on a repeated answer needs.
    void supportCommands[`support ${command}`]!.run(house, ...words);
    return log.mock.calls.flat().map(String);
  };
  const [flooder, asker] = [learner(), learner()];
  // The content doubles as request_id, so each differing text counts as a new request.
  const write = ({ id }: typeof asker, content: string): string =>
    String(house.support.send(id, { content, request_id: content }).id);
  const question = write(asker, '登录不了');
  // With the asker's question 102 messages are open. Page 1 holds that question and 1 to 99, which
  // leaves 100 and 101 for page 2.
  for (let count = 1; count <= 101; count += 1) write(flooder, `第${count}条`);
  expect(operator('list').at(-1)).toBe('More is on page 2.');
  const [next, last] = operator('list', '2');
  expect([next, last]).toEqual([expect.stringContaining('第100条'), expect.stringContaining('第101条')]);

  // A listed line starts with the message id. The 102 lines printed are the one that confirms the
  // sending and the flooder's 101 messages.
  const settled = operator('answer', last!.split(' ')[0]!, '请不要刷屏');
  expect([settled.length, settled[0]]).toEqual([
    102,
    expect.stringMatching(new RegExp(`^Sent to .*\\(${flooder.id}\\)`)),
  ]);
  expect(() => operator('answer', last!.split(' ')[0]!, '请不要刷屏')).toThrow('has this answer already');
  // The repeated answer was refused before a notification was added, so the count stays at one.
  expect(house.support.unread(flooder.id).unread_count).toBe(1);
  expect(operator('list')).toEqual([expect.stringContaining('登录不了')]);
  expect(operator('close', question)).toEqual(['Settled:', expect.stringContaining('登录不了')]);
  expect(operator('list')).toEqual(['Nothing is there.']);
});
