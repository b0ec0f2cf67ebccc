// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { scheduleWords } from '../../../../server/review/testing';
import { study as studyWords } from '../../../../server/workbook/testLibrary';
import type { TestApp } from '../../../testing/openApp';
import { isOn, newStudy } from '../../../testing/study';
import { BATCH, enter, marksOf, spokenOn } from '../../../testing/training';

const DECK = '/pages/learn/flashcard';

/**
 * For taps that lead to another page: the test goes on only after 400 ms have passed.
 */
async function go(app: TestApp, name: string): Promise<void> {
  await app.tap(name);
  await app.pass({ ms: 400 });
}

test('the words that were ticked, here or in the full list, become the deck, and its marks are saved', async () => {
  const study = await newStudy({ words: 120 });
  const { app } = study;
  await enter(app, '/pages/learn/flashcard-goal');
  expect(app.text()).toMatch(/生词本\s?0 词.*全部词汇\s?120 词.*今日学习 · 10 词卡/);
  await app.tap('全部词汇');
  expect(app.text()).toContain('全部词汇 · 30 词卡');
  // Tapping the size that is already in force unticks its words, so 30 becomes 0.
  await app.tap('30');
  expect(app.text()).toContain('全部词汇 · 0 词卡');
  // With nothing ticked the deck still opens, filled by count with 30 cards.
  await go(app, '开始学习');
  expect(app.text()).toContain('第 1 / 30 词');
  await app.pressBack();
  // One entry is no plain number, the other is one above the 500 that the field allows. Neither
  // may get in the way of the ticks that follow.
  for (const typed of ['2个', '501']) {
    await app.tap('自定义');
    await app.fill('输入词卡数量', typed);
    await app.tap('确定');
  }
  await go(app, '展开更多 (共 120 词)');
  // The \D after the digit keeps row 1 apart from rows 10 to 19 and 100 to 120.
  await app.tap(/^1\D/);
  await app.tap(/^8\D/);
  await go(app, '确认选择');

  await go(app, '开始学习');
  // Opening the deck has used up the handed ids, so the same address opened later would not bring
  // this selection back.
  expect(app.storage.get('flashcard_entry_ids')).toBeUndefined();
  await app.tap('导出');
  // The dot matches no line break and $ stands at the very end, so the pattern also proves that
  // the deck has exactly two cards.
  expect(app.phone.clipboard).toMatch(/^1\. .+（.+） {2}.+\n2\. .+$/);
  await app.tap('✓ 认识');
  expect(app.text()).toMatch(/第 2 \/ 2 词.*今日已学 1 词/);
  await app.tap('✕ 不认识');
  expect(app.text()).toContain('认识 1 词 / 不认识 1 词');
  expect(marksOf(study, 8)).toBe('-k-----u');
  await app.tap('返回');
  expect(isOn(app, 'learn/flashcard-goal')).toBe(true);
});

// A word at place 150 lies beyond a read of the usual size, so this holds only if ticked words
// widen the read. Both pages run in one study; the cards are checked by their exported text and
// the handwriting by its sound.
test('one word ticked far down in a long book is the one that is practised, on cards and by hand', async () => {
  const { app, entryIds, server, learner } = await newStudy({ words: 200 });
  // `entryIds` counts from 0, so index 149 is the row numbered 150 that is tapped below.
  const [word] = server.house.wordStates.rows(learner.id, [entryIds[149]!]);
  for (const [page, start] of [
    ['flashcard-goal', '开始学习'],
    ['training-handwrite', '开始手写'],
  ] as const) {
    await enter(app, `/pages/learn/${page}`);
    await app.tap('全部词汇');
    await app.tap('自定义');
    await app.fill('（1-500）', '200');
    await app.tap('确定');
    // Everything is unticked after the size was raised to 200, which leaves row 150 as the only
    // choice.
    for (const name of ['管理', '取消全选']) await app.tap(name);
    await go(app, '展开更多 (共 200 词)');
    await app.tap(/^150\D/);
    await go(app, '确认选择');
    await go(app, start);
    await app.tap(page === 'flashcard-goal' ? '导出' : '播放发音');
  }
  // No line break may follow the headword's line, so a second card would fail the match.
  expect(app.phone.clipboard).toMatch(new RegExp(`^1\\. ${word!.headword}（[^\n]*$`));
  expect(spokenOn(app)).toEqual([word!.entry_id]);
});

test("today's words can be ticked and begun while the other ranges are still on their way", async () => {
  const { app } = await newStudy();
  // Holds back the answer for the wrong words until `release` is called, so that the page has to
  // work with today's words alone.
  const release = app.network.hold('/wrong/book/list');
  await enter(app, '/pages/learn/flashcard-goal');
  // Today's words begin ticked, so this tap takes the first one away and leaves 9.
  await app.tap(/^1\D/);
  expect(app.text()).toContain('今日学习 · 9 词卡');
  release();
  await app.settle();
  // The late answer must not put the unticked word back.
  expect(app.text()).toContain('今日学习 · 9 词卡');
  await go(app, '开始学习');
  expect(app.text()).toContain('第 1 / 9 词');
});

test("today's reviews and the saved words are decks of their own, also in the full list", async () => {
  const { app, server, learner, entryIds } = await newStudy();
  // Places 11 and 12 are due and places 15 to 17 are saved. The two sets share no word, so one
  // deck cannot pass for the other.
  const [due, saved] = [entryIds.slice(10, 12), entryIds.slice(14, 17)];
  scheduleWords(server.house, learner.id, due);
  for (const id of saved) server.house.favorites.toggle(learner.id, id);
  const headwords = (ids: number[]) => server.house.wordStates.rows(learner.id, ids).map(({ headword }) => headword);
  await enter(app, '/pages/learn/flashcard-goal');
  expect(app.text()).toMatch(/今日复习\s?2 词.*生词本\s?3 词/);
  for (const [range, ids] of [['今日复习', due] as const, ['生词本', saved] as const]) {
    await app.tap(range);
    await go(app, `展开更多 (共 ${ids.length} 词)`);
    expect(app.text()).toContain(`共 ${ids.length} 词 · 已选 ${ids.length} 词`);
    await go(app, '确认选择');
    await go(app, '开始学习');
    await app.tap('导出');
    // A line such as `1. 猫（ねこ）  cat` is cut at spaces and opening brackets, which makes piece 1
    // the headword. Both lists are sorted before they are compared, as the order of the deck is
    // not in question here.
    const exported = app.phone.clipboard.split('\n').map((line) => line.split(/[ （]/)[1]);
    expect(exported.sort()).toEqual(headwords(ids).sort());
    await app.pressBack();
  }
});

test('a save that failed is told and counts once when it is repeated; further marks do nothing', async () => {
  const { app, server, learner } = await newStudy();
  await enter(app, `${DECK}?count=1`);
  app.network.fail(BATCH, 'answer-lost');
  await app.tap('✕ 不认识');
  // The mark before it is still unsaved, so this one must be ignored: the result below has 0 known
  // and 1 unknown.
  await app.tap('✓ 认识');
  expect(app.text()).toContain('学习记录未同步，请点击重试');
  expect(app.text()).not.toContain('词卡完成');
  await app.tap('重试同步');
  expect(app.text()).toContain('认识 0 词 / 不认识 1 词');
  // The batch was sent twice, yet the server's tally of wrong answers is 1: repeating a save must
  // not count the mark again.
  expect(app.phone.asked(BATCH)).toHaveLength(2);
  expect(server.house.wrongWords.list(learner.id, 'active', { limit: 1, offset: 0 }).stats.total_wrong).toBe(1);
});

test('the drill settings decide the size, order, look and sound of a deck', async () => {
  const { app, server, learner, entryIds } = await newStudy();
  // Making the first word well known gives `errorFirst` something to move: the deck of 5 runs
  // through words 2, 3, 4, 5 and then 1.
  server.house.wordStates.set(learner.id, entryIds[0]!, { familiarity: 3, mark_type: 'known' });
  // Word 1 goes to the end, so the first card is word 2, the head of the list without word 1.
  const [first] = server.house.wordStates.rows(learner.id, entryIds.slice(1));
  const settings = { batchSize: 5, errorFirst: true, showRomaji: false, defaultReveal: false, autoPlay: true };
  app.storage.set('drillSettings', { ...settings, audioSpeed: 1.25 });
  await enter(app, DECK);

  expect(app.text()).toMatch(/第 1 \/ 5 词.*• • • • •/);
  expect(app.text()).not.toContain(first!.romaji);
  await app.tap('显示释义');
  expect(app.text()).toContain(first!.primary_gloss);
  // Four marks for five cards: the last card is shown and spoken but left unmarked, which is why
  // five sounds are expected.
  for (let card = 1; card < 5; card += 1) await app.tap('✓ 认识');
  expect(spokenOn(app)).toEqual([...entryIds.slice(1, 5), entryIds[0]]);
  expect(app.phone.sounds.at(-1)!.playbackRate).toBe(1.25);
});

test("the words known today are counted on, from the address's number or today's own", async () => {
  const { app, learner, bookId, entryIds } = await newStudy({ words: 40 });
  await studyWords(learner, bookId, entryIds.slice(0, 2));
  app.storage.set('drillSettings', { batchSize: 30 });
  // Without a number in the address the count starts from the 2 words studied above; with one, the
  // 7 wins over those 2.
  for (const [query, learned] of [
    ['', 2],
    ['?learned=7', 7],
  ] as const) {
    await enter(app, `${DECK}${query}`);
    expect(app.text()).toMatch(new RegExp(`第 1 / 30 词.*今日已学 ${learned} 词`));
    await app.tap('✓ 认识');
    // This mark adds nothing: after both taps 2 has become 3, and 7 has become 8.
    await app.tap('✕ 不认识');
    expect(app.text()).toContain(`今日已学 ${learned + 1} 词`);
  }
});

test('a deck that arrives after the page was left stays silent', async () => {
  const { app } = await newStudy();
  // Sound has to be on by itself, or the silence checked at the end would prove nothing.
  app.storage.set('drillSettings', { autoPlay: true });
  const release = app.network.hold('/workbook/entries');
  await enter(app, DECK);
  // The page is left while its words are still held back, so they arrive when nobody is there to
  // hear them.
  await app.pressBack();
  release();
  await app.settle();
  expect(app.phone.sounds).toEqual([]);
});
