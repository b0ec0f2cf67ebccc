/*
 * Tests the message centre: its list, the operator's commands that write to it, the settings and
 * the daily reminder. Learners act through the HTTP routes, while the operator's side calls the
 * house or the commands directly. Each test has its own server, and time moves only where the test
 * passes it on. A new learner starts with one welcome notice, which therefore counts in lists and
 * totals.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { NotificationRow } from '../../contract/message';
import { feedbackCommands } from '../feedback/commands';
import { pointsCommands } from '../points/commands';
import { firstWords, scheduleWords } from '../review/testing';
import { type TestLearner, testServer } from '../testing';
import { messageCommands } from './commands';

const listOf = async (learner: TestLearner, query = {}) =>
  (await learner.get<{ list: NotificationRow[]; total: number }>('/notification/list', query)).data;

const titlesOf = async (learner: TestLearner) => (await listOf(learner)).list.map(({ title }) => title);

const WELCOME = '欢迎来到 Varnelo';

describe('messages', () => {
  it('are listed newest first, and read and deleted by their learner alone', async () => {
    const { house, learner } = await testServer();
    const [me, other] = [learner(), learner()];
    const ids = ['一', '二', '三'].map((content) =>
      house.notifications.add(me.id, { category: 'reply', bizType: 'feedback_reply', content }),
    );
    // Newest first, three messages in pages of two are 三 and 二, then 一 alone.
    expect(await listOf(me, { category: 'reply', page: 2, page_size: 2 })).toMatchObject({
      total: 3,
      list: [{ content: '一', is_read: 0 }],
    });

    // Reading somebody else's message is refused, while deleting it is answered as done with
    // nothing affected.
    expect((await other.post('/notification/read', { id: ids[0] })).code).toBe(0);
    expect((await other.post('/notification/delete', { ids })).data).toEqual({ affected: 0 });
    expect(await titlesOf(other)).toEqual([WELCOME]);
    // A list of 101 ids is refused as a whole, though all are the same. The message is still there
    // to be read below.
    expect((await me.post('/notification/delete', { ids: Array(101).fill(ids[0]) })).code).toBe(0);

    await me.post('/notification/read', { id: ids[0] });
    // An id given twice counts once, and an unknown one is passed over.
    expect((await me.post('/notification/delete', { ids: [ids[1], ids[1], 999] })).data).toEqual({ affected: 1 });
    // With 一 read and 二 deleted, 三 and the welcome are left unread.
    expect((await me.get('/notification/unreadCount')).data).toEqual({
      total: 2,
      by_category: { reply: 1, notice: 1 },
    });
  });

  it('of the customer service count there no more once read or deleted, and stay in the chat', async () => {
    const { house, learner } = await testServer();
    const me = learner();
    const { id } = house.support.send(me.id, { content: '你好', request_id: 'one' });
    for (const text of ['在的', '请说']) house.support.answer(id, text);
    // The list has the newest first, so the later answer is taken out before the earlier.
    const [second, first] = (await listOf(me, { category: 'reply' })).list;
    await me.post('/notification/read', { id: first!.id });
    await me.post('/notification/delete', { ids: [second!.id] });
    // One answer was read and the other deleted, and both have left the count of the chat, whose
    // history still shows them.
    expect((await me.get('/support/unreadCount')).data).toMatchObject({ unread_count: 0 });
    expect((await me.get('/support/history')).data).toMatchObject({
      list: [{ replies: [{ content: '在的' }, { content: '请说' }] }],
    });
  });

  it("bring the operator's answers, rewards and notices", async () => {
    // The commands print what they did. The log is silenced, and restored even if the test fails.
    const log = vi.spyOn(console, 'log').mockImplementation(() => {});
    onTestFinished(() => log.mockRestore());
    const { house, learner } = await testServer();
    const [me, other] = [learner(), learner()];
    const commands = { ...feedbackCommands, ...messageCommands, ...pointsCommands };
    const run = async (name: keyof typeof commands, ...words: string[]) => commands[name]!.run(house, ...words);
    await me.post('/feedback/submit', { type: 'other', content: '例句有错字' });
    await me.post('/feedback/consultation', {
      name: '李',
      contact: 'li1234',
      japanese_level: 'N3',
      plan_time: '1年内',
    });

    await run('feedback answer', '1', '+20', '已改正');
    // A feedback is rewarded once. The second try fails and leaves neither message nor points, as
    // the list and the balance below show.
    await expect(run('feedback answer', '1', '+20', '再谢')).rejects.toThrow('rewarded before');
    // Typed twice, it arrives once.
    for (let time = 0; time < 2; time++) await run('feedback answer', '2', '明天联系你');
    // The first has broken off, and its rest is sent.
    await run('notice send', other.mobile, '维护', '今晚维护');
    await run('notice send', 'all', '维护', '今晚维护');
    await run('points grant', other.mobile, '7');
    // Refused before points move, so the balances below come from the reward of 20 and the grant
    // of 7 alone.
    await expect(run('points grant', 'all', '-5')).rejects.toThrow('no number of points');

    expect((await listOf(me)).list).toMatchObject([
      { title: '维护', category: 'notice' },
      { biz_type: 'study_abroad_reply', content: '明天联系你' },
      { biz_type: 'feedback_reply', content: expect.stringMatching(/^已改正.*20 积分/s) },
      { title: WELCOME },
    ]);
    // One notice, although both runs were meant for this learner too.
    expect(await titlesOf(other)).toEqual(['维护', WELCOME]);
    expect([me, other].map(({ id }) => house.points.balance(id))).toEqual([20, 7]);
  });
});

it('settings take only the fields that are given, and no quiet time without length', async () => {
  const { learner } = await testServer();
  const me = learner();
  const saved = async (path: string, patch: Record<string, unknown>) => me.post(path, patch);

  // The field allow_notification belongs to another page. Sent here it has no effect, and below it
  // is still 1.
  await saved('/reminder/settingSave', { remind_time: '07:30', allow_notification: 0 });
  // An empty remind_days is a value of its own and clears the days, unlike a field left out. The
  // time from the save before stays.
  expect((await saved('/reminder/settingSave', { remind_days: '' })).data).toEqual({
    setting: { is_enabled: 0, remind_time: '07:30', remind_days: '', rest_remind: 0, review_remind: 1 },
  });
  // The day ends before 24:00, so that is no time.
  expect((await saved('/reminder/settingSave', { remind_time: '24:00' })).code).toBe(0);
  // Only the end is sent, and it equals the stored start, so the quiet time would have no length.
  expect((await saved('/notification/settingSave', { dnd_enabled: 1, dnd_end: '22:30' })).msg).toBe(
    'dnd_time_range_invalid',
  );
  // The refusal undid the whole request: dnd_enabled, which was fine by itself, is not kept
  // either.
  expect((await me.get('/notification/settingGet')).data).toMatchObject({
    setting: { allow_notification: 1, dnd_enabled: 0, dnd_end: '08:00' },
  });
  await saved('/user/notifySettingSave', { pk_notify: 0 });
  expect((await me.get('/user/notifySettingGet')).data).toEqual({ setting: { pk_notify: 0, team_notify: 1 } });
  // Another learner still has the defaults.
  expect((await learner().get('/reminder/settingGet')).data).toMatchObject({ setting: { remind_time: '20:00' } });
});

it('the reminder comes once, after its time, on chosen days without study', async () => {
  const { house, clock, learner } = await testServer({ shipped: true });
  const [me, off] = [learner(), learner()];
  const reminders = async (of = me) =>
    (await listOf(of)).list.filter(({ title }) => title === '学习提醒').map(({ content }) => content);
  // One word is due for review, which the text of the reminder counts.
  scheduleWords(house, me.id, firstWords(house, 1));
  // The tests begin on a Tuesday at four in the morning.
  await me.post('/reminder/settingSave', { is_enabled: 1, remind_time: '04:01', remind_days: '2,3,5' });
  // This learner sets a time that has passed but never turns the reminder on, and so must get
  // none.
  await off.post('/reminder/settingSave', { remind_time: '03:00' });
  expect(await reminders()).toEqual([]);
  clock.pass({ minutes: 1 });
  // Looking at the list is enough to have a due reminder sent. The second look must not send
  // another.
  await reminders();
  expect(await reminders()).toEqual([expect.stringContaining('1 个单词')]);

  // Now it is Wednesday at 04:01, a chosen day, but an answer is recorded as study, so no reminder
  // is due.
  clock.pass({ days: 1 });
  house.studyEvents.add(me.id, { kind: 'answers', amount: 1 });
  // With the review part turned off, Friday's text must not speak of 复习.
  await me.post('/reminder/settingSave', { review_remind: 0 });
  // Wednesday had study and Thursday is not chosen. Friday's is sent by the server's own round, while nobody looks.
  for (let day = 0; day < 3; day++) {
    // The rounds fall on Wednesday, Thursday and Friday, each at 04:01, and the clock ends on
    // Saturday, which is not chosen. So the last look sends nothing itself.
    await house.reminders.sendAllDue();
    clock.pass({ days: 1 });
  }
  // One that was not read makes way for the next.
  expect(await reminders()).toEqual([expect.not.stringContaining('复习')]);
  expect(await reminders(off)).toEqual([]);
});
