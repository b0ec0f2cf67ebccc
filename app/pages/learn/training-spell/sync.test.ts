// @vitest-environment happy-dom
import { describe, expect, test } from 'vitest';
import { succeed } from '../../../../platform/fake/fakePlatform';
import type { TestApp } from '../../../testing/openApp';
import { newStudy, sentTo } from '../../../testing/study';
import { BATCH, enter, marksOf, spell, trainingOn } from '../../../testing/training';
import { newReview } from '../../review/testing';

const SPELL = '/pages/learn/training-spell';
const RETRY = '重试同步学习记录';
const REVIEW = '/workbook/learningReviewSubmit';

/**
 * The key follows whoever is logged in when it is called, so after a change of account it names
 * another record.
 */
const keyOf = (app: TestApp): string => `training_pending_v1_u${app.learner.id}_spell`;

/**
 * A restart keeps the storage, so whatever is still pending afterwards was read back from the
 * stored record.
 */
async function reload(app: TestApp): Promise<void> {
  await app.restart(SPELL);
  await app.pass({ ms: 400 });
}

/**
 * Leaves a round of two with one word to go, so that a test can set its obstacle first and then
 * end the round with one letter. An r is booked as k and a w as u.
 */
async function beforeLastWord() {
  const study = await newStudy();
  await enter(study.app, `${SPELL}?count=2`);
  await study.app.tap('开始拼写');
  await spell(study.app, 'r');
  return study;
}

describe('a finished round', () => {
  test('of 450 words reaches the server once, whatever is lost on the way', async () => {
    const { app, server, learner, entryIds } = await newStudy({ words: 450 });
    await enter(app, `${SPELL}?count=450`);
    const { list } = trainingOn(app);
    list.currentSourceKey = 'book';
    await app.settle();
    await app.tap('开始拼写 (450词)');
    // The network goes before the round ends, so the whole round has to be stored before any batch
    // can get through.
    app.network.offline = true;
    // Each word is skipped and left.
    for (let taps = 0; taps < 900; taps += 1) trainingOn(app).round!.manualNext();
    await app.settle();
    expect(app.text()).toContain('练习已结束，记录待同步');

    // The 450 words travel as 200, 200 and 50. The first retry saves chunk 0 and loses the request
    // for chunk 1, so the cursor stops at 200. The second saves chunk 1 but loses the answer, so
    // it stays there. The third gets chunk 1 answered and loses the answer to chunk 2, which
    // leaves 400. The sixth request is past the end of this list and goes through.
    const outcomes = [undefined, 'request-lost', 'answer-lost', undefined, 'answer-lost'] as const;
    let sent = 0;
    app.network.offline = false;
    app.network.faultOf = (path) => (path === BATCH ? outcomes[sent++] : undefined);
    for (const cursor of [200, 200, 400]) {
      await app.tap(RETRY);
      expect(app.storage.get(keyOf(app))).toMatchObject({ chunk_cursor: cursor });
      await reload(app);
      await app.tap('开始拼写');
      expect(app.phone.toasts.at(-1)).toBe('请先同步上一轮学习记录');
    }
    await app.tap(RETRY);

    // The last character of a token is its chunk, which a repeat keeps. Chunks 1 and 2 each reach
    // the server twice, yet every word may count as wrong just once.
    const chunks = sentTo(app, BATCH).map(({ client_token: token }) => String(token).at(-1));
    expect(chunks.join('')).toBe('011122');
    const { stats } = server.house.wrongWords.list(learner.id, 'active', { limit: 1, offset: 0 });
    expect(stats).toMatchObject({ total: entryIds.length, total_wrong: 450 });
    expect(app.storage.get(keyOf(app))).toBeUndefined();
    await app.tap('开始拼写');
    expect(app.text()).toContain('本轮学习进度');
  });

  // The number is how many batches go out. With a full storage or without receipts none is sent.
  // In the last case one goes out for two words, but a saved_count of 1 leaves one of them in
  // doubt.
  test.each<[string, (app: TestApp) => unknown, number]>([
    ['the storage is full', (app) => (app.phone.storageFull = true), 0],
    ['the server gives no receipts', (app) => app.phone.answer('/workbook/trainingCapabilities', () => succeed()), 0],
    [
      'a word is not confirmed',
      (app) => app.phone.answer(BATCH, () => succeed({ saved_count: 1, failed_count: 0 })),
      1,
    ],
  ])('is not celebrated when %s', async (_name, hinder, requests) => {
    const { app } = await beforeLastWord();
    hinder(app);
    await spell(app, 'w');
    expect(app.text()).toMatch(/学习记录尚未同步.*练习已结束，记录待同步/);
    expect(app.phone.toasts).toEqual(['学习记录未同步，请点击重试']);
    expect(app.phone.asked(BATCH)).toHaveLength(requests);
  });

  test('stays with its account when another logs in', async () => {
    const study = await beforeLastWord();
    const { app, server, learner } = study;
    // The answer is held back so that it arrives under the other account. Neither it nor the retry
    // button still on the page may send the first learner's words.
    const release = app.network.hold('/workbook/trainingCapabilities');
    await spell(app, 'w');
    app.logIn(server.learner());
    release();
    await app.settle();
    await app.tap(RETRY);
    await reload(app);
    expect([app.controls(RETRY), app.phone.asked(BATCH)]).toEqual([[], []]);

    app.logIn(learner);
    await reload(app);
    await app.tap(RETRY);
    expect(marksOf(study, 3)).toBe('ku-');
  });

  test('that the server refuses for good can be discarded', async () => {
    const { app, server, entryIds } = await beforeLastWord();
    // The second word is deleted after the round has loaded it, so the batch names an entry that
    // no longer exists.
    server.house.db.prepare('DELETE FROM dictionary_entry WHERE id = ?').run(entryIds[1]);
    server.house.workbooks.recountAll();
    await spell(app, 'r');
    expect(app.text()).toContain('该条记录含已失效或变更词条，无法继续同步');
    expect(app.storage.get(keyOf(app))).toMatchObject({ error_code: 'training_entry_not_found' });
    await app.tap('清除无法同步的旧记录');
    await app.tap('确定');
    expect(app.text()).toMatch(/^拼写练习/);
    expect(app.storage.get(keyOf(app))).toBeUndefined();
  });
});

describe('a round on the words that are due', () => {
  async function started(count: number) {
    const review = await newReview(count);
    await enter(review.app, SPELL);
    await review.app.tap(`待复习 ${count} 词`);
    await review.app.tap('开始拼写');
    return review;
  }

  test('counts as a review, once, and leaves skipped words due', async () => {
    const { app, house, learner, booked } = await started(4);
    // The answer to the second review is lost, so that review is sent again. Three answered words
    // and one repeat make 4 requests, and the skipped word makes none.
    let sent = 0;
    app.network.faultOf = (path) => (path === REVIEW && ++sent === 2 ? 'answer-lost' : undefined);
    await spell(app, 'rswr');
    expect(app.phone.toasts.at(-1)).toBe('复习记录未同步，请点击重试');
    await reload(app);
    await app.tap(RETRY);

    expect([booked(), sent]).toEqual(['k - u k', 4]);
    expect(house.schedules.today(learner.id).due).toBe(2);
    expect(app.controls('待复习 2 词')).toHaveLength(1);
    expect(app.phone.asked(BATCH)).toEqual([]);
  });

  test('saves all but a word with which another device was first', async () => {
    const { app, house, learner, booked } = await started(3);
    const { list } = house.reviews.queue(learner.id, { window_days: 0, limit: 3, page: 1, queue_token: '' });
    // The other device books the middle word as known after the round has begun. The w spelled for
    // it would have given u, so a k in the result shows that the earlier review stands.
    await learner.post(REVIEW, { ...list[1], result: 'known', client_token: 'other_device' });
    await spell(app, 'rwr');
    expect(app.text()).toContain('拼写练习完成');
    expect([booked(), app.phone.toasts.at(-1)]).toEqual(['k k k', '有单词已不在待复习中，其余结果已保存']);
  });

  test('is asked anew when other devices have reviewed every word', async () => {
    const { app, house, learner } = await started(1);
    const { list } = house.reviews.queue(learner.id, { window_days: 0, limit: 1, page: 1, queue_token: '' });
    await learner.post(REVIEW, { ...list[0], result: 'known', client_token: 'other_device' });
    await spell(app, 'r');
    expect(app.text()).toContain('复习任务已更新，请重新获取待复习');
    await app.tap('重新获取待复习');
    await app.tap('确定');
    expect(app.controls('待复习 0 词')).toHaveLength(1);
  });

  test('that was damaged in the storage can be got rid of', async () => {
    const { app } = await newReview(1);
    const key = keyOf(app);
    // The one item is empty and the cursor lies beyond it, so there is nothing in the record that
    // could be sent.
    app.storage.set(key, { review_version: 1, account_key: key, client_token: 'lost', items: [{}], cursor: 7 });
    await enter(app, SPELL);
    await app.tap(RETRY);
    await app.tap('重新获取待复习');
    await app.tap('确定');
    expect([app.storage.get(key), app.phone.asked(REVIEW)]).toEqual([undefined, []]);
  });
});
