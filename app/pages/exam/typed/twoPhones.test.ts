// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newApp, type TestApp } from '../../../testing/openApp';
import { sha256Text } from '../../../utils/text/sha256';
import { passGuide, questionsOnServer, sessionOf } from '../doing/testing';

/**
 * Each row has a name for the test title, the page address and the label of the field to fill. The
 * later tests take the essay page as `pages[1][1]`.
 */
const pages = [
  ['gap', 'gaokao-cloze1?source=gaokao&paper_id=61&section_code=cloze&question=51', '请输入该空'],
  ['essay', 'gaokao-essay?source=gaokao&paper_id=61&section_code=writing', '我的作文'],
  ['translation', 'kaoyan-translate?paper_id=71&section_code=translation', '你的译文'],
] as const;

const typed = (app: TestApp) => app.root().querySelector<HTMLInputElement>('textarea, input[lang]')!.value;

/** The page on the phone in hand, and another phone of the same learner. */
async function atTwoPhones(page: string) {
  const app = await newApp();
  const { sessions } = app.server.house;
  // A second login of the same learner, so that `other` can write into the same practice session
  // without going through the app.
  const login = sessions.begin(app.learner.id, { type: 'mobile', device: 'Test', ip: '' });
  const other = app.server.caller(login);
  const enter = async () => {
    await app.open(`/pages/exam/${page}&mode=full`);
    await app.pass({ seconds: 1 });
  };
  await app.launch();
  await enter();
  await passGuide(app);
  const session = sessionOf(app);
  // Read once at the start, so `onServer` still finds this question after the app has moved to the
  // score page.
  const { question_item_id } = app.state<{ question: { question_item_id: number } }>().question;
  const onServer = async () =>
    (await questionsOnServer(app, session)).find((row) => row.question_item_id === question_item_id)!.user_answer;
  const writeThere = async (user_answer: string) => {
    // The hash names the text that this write builds on. Taken from what the server holds right
    // now, it makes the other phone a proper continuation, and leaves the phone in hand with an
    // outdated base.
    const continues = sha256Text(await onServer());
    await other.post('/practice/answerSubmitV2', { session_id: session, question_item_id, user_answer, continues });
  };
  return { app, enter, onServer, writeThere };
}

it.each(pages)(
  'a %s that was continued elsewhere is taken over, or the learner chooses',
  async (_what, page, field) => {
    const { app, onServer, writeThere } = await atTwoPhones(page);
    const write = async (text: string) => {
      await app.fill(field, text);
      await app.pass({ seconds: 1 });
    };
    await write('春。');
    await writeThere('春。夏。');
    // Nothing unsent is on this phone, so the other text replaces the field without a question.
    await app.pass({ seconds: 6 });
    expect(typed(app)).toBe('春。夏。');
    await write('春。夏。秋。');
    expect(await onServer()).toBe('春。夏。秋。');

    // This phone still builds on `春。夏。秋。` while the server has gone on to `春。雨。`. Its next text is
    // therefore not stored, and both versions are offered.
    await writeThere('春。雨。');
    await write('春。夏。秋。冬。');
    expect(await onServer()).toBe('春。雨。');
    expect(app.text()).toMatch(/本机（8 字） 春。夏。秋。冬。 另一台设备（4 字） 春。雨。/);
    await app.tap('保留本机的');
    expect([typed(app), await onServer()]).toEqual(['春。夏。秋。冬。', '春。夏。秋。冬。']);

    await writeThere('風。');
    await write('雪。');
    await app.tap('用另一台的');
    // The wait gives a rejected `雪。` time to turn up on the server, if it were still queued.
    await app.pass({ seconds: 10 });
    expect([typed(app), await onServer()]).toEqual(['風。', '風。']);
  },
);

it('keeps a text that was written without a network on its phone until its paper is opened again', async () => {
  const { app, enter, onServer, writeThere } = await atTwoPhones(pages[1][1]);
  app.network.offline = true;
  await app.fill('我的作文', '地铁里写的。');
  // Starting the app again drops what was in memory, so the text can only come back from storage.
  await app.launch();
  await writeThere('家里写的。');
  await app.pass({ minutes: 5 });
  app.network.mend();
  await app.pass({ seconds: 20 });
  // The essay page is not open now, so the conflict stays silent and the server keeps the other
  // text.
  expect([await onServer(), app.text()]).toEqual(['家里写的。', expect.not.stringContaining('两台设备')]);
  await enter();
  expect([typed(app), app.text()]).toEqual(['地铁里写的。', expect.stringContaining('家里写的。')]);
  await app.tap('保留本机的');
  expect(await onServer()).toBe('地铁里写的。');
});

it('adds a text that waited for a choice when its paper is over', async () => {
  const { app, onServer, writeThere } = await atTwoPhones(pages[1][1]);
  const session = sessionOf(app);
  app.network.offline = true;
  await app.fill('我的作文', '地铁里写的。');
  await app.launch();
  await writeThere('家里写的。');
  app.network.mend();
  await app.pass({ seconds: 20 });
  // Hands the paper in past the page, while this phone's text is still waiting for a choice.
  await app.learner.post('/practice/submit', { session_id: session });
  await app.open(`/pages/exam/score?session_id=${session}`);
  await app.pass({ seconds: 10 });
  // With the paper over there is no choice left to offer: the server's text stands first, then an
  // empty line, then the text that waited.
  expect(await onServer()).toBe('家里写的。\n\n地铁里写的。');
});

it('adds a text that was written in time to a paper that has ended, beside that of the other phone', async () => {
  const { app, onServer, writeThere } = await atTwoPhones(pages[1][1]);
  const { examTimerDeadline } = app.state<{ examTimerDeadline: number }>();
  // Moves the clock to one minute before the deadline, so that both texts are written in time; the
  // ten minutes below then run past it.
  app.skip({ ms: examTimerDeadline - Date.now() - 60_000 });
  app.network.offline = true;
  await app.fill('我的作文', '地铁里写的。');
  await writeThere('家里写的。');
  await app.pass({ minutes: 10 });
  // Without a network the hand-in cannot go through, so the page is still the essay and its field
  // can still be filled.
  expect(app.address()).toContain('gaokao-essay');
  await app.fill('我的作文', '地铁里写的。完。');
  app.network.mend();
  await app.pass({ seconds: 20 });
  expect(app.address()).toContain('/pages/exam/score');
  expect(await onServer()).toBe('家里写的。\n\n地铁里写的。完。');
});

it('does not take a word that was being composed for a continuation of what came from elsewhere meanwhile', async () => {
  const { app, onServer, writeThere } = await atTwoPhones(pages[1][1]);
  const field = app.root().querySelector('textarea')!;
  field.dispatchEvent(new Event('compositionstart'));
  await writeThere('夏。');
  await app.pass({ seconds: 12 });
  // The value is set with no input event, as the page is to learn of it only when the composition
  // ends. By then `夏。` has arrived, but `春。` was begun on an empty field and does not continue it.
  field.value = '春。';
  field.dispatchEvent(new Event('compositionend'));
  await app.pass({ seconds: 2 });
  expect([await onServer(), app.text()]).toEqual(['夏。', expect.stringContaining('两台设备')]);
});

it('asks when the word that is being composed is finished', async () => {
  const { app, writeThere } = await atTwoPhones(pages[1][1]);
  const field = app.root().querySelector('textarea')!;
  app.network.offline = true;
  await app.fill('我的作文', '春。');
  await writeThere('夏。');
  field.dispatchEvent(new Event('compositionstart'));
  app.network.mend();
  await app.pass({ seconds: 12 });
  // The network has been back for 12 seconds, but a question now would break into the unfinished
  // word.
  expect(app.text()).not.toContain('两台设备');
  field.dispatchEvent(new Event('compositionend'));
  await app.pass({ seconds: 6 });
  expect(app.text()).toContain('两台设备');
});

it('keeps the last text of one phone when a request arrives that has outlived its app', async () => {
  const { app, enter, onServer } = await atTwoPhones(pages[1][1]);
  // Holds back the request with `春。` so that it can be let through after the newer text.
  const release = app.network.hold('/practice/answerSubmitV2', 'request');
  await app.fill('我的作文', '春。');
  await app.pass({ seconds: 2 });
  await app.launch();
  await enter();
  await app.fill('我的作文', '春。夏。');
  await app.pass({ seconds: 3 });
  // The old request now comes last. Its text must not replace `春。夏。`, either on the server or in
  // the field.
  release();
  await app.pass({ seconds: 20 });
  expect([typed(app), await onServer()]).toEqual(['春。夏。', '春。夏。']);
});
