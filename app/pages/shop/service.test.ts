// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { lastToast, newApp, openApp, type TestApp } from '../../testing/openApp';
import { answerRows } from './service/chatRows';

const CHAT = '/pages/shop/service';
const RETRY = '发送失败，点击重试';

const log = (app: TestApp): string => app.root().querySelector('[role="log"]')!.textContent;
/**
 * A text that occurs twice splits the log into three parts, hence the minus one.
 */
const timesShown = (app: TestApp, text: string): number => log(app).split(text).length - 1;
const onServer = ({ server, learner }: TestApp) =>
  server.house.support.history(learner.id, { limit: 99, offset: 0 }).list;
/**
 * The text doubles as the request id, so messages within one test need different texts to count as
 * different ones.
 */
const write = ({ server, learner }: TestApp, content: string): number =>
  server.house.support.send(learner.id, { content, request_id: content }).id;

async function send(app: TestApp, text: string): Promise<void> {
  await app.fill('请展开讲讲', text);
  await app.tap('发送');
}

/**
 * Coming back to the foreground makes an open chat load its history again, which the tests below
 * use as a reload.
 */
async function visitAnotherApp(app: TestApp): Promise<void> {
  await app.setForeground(false);
  await app.setForeground(true);
}

it('answers a hot question at once, keeps what was typed meanwhile, and shows mark-up as text', async () => {
  const app = await openApp(CHAT);
  // Typed before the hot question is tapped and sent after it, so the tap must leave the input
  // alone.
  await app.fill('请展开讲讲', '<b>在吗</b>');
  await app.tap('忘记密码怎么办');
  await app.tap('发送');
  // The tags can be found in textContent only if they were not turned into elements; the s flag
  // lets the pattern run across line breaks.
  expect(log(app)).toMatch(/忘记密码怎么办.*手机验证码.*<b>在吗<\/b>.*留言已收到/s);
});

it('shows a reply on the tab, the buttons and under the bell until it is read, and at once in the open chat', async () => {
  const app = await newApp();
  const { support, notifications } = app.server.house;
  const message = write(app, '在吗');
  await app.launch();
  await app.tap('资讯');
  support.answer(message, '在的');
  // Nothing is tapped here: the app has to notice the reply by itself within these 15 seconds.
  await app.pass({ seconds: 15 });
  const marks = () => app.root().querySelectorAll('[aria-label*="1条未读客服消息"]').length;
  const underBell = () => notifications.unread(app.learner.id).by_category.reply;
  expect([marks(), underBell()]).toEqual([2, 1]);

  await app.tap('联系客服');
  support.answer(message, '请讲');
  await app.pass({ seconds: 15 });
  // The reply read on opening and the one that came in while the chat was open stand there once
  // each; later loads must not repeat them.
  expect([timesShown(app, '在吗'), timesShown(app, '在的'), timesShown(app, '请讲')]).toEqual([1, 1, 1]);
  await app.pressBack();
  expect([marks(), underBell()]).toEqual([0, 0]);
});

it.each([
  { fault: 'request-lost', reloads: false },
  { fault: 'request-lost', reloads: true },
  { fault: 'answer-lost', reloads: false },
  { fault: 'answer-lost', reloads: true },
] as const)('neither loses nor doubles a message after $fault (reload: $reloads)', async ({ fault, reloads }) => {
  const app = await openApp(CHAT);
  app.network.fail('/support/send', fault);
  await send(app, '网络不好');
  expect(lastToast(app)).toBe('发送失败，请点击消息重试');
  if (reloads) await visitAnotherApp(app);
  // After a lost answer the reload brings the server's copy, which replaces the failed row and
  // leaves nothing to retry. In the other three cases the learner has to tap.
  if (!reloads || fault === 'request-lost') await app.tap(RETRY);
  expect([timesShown(app, '网络不好'), timesShown(app, '留言已收到'), timesShown(app, RETRY)]).toEqual([1, 1, 0]);
  // With the answer lost and no reload, the message is sent twice, yet the server must keep one.
  expect(onServer(app)).toHaveLength(1);
});

it('keeps a message through a reload that fails, but never for another login', async () => {
  const app = await openApp(CHAT);
  // The message is still under way when the reload fails, so it is known to this page alone.
  app.network.hold('/support/send', 'request');
  await send(app, '我的悄悄话');
  app.network.offline = true;
  await visitAnotherApp(app);
  expect(app.text()).toMatch(/客服信息暂时无法加载.*我的悄悄话.*发送失败/);

  app.network.mend();
  app.logIn(app.server.learner());
  await app.tap(RETRY);
  // The empty log shows that the words are gone for the new login; the one call counted is the
  // first learner's, so the retry sent nothing.
  expect([log(app), app.phone.asked('/support/send').length]).toEqual(['', 1]);
});

it.each(['before', 'after'])('sends a picture that is picked %s the page has come back', async (when) => {
  const app = await openApp(CHAT);
  let pick = (): void => {};
  app.phone.platform.files.chooseImages = () =>
    new Promise((resolve) => (pick = () => resolve({ paths: ['temp:a.png'] })));
  await app.tap('选择图片');
  await app.setForeground(false);
  if (when === 'before') pick();
  // Holding the history keeps the reload unfinished while the picture is sent; when it arrives
  // late, it must neither remove nor double the picture's row.
  const reloaded = app.network.hold('/support/history');
  await app.setForeground(true);
  // Where the picture was already picked, this call does nothing, because a promise settles only
  // once.
  pick();
  await app.settle();
  reloaded();
  await app.settle();
  expect(onServer(app)).toMatchObject([{ content: '', images: [expect.stringContaining('/uploads/')] }]);
  expect(app.root().querySelectorAll('[role="log"] img[alt="发送的图片"]')).toHaveLength(1);
});

it('comes to rest with an unread reply beyond the first page, and marks it read with its own page', async () => {
  const app = await newApp();
  const { support } = app.server.house;
  // With 31 messages the oldest lies beyond the first page, and so does the reply to it.
  const messages = Array.from({ length: 31 }, (_, at) => write(app, `第${at}条。`));
  support.answer(messages[30]!, '新的');
  support.answer(messages[0]!, '很早的那条');
  await app.open(CHAT);
  // The unread count can't reach 0 from the first page alone, which must not make the chat ask for
  // the history over and over.
  expect(app.phone.asked('/support/history').length).toBeLessThan(5);
  expect(support.unread(app.learner.id).unread_count).toBe(1);

  // One more message shifts the pages, so the older page may repeat 第1条。, which must still be
  // shown once.
  await send(app, '再来一条');
  await app.tap('查看更早的留言');
  expect([timesShown(app, '第1条。'), timesShown(app, '很早的那条')]).toEqual([1, 1]);
  expect(app.text()).not.toContain('查看更早的留言');
  expect(support.unread(app.learner.id).unread_count).toBe(0);
});

it('shows a guest the hot questions, and leads to the login', async () => {
  const app = await openApp(CHAT, { learner: null });
  await app.tap('怎样获得积分');
  // The tap leads to the login, and no history has been asked for on the way.
  expect([app.address(), app.phone.asked('/support/history')]).toEqual(['/pages/login/index', []]);
});

// Without auto_reply, an unreplied message has its `reply` read as automatic, at createtime. Once
// replied, the same field is the staff's, at replytime, and gives way to `replies` where there are
// any: 新 at 7 is shown, 旧 is not.
it.each([
  [{ reply: '自动' }, ['智能客服 自动 1']],
  [{ reply: '自动', auto_reply: '' }, []],
  [{ status: 'replied', reply: '人工', replytime: 5 }, ['客服回复 人工 5']],
  [{ status: 'replied', reply: '旧', replies: [{ content: '新', time: 7 }] }, ['客服回复 新 7']],
])('reads the answers of an older message %j', (message, rows) => {
  expect(answerRows({ createtime: 1, ...message }).map(({ name, text, time }) => `${name} ${text} ${time}`)).toEqual(
    rows,
  );
});
