// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { refuse, succeed } from '../../../platform/fake/fakePlatform';
import { reviewQueue, reviewWord } from '../../../server/review/testing';
import { confirmExit, judgeRows, learningEvents, shownVerdicts } from '../../testing/judging';
import type { TestApp } from '../../testing/openApp';
import { isOn, sentTo } from '../../testing/study';
import { newReview, QUEUE, SUBMIT } from './testing';

const SESSION = '/pages/review/session';

describe('a review', () => {
  it('asks unknown words once more at its end, and sends the last judgements when it is finished', async () => {
    const { app, learner, enter, booked } = await newReview(9);
    await enter(`${SESSION}?count=8`);
    await app.tap(/^下一组$/);
    expect(app.phone.toasts).toEqual(['请判断本组单词，或点击跳过本组']);
    await judgeRows(app, 'kkkk');
    await app.tap('全部不认识');
    // Each character judges one row and a dash leaves its row alone. The group goes from kkkkuu to
    // kkuuuu here, and to kkukuu with the next call.
    await judgeRows(app, '--uu');
    await judgeRows(app, '---k');
    // Three of the eight words are now unknown and each has a second pass at the end: 8 + 3 = 11
    // in all, 6 of them judged.
    expect([shownVerdicts(app), app.text()]).toEqual(['kkukuu', expect.stringContaining('第 1 组 共 2 组进度 6/11')]);
    await app.tap(/^下一组$/);
    // Second passes stand in the order in which their words became unknown. The rows are words 7
    // and 8, then the second passes of 5, 6 and 3, so this judges 5 as known and 6 as unknown.
    await judgeRows(app, '--ku');
    // The stored draft has judgements, so it outweighs the count of 1 in the address. Nothing is
    // sent before the finish.
    await app.restart(`${SESSION}?count=1`);
    expect([shownVerdicts(app), sentTo(app, SUBMIT)]).toEqual(['--ku-', []]);

    await app.tap(/^完成$/);
    expect(booked()).toBe('k k u k uk uu - - -');
    // Words 1, 2, 4 and 5 are completed, the last by its second pass. Words 3 and 6 are pending, 7
    // and 8 skipped, and the ninth was never selected.
    expect(app.address()).toBe('/pages/review/done?selected=8&practiced=6&completed=4&pending=2&skipped=2');
    expect(app.text()).toMatch(/还有 2 个词没完全记住.*另有 2 词尚未练习.*本轮复习6 词 ?已掌握4 词 ?待巩固2 词/);
    expect(app.storage.get(`review_draft_v1_u${learner.id}`)).toBeUndefined();

    await app.pass({ ms: 400 });
    await app.tap('继续复习');
    await app.pass({ ms: 400 });
    expect(app.text()).toContain('今日可复习 4 词');
    await app.tap('开始复习');
    await app.pass({ ms: 400 });
    await judgeRows(app, 'u');
    // There are still four rows, so this unknown has added no further pass.
    expect(shownVerdicts(app)).toBe('u---');
  });

  it('in which every word is skipped sends nothing and praises nobody', async () => {
    const { app, enter } = await newReview(7);
    await enter();
    // Seven words make two groups. Skipping sets no judgement, and finishSession submits only
    // words that have one.
    for (const name of ['跳过本组', '跳过本组', /^完成$/]) await app.tap(name);
    expect(app.text()).toContain('另有 7 词尚未练习');
    expect([app.text().includes('太棒了'), sentTo(app, SUBMIT)]).toEqual([false, []]);
  });

  it('that was left with skipped words only begins with as many as are asked for', async () => {
    const { app, enter } = await newReview(9);
    await enter(`${SESSION}?count=6`);
    await app.tap('跳过本组');
    await app.pressBack();
    // A draft without a single judgement is not resumed, so loadSession builds a new one with the
    // nine words asked for now instead of the old six.
    await enter(`${SESSION}?count=9`);
    expect(app.text()).toContain('第 1 组 共 2 组进度 0/9');
  });

  it('goes on by itself when asked to, but not past the card of an unknown word', async () => {
    const { app, entryIds, enter } = await newReview(7);
    app.storage.remove('drillSettings');
    app.storage.set('review_auto_next', 1);
    await enter();
    await judgeRows(app, 'kkkkku');
    expect(app.address()).toBe(`/pages/word/detail?id=${entryIds[5]}`);
    await app.pressBack();
    await app.pass({ seconds: 1 });
    // Only the first group has a sixth row, so the second that passed has not turned the page.
    // Making the word known also takes its second pass away, which brings the total from 8 back to
    // 7.
    await judgeRows(app, '-----k');
    await app.pass({ ms: 350 });
    expect(app.text()).toContain('第 2 组 共 2 组进度 6/7');
  });

  it('is left at once without a judgement, and saved first with one; also after midnight', async () => {
    const { app, enter, booked } = await newReview(2);
    await enter();
    await app.pressBack();
    await enter();
    await judgeRows(app, 'u');
    await judgeRows(app, '--k');
    // Submissions carry the business date kept with the words or the session, not that of the
    // clock, so the judgements are still booked after midnight.
    app.skip({ days: 1 });
    await confirmExit(app);
    expect([app.stack.pages().length, booked()]).toEqual([1, 'uk -']);
    expect(learningEvents(app)).toMatchObject([
      { event_name: 'vocab_learn_start', page_key: 'vocab_review' },
      { event_name: 'vocab_learn_exit', props: { word_count: 2, known_count: 1 } },
    ]);
  });

  it('begins afresh when its draft is of another day, and keeps the judgements of words that are still due', async () => {
    const { app, learner, enter } = await newReview(3);
    await enter();
    await judgeRows(app, 'k');
    app.skip({ days: 1 });
    await app.restart(SESSION);
    // The queue now has another business date than the draft, so the stored judgements are not
    // carried over.
    expect(shownVerdicts(app)).toBe('---');
    await judgeRows(app, 'k');
    await reviewWord(learner, (await reviewQueue(learner)).list[2]!);
    // With a begun draft the whole queue is fetched whatever the count says. The third word is no
    // longer due and falls out, and the first keeps its judgement.
    await app.restart(`${SESSION}?count=1`);
    expect(shownVerdicts(app)).toBe('k-');
  });
});

describe('a finish', () => {
  it('that is interrupted lets the learner leave, and goes on with the same tokens at the next visit', async () => {
    const { app, enter, booked } = await newReview(3);
    await enter();
    await judgeRows(app, 'kuk');
    // The first submission is answered. The second reaches the server but its answer is lost, so
    // it is booked there while the phone still holds it as pending.
    app.network.faultOf = (path) => (path === SUBMIT && sentTo(app, SUBMIT).length > 1 ? 'answer-lost' : undefined);
    await app.tap(/^完成$/);
    // The draft is frozen once a finish has begun, so this tap must change nothing.
    await judgeRows(app, '--u');
    expect([shownVerdicts(app), app.text()]).toEqual([
      'kuk-',
      expect.stringContaining('结果尚未保存，请重试 · 点击重试'),
    ]);
    await confirmExit(app);
    await app.tap(/^暂存并退出$/);
    expect([isOn(app, 'index/index'), booked()]).toEqual([true, 'k u -']);

    app.network.mend();
    await enter();
    expect([shownVerdicts(app), booked()]).toEqual(['-', 'k u k']);
    // The second word was sent more than once. Three different tokens for three words show that
    // the repeats used the stored one.
    expect(new Set(sentTo(app, SUBMIT).map((body) => body['client_token'])).size).toBe(3);
  });

  it.each([
    ['the last group', (app: TestApp) => app.tap(/^完成$/)],
    ['an exit', confirmExit],
  ])('that takes long after %s can be left, and is brought to its end at the next visit', async (_, finish) => {
    const { app, enter, booked } = await newReview(3);
    await enter();
    await judgeRows(app, 'kkk');
    // The answer is held back until `arrive` is called, so the learner leaves while the submission
    // is still on its way.
    const arrive = app.network.hold(SUBMIT);
    await finish(app);
    await app.pressBack();
    await app.tap(/^暂存并退出$/);
    expect(isOn(app, 'index/index')).toBe(true);
    arrive();
    await app.settle();
    await enter();
    // The late answer does not mark the word as committed, since its page is gone. The next visit
    // sends it again with the token stored in the draft, and it is still booked once.
    expect(booked()).toBe('k k k');
  });

  it('saves all but a word that another device has reviewed', async () => {
    const { app, learner, enter, booked } = await newReview(3);
    await enter();
    await judgeRows(app, 'uuk');
    await judgeRows(app, '---kk');
    await reviewWord(learner, (await reviewQueue(learner)).list[1]!);
    await app.tap(/^完成$/);
    // The second word has just the other device's k. Its first and second passes are both
    // cancelled here, which leaves two selected words.
    expect([booked(), app.address()]).toEqual([
      'uk k k',
      expect.stringContaining('done?selected=2&practiced=2&completed=2&pending=0&skipped=0'),
    ]);
    expect(app.phone.toasts.at(-1)).toBe('有单词已不在待复习中，其余结果已保存');
  });

  it('asks anew where other devices have reviewed every word', async () => {
    const { app, learner, enter } = await newReview(1);
    await enter();
    await judgeRows(app, 'k');
    await reviewWord(learner, (await reviewQueue(learner)).list[0]!);
    await app.tap(/^完成$/);
    // With no word committed, giveUp unfreezes the draft and stops before it is removed or the
    // done page opens.
    expect(app.text()).toContain('复习任务已更新，请重新加载后判断');
    await app.tap(/^重新加载$/);
    expect(app.text()).toContain('今日无待复习单词');
  });

  it('that is refused for good does not hold the learner', async () => {
    const { app, enter } = await newReview(1);
    app.phone.answer(SUBMIT, () => refuse('learning_review_entry_unavailable'));
    await enter();
    await judgeRows(app, 'k');
    await confirmExit(app);
    // The anchors matter: this button offers to leave without keeping anything, unlike 暂存并退出.
    await app.tap(/^退出$/);
    expect(isOn(app, 'index/index')).toBe(true);
  });

  it('drops a second pass that the server does not ask for', async () => {
    const { app, enter } = await newReview(1);
    // The answer merely echoes the submission and names no next task, so commit cancels the second
    // pass and its k is never sent.
    app.phone.answer(SUBMIT, ({ json }) => succeed(json));
    await enter();
    await judgeRows(app, 'uk');
    await app.tap(/^完成$/);
    expect([sentTo(app, SUBMIT).length, app.address()]).toEqual([1, expect.stringContaining('completed=0&pending=1')]);
  });
});

it('a full storage takes a judgement back, and lets the learner leave with what the draft has', async () => {
  const { app, enter } = await newReview(2);
  await enter();
  await judgeRows(app, 'k');
  app.phone.storageFull = true;
  await judgeRows(app, 'u');
  // judgeWord puts back the word, the list and the group when the draft can't be written, so the
  // page shows what is stored.
  expect([shownVerdicts(app), app.text()]).toEqual([
    'k-',
    expect.stringContaining('当前选择暂未保存，请重试或重新进入'),
  ]);
  await confirmExit(app);
  await app.tap(/^暂存并退出$/);
  // Storage is still full, but loading this draft needs no write. The failed freeze was not stored
  // either, so no finish is resumed.
  await enter();
  expect([shownVerdicts(app), sentTo(app, SUBMIT)]).toEqual(['k-', []]);
});

it('another login finds nothing to judge on the open page, and can leave it', async () => {
  const { app, server, enter, booked } = await newReview(1);
  await enter();
  await judgeRows(app, 'k');
  await app.setForeground(false);
  app.logIn(server.learner());
  await app.setForeground(true);
  expect(app.text()).toContain('账号已切换，请重新进入复习');
  await app.pressBack();
  // The judgement belongs to the first login. The store refuses to work for another one, so
  // nothing is booked.
  expect([isOn(app, 'index/index'), booked()]).toEqual([true, '-']);
});

it('a load that fails says so and can be repeated; a malformed draft fails it and stays', async () => {
  const { app, learner, enter } = await newReview(0);
  app.network.fail(QUEUE);
  await enter();
  await app.tap('复习列表加载失败，请重试 · 点击重试');
  // An empty queue still counts as one group, since groupCount is at least 1.
  expect(app.text()).toMatch(/第 1 组 共 1 组进度 0\/0.*今日无待复习单词.*暂无待复习/);
  const key = `review_draft_v1_u${learner.id}`;
  app.storage.set(key, { version: 2 });
  await app.restart(SESSION);
  // A draft of version 2 makes readDraft throw before anything is written, so the record stays as
  // it was.
  expect([app.controls('复习列表加载失败').length, app.storage.get(key)]).toEqual([1, { version: 2 }]);
});
