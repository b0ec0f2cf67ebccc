/*
 * Checks the steps between a server answer and a study page: reading a task, going on with a
 * stored preparation, seeding a word store from data that came with the task, and wording a
 * failure. The cases build a good record with a helper and then spoil a field or two, so the
 * changed fields decide the outcome. Seeding writes into a store that is made afresh for each
 * call, and nothing here waits for a network.
 */
import { describe, expect, it } from 'vitest';
import { PlatformFailure } from '../../../../platform/failure';
import { idsUpTo, readyTask, taskAnswer } from '../testing';
import { readErrorMessage } from './errorMessage';
import { emptyWordStore, seedClassicInitialData } from './initialData';
import { normalizeLearningTask } from './learningTask';
import { resumablePreparation } from './requestReference';

describe('an answer with a task', () => {
  // With this status a task passes only if its id is 0, its word list is empty and its mode is
  // classic. The refused row further down changes the mode alone to break that rule.
  const nothing = { task_id: 0, entry_ids: [], task_count: 0, status: 'classic_content_unavailable' };

  it('is read with its numbers as texts, and with what may be missing', () => {
    // A null daily_goal counts as 0, while an undefined one is refused in the table below, so the
    // two must not be merged.
    const changes = { task_id: '345', entry_ids: ['1', 2], daily_goal: null, learned_today: '4' };
    expect(readyTask([1, 2], changes)).toMatchObject({
      task_id: 345,
      entry_ids: [1, 2],
      daily_goal: 0,
      learned_today: 4,
      meaning_pair_entry_ids: [],
      selection_target_count: 2,
    });
    expect(readyTask([], nothing).status).toBe('classic_content_unavailable');
  });

  // Rows with two faults pin the order of the checks: status, then word list, then meaning pairs,
  // then progress, then amounts. For example, [1, 1] with a daily_goal of -1 must report the word
  // list, not the progress.
  it.each([
    [{ status: 'open', task_count: 9 }, '今日学习任务暂不可用'],
    [{ entry_ids: [1, 1], daily_goal: -1 }, '今日学习范围校验失败'],
    [{ entry_ids: [1, 0] }, '今日学习范围校验失败'],
    [{ task_count: 3 }, '今日学习范围校验失败'],
    [{ task_id: 0 }, '今日学习范围校验失败'],
    [{ ...nothing, mode: 'speed' }, '今日学习范围校验失败'],
    [{ meaning_pair_entry_ids: '1' }, '本次学习题型范围校验失败'],
    [{ meaning_pair_entry_ids: [3], daily_goal: -1 }, '本次学习题型范围校验失败'],
    [{ daily_goal: undefined, content_skipped_count: null }, '今日学习进度暂不可用'],
    [{ content_skipped_count: null }, '本次学习数量暂不可用'],
  ])('is refused with %j', (changes, text) => {
    // Given a text, toThrow looks for it inside the message, so the rows leave out the advice that
    // ends each one.
    expect(() => normalizeLearningTask(taskAnswer([1, 2], changes))).toThrow(text);
  });
});

describe('a stored preparation', () => {
  const day = { businessDate: '2026-12-01', restartGeneration: 1 };
  const stored = { ...day, key: 'k', clientToken: 'daily_abcdef', extraCount: 0, prepareId: 7, attemptNo: 2 };
  // The key, the extra count and the day stay the same in each case, so the changed field alone
  // decides whether the preparation is resumed.
  const resumed = (changes: object) => resumablePreparation({ ...stored, ...changes }, 'k', 0, day);

  it('is gone on with, but no attempt that was never made is retried', () => {
    // The stored attemptNo is 2, so a retry of attempt 2 is kept. A retry of 3 falls back to 0,
    // yet the preparation itself is still resumed.
    expect(resumed({ retryAttempt: 2 })).toEqual({ ...stored, retryAttempt: 2 });
    expect(resumed({ retryAttempt: 3 })?.retryAttempt).toBe(0);
  });

  // The last two rows break the rule that prepareId and attemptNo are both 0 or both set; the
  // first four already fail to yield a usable token.
  it.each([
    { key: 'other' },
    { businessDate: '2026-11-30' },
    { restartGeneration: 0 },
    { clientToken: 'daily_a' },
    { prepareId: 0 },
    { attemptNo: 0 },
  ])('is left with %j', (changes) => expect(resumed(changes)).toBeNull());
});

describe('the words that come with a task', () => {
  // Mixes word content with a learner's own material, such as user_note, is_favorited and
  // comments, so that a test can see which parts reach the store.
  const detail = (id: number) => ({
    entry: { id, owner_id: 7 },
    senses: [{ zh_gloss: '猫', user_note: '私' }],
    is_favorited: true,
    comments: [],
    source_content: { status: 'available', workbook_id: 12, records: [{ gloss: '书上的' }] },
  });
  function seed(ids: number[], changes: object, wanted = ids) {
    const { task_id, workbook_id, restart_generation, business_date } = taskAnswer();
    // The entries arrive in reverse, so the order of the stored rows has to come from entry_ids.
    const entries = ids.toReversed().map((id) => ({ id }));
    const data = { task_id, workbook_id, restart_generation, business_date, owner_id: 7, entry_ids: ids, entries };
    const store = emptyWordStore();
    const task = readyTask(ids, { classic_initial_data: { ...data, ...changes } });
    return { store, isSeeded: seedClassicInitialData(task, wanted, store, undefined, '7') };
  }

  it('lie in the slices that the page would ask for, and their details say nothing of the learner', () => {
    // Leaving the first of 121 ids out of the wanted ones gives 120 words, cut into slices of 50,
    // 50 and 20 that start at 2, 52 and 102.
    const { store } = seed(idsUpTo(121), { details: { 1: detail(1), 2: detail(2) } }, idsUpTo(121).slice(1));
    expect([...store.chunks].map(([key, rows]) => [key.split(',')[0], rows[0], rows.length])).toEqual([
      ['2', { id: 2 }, 50],
      ['52', { id: 52 }, 50],
      ['102', { id: 102 }, 20],
    ]);
    // Detail 1 was sent too but is not among the wanted words, so detail 2 stands alone, without
    // owner_id, user_note, is_favorited and comments.
    expect([...store.details.values()]).toEqual([
      {
        entry: { id: 2 },
        senses: [{ zh_gloss: '猫' }],
        source_content: {
          status: 'available',
          workbook_id: 12,
          records: [expect.objectContaining({ gloss: '书上的' })],
        },
      },
    ]);
  });

  it("are taken from another owner's record without that one's own material", () => {
    const { store } = seed([1, 2], { owner_id: 8, first_detail: detail(1) });
    // Comparing the keys shows that source_content, which detail(1) carried, was dropped as a
    // whole.
    expect(Object.keys(store.details.get(1)!)).toEqual(['entry', 'senses', 'is_favorited', 'comments']);
  });

  // Each row makes the data disagree with the task or with itself, for example a repeated entry, a
  // key written '01', or a detail filed under another word's id. Another owner is accepted with
  // first_detail above, but not with details.
  it.each([
    { entry_ids: [2, 1] },
    { task_id: 346 },
    { restart_generation: null },
    { entries: [{ id: 1 }, { id: 1 }] },
    { details: { '01': detail(1) } },
    { details: { 1: detail(2) } },
    { details: { 3: detail(3) } },
    { details: {}, owner_id: 8 },
    { details: {}, business_date: '2020-01-01' },
  ])('are refused whole with %j', (changes) => {
    // Comparing with a new store also catches data that was written before the refusal.
    expect(seed([1, 2], changes)).toEqual({ store: emptyWordStore(), isSeeded: false });
  });
});

it.each([
  [new Error('privacy_consent_required'), '请先在首页确认隐私协议，再返回重新加载'],
  [{ code: 401, msg: '请登录' }, '登录已过期，请重新登录'],
  [new PlatformFailure('request:fail timeout'), '加载超时，请稍后点击重新加载'],
  [new PlatformFailure('request:fail abort'), '别的'],
  [{ statusCode: 503, data: 'Service Unavailable' }, '学习服务暂时繁忙，请稍后重新加载'],
  [{ code: 0, msg: 'learning_task_expired' }, '上次学习任务已过期，请返回重新进入'],
  [{ code: 0, msg: 'something_new' }, '别的'],
  [{ code: 0, msg: '词本维护中' }, '词本维护中'],
])('tells the learner of %o in their own language', (failure, text) => {
  // '别的' is the caller's fallback; it must appear for an aborted request and for a code without a
  // known text, while a message already written for people is shown as it is.
  expect(readErrorMessage(failure, '别的')).toBe(text);
});
