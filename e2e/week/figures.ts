/*
 * Reads the app's pages of figures and compares them with what the tally has counted. The checks
 * turn tally values into the exact lines a page should show, so wording and number are tested
 * together. Most open their page and leave it again; `openTasks` and `checkProfile` leave theirs
 * open for what follows. `checkLeaderboard` must run before `checkProfile`, which needs its rank,
 * and `checkPointsLog` starts from the open profile.
 */
import { expect, type Locator } from '@playwright/test';
import { tap } from '../steps/tap';
import { openFromMenu } from './account';
import { PAPER_MINUTES } from './paper';
import { checkPoster } from './posters';
import type { Day, Tally } from './tally';
import { shows, type Week } from './week';

/** Each check holds one page against the road's own tally. */

const percent = (part: number, whole: number): number => (whole ? Math.round((100 * part) / whole) : 0);

/**
 * The open words are the goal less today's new ones: a goal of 10 with 4 learned leaves 6. This
 * counts on a day not going beyond its goal. The line on waiting reviews is checked only once some
 * were done, when none may be left.
 */
export async function checkHome(week: Week): Promise<void> {
  const { tally } = week;
  await shows(
    await week.goToTab('刷词'),
    `已学 ${tally.learned()} 词`,
    `今日应背 ${tally.dailyGoal - tally.today.learned.length} 词`,
    `${tally.learned()} 词 累计学习 ${tally.reviewedWords} 词 累计复习 ${tally.streak} 天 持续学习`,
    ...(tally.today.reviewed.size > 0 ? ['等待复习 0 词'] : []),
  );
}

async function checkCalendar(page: Locator, days: Day[]): Promise<void> {
  const marks = page.getByRole('img', { name: /有学习记录/ });
  // A date such as 2027-01-03 gives `03`, and `Number` drops the zero, as the label says 3日.
  const studied = days.filter((day) => day.isStudyDay).map(({ date }) => `${Number(date.slice(8))}日有学习记录`);
  // The whole list is compared, so a missing mark, an extra one or a wrong order fails.
  await expect.poll(() => marks.evaluateAll((all) => all.map((mark) => mark.ariaLabel))).toEqual(studied);
}

/**
 * Takes a page that is already open, which lets the week check one that was left standing
 * overnight.
 */
export async function checkOpenTasks({ tally }: Week, page: Locator): Promise<void> {
  const { today } = tally;
  const task = (name: string, isDone: boolean, line: string) => `${name} ${isDone ? '已完成 ' : ''}${line}`;
  // Dates keep their zeros here: 2027-01-01 reads 01月01日. The review target is the number
  // reviewed, but at most 10, so 4 words read 4/4 and 14 read 14/10. Without reviews only the
  // task's name is looked for.
  await shows(
    page,
    `连续学习 ${tally.streak} 天 今日 ${today.date.slice(5, 7)}月${today.date.slice(8)}日`,
    `我的积分：${tally.balance}`,
    task('背新词', today.learned.length >= tally.dailyGoal, `已学 ${today.learned.length}/${tally.dailyGoal} 词`),
    today.reviewed.size > 0
      ? `复习巩固 已完成 已复习 ${today.reviewed.size}/${Math.min(10, today.reviewed.size)} 词`
      : '复习巩固',
    task('做题练习', today.answered >= 5, `今日做题 ${today.answered}/5 题`),
    task('每日打卡', today.isStudyDay, today.isStudyDay ? '今日已打卡' : '今日还未学习'),
    `${today.answered} 做题 ${today.right} 做对 ${percent(today.right, today.answered)}% 正确率`,
  );
}

/** Answers the page, which stays open. */
export async function openTasks(week: Week): Promise<Locator> {
  await tap(await week.goToTab('查词'), '学习任务');
  const page = week.on('profile/tasks');
  await checkOpenTasks(week, page);
  await checkCalendar(page, week.tally.thisMonth);
  return page;
}

/**
 * Leaving the page puts the week back where it was, so the check can stand between any two steps.
 */
export const checkTasks = async (week: Week): Promise<void> => week.leave(await openTasks(week));

export async function checkStatistics(week: Week): Promise<void> {
  const { tally } = week;
  const [learned, reviewed, streak] = [tally.learned(), tally.reviewedWords, tally.streak];
  await tap(await week.goToTab('刷词'), /^学习数据/);
  const page = week.on('profile/data');
  await shows(
    page,
    `${learned} 词 累计学习 ${streak} 天 持续学习 ${reviewed} 词 累计复习 ${tally.balance} 积分余额`,
    `JLPT N5 词汇 学习 ${learned} 词 | 复习 ${reviewed} 词`,
  );
  // The chart's name spells out every day, as in `12-28完成学习5词`, joined in order. The exact match
  // makes a missing day fail.
  const trend = tally.days.map((day) => `${day.date.slice(5)}完成学习${day.learned.length}词`).join('，');
  await expect(page.getByRole('img', { name: trend, exact: true })).toBeVisible();
  await checkPoster(week, page, `${learned} 词 累计学习词汇 ${streak} 天 持续学习 ${reviewed} 词 累计复习词汇`);

  await tap(page, '学习日历');
  await checkCalendar(page, tally.thisMonth);
  await tap(page, '上个月');
  // The days before this month: with seven days lived and three of them in January, the slice
  // keeps the first four.
  await checkCalendar(page, tally.days.slice(0, -tally.thisMonth.length));
  await week.leave(page);
}

export async function checkExamFigures(week: Week): Promise<void> {
  const answered = week.tally.total((day) => day.answered);
  const right = week.tally.total((day) => day.right);
  // Rounded to a whole percent, so 2 right of 3 is 67. With nothing answered `percent` gives 0
  // instead of dividing by zero.
  const accuracy = percent(right, answered);
  const tab = await week.goToTab('刷题');
  // The count of study days is written as 1, so the road may answer questions of this kind on one
  // day only.
  await shows(tab, `1天 学习天数 ${answered}题 累计做题 ${accuracy}% 已答正确率 ${answered - right}题 错题数`);
  await tap(tab, '总览');
  const page = week.on('quiz/stats');
  await shows(page, `${answered}题 做题总数`, `${accuracy}% 已答正确率`, `${right}题 正确数`);

  // The taps took their time too, and one of the two figures is rounded down.
  const text = await page.innerText();
  // The time stands on the page twice, in two wordings. A figure that is not found becomes `NaN`,
  // which fails both comparisons.
  for (const figure of [/(\d+)\s*分钟\s*用时/, /用时 (\d+) 分钟/]) {
    const minutes = Number(figure.exec(text)?.[1]);
    expect(minutes).toBeGreaterThanOrEqual(PAPER_MINUTES);
    expect(minutes).toBeLessThan(PAPER_MINUTES + 5);
  }
  await checkPoster(
    week,
    page,
    `${answered} 题 答题总数 ${accuracy} % 正确率 1 天 学习天数 ${answered - right} 题 错题本`,
  );
  await week.leave(page);
}

/**
 * The keys are the names of the period tabs. The learner signed up on this Monday, so the week and
 * the whole time hold the same days, while the month holds only those since the year turned.
 */
const periodsOf = (tally: Tally) => ({ 周榜: tally.days, 月榜: tally.thisMonth, 总榜: tally.days });

/** Answers the learner's rank by all words, counted from the others on that board. */
export async function checkLeaderboard(week: Week): Promise<number> {
  const { tally } = week;
  await tap(await week.goToTab('刷词'), /^排行榜/);
  const page = week.on('ranking/index');
  // The tabs are tapped in the order of `periodsOf`, so the page is left on 总榜. The ranks and
  // posters below rely on that.
  const visit = async (board: string, figure: (days: Day[]) => string): Promise<void> => {
    await page.getByRole('tab', { name: board }).click();
    for (const [period, days] of Object.entries(periodsOf(tally))) {
      await tap(page, period);
      await shows(page, figure(days));
    }
  };
  const rankAt = async (value: number): Promise<number> => {
    const rows = await page.getByRole('listitem').allInnerTexts();
    // Counts the rows with a strictly higher figure, so equals share a place: among 120, 80 and
    // 80, a learner with 80 is second. The figure is the number before a row's last word, without
    // its thousands comma; a row that has none throws.
    const rank = 1 + rows.filter((row) => Number(/([\d,]+)\s*\S+$/.exec(row)![1]!.replace(',', '')) > value).length;
    await shows(page, `第 ${rank} 名`);
    return rank;
  };

  await visit('积分榜', (days) => `获得 ${tally.earned(days)} 积分`);
  // Taken before the board changes, while the list still shows points.
  await checkPoster(week, page, `${await rankAt(tally.earned())}`, `获得积分 ${tally.earned()}`);
  await visit('背词榜', (days) => `${tally.learned(days)} 词 查词`);
  const rank = await rankAt(tally.learned());
  await checkPoster(week, page, `${rank}`, `首学词条数 ${tally.learned()}`);
  await week.leave(page);
  return rank;
}

export async function checkAchievements(week: Week): Promise<void> {
  const { tally } = week;
  const page = await openFromMenu(week, '我的成就', 'profile/achievement-list');
  // Listened seconds are summed over the week before they are cut to whole minutes, so two days of
  // 90 s make 3 minutes and not 2.
  await shows(
    page,
    `${tally.achievements} 已获得`,
    `学会 100 个单词 ${tally.learned()}/100`,
    `复习 50 次单词 ${tally.reviews}/50`,
    `${tally.streak}/30`,
    `答完 200 道题 ${tally.total((day) => day.answered)}/200`,
    `满 60 分钟 ${Math.floor(tally.total((day) => day.listenedSeconds) / 60)}/60`,
  );
  await week.leave(page);
}

export async function checkProfile(week: Week, rank: number): Promise<void> {
  const { tally } = week;
  const { today } = tally;
  // The first lines tell of the whole road, the three daily goals only of today. The page stays
  // open for the points log.
  await shows(
    await week.open('profile/index'),
    `N5 学习中 · 连续 ${tally.streak} 天`,
    `${tally.streak} 连续天数`,
    `${tally.learned()} 已背单词`,
    `${tally.balance} 总积分`,
    `学习 30 个单词 ${today.learned.length}/30`,
    `复习 10 个单词 ${today.reviewed.size}/10`,
    `听写 5 题 ${today.dictated}/5`,
    `排行榜 第 ${rank} 名`,
    `我的成就 ${tally.achievements}项`,
  );
}

/** From the profile. */
export async function checkPointsLog(week: Week): Promise<void> {
  const { tally } = week;
  await tap(week.on('profile/index'), /积分明细/);
  const page = week.on('profile/points');
  await shows(
    page,
    `当前积分 ${tally.balance}`,
    `${tally.earned(tally.thisMonth)} 本月获得 ${tally.spent(tally.thisMonth)} 本月消耗 ${tally.streak}天 连续打卡`,
  );
  // Found by its balance line, a row is the element two levels above it.
  const rows = page.getByText(/^余额 \d+$/).locator('../..');
  // The log grows as its end is scrolled into view. Each try scrolls to the row that is now last
  // and waits a second for the closing line, so a long log is drawn in bit by bit.
  await expect(async () => {
    await rows.last().scrollIntoViewIfNeeded();
    await expect(page.getByText('没有更多了')).toBeVisible({ timeout: 1000 });
  }).toPass();

  let balance = 0;
  // The newest row is on top, so reversing gives the order of booking, and the balance can be run
  // up from 0: +30 and then -10 must show 30 and 20. The `s` flag lets the pattern reach across a
  // row's line breaks, and `Number` turns +30 into 30, as the tally writes it.
  const logged = (await rows.allInnerTexts()).reverse().map((row) => {
    const [, title, points, after] = /^(\S+).*\s([+-]\d+)\s+余额 (\d+)$/s.exec(row.trim())!;
    expect(Number(after)).toBe((balance += Number(points)));
    return `${title} ${Number(points)}`;
  });
  // Within a day, an achievement is booked when the points are next looked at.
  for (const { bookings } of tally.days) {
    const counted = bookings.map(({ title, points }) => `${title} ${points}`);
    // `splice` takes one day's rows off the front, so days must follow in order, while sorting
    // lets the rows within a day stand in any order. A row too few or too many shifts the days
    // after it.
    expect(logged.splice(0, bookings.length).sort()).toEqual(counted.sort());
  }
  // Whatever remains was logged by the app but never counted by the road.
  expect(logged).toEqual([]);
  await week.leave(page);
}
