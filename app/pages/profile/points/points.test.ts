// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newApp } from '../../../testing/openApp';
import type PointsPage from '../points.vue';
import { formatTime } from './pointsRow';

// Months count from zero, so 2 is March. Calendar days decide and not hours: 23:50 is only twenty
// minutes before, yet reads as yesterday. The last case has the same day and month as today but
// another year, and must not read as today.
it.each([
  [new Date(2027, 2, 1, 0, 5), '今天 00:05'],
  [new Date(2027, 1, 28, 23, 50), '昨天 23:50'],
  [new Date(2027, 1, 27, 23, 50), '2月27日'],
  [new Date(2026, 2, 1, 0, 5), '3月1日'],
])('on the first of March at 00:10, %s reads %s', (date, text) => {
  expect(formatTime(date.getTime() / 1000, new Date(2027, 2, 1, 0, 10))).toBe(text);
});

it('lists the log page by page, and the tab that was chosen last', async () => {
  const app = await newApp();
  const { points, studyEvents } = app.server.house;
  const { id } = app.learner;
  studyEvents.add(id, { kind: 'answers', amount: 1 });
  // Twenty wins of 2 give 40, and the daily check-in brings the month to 45. The 30 spent leave
  // 15.
  for (let cause = 1; cause <= 20; cause++) points.book(id, { bizType: 'pk_win', cause, change: 2 });
  points.book(id, { bizType: 'mall_redeem', cause: 1, change: -30, remark: '笔记本' });
  await app.open('/pages/profile/points');
  expect(app.text()).toMatch(
    /当前积分 15.*45 本月获得 ?30 本月消耗 ?1天 连续打卡.*笔记本.*-30 ?余额 15.*PK对战胜利奖励.*\+2/,
  );
  // The check-in was booked first, so it is the oldest entry and comes only with the next page.
  expect(app.text()).not.toContain('每日打卡奖励');
  await Promise.all([app.state<InstanceType<typeof PointsPage>>().loadPointsLog('next'), app.settle()]);
  expect(app.text()).toMatch(/每日打卡奖励.*没有更多了/);

  // The answer for 获得 arrives after 消耗 was chosen, and its wins must not replace the rows shown.
  const release = app.network.hold(/log\/type\/earn/);
  await app.tap('获得');
  await app.tap('消耗');
  expect(app.text()).toContain('笔记本');
  release();
  await app.settle();
  expect(app.text()).not.toContain('PK对战');
});
