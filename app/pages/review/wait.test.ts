// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { succeed } from '../../../platform/fake/fakePlatform';
import { classicTask, passWords } from '../../../server/learning/testing';
import { firstWords, scheduleWords } from '../../../server/review/testing';
import { confirmExit, judgeRows, shownWords } from '../../testing/judging';
import { isOn } from '../../testing/study';
import { newSpeedStudy } from '../learn/speed/testing';
import { newReview, QUEUE } from './testing';

const WAIT = '/pages/review/wait';

it('over six weeks words come due by their answers, and home, schedule and session agree every day', async () => {
  const { app, server, learner, bookId, entryIds, enter } = await newSpeedStudy({
    guide_practice_book: 1,
    guide_practice_goal: 1,
    guide_practice_mode: 1,
  });
  // One letter is judged per shown row, in the order shown, so "ku" below makes the first of these
  // words known and the second forgotten. The third is passed in a classic task instead.
  const [byHeart, forgotten, fromClassic] = entryIds.map((id) => server.house.dictionary.entry(id)!.headword);
  await enter();
  await judgeRows(app, 'ku');
  await confirmExit(app);
  await passWords(server.house, learner, await classicTask(learner, bookId), [entryIds[2]!]);
  await enter(WAIT);
  expect(app.text()).toContain('今天暂无待复习单词');
  await app.tap('明天');
  expect(app.text()).toContain('列表共 3 词');

  // Holds, for each headword, the days on which it was shown. The rows are read after judging, so
  // a word that gets a second row on a day has that day twice.
  const met: Record<string, number[]> = {};
  for (let day = 1; day <= 42; day += 1) {
    app.skip({ days: 1 });
    await enter('/pages/practice/index');
    // A control without digits gives NaN, which fails the comparison below instead of passing for
    // a day with nothing due.
    const due = Number(/\d+/.exec(app.controls('等待复习')[0]!.textContent)?.[0]);
    await app.tap('等待复习');
    await app.pass({ ms: 400 });
    expect(Number(/今日可复习 (\d+) 词/.exec(app.text())?.[1] ?? 0)).toBe(due);
    // With nothing due there is no session to open, and the next day starts again from the
    // practice page.
    if (due === 0) continue;
    await app.tap('今日可复习');
    await app.tap('开始复习');
    await app.pass({ ms: 400 });
    const words = shownWords(app);
    expect(words).toHaveLength(due);
    // Each answer is "k" except one: the word from the classic task is forgotten on day 8.
    await judgeRows(app, words.map((word) => (word === fromClassic && day === 8 ? 'u' : 'k')).join(''));
    for (const word of shownWords(app)) (met[word] ??= []).push(day);
    await confirmExit(app);
  }
  expect(met[byHeart!]).toEqual([1, 8, 40]);
  // The forgotten word returns after 3, 8 and 22 days, while the known one above waits 7 and then
  // 32.
  expect(met[forgotten!]).toEqual([1, 4, 12, 34]);
  // The "u" of day 8 shows the word a second time that day and brings it back on day 9.
  expect(met[fromClassic!]!.slice(0, 4)).toEqual([1, 8, 8, 9]);
});

it('starts a review of the number that was typed, and at most of what is due', async () => {
  const { app, enter } = await newReview(25);
  await enter(WAIT);
  const started = [];
  // A null leaves the field as it is. The first gives the preset 20 although 25 are due, the
  // second finds the 7 that " 007 " left behind, and 99 is cut to the 25 due.
  for (const typed of [null, '', '2.5', '1e2', '0', ' 007 ', null, '99']) {
    if (typed !== null) await app.fill('本次复习数量', typed);
    await app.tap('开始复习');
    // The session's address carries the number after "=". Otherwise the toast is popped, so that
    // it cannot be taken for the answer to the next try.
    started.push(isOn(app, 'review/session') ? app.address().split('=')[1] : app.phone.toasts.pop());
    if (isOn(app, 'review/session')) await app.pressBack();
    await app.pass({ ms: 400 });
  }
  expect(started).toEqual(['20', ...Array(4).fill('请输入大于0的整数'), '7', '7', '25']);
});

it('reads further pages for a tab and for the whole list, and keeps its rows when one fails', async () => {
  const { app, house, learner, enter } = await newReview(410);
  // The two words after the first 410 are scheduled one day ahead, so they count for tomorrow and
  // not among those due.
  scheduleWords(house, learner.id, firstWords(house, 412).slice(410), 1);
  await enter(WAIT);
  // A row begins with its number and then a Japanese character, which keeps tabs and buttons out
  // of the count.
  const row = /^\d+\s*[\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Han}]/u;
  const rows = () => app.controls(row).length;
  expect(rows()).toBe(15);
  // Only the request for a further page fails: the list still opens from 15 rows to the 200
  // already read, and the next tap goes on to 400.
  app.network.fail(QUEUE);
  await app.tap('展开全部单词（共 410 词）');
  expect([rows(), app.phone.toasts.at(-1)]).toEqual([200, '加载更多失败，请重试']);
  await app.tap('加载更多（已显示 200 / 410 词）');
  expect(rows()).toBe(400);
  await app.tap(/^明天$/);
  expect(rows()).toBe(2);
  expect(app.text()).toContain('上方为复习安排预览，本次只复习今天已到期的单词。');

  await app.tap(row);
  expect(isOn(app, 'word/detail')).toBe(true);
  await app.pressBack();
  expect(rows()).toBe(2);
});

// The third case has one word without a day, which counts as today, and one 8 days ahead, beyond
// the tabs. The last has no row that is ready, yet 2 recovered words can be reviewed.
it.each([
  [{ engine_enabled: 0 }, '复习服务暂未就绪，请稍后重试'],
  [{ v1_due_count: -1 }, '待复习列表暂时无法加载，请重试'],
  [
    {
      list: [
        { entry_id: 1, kana: 'あ', engine: 'legacy' },
        { entry_id: 2, days_from_today: 8 },
      ],
    },
    '列表共 1 词',
  ],
  [{ list: [{ entry_id: 1, kana: 'あ' }], recovery_due_count: 2 }, /あ待核对.*今日可复习 2 词/],
])('shows what an answer with %o allows', async (fields, text) => {
  const { app, enter } = await newReview(0);
  // The fields of the case come last, so they replace those of an otherwise valid, empty answer.
  app.phone.answer(QUEUE, () => succeed({ engine_enabled: 1, business_date: '2026-12-01', list: [], ...fields }));
  await enter(WAIT);
  expect(app.text()).toMatch(text);
});

it('shows nothing of a schedule that arrives for another login, and loads again when asked', async () => {
  const { app, server, enter } = await newReview(3);
  // The answer is held until the login has changed, so it arrives for a learner who did not ask
  // for it.
  const release = app.network.hold(QUEUE);
  await enter(WAIT);
  app.logIn(server.learner());
  release();
  await app.settle();
  expect(app.text()).toMatch(/数量暂不可用.*登录状态已变化，请重新加载/);
  await app.tap('重新加载', -1);
  expect(app.text()).toContain('今天暂无待复习单词');
});
