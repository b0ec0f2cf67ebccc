// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newApp, openApp, TestApp } from '../../../testing/openApp';
import { answersOnServer, choose, chosenLetter, jumpTo, passGuide, sessionOf, step } from '../doing/testing';

/** The shipped N5 paper: 39 with a picture, 40 a blank, 41 and 42 on one passage, 43 with a figure. */
const address = (mode: string) => `/pages/exam/reading-stem?mode=${mode}&source=jlpt&paper_id=51&section_code=reading`;

/**
 * Reduces '/pages/exam/reading-fill?mode=full' to 'reading-fill', since these tests care about
 * which page is shown.
 */
const routeOf = (app: TestApp): string => app.address().split('?')[0]!.replace('/pages/exam/', '');

async function enter(app: TestApp): Promise<void> {
  await passGuide(app);
  await app.pass({ seconds: 1 });
}

it('hands each question to the page of its form, with the answers and the way out, past the guide that was read', async () => {
  const app = await openApp(`${address('full')}&entryUrl=${encodeURIComponent('/pages/kana/index?a=1')}`);
  await enter(app);
  expect(app.text()).toMatch(/阅读部分\s*计\d+分\s*0\/5/);
  await choose(app, 'B');

  // Question 40 is a blank and belongs to another page, and 41 leads back to the first. 42 shares
  // the passage of 41 and is reached without a change of page.
  await step(app, '下一题');
  expect(routeOf(app)).toBe('reading-fill');
  await choose(app, 'C');
  await step(app, '下一题');
  expect(routeOf(app)).toBe('reading-stem');
  await app.tap(/试卷第 42 题/);
  await choose(app, 'A');
  expect(app.text()).toContain('3/5');
  // 41 was passed over without an answer, so the server holds three of five, including those given
  // on the page that was left.
  expect(await answersOnServer(app)).toEqual(['39B', '40C', '42A']);

  const session = sessionOf(app);
  await app.pressBack();
  // The entry address keeps its own parameter and gains the session and the origin.
  expect(app.address()).toBe(`/pages/kana/index?a=1&session_id=${session}&from=exam-reading`);
});

it('stays while an answer cannot be sent, shows it after a reload, and resumes on the right page elsewhere', async () => {
  const app = await openApp(address('subject'));
  await enter(app);
  // Sending keeps failing until mend() is called below, so the answer stays pending even across
  // the reload.
  app.network.fail('/practice/answerSubmitV2', 'request-lost', 99);
  await choose(app, 'D');
  await jumpTo(app, 40);
  // Question 40 belongs to another page, which would read the answers from the server, so the move
  // is refused while one is unsent.
  expect(routeOf(app)).toBe('reading-stem');
  expect(app.phone.toasts.at(-1)).toBe('答案暂未保存，请检查网络后重试');

  await app.restart(address('subject'));
  await enter(app);
  // The server has not received this answer, so the chosen letter can only come from what the
  // device kept.
  expect(chosenLetter(app)).toBe('D');
  app.network.mend();
  await jumpTo(app, 40);
  expect(await answersOnServer(app)).toEqual(['39D']);

  // The same learner on another device opens the stem page, and the position stored on the server
  // leads on to the page of question 40.
  const second = await openApp(address('subject'), app);
  expect(second.address()).toMatch(/reading-fill\?.*question=40/);
});

it('hands over when it is shown again, if it was hidden before it could', async () => {
  const app = await openApp(address('subject'));
  await enter(app);
  await jumpTo(app, 40);
  const second = new TestApp(app.server, app.learner);
  // Stops the move between sending the position and changing the page. The page is hidden in that
  // gap, and the move has to be taken up again once it is shown.
  const release = second.network.hold('/practice/jumpQuestion');
  await second.open(address('subject'));
  await second.setForeground(false);
  release();
  await second.pass({ seconds: 1 });
  await second.setForeground(true);
  expect(routeOf(second)).toBe('reading-fill');
});

it('keeps a question closed, and the paper from being handed in, until its figure has loaded', async () => {
  const app = await openApp(address('subject'));
  await enter(app);
  await jumpTo(app, 43);
  expect(routeOf(app)).toBe('reading-image');
  // The figure has not reported that it loaded, so handing in is refused although the page is
  // open.
  await app.state<{ navToSubmit(): Promise<void> }>().navToSubmit();
  expect(app.phone.toasts.at(-1)).toBe('原卷图像尚未完整显示或来源异常，暂不能交卷');

  // A failed figure must close the question for good: the message appears and the options can no
  // longer be chosen.
  app.root().querySelector('img[alt="原卷图像"]')!.dispatchEvent(new Event('error'));
  await app.settle();
  expect(app.text()).toContain('原卷图像来源或加载异常，请重新进入。');
  expect(app.root().querySelector<HTMLButtonElement>('[role="radio"]')!.disabled).toBe(true);
});

it('draws a drill without a paper, explains its questions and hands it in', async () => {
  // No paper is named here, which is why the explanation's address below carries paper_id=0.
  const app = await openApp('/pages/exam/reading-stem?mode=special&source=jlpt&exam_type_id=5');
  await app.pass({ seconds: 1 });
  await choose(app, 'A');
  await step(app, '题目详解');
  expect(app.address()).toMatch(/reading-detail\?mode=special&session_id=\d+&paper_id=0&/);
  await app.pressBack();
  await app.pass({ seconds: 1 });
  await app.tap('交卷');
  // The result's address is nested in this one and its title is encoded within that, so it takes
  // two rounds of decoding to read.
  expect(decodeURIComponent(decodeURIComponent(app.address()))).toMatch(
    /special-result\?source=jlpt&title=阅读..专项练习/,
  );
});

it.each([
  [{ renderer_type: 'reading_map' }, '当前题型暂不支持'],
  [{ original_option_label_status: 'valid' }, '原卷选项标签暂无法显示，待核对'],
])('closes a question with %j', async (fields, text) => {
  const app = await newApp();
  // A question that this page could show; each case spoils one field of it, so the message can be
  // traced to that field.
  const question = { question_no: 39, question_item_id: 1, section_code: 'reading', renderer_type: 'reading_stem' };
  app.phone.answer('/practice/sessionQuestions', { list: [{ ...question, ...fields }] });
  await app.open(address('subject'));
  expect(app.text()).toContain(text);
});
