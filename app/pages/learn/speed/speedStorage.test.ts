/*
 * Checks which stored speed records are taken back and what the learner is told of receipts and
 * failures. The storage cases write a raw record beside a restart marker on a fake phone and read
 * it through the real readers, so key names, scope and times must fit together. The message cases
 * feed plain objects and errors straight to the functions.
 */
import { describe, expect, it } from 'vitest';
import { PlatformFailure } from '../../../../platform/failure';
import { createFakePhone } from '../../../../platform/fake/fakePlatform';
import { receiptShortfall, speedLoadErrorMessage, speedSaveErrorMessage } from './speedAnswers';
import { readSpeedDraft } from './speedDraft';
import { readSpeedRecovery } from './speedRecovery';
import { itemOf } from './speedWords';

const scope = { account: '7', workbookId: '12', generation: 2, chosenIds: [], taskId: 9 };
const owner = { workbook_id: '12', restart_generation: 2, task_id: 9, group_no: 1 };
const items = [itemOf(1, 'known'), itemOf(2, 'unknown')];
const HOUR_MS = 3_600_000;

/** The book was restarted at `restartedAt`. */
function storageWith(key: string, record: object, restartedAt = 1) {
  const { storage } = createFakePhone().platform;
  storage.set('workbook_restart_v2_u7_12', { restart_generation: 2, restarted_at: restartedAt });
  storage.set(key, record);
  return storage;
}

describe('the record of a batch', () => {
  const KEY = 'speed_submission_recovery_v4_u7_12_g2_t9';
  const pending = {
    ...owner,
    schema: 4,
    state: 'pending',
    action: 'stay',
    next_group_no: 1,
    items,
    client_token: 'speed_12345',
  };

  // The times lie on both sides of two limits: 25 hours is past the 24 that a confirmed record
  // lives, and 4 and 6 minutes enclose the 5 minutes of clock slack. Unsent items, pending or
  // queued, outlive the first limit.
  it.each([
    ['is kept unconfirmed after 25 hours', -25, {}, true],
    ['is kept with a queue after 25 hours', -25, { state: 'confirmed', queued_items: items }, true],
    ['is kept 4 minutes ahead of the clock', 4 / 60, {}, true],
    ['is removed 25 hours after its confirmation', -25, { state: 'confirmed' }, false],
    ['is removed 6 minutes ahead of the clock', 6 / 60, {}, false],
    ['is removed when it advances to its own group', 0, { action: 'advance' }, false],
    ['is removed without a judgement', 0, { items: [{ entry_id: 0 }] }, false],
    ['is removed when it is of another book', 0, { workbook_id: '13' }, false],
  ])('%s', (_case, hoursAhead, fields, isKept) => {
    const storage = storageWith(KEY, { ...pending, saved_at: Date.now() + hoursAhead * HOUR_MS, ...fields });
    // A refused record must also be gone from storage, so the result and the key are checked
    // together.
    expect([readSpeedRecovery(storage, scope) !== null, storage.keys().includes(KEY)]).toEqual([isKept, isKept]);
  });

  it('is void from the moment of a restart, and stops the load when it names another task', () => {
    // Saved in the same millisecond as the restart, the record is void, as it must be strictly
    // newer. The second record is newer than its marker of 1, yet names task 8 while the scope has
    // 9.
    const saved_at = Date.now();
    expect(readSpeedRecovery(storageWith(KEY, { ...pending, saved_at }, saved_at), scope)).toBeNull();
    expect(() => readSpeedRecovery(storageWith(KEY, { ...pending, saved_at, task_id: 8 }), scope)).toThrow(
      '任务不一致',
    );
  });
});

// The base draft is saved at 2 and the book restarted at 1, so saved_at 1 is just too old. The ids
// [1, 1] shrink when parsed, and a list that loses an id voids the whole draft.
it.each([
  [{}, true],
  [{ group_size: 5 }, false],
  [{ saved_at: 1 }, false],
  [{ entry_ids: [1, 1] }, false],
  [{ task_id: 8 }, false],
  [{ restart_generation: 1 }, false],
])('a draft with %o is taken back: %s', (fields, isTaken) => {
  const draft = { ...owner, group_size: 6, entry_ids: [1, 2], saved_at: 2, ...fields };
  expect(readSpeedDraft(storageWith('speed_progress_v1_u7_12_g2_t9', draft), scope) !== null).toBe(isTaken);
});

it.each([
  [{ saved: items }, ''],
  [{ formal_status: 'partial', saved: items }, '部分学习结果未保存，请点击重试'],
  [{ saved: [items[0]], failed: [{ entry_id: 2, reason: 'other' }] }, '部分学习结果未保存，请点击重试'],
  [{ saved: [items[0]], failed: [{ entry_id: 2, reason: 'favorite_failed' }] }, '部分单词收藏失败，可点击重试'],
])('a receipt confirms a batch only when it accounts for every item: %#', (receipt, shortfall) => {
  expect(receiptShortfall(receipt, items)).toBe(shortfall);
});

// The timeout row matches the connection pattern too and pins which is tested first. The last two
// rows differ in kind: an Error's own Chinese sentence is shown on loading, a server's is not.
it.each([
  [{ code: 0, msg: 'entry_not_in_workbook' }, '词本内容已更新', '学习范围已变化'],
  [{ statusCode: 503, data: { error: 'learning_task_unavailable' } }, '学习服务暂不可用', '学习保存服务暂不可用'],
  [{ statusCode: 403, data: '' }, '当前内容暂不可访问', '保存失败'],
  [new PlatformFailure('request:fail timeout'), '加载超时', '保存请求超时'],
  [new Error('请先选择词本'), '请先选择词本', '保存失败'],
  [{ code: 0, msg: '服务器的原话' }, '加载失败', '保存失败'],
])('a failure is told in words: %#', (failure, ofLoad, ofSave) => {
  expect(speedLoadErrorMessage(failure)).toContain(ofLoad);
  expect(speedSaveErrorMessage(failure)).toContain(ofSave);
});
