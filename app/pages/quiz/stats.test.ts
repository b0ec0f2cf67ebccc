// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { sitExam } from '../../../server/exam/testExam';
import { newExamApp, requestsTo, SMALL_PAPER } from '../../testing/exams';
import { lastToast, type TestApp } from '../../testing/openApp';

const STATS = '/pages/quiz/stats';
const HISTORY = '/pages/quiz/history';
/**
 * The vocabulary section of the small paper on its own, where the other exams take the paper's
 * default mode or name theirs.
 */
const SUBJECT = { mode: 'subject', paper_id: SMALL_PAPER, section_code: 'vocab' };

describe('the statistics', () => {
  // The range is counted back from the moment the page asks, so the clock is moved 40 days between
  // the two exams to put the first outside the last month.
  it('count the answers of one family and range, and list sessions but no running exam', async () => {
    const { app, finish } = await newExamApp();
    await finish('AB');
    app.skip({ days: 40 });
    await finish('AAABA');
    await sitExam(app.learner, { mode: 'full', paper_id: SMALL_PAPER });
    await app.open(STATS);
    // Two answers with one right and five with four right make 5 of 7, hence 71%. By type that is
    // 4 of 6 in vocabulary, 66.7%, and 1 of 1 in reading.
    expect(app.text()).toMatch(/7题做题总数.*71%已答正确率.*已分类正确率71%.*文字词汇66.7%.*阅读100%/);
    // Right answers out of the paper's 7 questions, the newest session first. The exam still
    // running would have added a third row.
    expect(app.controls('第931卷').map((row) => /\d \/ 7/.exec(row.textContent!)?.[0])).toEqual(['4 / 7', '1 / 7']);

    await app.tap('最近一个月');
    // Five answers against the two of the period before are 3 more on 2, so 150% up.
    expect(app.text()).toMatch(/5题做题总数.*↑150%/);
    await app.tap('考研日语');
    expect(app.text()).toContain('所选时间内暂无考研日语客观题作答记录');
    await app.tap('分享做题统计');
    // The share page gets the range and family chosen here, not the defaults.
    expect(app.address()).toBe('/pages/learn/share-data?type=practice&range=month&category=kaoyan');
  });

  it('say what failed, and share nothing until it is there', async () => {
    const { app } = await newExamApp();
    // Two failures, one for the statistics and one for the history, so both halves of the page
    // start out broken.
    app.network.fail(/practice\/(stats|history)/, 503, 2);
    await app.open(STATS);
    // A failed load must not read as a learner without any answers.
    expect(app.text()).not.toContain('暂无');
    await app.tap('分享做题统计');
    expect(lastToast(app)).toBe('当前数据暂不可分享');
    await app.tap('重新加载统计');
    await app.tap('重新加载记录');
    expect(app.text()).toMatch(/0题做题总数.*暂无做题记录/);
  });
});

describe.each([STATS, HISTORY])('a session on %s', (page) => {
  it('goes on where it stands, unless it has ended meanwhile', async () => {
    const { app } = await newExamApp();
    const exam = await sitExam(app.learner, SUBJECT);
    // Moves the exam on the server alone, so the page can know of question 2 only by asking.
    await exam.post('jumpQuestion', { target_question_no: 2 });
    await app.open(page);
    await app.tap('未完成');
    expect(app.state()).toMatchObject({ sessionId: String(exam.id), currentNo: 2 });

    await app.pressBack();
    expect(app.address()).toBe(page);
    // Ends the exam behind the page's back: the list still shows it as unfinished, and the tap has
    // to find out and stay put.
    await exam.post('submit');
    await app.tap('未完成');
    expect([app.address(), lastToast(app)]).toEqual([page, '暂时无法继续本科目练习，请刷新记录后重试']);
  });

  it('opens its score, and a second tap on that page’s close button does not leave the list', async () => {
    const { app, finish } = await newExamApp();
    await finish('AAA');
    await app.open(page);
    await app.tap('第931卷');
    await app.tap('关闭');
    // This tap follows at once on the one that closed the score. It is swallowed, and only after
    // two seconds does the same button leave the list.
    await app.tap('返回');
    expect(app.address()).toBe(page);
    await app.pass({ seconds: 2 });
    await app.tap('返回');
    expect(app.address()).not.toBe(page);
  });
});

it.each([
  ['返回试卷', `/pages/exam/paper-detail?source=jlpt&paper_id=${SMALL_PAPER}`],
  ['关闭', HISTORY],
])('the result of a subject that was opened from the history leads by "%s" to %s', async (button, address) => {
  const { app, finish } = await newExamApp();
  await finish('AA', SUBJECT);
  await app.open(HISTORY);
  await app.tap('第931卷');
  await app.tap(button);
  expect(app.address()).toBe(address);
  // After the close button the history is already on top, so what lies beneath it is left
  // unchecked; from the paper, back must lead to the history again.
  await app.pressBack();
  if (button === '返回试卷') expect(app.address()).toBe(HISTORY);
});

describe('the history', () => {
  const rows = (app: TestApp) => app.controls(/%/);
  // Calls the page's own load, since happy-dom lays nothing out that could be scrolled.
  const scrollToEnd = async (app: TestApp) => {
    app.state<{ load(which: string): void }>().load('next');
    await app.settle();
  };

  it('comes page by page, and asks again for a page that failed', async () => {
    const { app, finish } = await newExamApp();
    // One session more than the 20 of a page, so the second page holds a single row.
    for (let count = 0; count < 21; count += 1) await finish('');
    await app.open(HISTORY);
    app.network.fail('/practice/history');
    await scrollToEnd(app);
    expect(rows(app)).toHaveLength(20);
    await app.tap('重新加载');
    await scrollToEnd(app);
    expect(rows(app)).toHaveLength(21);
    // The first page, the failed second and its repeat. The last scroll finds the list complete
    // and sends nothing.
    expect(requestsTo(app, 'history')).toHaveLength(3);
  });

  it('shows the rows of the last choice only, by kind, order and month', async () => {
    const { app, finish } = await newExamApp();
    await finish('AB');
    await finish('A', { mode: 'special', section_code: 'vocab' });
    await app.open(HISTORY);
    await app.tap('完成时间');
    expect(app.text()).toMatch(/模拟训练50%1 分钟.*专项训练100%/);

    // Holds the answers to both choices and lets them go together, so the one for the earlier
    // choice has its chance to overwrite the later.
    const release = app.network.hold('/practice/history');
    await app.tap('模拟训练');
    await app.tap('专项训练');
    release();
    await app.settle();
    expect(rows(app).map(({ textContent }) => textContent)).toEqual([expect.stringContaining('100%')]);

    await app.tap('筛选');
    // The month half a year away, in which nothing was finished: in March `getMonth()` is 2, and
    // (2 + 6) % 12 + 1 gives 9.
    await app.tap(`${((new Date().getMonth() + 6) % 12) + 1}月`);
    await app.tap('确定');
    expect(app.text()).toContain('暂无做题记录');
    await app.tap('清除');
    // Clearing the month leaves the kind chosen, so one row comes back and not two.
    expect(rows(app)).toHaveLength(1);
  });
});
