// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { keyOf, sitExam } from '../../../server/exam/testExam';
import { newApp, openApp } from '../../testing/openApp';
import { normalizeQuestionExplanation } from '../../utils/exam/explanation/questionExplanation';

/** The explanation of a question of the shipped paper, not yet opened. */
async function explanationOf(number: number, { handedIn = true } = {}) {
  // Sits the whole paper anew for each test and builds the address from what the server returns,
  // since the session and item ids are known only then.
  const app = await newApp();
  const exam = await sitExam(app.learner, { mode: 'full', paper_id: 51 });
  // Question numbers count from 1 and the list from 0, so question 41 is entry 40.
  const { question_item_id } = (await exam.questions()).list[number - 1]!;
  // Without this the session keeps running, and the address below says mode=full instead of
  // review.
  if (handedIn) await exam.post('submit');
  const query = `session_id=${exam.id}&paper_id=51&question_item_id=${question_item_id}&question_no=${number}`;
  return { app, address: `/pages/exam/reading-detail?mode=${handedIn ? 'review' : 'full'}&${query}` };
}

it('shows the passage sentence by sentence, the stem in Chinese and the reasons', async () => {
  const { app, address } = await explanationOf(41);
  // The expected sentences come from the server's own paper, so the test does not depend on their
  // wording. Entry 40 is question 41.
  const { sentences } = app.server.house.exams.bank.require(51).questions[40]!.set.passage;
  await app.open(address);
  expect(app.text()).toMatch(/第 41 题阅读原文.*题干翻译.*试题解析\s?正确答案：[A-D]/);
  // Entry 1 is the second sentence, whose translation stays hidden until its own button is tapped
  // and disappears again with the next tap.
  expect(app.text()).not.toContain(sentences[1]!.zh_text);
  await app.tap('显示第 2 句中文翻译');
  expect(app.text()).toContain(sentences[1]!.zh_text);
  await app.tap('收起第 2 句中文翻译');
  expect(app.text()).not.toContain(sentences[1]!.zh_text);
});

it('gives nothing away while the exam runs', async () => {
  // The same kind of address, but for a session that has not been handed in: the page must give
  // the reason and show no analysis.
  const { app, address } = await explanationOf(1, { handedIn: false });
  await app.open(address);
  expect(app.text()).toContain('完整考试进行中，交卷后可查看本题翻译和解析。');
  expect(app.text()).not.toContain('试题解析');
  await app.tap('返回题目');
  expect(app.address()).toBe('/pages/index/index');
});

it('says why it cannot be shown, and loads again', async () => {
  const { app, address } = await explanationOf(1);
  // The item id still belongs to question 1 while the number now says 2, and the page must not
  // pick one of the two.
  await app.open(address.replace('question_no=1', 'question_no=2'));
  expect(app.text()).toContain('当前题目的详解暂不可用，请返回题目重新进入。');

  app.network.fail('/practice/questionExplanation');
  await app.open(address);
  expect(app.text()).toContain('详解加载失败，请检查网络后重试。');
  // Holds the answer back while another learner logs in. It was asked for under the earlier login,
  // so it must not be shown when it arrives.
  const release = app.network.hold('/practice/questionExplanation');
  await app.tap('重新加载');
  app.logIn(app.server.learner());
  release();
  await app.settle();
  expect(app.text()).toContain('登录状态已变化，请返回题目重新进入。');
  app.logIn(app.learner);
  await app.tap('重新加载');
  // Back under the first login the same page loads. The empty toast list shows that the failures
  // were told on the page itself.
  expect([app.text().includes(`正确答案：${keyOf(app.server, 51, 'koukou')}`), app.phone.toasts]).toEqual([true, []]);
});

it('asks nothing for an address that names no question', async () => {
  // The paper id has a leading zero and the number comes under the wrong name, so no question is
  // identified. Loading again could not help, which is why no such button is offered.
  const app = await openApp(
    '/pages/exam/reading-detail?mode=full&session_id=1&paper_id=012&question_item_id=1&question=1',
  );
  expect(app.text()).toContain('请从当前题目的「题目详解」按钮进入。');
  expect(app.controls('重新加载')).toEqual([]);
});

it('finds its way back without a page below it, and encodes a title once', async () => {
  const { app, address } = await explanationOf(1);
  // The blank and the percent sign reveal double encoding: encoded once the title ends in
  // %20100%25, twice in %2520100%2525.
  const title = encodeURIComponent('错题 100%');
  await app.open('/pages/index/index');
  // Relaunching leaves no page underneath, so the way back has to be built from analysis_from and
  // the title in the address.
  await app.stack.relaunch(`${address}&analysis_from=score&title=${title}`);
  await app.tap('返回当前题目');
  expect(app.address()).toMatch(
    new RegExp(`^/pages/exam/analysis\\?session_id=\\d+&question_no=1&source=jlpt&from=score&title=${title}$`),
  );
});

it.each([
  ['日本語の 文です。', 2, 'partial'],
  ['日本語の本です。', 0, 'missing'],
])('shows sentences only when they add up to the passage %s', (text, count, translationStatus) => {
  // Joined, these make 日本語の文です。, which fits the first passage although that has an extra blank.
  // The second passage has 本 instead of 文, so both sentences are dropped. Only one sentence has a
  // translation, hence 'partial' in the first case.
  const sentences = [{ jp_text: '日本語の', zh_text: '日语的' }, { jp_text: '文です。' }];
  const identity = { session_id: 1, question_item_id: 2, paper_id: 0, question_no: 3, source: 'jlpt', locked: false };
  // The ids are text here and numbers in the answer above; the two must still be taken as the same
  // question.
  const expected = { sessionId: '1', itemId: '2', paperId: '0', questionNo: 3 };
  const { passage } = normalizeQuestionExplanation({ ...identity, passage: { text, sentences }, answer: {} }, expected);
  expect([passage.sentences.length, passage.translationStatus]).toEqual([count, translationStatus]);
});
