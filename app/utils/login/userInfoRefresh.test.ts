/*
 * Drives the refresh guard with a faked request, epoch and callbacks over the storage of a phone.
 * The `refresh` of `openGuard` runs `meanwhile` while the request is under way, which is when
 * token or epoch can change. The tests then look at the stored record and the callbacks, or at the
 * message of the rejection.
 */
import { setImmediate } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import type { ApiEnvelope } from '../../../contract/envelope';
import { newPhone } from '../../testing/openPage';
import { createUserInfoRefreshGuard } from './userInfoRefresh';

function openGuard() {
  const { storage } = newPhone().platform;
  const invalidate = vi.fn();
  const updated = vi.fn();
  let epoch = 1;
  const guard = createUserInfoRefreshGuard(() => epoch, invalidate, updated);
  const refresh = (userinfo: unknown, meanwhile = () => {}) =>
    guard(async () => {
      meanwhile();
      return { code: 1, msg: '', data: { userinfo } } as ApiEnvelope;
    }, storage);
  return { storage, invalidate, updated, guard, refresh, nextLogin: () => void (epoch += 1) };
}

it('merges the refreshed record into the stored one', async () => {
  const { storage, invalidate, updated, refresh } = openGuard();
  await refresh({ id: '7', nickname: '小森' });
  // The text '7' is stored as the number 7 under both `id` and `user_id`, and the token, absent
  // from the answer, survives the merge.
  expect(storage.get('userInfo')).toEqual({ id: 7, user_id: 7, token: 'token-1', nickname: '小森' });
  expect(invalidate).not.toHaveBeenCalled();
  expect(updated).toHaveBeenCalledOnce();
});

it('forgets what belonged to the learner before when the account is another one', async () => {
  const { storage, invalidate, refresh } = openGuard();
  // Runs inside the guard: the old record must still be stored when `invalidate` is called.
  invalidate.mockImplementation(() => expect(storage.get('userInfo')).toMatchObject({ id: 7 }));
  await refresh({ id: 8 });
  expect(invalidate).toHaveBeenCalledOnce();
  expect(storage.get('userInfo')).toMatchObject({ id: 8, user_id: 8 });
});

// Number(' 7') would be 7 and Number('0012') would be 12; it is the digit pattern that turns them
// away. 2 ** 53 is the first whole number beyond the safe range.
it.each([undefined, [], { id: 0 }, { id: -5 }, { id: 1.5 }, { id: '0012' }, { id: ' 7' }, { id: 2 ** 53 }])(
  'stores nothing of %j, which names no account',
  async (userinfo) => {
    const { storage, updated, refresh } = openGuard();
    const before = storage.get('userInfo');
    await expect(refresh(userinfo)).rejects.toThrow('用户资料身份无效，请重新加载');
    expect(storage.get('userInfo')).toEqual(before);
    expect(updated).not.toHaveBeenCalled();
  },
);

it('drops an answer that comes after the login has changed', async () => {
  const { storage, refresh, nextLogin } = openGuard();
  // The second round starts with 'token-2' stored, so there the epoch alone differs.
  for (const change of [() => storage.set('token', 'token-2'), nextLogin]) {
    await expect(refresh({ id: 7, nickname: '小森' }, change)).rejects.toThrow('用户身份已变化，请重新加载');
  }
  // Without a token the answer is refused even though nothing changes during the request.
  storage.remove('token');
  await expect(refresh({ id: 7 })).rejects.toThrow('用户身份已变化，请重新加载');
  expect(storage.get('userInfo')).not.toMatchObject({ nickname: '小森' });
});

it('answers all who ask at once with one request, and asks again when a page has saved meanwhile', async () => {
  const { storage, guard } = openGuard();
  const answers: ((nickname: string) => void)[] = [];
  const fetch = () =>
    new Promise<ApiEnvelope>((resolve) =>
      answers.push((nickname) => resolve({ code: 1, msg: '', data: { userinfo: { id: 7, nickname } } })),
    );
  const before = [guard(fetch, storage), guard(fetch, storage)];
  storage.set('userInfo', { id: 7, nickname: '大森' });
  // The stored record is part of what makes two questions the same, so this one sends a second
  // request.
  const after = guard(fetch, storage);
  expect(answers).toHaveLength(2);

  answers[0]!('小森');
  // Lets the first answer be handled while the second is still open: it finds the record changed
  // and joins the second request, so there is no third.
  await setImmediate();
  answers[1]!('大森');
  const named = { data: { userinfo: { nickname: '大森' } } };
  expect(await Promise.all([...before, after])).toMatchObject([named, named, named]);
  expect([answers.length, storage.get('userInfo')]).toMatchObject([2, { nickname: '大森' }]);
});
