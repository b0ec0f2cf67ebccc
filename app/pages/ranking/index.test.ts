// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { businessDay } from '../../../server/clock';
import { newApp, type TestApp } from '../../testing/openApp';

const RANKING = '/pages/ranking/index';

/** Two others share the first place with words of last month; the learner is the last of four. */
async function newBoard(): Promise<TestApp> {
  const app = await newApp();
  const { house, clock, learner } = app.server;
  // Forty days back counts for the board of all time but lies outside the current week and month.
  const day = businessDay(clock, -40);
  // Each round asks for another learner, so the three amounts belong to three people.
  for (const amount of [1200, 1200, 30]) house.studyEvents.add(learner().id, { kind: 'words', amount, day });
  house.studyEvents.add(app.learner.id, { kind: 'words', amount: 7 });
  return app;
}

const asked = (app: TestApp) => app.phone.asked('/leaderboard/board').length;

/**
 * Reads the three places above the list in the order drawn. The first place stands in the middle,
 * and places nobody holds are drawn too.
 */
const medals = (app: TestApp) =>
  [...app.root().querySelectorAll('li > [role="img"]')].map((medal) => medal.getAttribute('aria-label'));

it("shows the chosen board with the learner's own place, and shares that", async () => {
  const app = await newBoard();
  await app.open(RANKING);
  expect(medals(app)).toEqual(['第 1 名', '第 1 名', '第 3 名']);
  // After two shared first places comes the third, so the learner is fourth, and being last is
  // ahead of 0%.
  expect(app.text()).toMatch(/1,200 词.*我的排名.*第 4 名\s*超过了 0% 的同榜参与用户\s*已学词条\s*7 词/);

  // Both the points board and its weekly version wait here; once released, only the answer to the
  // last choice may show.
  const late = app.network.hold('/leaderboard/board');
  await app.tap('积分榜');
  // The old rows have to go at once, or words would stand under the heading of points.
  expect(app.text()).not.toContain('1,200');
  await app.tap('周榜');
  late();
  await app.settle();
  expect(medals(app)).toEqual(['暂无排名', '第 1 名', '暂无排名']);
  expect(app.text()).toMatch(/第 1 名\s*本周获得\s*5 积分/);
  await app.tap('分享');
  expect(app.address()).toBe(
    '/pages/learn/share-data?type=ranking&metric=points&period=week&source_status=ready&rank=1&value=5',
  );
});

it('bridges a failure with the board of the last minute, and asks twice more by itself', async () => {
  const app = await newBoard();
  await app.open(RANKING);
  // Going to the background and back makes the page read the board again, this time against a
  // failing server.
  await app.setForeground(false);
  app.network.fail('/leaderboard/board', 503, 99);
  await app.setForeground(true);
  await app.pass({ seconds: 20 });
  expect(app.text()).toMatch(/更新失败 · 最近榜单 · 更新时间 .*服务暂不可用.*1,200 词/);
  // The old rows may bridge the gap, but the learner's own place comes only from a current answer.
  expect(app.text()).not.toContain('我的排名');
  // One success, the failed read on return and its two repeats.
  expect(asked(app)).toBe(4);
  await app.tap('分享');
  expect(app.phone.toasts).toEqual(['当前排行数据暂不可分享']);

  // Now the kept board is more than a minute old and may no longer fill in.
  app.skip({ minutes: 1 });
  await app.tap('点击重试');
  expect(app.text()).toMatch(/排行数据暂不可用\s*学习记录未丢失/);
  app.network.mend();
  // The tap on retry started the count of repeats anew, so the first of them finds the mended
  // network without another tap.
  await app.pass({ seconds: 1 });
  expect(app.text()).toContain('第 4 名');
});

it('leaves a time-out to the learner', async () => {
  const app = await newBoard();
  app.network.fail('/leaderboard/board', { delayMs: 60_000 });
  await app.open(RANKING);
  await app.pass({ seconds: 30 });
  expect(app.text()).toContain('排行榜加载超时，请点击重试');
  // A time-out is not repeated, as the learner has already waited long enough to decide.
  expect(asked(app)).toBe(1);
});

it('shows and shares no place of the learner before', async () => {
  const app = await newBoard();
  const arrive = app.network.hold('/leaderboard/board');
  await app.open(RANKING);
  // The login changes while the answer is under way. That answer belongs to the learner before and
  // is thrown away, and a repeat then asks for the new one, who has no place yet.
  app.logIn(app.server.learner());
  arrive();
  await app.settle();
  expect(app.text()).toContain('账号信息已更新，请重新加载');
  await app.pass({ seconds: 1 });
  expect(app.text()).toContain('暂未上榜');

  // Back to the first login, but the board on screen was read for the other, so sharing is refused
  // at the tap.
  app.logIn(app.learner);
  await app.tap('分享');
  expect(app.address()).toBe(RANKING);
  expect(app.text()).toContain('账号或排行信息已变化，请重新加载后分享');
});

// The last number counts requests. Three means the page asked twice more, either because the
// answer lacked the learner's own place or because the source was unavailable; a board of the
// wrong period is not asked for again.
it.each([
  [{ source_status: 'stale', snapshot_cache_status: 'stale_preview' }, 5, /最近榜单.*用户9.*我的排名/, 1],
  [{ source_status: 'stale' }, 5, /最近榜单.*点击更新.*用户9(?!.*我的排名)/, 3],
  [{ source_status: 'stale', list: [] }, 5, /最近榜单暂无排名记录/, 3],
  [{ source_status: 'unavailable' }, 5, /排行数据暂不可用，请稍后重试/, 3],
  [{ source_status: 'stale' }, 61, /排行数据暂不可用，请稍后重试/, 1],
  // It is the clock of the phone that is wrong.
  [{}, 90, /更新时间.*用户9.*我的排名/, 1],
  [{}, -3600, /更新时间.*用户9.*我的排名/, 1],
  [{ period: 'week' }, 5, /排行数据暂不可用，请稍后重试/, 1],
  [{ list: [] }, 5, /暂无排名数据\s*快去背词冲榜吧/, 1],
])('takes a board of %j that is %i s old for %s', async (changes, age, shown, requests) => {
  const app = await newApp();
  const board = { metric: 'words', period: 'all', source_status: 'ready', list: [{ user_id: 9, rank: 1, value: 2 }] };
  // The changes are spread last, so they can replace any field of the sound board, its time
  // included.
  app.phone.answer('/leaderboard/board', { ...board, snapshot_as_of: Date.now() / 1000 - age, ...changes });
  await app.open(RANKING);
  await app.pass({ seconds: 10 });
  expect(app.text()).toMatch(shown);
  expect(asked(app)).toBe(requests);
});
