/*
 * Checks the exercise's context, its reading of failures and its answer outbox without a server or
 * a real phone. The context tests fill the storage of a fake phone and compare what `initContext`
 * makes of different addresses. The failure tests feed in plain objects and errors of several
 * shapes. The outbox test swaps sending for a function that can be switched between failing and
 * working.
 */
import { describe, expect, it } from 'vitest';
import { PlatformFailure } from '../../../../platform/failure';
import { createFakePhone } from '../../../../platform/fake/fakePlatform';
import { learningKeys } from '../../../utils/learning/storageKeys';
import { hashText, initContext } from './context';
import { errorMessage, isMissingSession } from './failures';
import { ClassicAnswerOutbox } from './outbox';

describe('the context', () => {
  const group = {
    workbook_id: '3',
    entry_ids: '5%2C6',
    source: 'classic_interleave',
    task_id: '9',
    restart_generation: '0',
    preparation_token: 'prepared_1',
  };
  // The same group as it lies in storage, with the ids as an array. `stage_no` is missing from the
  // address, so it shows whether gaps were filled, and a `created_at` of 1 cannot be mistaken for
  // the current time.
  const stored = { ...group, entry_ids: [5, 6], stage_no: '2', created_at: 1, client_token: 'classic_old' };
  function contextFor(query: Record<string, string>) {
    // Each call gets a new phone, so no case sees what another has stored.
    const { storage } = createFakePhone().platform;
    storage.set(learningKeys.exerciseContext('7'), stored);
    storage.set(learningKeys.restartMarker('7', 4), { restart_generation: 2 });
    return initContext(storage, '7', query);
  }

  it('goes on with the stored one for the same group, or for an address that names none', () => {
    const same = { entry_ids: [5, 6], stage_no: '2', client_token: 'classic_old', created_at: 1 };
    expect(contextFor(group)).toMatchObject({ ...same, preparation_token: 'prepared_1' });
    // Neither address brings the stored preparation token: one names nothing, the other names a
    // different token. The client token survives all the same.
    for (const query of [{}, { ...group, preparation_token: 'prepared_2' }]) {
      expect(contextFor(query)).toMatchObject(same);
      expect(contextFor(query).preparation_token).toBeUndefined();
    }
  });

  // Each change breaks the match in one field only, which must be enough to lose the stage, the
  // preparation and the old token.
  it.each([{ entry_ids: '6,5' }, { task_id: '10' }, { restart_generation: '1' }, { source: 'classic' }])(
    'begins anew with %j',
    (change) => {
      const context = contextFor({ ...group, ...change });
      expect([context.stage_no, context.preparation_token]).toEqual(['', undefined]);
      expect(context.client_token).toMatch(/^classic_\w+_\w+$/);
    },
  );

  it('takes the round of another book from the phone, and hashes as FNV-1a does', () => {
    expect(contextFor({ workbook_id: '4', entry_ids: '1' })).toMatchObject({
      restart_generation: 2,
      source: 'classic',
    });
    // Both hashes have their top bit set, so a signed result would show up as a minus sign.
    expect(['', 'foobar'].map(hashText)).toEqual([0x811c9dc5, 0xbf9cf968].map((hash) => hash.toString(36)));
  });
});

// The rows cover different layers and branches: a code two `data` deep, a status that overrules
// the server's own sentence, an unknown code that gives the fallback, and a readable sentence that
// is passed through.
it.each<[unknown, string]>([
  [{ code: 0, msg: 'learning_task_expired' }, '当前学习任务已过期，请返回刷词页重新进入'],
  [{ statusCode: 409, data: { data: { error: 'entry_not_in_workbook' } } }, '词本内容已更新，请返回刷词页重新进入'],
  [new Error('privacy_consent_required'), '请先在首页确认隐私协议，再返回重新加载'],
  [{ code: 401, msg: '请先登录' }, '登录已过期，请重新登录'],
  [{ statusCode: 503, data: 'Service Unavailable' }, '学习服务暂时繁忙，请稍后重试'],
  [new PlatformFailure('request:fail timeout'), '加载超时，请检查网络后重试'],
  [{ code: 0, msg: 'some_new_code' }, '请检查网络后重试'],
  [{ code: 0, msg: '维护中' }, '维护中'],
])('words the failure %j', (failure, text) => {
  expect(errorMessage(failure)).toBe(text);
});

it('knows a missing session by its code alone', () => {
  // Both codes end in `not_found`, so a looser match would take a missing book for a missing
  // session.
  const codes = ['session_not_found', 'workbook_not_found'];
  expect(codes.map((msg) => isMissingSession({ code: 0, msg, data: null }))).toEqual([true, false]);
});

it('keeps a failed answer at the head of the outbox, and takes neither a second one to a question nor a 65th', async () => {
  const saved: string[] = [];
  let isOffline = true;
  const outbox = new ClassicAnswerOutbox({
    isCurrent: () => true,
    // Only key 1 fails while offline, so the outbox stops after one success.
    send: async ({ key }) => (isOffline && key === '1' ? Promise.reject(new Error('offline')) : key),
    acknowledged: (_, key) => saved.push(key),
    failed: () => {},
  });
  const add = (key: number) => outbox.enqueue({ key: String(key), selectedKey: 'A', costMs: 0 });
  const keys = Array.from({ length: 64 }, (_, key) => key);
  // Key 0 and the 63 others fill the outbox to 64; the repeated 0 and the 65th answer are refused.
  expect([add(0), add(0), keys.slice(1).every(add), add(64)]).toEqual([true, false, true, false]);

  // Two drains at once must still send key 0 just once.
  await Promise.all([outbox.drain(), outbox.drain()]);
  // Of 64 answers one is confirmed, which leaves 63 with key 1 in front. A new answer is refused
  // even so.
  expect([saved, outbox.paused, outbox.pending, add(64)]).toEqual([['0'], true, 63, false]);
  isOffline = false;
  await outbox.retry();
  // After the retry the order is still 0 to 63, with nothing skipped or sent twice.
  expect(saved).toEqual(keys.map(String));
});
