// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { classicTask, ownBook } from '../../../server/learning/testing';
import { learnNext } from '../../../server/statistics/testing';
import { openApp, type TestApp } from '../../testing/openApp';
import { newStudy, sentTo } from '../../testing/study';

const TODAY = '/pages/learn/today';
const SAVE = '/workbook/todaySelectionSave';

/**
 * Gives the day's total, learned and remaining words as "total/learned/left", or undefined when
 * the page shows no such figures. In the text a label follows its number, so the first group is
 * the one before 今日总共应学习.
 */
const figures = (app: TestApp) =>
  /(\d+) 词\s*今日总共应学习\s*(\d+) 词\s*已学习\s*(\d+) 词/.exec(app.text())?.slice(1).join('/');

const toggle = (app: TestApp, row: number) => app.tap(/^今日学习 /, row);

// The total is the smaller of the goal and the learned plus unlearned words. A book of 15 with 5
// learned gives min(20, 5 + 10) = 15, of which 10 are left; one of 12, all learned, gives 12 and
// none left. With 20 of 40 learned the goal is used up although the book has words to go.
it.each([
  [40, 5, '20/5/15', '展开全部（15个单词）'],
  [15, 5, '15/5/10', '已选 10/10'],
  [20, 12, '20/12/8', '已选 8/8'],
  [40, 20, '20/20/0', '暂无今日应背单词'],
  [12, 12, '12/12/0', '本词书已全部学完，今日不用再学新词'],
])('reads, for a goal of 20 in a book of %i with %i learned today, %s', async (words, learned, expected, text) => {
  const { app, server, learner } = await newStudy({ words, daily_goal: 20 });
  learnNext(server.house, learner.id, learned);
  await app.open(TODAY);
  expect(figures(app)).toBe(expected);
  expect(app.text()).toContain(text);
});

it("takes words out of today's task and the home's count, until midnight", async () => {
  const { app, server, learner, bookId } = await newStudy({ sort_order: 'random', guide_practice_goal: 1 });
  const { share } = server.house.standings.of(learner.id, server.house.workbooks.current(learner.id)!);
  const remembered = `learning_task_active_v1_u${learner.id}_speed_${bookId}`;
  // A task remembered from before, which has to be gone once the save is through.
  app.storage.set(remembered, { task_id: 1 });
  await app.open(TODAY);
  const saved = app.network.hold(SAVE);
  // The first tap sends its save, which is held. Meanwhile row 1 goes out, row 2 goes out and row
  // 1 comes back, so a single further request follows, with rows 0 and 2.
  for (const row of [0, 1, 2, 1]) await toggle(app, row);
  saved();
  await app.settle();
  expect(sentTo(app, SAVE).map((body) => body['excluded_entry_ids'])).toEqual([[share[0]], [share[0], share[2]]]);
  expect(app.storage.get(remembered)).toBeUndefined();
  expect((await classicTask(learner, bookId)).entry_ids.toSorted()).toEqual([share[1], ...share.slice(3)].toSorted());

  await app.open('/pages/practice/index');
  expect(app.text()).toContain('今日应背 8 词');
  const other = await openApp(TODAY, { server, learner });
  // The two words left out lower the total to 8, while the selection still counts them in its 10.
  expect([figures(other), other.text().includes('已选 8/10')]).toEqual(['8/0/8', true]);
  other.skip({ days: 1 });
  await other.restart(TODAY);
  expect(figures(other)).toBe('10/0/10');
});

it('keeps one word, tries a save once more, and sends none for another account', async () => {
  const { app, server } = await newStudy({ words: 2 });
  await app.open(TODAY);
  // Both the first attempt and its repetition have to fail before the toast comes and the word is
  // selected again.
  app.network.fail(SAVE, 503, 2);
  await toggle(app, 0);
  expect([sentTo(app, SAVE).length, app.phone.toasts.at(-1)]).toEqual([2, '当日任务保存失败，请重试']);
  expect(app.text()).toContain('已选 2/2');

  const saved = app.network.hold(SAVE);
  await toggle(app, 0);
  await toggle(app, 1);
  expect(app.phone.toasts.at(-1)).toBe('至少保留一个单词');
  // This change waits behind the held save. The login changes before its turn comes, so the count
  // stays at 3: two failed attempts and the held one.
  await toggle(app, 0);
  app.logIn(server.learner());
  saved();
  await app.settle();
  expect(sentTo(app, SAVE)).toHaveLength(3);
});

it('tells a failed load from a day without words', async () => {
  const { app, server } = await newStudy();
  app.network.fail('/workbook/entries');
  await app.open(TODAY);
  expect(app.text()).toMatch(/--\s*剩余.*网络连接失败/);
  const arrive = app.network.hold('/workbook/entries');
  await app.tap('重新加载');
  // The answer on its way was asked for by the earlier account, so the page must ask for a reload
  // instead of showing it.
  app.logIn(server.learner());
  arrive();
  await app.settle();
  expect(app.text()).toContain('请登录后重新加载');
  await app.tap('重新加载');
  expect(app.text()).toMatch(/当前词书\s*共 0 词.*暂无今日应背单词/);
});

it('opens the very entry of a row, of two that are written alike', async () => {
  const { app, server, learner } = await newStudy();
  // The reading is needed here, as 開く can also be read あく.
  const { id } = server.house.dictionary.named('開く', 'ひらく')!;
  await learner.post('/workbook/join', { workbook_id: ownBook(server.house, learner.id, [id]) });
  await app.open(TODAY);
  await app.tap(/^開く/);
  // The end of the pattern keeps a longer id that merely starts with the same digits from passing.
  expect(app.address()).toMatch(new RegExp(`^/pages/word/detail.*[?&]id=${id}(&|$)`));
});
