// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { testPaperText } from '../../../../scripts/content/papers/testPaper';
import { TEST_PAPER, testPapers } from '../../../../server/exam/testExam';
import { requestsTo } from '../../../testing/exams';
import { lastToast, newApp, openApp, type TestApp } from '../../../testing/openApp';
import { answersOnServer, choose, jumpTo, passGuide, sessionOf, step } from '../doing/testing';

/**
 * Requests to this path are counted and made to fail, so that the sending of an answer is watched
 * apart from whatever else a page asks for.
 */
const SAVE = '/practice/answerSubmitV2';

/** Gaokao paper 61: choices 41–50, gaps 51–60, essays 61 and 62. Kaoyan paper 71: translations 41–45, essay 46. */
const pages = {
  gap: ['gaokao-cloze1?source=gaokao&paper_id=61&section_code=cloze&question=51', '请输入该空', 51],
  essay: ['gaokao-essay?source=gaokao&paper_id=61&section_code=writing', '我的作文', 61],
  translation: ['kaoyan-translate?paper_id=71&section_code=translation', '你的译文', 41],
} as const;

/**
 * The mode is joined with "&", so an address in `pages` must already have a query.
 */
const addressOf = (page: keyof typeof pages, mode = 'full') => `/pages/exam/${pages[page][0]}&mode=${mode}`;

/**
 * Reads the field on the screen, not the page's state, and throws when no such field is there: the
 * "!" checks nothing at run time.
 */
const typed = (app: TestApp) => app.root().querySelector<HTMLInputElement>('textarea, input[lang]')!.value;

/**
 * Has to come before a test types anything. It returns the app it was given, so that opening and
 * entering fit into one line.
 */
async function enter(app: TestApp): Promise<TestApp> {
  await passGuide(app);
  await app.pass({ seconds: 1 });
  return app;
}

describe.each(['gap', 'essay', 'translation'] as const)('a typed %s', (page) => {
  // The number is what `answersOnServer` puts before a text: a gap with 雨 is listed as "51雨".
  const [, field, number] = pages[page];

  it('is sent once after a pause, trimmed, while the field keeps what was typed', async () => {
    const app = await enter(await openApp(addressOf(page)));
    // No time passes between the two texts, so the second replaces the first before the pause is
    // over. The last space is what trimming takes away; the tags and the emoji must arrive
    // unchanged.
    for (const text of ['<b>雨', '<b>雨</b>🌧 ']) await app.fill(field, text);
    expect(requestsTo(app, SAVE)).toHaveLength(0);
    await app.pass({ seconds: 1 });
    expect(requestsTo(app, SAVE)).toHaveLength(1);
    expect(await answersOnServer(app)).toEqual([`${number}<b>雨</b>🌧`]);
    expect(typed(app)).toBe('<b>雨</b>🌧 ');
  });

  it('is reached also when nobody can say whether the paper is under way', async () => {
    const app = await newApp();
    // Set before the page is opened by hand, because `openApp` would have opened it with a working
    // network.
    app.network.fail('/practice/sessionOngoing', 503);
    await app.open(addressOf(page));
    await enter(app);
    expect(typed(app)).toBe('');
  });

  it('survives a restart straight after its last key, without a network', async () => {
    const app = await enter(await openApp(addressOf(page)));
    app.network.fail(SAVE, 'request-lost', 99);
    await app.fill(field, '行った');
    // Not even the pause before sending has passed here, and sending would fail anyway, so the
    // text can only come back from what the phone itself has kept.
    await app.restart(addressOf(page));
    expect(typed(await enter(app))).toBe('行った');

    app.network.mend();
    // Moving on sends the text that waited. The empty field afterwards belongs to the next
    // question, which must not take over the text of this one.
    await step(app, '下一题');
    expect(typed(app)).toBe('');
    expect(await answersOnServer(app)).toEqual([`${number}行った`]);
  });

  it('is saved without a word while there is no network, but not when the paper has ended elsewhere', async () => {
    const app = await enter(await openApp(addressOf(page)));
    app.network.fail(SAVE, 'request-lost', 99);
    await app.fill(field, '雨');
    await app.pass({ seconds: 1 });
    expect(app.phone.toasts).toEqual([]);

    app.network.mend();
    // Handed in past the page, by a request of its own, so that the page still believes the
    // session to be open.
    await app.learner.post('/practice/submit', { session_id: sessionOf(app) });
    await app.pass({ minutes: 1 });
    // The text that has waited since before the end is taken, the next one is not.
    for (const text of ['雨が', '雨が降る']) {
      // Each text gets a second of its own. Without it the second would replace the first, and
      // only one would be sent.
      await app.fill(field, text);
      await app.pass({ seconds: 1 });
    }
    // Two characters are left open because the same check runs on all three kinds of page.
    expect(lastToast(app)).toMatch(/^已交卷或已在别处结束，..未计入$/);
  });

  it('is not handed in when it was typed and deleted again without a network', async () => {
    const app = await enter(await openApp(addressOf(page)));
    app.network.fail(SAVE, 'request-lost', 99);
    await app.fill(field, '間違い');
    await app.pass({ seconds: 1 });
    // By now the first text has waited through a failed sending. Emptying the field must also drop
    // that waiting text, or it would go out with the next move.
    await app.fill(field, '');
    app.network.mend();
    await step(app, '下一题');
    expect(await answersOnServer(app)).toEqual([]);
  });

  it('counts when the time runs out just after it', async () => {
    const app = await enter(await openApp(addressOf(page)));
    // Both are read while the question is still open, since the score page comes before the
    // session is asked for below.
    const { examTimerDeadline, sessionId } = app.state<{ examTimerDeadline: number; sessionId: string }>();
    // Leaves 100 ms: with the deadline 60,000 ms away, 59,900 are skipped. The three seconds after
    // typing then run past it.
    app.skip({ ms: examTimerDeadline - Date.now() - 100 });
    await app.fill(field, '最後');
    await app.pass({ seconds: 3 });
    expect(app.address()).toContain('/pages/exam/score');
    const { data } = await app.learner.get('/practice/sessionQuestions', { session_id: sessionId });
    expect(JSON.stringify(data)).toContain('"user_answer":"最後"');
  });
});

it('keeps what is typed while a move waits, for the question it was typed in', async () => {
  const app = await enter(await openApp(addressOf('translation')));
  await app.fill('你的译文', '学习');
  // The sending is slow here, not broken, which holds the move open for 400 ms.
  app.network.fail(SAVE, { delayMs: 400 });
  await app.tap('下一题');
  // Question 41 is still on the screen while the move waits, so the longer text must replace the
  // one being sent and must not land in 42.
  await app.fill('你的译文', '学习外语');
  await app.pass({ seconds: 2 });
  expect(app.text()).toContain('日译汉 · 第 42 题');
  expect(await answersOnServer(app)).toEqual(['41学习外语']);
});

it('goes on with what was written on another phone meanwhile, and sends its own old text neither then nor after a correction', async () => {
  const app = await newApp();
  const { sessions } = app.server.house;
  // A second login of the same learner, so that both phones write into one session.
  const phone = app.server.caller(sessions.begin(app.learner.id, { type: 'mobile', device: 'Test', ip: '' }));
  const { offer } = testPapers(app.server);
  await app.open(`/pages/exam/gaokao-essay?mode=full&source=gaokao&paper_id=${TEST_PAPER}&section_code=writing`);
  await enter(app);
  await app.fill('我的作文', '春。');
  await app.pass({ seconds: 1 });
  // Session and question are read at each call from the page under test, so the other phone writes
  // to the question that is open here.
  const writeThere = (user_answer: string) =>
    phone.post('/practice/answerSubmitV2', {
      session_id: sessionOf(app),
      question_item_id: app.state<{ question: { question_item_id: number } }>().question.question_item_id,
      user_answer,
    });

  // The text 春。 has already been saved, so nothing of this phone's own is waiting when the other
  // one writes, and the page can take over the newer text on its return.
  await app.setForeground(false);
  await writeThere('春。夏。');
  await app.setForeground(true);
  expect(typed(app)).toBe('春。夏。');
  await app.fill('我的作文', `${typed(app)}秋。`);
  await app.pass({ seconds: 1 });
  expect(await answersOnServer(app)).toEqual(['7春。夏。秋。']);

  await writeThere('春。夏。秋。冬。');
  // Only the first しかし is replaced, which is enough to make the paper a corrected one. The page
  // then has to deal with the correction while its own 春。夏。秋。 is older than the server's text.
  offer([testPaperText.replace('しかし', 'けれども')]);
  await app.pass({ seconds: 8 });
  expect(await answersOnServer(app)).toEqual(['7春。夏。秋。冬。']);
  expect(typed(app)).toBe('春。夏。秋。冬。');
});

it('stays at an essay that cannot be sent, and does not end a whole paper by "下一题"', async () => {
  const app = await enter(await openApp(addressOf('essay')));
  expect(app.text()).not.toContain('参考例文');
  app.network.fail(SAVE, 'request-lost', 99);
  await app.fill('我的作文', '山田さん');
  // The same step is tried twice: without a network it stays at 61 with its text, and once sending
  // works it leads to 62.
  await step(app, '大作文');
  expect([typed(app), lastToast(app)]).toEqual(['山田さん', '作文已暂存，网络恢复后会自动提交']);

  app.network.mend();
  await step(app, '大作文');
  // Each flower is two UTF-16 units, so the text has a length of 4002. The limit counts
  // characters: 2001 are cut to 2000, and no flower is split.
  await app.fill('我的作文', '🌸'.repeat(2001));
  expect(app.text()).toContain('2000/2000');
  await step(app, '下一题');
  expect(lastToast(app)).toBe('已经是最后一题了');
  await jumpTo(app, 50);
  expect(app.address()).toContain('gaokao-cloze1');
  expect(await answersOnServer(app)).toEqual(['61山田さん', `62${'🌸'.repeat(2000)}`]);
});

it('lays the model and its marking beside the essay of a drill, whose result is left to the learner', async () => {
  const app = await openApp('/pages/exam/gaokao-essay?mode=special&source=kaoyan&exam_type_id=7&section_code=writing');
  await app.tap('点击查看例文');
  expect(app.text()).toMatch(/大作文.*参考例文.*である.*评分说明\s*内容（10 分）/s);
  await app.fill('我的作文', '私は');
  // Called on the page's state instead of tapped. In a drill the step after the last question
  // leads to handing in, unlike in the whole paper above.
  await app.state<{ nextQuestion(): Promise<void> }>().nextQuestion();
  await app.pass({ seconds: 1 });
  await app.tap('确认交卷');
  expect(app.text()).toContain('请自行评判');
  await step(app, '分享');
  expect(app.text()).toMatch(/分享成绩.*请自行评判/);
  expect(app.text()).not.toMatch(/没发挥好|别灰心/);
});

it('does not leave a translation marked that the server has not', async () => {
  const app = await enter(await openApp(addressOf('translation')));
  // A function, because the mark has to be read anew after each step.
  const isLit = () => app.state<{ question: { is_marked: number } }>().question.is_marked;
  // Fails once only, so the second try goes through.
  app.network.fail('/practice/markToggle');
  await step(app, '标记');
  expect([isLit(), lastToast(app)]).toEqual([0, '标记操作失败，请重试']);
  await step(app, '标记');
  expect(isLit()).toBe(1);
});

it('shows the model translation of a drill once there is an own one, and grades nothing', async () => {
  const app = await openApp('/pages/exam/kaoyan-translate?mode=special&exam_type_id=7');
  await app.fill('你的译文', '我的译文');
  await step(app, '提交AI判分');
  expect(lastToast(app)).toBe('AI 评分功能正在开发中，敬请期待');
  await step(app, '题目详解');
  expect(app.text()).toMatch(/方便的工具|深信不疑/);
});

it('scores chosen and typed blanks of the gaokao card "语言运用" together', async () => {
  const app = await openApp('/pages/exam/gaokao-detail?paper_id=61');
  await step(app, '语言运用');
  await enter(app);
  // The list counts from 0, so index 40 is question 41. Its first right answer is chosen, and 55
  // is typed; these two alone make the 3 points of 30.
  await choose(app, app.server.house.exams.bank.require(61).questions[40]!.item.answers[0]!);
  await jumpTo(app, 55);
  await app.fill('请输入该空', 'とって');
  await step(app, '交卷');
  await app.tap('确认交卷');
  expect(app.text()).toMatch(/本科目\(30分\)\s*3\s*得分率/);
  await step(app, '再练本科目');
  expect(app.text()).toContain('语言运用 · 科目练习');
});
