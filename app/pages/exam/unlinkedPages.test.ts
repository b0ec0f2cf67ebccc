// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { sitExam } from '../../../server/exam/testExam';
import { newExamApp, SMALL_PAPER } from '../../testing/exams';
import { lastToast, openApp } from '../../testing/openApp';
import { passGuide } from './doing/testing';

// Each row gives a page, the taps made on it in order, and the address reached. Without taps the
// page leads on by itself. A session "042" is not taken for an id and ends at the quiz page, an
// unknown source becomes "jlpt", and with the session "abc" handing in stays where it is.
it.each([
  ['result?session_id=42&source=a%20b', [], '/pages/exam/score?session_id=42&source=jlpt&from=legacy-result'],
  ['result?session_id=042', [], '/pages/quiz/index'],
  ['type-select', [], '/pages/quiz/index'],
  [
    'modal-listen?source=gaokao&paper_id=12',
    ['开始听力'],
    '/pages/exam/gaokao-listen?mode=full&source=gaokao&paper_id=12',
  ],
  ['modal-listen', ['开始听力', '确定'], '/pages/index/index'],
  ['modal-listen-submit?session_id=abc', ['确认交卷'], '/pages/exam/modal-listen-submit?session_id=abc'],
  ['modal-kaoyan-submit?nextUrl=%2Fpages%2Fexam%2Ffavorites', ['交卷'], '/pages/exam/favorites'],
  ['modal-continue', ['重新开始'], '/pages/index/index'],
  ['listen-self', ['交卷'], '/pages/exam/error-stats'],
  ['card-grammar', ['下一题', '交卷'], '/pages/exam/error-stats'],
])('%s leads by %j on', async (page, taps, address) => {
  const app = await openApp(`/pages/exam/${page}`);
  for (const name of taps) await app.tap(name);
  expect(app.address()).toBe(address);
});

it('hands in a listening session, and opens no other page than a result', async () => {
  const { app } = await newExamApp();
  const { id } = await sitExam(app.learner, { mode: 'full', paper_id: SMALL_PAPER });
  // The address asks for a shop page afterwards, but handing in must lead to the score of this
  // session. Compare the favourites in the table above, which are accepted as a next page.
  await app.open(`/pages/exam/modal-listen-submit?session_id=${id}&nextUrl=/pages/shop/cart`);
  await app.tap('确认交卷');
  expect(app.address()).toBe(`/pages/exam/score?session_id=${id}`);
});

it('promises no video that it does not have, and goes back one page for two taps', async () => {
  // Opened first so that there is a page to go back to. If each of the two taps went back, the
  // favourites would be left as well.
  const app = await openApp('/pages/exam/favorites');
  await app.open('/pages/exam/modal-analysis');
  await app.tap('消耗积分');
  await app.tap('消耗积分');
  await app.pass({ seconds: 2 });
  expect([lastToast(app), app.address()]).toEqual(['视频讲解即将上线', '/pages/exam/favorites']);
});

it('shows the overview of a paper with its past scores', async () => {
  const { app, finish } = await newExamApp();
  await finish('AAAAA');
  await app.open(`/pages/exam/jlpt?paper_id=${SMALL_PAPER}`);
  expect(app.text()).toMatch(/10分钟7道题及格：13.8分.*4题.*展开.*历年成绩.*13分/);
});

// The last value is the number of the section's first question in paper 51. Sections open on
// different pages, yet keep the numbering of the whole paper.
it.each([
  ['文字・語彙', 'doing-vocab', 1],
  ['文法', 'doing-grammar', 22],
  ['聴解', 'listen-main', 44],
])('opens from the overview of a paper the questions of %s', async (section, page, first) => {
  const app = await openApp('/pages/exam/jlpt?paper_id=51');
  await app.tap(section);
  expect(app.address()).toContain(`/pages/exam/${page}?mode=subject&`);
  await passGuide(app);
  expect(app.state<{ currentNo: number }>().currentNo).toBe(first);
});

it('lists the problems of the reading section in the overview, and practises from the one that is chosen', async () => {
  const app = await openApp('/pages/exam/jlpt?paper_id=51');
  await app.tap('展开');
  expect(app.text()).toMatch(/問題4\s?2题.*問題5\s?2题.*問題6\s?1题/);
  // 問題5 starts at 41 and has two questions, 問題6 has one, 43, which fits the listening section
  // starting at 44 above.
  await app.tap('問題5');
  expect(app.text()).toMatch(/科目练习.*第 41 题/);
});

it('says that the errors of a drill are among the favourites only when all of them are', async () => {
  const { app, finish } = await newExamApp();
  // Two of four answers are right, hence 50% and two errors to add.
  const session = await finish('ABCA', { mode: 'special', section_code: 'vocab' });
  await app.open(`/pages/exam/practice-result?session_id=${session}`);
  expect(app.text()).toMatch(/50%正确率.*你的答案：B正确答案：A/);
  // The first try fails and must not be reported as done. The second repeats it, and the total of
  // 2 shows that nothing was added twice.
  app.network.fail('/practice/favoriteAdd', 'answer-lost');
  for (const toast of ['收藏操作失败，请重试', '添加成功']) {
    await app.tap('一键添加错题');
    await app.tap('确定');
    expect(lastToast(app)).toBe(toast);
  }
  expect((await app.learner.get<{ total: number }>('/practice/favoriteList')).data.total).toBe(2);
});
