// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { businessDay } from '../../../../server/clock';
import { sitExam } from '../../../../server/exam/testExam';
import { learnNext } from '../../../../server/statistics/testing';
import { newExamApp, SMALL_PAPER } from '../../../testing/exams';
import type { TestApp } from '../../../testing/openApp';
import { newStudy } from '../../../testing/study';
import { changesOf, thinnedLabels } from '../practice-stats/changes';

/** 3 words yesterday, 12 today. */
async function studiedApp(): Promise<TestApp> {
  // The book has more words than the two rounds use up, so the second round still finds 12 new
  // ones.
  const { app, server, learner } = await newStudy({ words: 40, daily_goal: 20 });
  learnNext(server.house, learner.id, 3);
  app.skip({ days: 1 });
  learnNext(server.house, learner.id, 12);
  return app;
}

/**
 * Sends the app to the background and back, which makes the open page load again as at a new show.
 */
async function showAgain(app: TestApp): Promise<void> {
  await app.setForeground(false);
  await app.setForeground(true);
}

/**
 * Counts days by their accessible label, which ends in these words where something was learned.
 */
const markedDays = (app: TestApp) => app.root().querySelectorAll('[aria-label$="日有学习记录"]').length;

describe('the learning statistics page', () => {
  it('shows totals, week and books, and shares them only when they are fresh', async () => {
    const app = await studiedApp();
    await app.open('/pages/profile/data');
    const balance = app.server.house.points.balance(app.learner.id);
    // 3 + 12 words on two days make the totals. The balance is read from the server, so the test
    // doesn't depend on how many points the study earns.
    expect(app.text()).toMatch(
      new RegExp(`15 词\\s*累计学习\\s*2 天.*${balance}\\s*积分余额.*学习 15 词 \\| 复习 0 词\\s*收录 40 词`),
    );
    expect(app.root().querySelector('img[src^="data:"]')?.getAttribute('alt')).toMatch(/学习3词，.{5}完成学习12词$/);

    // The reload at the next show fails, and sharing is refused around it rather than done with
    // figures that could be out of date. A later tap goes through.
    app.network.fail('/learning/stats', { delayMs: 500 });
    await showAgain(app);
    await app.tap('分享');
    expect(app.phone.toasts).toEqual(['学习统计暂不可用，请稍后重试']);
    await app.pass({ seconds: 1 });
    await app.tap('分享');
    expect(app.address()).toBe('/pages/learn/share-data?type=learn');
  });

  it('shows no zeros for what failed, and names a history with gaps', async () => {
    const app = await studiedApp();
    // Both addresses fail, so the totals and the balance each have to show dashes, where a 0 would
    // look like a real figure.
    app.network.fail(/learning\/stats|points\/account/, 503, 2);
    await app.open('/pages/profile/data');
    expect(app.text()).toMatch(/--\s*累计学习.*--\s*积分余额.*学习统计暂不可用.*学习详情暂不可用/);
    const { data } = await app.learner.get<object>('/learning/stats');
    // Keeps the real figures and changes just the state of the history. The same 15 words then
    // appear as verified, not as the total.
    app.phone.answer('/learning/stats', { ...data, history_status: 'partial', history_note: '缺少记录' });
    await app.tap('重新加载');
    expect(app.text()).toMatch(/15 词\s*已核实学习/);
  });

  it('has the strip below it painted on iOS, for as long as it is in sight', async () => {
    const app = await studiedApp();
    const owners = new Set<string>();
    // The set stands for the strips that are painted: showing adds an owner and hiding removes it.
    // Its methods need their set as this, hence the bind.
    const painter = { showPageSafeAreaByJs: owners.add.bind(owners), hidePageSafeAreaByJs: owners.delete.bind(owners) };
    // Gives the statistics page something below it to go back to.
    await app.open('/pages/index/index');
    app.phone.systemInfo.platform = 'ios';
    app.phone.platform.native = { os: 'iOS', plugin: () => painter };
    await app.open('/pages/profile/data');
    await showAgain(app);
    // Showing the page again must use the same owner. A new one would make the size 2 and would
    // leave a strip behind after the page is gone.
    expect(owners.size).toBe(1);
    await app.pressBack();
    expect(owners.size).toBe(0);
  });

  it('marks the days of the month that is shown, and of no other', async () => {
    const app = await studiedApp();
    await app.open('/pages/profile/data');
    await app.tap('学习日历');
    expect(markedDays(app)).toBe(2);
    // Cuts the day out of a date such as 2001-02-03 and turns 03 into 3, as the calendar has no
    // leading zero. It is the business day of the server's clock, not the date of the machine that
    // runs the test.
    expect(Number(app.root().querySelector('[aria-current="date"]')?.textContent)).toBe(
      Number(businessDay(app.server.clock).slice(8)),
    );
    // The answer for the previous month is held back until the current month has failed and been
    // loaded again. When it comes at last, it must not replace the marks on display.
    const late = app.network.hold('/learning/calendar');
    await app.tap('上个月');
    app.network.fail('/learning/calendar');
    await app.tap('下个月');
    // After the failure no marks of either month may be left.
    expect(markedDays(app)).toBe(0);
    await app.tap('学习记录加载失败，点击重试');
    late();
    await app.settle();
    expect(markedDays(app)).toBe(2);
  });
});

describe('the tasks page', () => {
  it("makes four tasks of today's figures, and leads to their tabs", async () => {
    const app = await studiedApp();
    await app.open('/pages/profile/tasks');
    // The 12 learned words and the check-in are the two tasks that are done; reviews and questions
    // are still open.
    expect(app.text()).toMatch(
      /连续学习 2 天.*今日 2\/4 项.*已学 12\/10 词.*已复习 0\/3 词.*今日做题 0\/5 题.*今日已打卡/,
    );
    await app.tap('再练练');
    expect(app.address()).toBe('/pages/practice/index');
  });

  it('counts questions before their paper is handed in, and as right or wrong after it, as the statistics do', async () => {
    const { app } = await newExamApp();
    const exam = await sitExam(app.learner, { mode: 'full', paper_id: SMALL_PAPER });
    // Answers five questions but hands nothing in. They count as done at once, while the rate
    // stays a dash until the paper is submitted.
    await exam.answerInOrder([...'AAAAB']);
    await app.open('/pages/profile/tasks');
    expect(app.text()).toMatch(/连续学习 1 天.*今日 2\/4 项.*今日做题 5\/5 题.*5 做题0 做对-- 正确率.*有 5 题尚未交卷/);
    await app.open('/pages/profile/practice-stats');
    expect(app.text()).toMatch(/5 题 答题总数.*-- 正确率.*1 天 学习天数/);
    await app.open('/pages/quiz/stats');
    expect(app.text()).toMatch(/5题做题总数.*--%已答正确率.*交卷后显示/);
    await exam.post('submit');
    await app.open('/pages/profile/tasks');
    // Four of the five answers are right, and 4 / 5 is 80%.
    expect(app.text()).toMatch(/5 做题4 做对80% 正确率/);
    expect(app.text()).not.toContain('尚未交卷');
  });

  it('keeps its figures through a failure, but not for another account', async () => {
    const app = await studiedApp();
    // Fails the first load of this one source. The figures from other sources appear anyway, and
    // the next show fills the gap.
    app.network.fail('/user/stats');
    await app.open('/pages/profile/tasks');
    expect(app.text()).toMatch(/连续学习 -- 天.*正确率0 已掌握/);
    await showAgain(app);
    expect(app.text()).toMatch(/连续学习 2 天.*正确率0 已掌握/);
    app.network.offline = true;
    await showAgain(app);
    // Offline, the words learned stay from the last good load, but the balance goes back to
    // dashes.
    expect(app.text()).toMatch(/我的积分：--.*已学 12\/10 词/);
    // Another learner logs in while the network is still down. Nothing of the first may remain, so
    // the page has just the error to show.
    app.logIn(app.server.learner());
    await showAgain(app);
    expect(app.text()).toMatch(/^学习任务\s*网络连接失败/);
    app.network.mend();
    await app.tap('重新加载');
    expect(app.text()).toMatch(/连续学习 0 天.*先去选择词本开始背词.*暂无待复习词汇.*今日还未学习/);
    expect(app.controls('去完成')).toHaveLength(2);
  });
});

describe('the practice statistics page', () => {
  it('shows the range that is chosen, whichever answer comes last', async () => {
    const { app, finish } = await newExamApp();
    await finish('AAAA');
    // 15 and 20 days make 35, which puts the first paper outside the last 30 days and into the 30
    // before them.
    app.server.clock.pass({ days: 15 });
    await app.learner.get('/user/index');
    app.server.clock.pass({ days: 20 });
    app.logIn(app.learner);
    await finish('ABA');
    await app.open('/pages/profile/practice-stats');
    // 4 + 3 questions with 4 + 2 right answers: 6 / 7 is 85.7%.
    expect(app.text()).toMatch(/7 题\s*答题总数\s*85.7 %.*2 天.*题型分布.*85.7% · 7 题/);

    // Holds the answer for the year, so that the one for the month comes first. The late one, with
    // 7 questions, must not take its place.
    const late = app.network.hold('/practice/stats');
    await app.tap('最近一年');
    await app.tap('最近一个月');
    late();
    await app.settle();
    // 3 questions after 4 are 25% fewer, and 2 of 3 right after 4 of 4 is a drop of 33.3 points.
    expect(app.text()).toMatch(/3 题\s*答题总数.*较上月\s*答题 -25%\s*正确率 -33.3pp.*近 30 天/);

    app.network.fail('/practice/stats');
    await app.tap('总览');
    // The figures of the range left behind are gone, so they can't be taken for those of the range
    // that failed.
    expect(app.text()).not.toContain('答题总数');
    await app.tap('重新加载');
    expect(app.text()).toMatch(/7 题\s*答题总数/);
  });

  it('takes less time for better, and thins the labels of a long trend', () => {
    // More answers and less time both count as good, though their signs differ. A null has no
    // comparison and gives a dash.
    expect(changesOf({ answer_pct: 12, accuracy_pp: null, cost_pct: -5 })).toMatchObject([
      { text: '+12%', verdict: 'good' },
      { text: '—', verdict: 'flat' },
      { text: '-5%', verdict: 'good' },
    ]);
    // Of ten labels those at 0, 3, 6 and 9 are kept, so both the first and the last survive.
    expect(thinnedLabels([...'abcdefghij']).join('')).toBe('adgj');
  });
});
