// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newExamApp, requestsTo, SMALL_PAPER } from '../../../testing/exams';
import { lastToast } from '../../../testing/openApp';
import { answersOnServer, choose, chosenLetter, sessionOf, step } from '../doing/testing';

const VOCAB = `/pages/exam/card-vocab?paper_id=${SMALL_PAPER}`;

it('keeps answers and position while the server is gone, and finishes without handing in', async () => {
  const { app } = await newExamApp();
  await app.open(VOCAB);
  app.network.offline = true;
  await choose(app, 'B');
  await step(app, '下一题');
  // Moving on works offline, as the questions were read when the page opened.
  expect(app.phone.announced.at(-1)).toMatch(/^第 2 题 ./);
  await app.pressBack();
  // Back does not leave while the answer cannot be sent, so the address is still that of the card.
  expect([app.address(), lastToast(app)]).toEqual([VOCAB, '答案已暂存，网络恢复后会重试']);

  app.network.offline = false;
  // A restart, not just a return to the page: the answer and the position must have been stored on
  // the phone to survive it.
  await app.restart(VOCAB);
  expect(app.text()).toContain('2/7');
  await app.tap('第 1 题，已答');
  // The answer given offline reached the server during the reopening, without another tap.
  expect([chosenLetter(app), await answersOnServer(app)]).toEqual(['B', ['1B']]);
  const session = sessionOf(app);
  await app.tap('交卷');
  expect(app.address()).toBe(`/pages/exam/error-stats?session_id=${session}`);
  // Finishing leads to the statistics and leaves the session open, so nothing may be sent to
  // `/submit`.
  expect(requestsTo(app, '/submit')).toEqual([]);
});

it('shows what was answered on another phone meanwhile, in any section', async () => {
  const { app } = await newExamApp();
  await app.open(VOCAB);
  await app.tap('第 5 题');
  await app.setForeground(false);
  // The id is taken from the card on screen, so that the other phone answers this same question 5.
  const { question_item_id } = app.state<{ question: { question_item_id: number } }>().question;
  await app.learner.post('/practice/answerSubmitV2', {
    session_id: sessionOf(app),
    question_item_id,
    user_answer: 'C',
  });
  // Coming back to the foreground has to be enough for the new answer to appear; nothing is
  // reopened or tapped.
  await app.setForeground(true);
  expect(chosenLetter(app)).toBe('C');
});

// In the special mode the solution is there as soon as the question is answered; otherwise the
// card says that it follows after the hand-in.
it.each([
  ['', '交卷后可查看本题翻译和解析'],
  ['&mode=special', '正确答案: 1. あ 解析v'],
])('shows of the answer what the server gives away%s', async (mode, text) => {
  const { app } = await newExamApp();
  await app.open(VOCAB + mode);
  await choose(app, 'B');
  await app.tap('答案');
  expect(app.text()).toContain(text);
});

// In turn: an address that names no paper, a session id that is not accepted because of its
// leading zero, and a session that cannot be continued.
it.each([
  ['card-reading', '请先选择试卷'],
  ['card-vocab?session_id=012', '无法继续该记录'],
  ['card-reading?session_id=77', '无法继续该记录'],
])('starts no session at %s', async (address, title) => {
  const { app } = await newExamApp();
  await app.open(`/pages/exam/${address}`);
  expect(app.text()).toContain(title);
  await app.tap('确定');
  // No new session may quietly take the place of the refused one, so `sessionStart` must not have
  // been called.
  expect([app.address(), requestsTo(app, 'sessionStart')]).toEqual(['/pages/index/index', []]);
});

it('begins a new paper at its first reading question on the reading card', async () => {
  const { app } = await newExamApp();
  await app.open(`/pages/exam/card-reading?paper_id=${SMALL_PAPER}`);
  // The paper has seven questions, and the reading card opens at the fifth, not at the first.
  expect(app.text()).toContain('5/7');
});

it('takes no answer and does not finish before the figure of a reading question is seen', async () => {
  const { app } = await newExamApp();
  await app.open('/pages/exam/card-reading?paper_id=51');
  await app.tap('第 41 题');
  await choose(app, 'A');
  await app.tap('第 43 题');
  // This tap is ignored because the figure has not been seen, which is why only the answer to
  // question 41 is on the server at the end.
  await choose(app, 'A');
  await app.tap('交卷');
  expect(lastToast(app)).toBe('原卷图像尚未完整显示或来源异常，暂不能交卷');
  expect(await answersOnServer(app)).toEqual(['41A']);
});
