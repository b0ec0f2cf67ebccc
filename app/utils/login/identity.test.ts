/*
 * Checks that an identity taken from storage stops being current once the account, the token or
 * the login epoch differs. The epoch and the callbacks given to `whenLoginChanges` live in the
 * module, not in the storage of a phone. Expected epochs therefore have to be relative to an
 * earlier reading.
 */
import { expect, it } from 'vitest';
import { newPhone } from '../../testing/openPage';
import {
  captureRequestIdentity,
  getAccountIdentity,
  isAccountIdentityCurrent,
  isSameRequestIdentity,
} from './identity';
import { advanceLoginEpoch, getLoginEpoch, whenLoginChanges } from './loginEpoch';

it('counts a change of login at each new token, and at every look while nobody is logged in', () => {
  const { storage } = newPhone({ token: 'first' }).platform;
  let endings = 0;
  whenLoginChanges(() => void (endings += 1));
  const first = getLoginEpoch(storage);
  expect(getLoginEpoch(storage)).toBe(first);

  storage.set('token', 'second');
  const second = getLoginEpoch(storage);
  expect(second).toBeGreaterThan(first);
  expect(getLoginEpoch(storage)).toBe(second);

  // The changes of token above have called the callback already, so the count starts anew here.
  endings = 0;
  storage.remove('token');
  // Without a token each reading advances the epoch, so three readings give three values and three
  // calls.
  expect(new Set([1, 2, 3].map(() => getLoginEpoch(storage))).size).toBe(3);
  expect(endings).toBe(3);
});

it('takes an identity for current until account, token or login change', () => {
  const { storage } = newPhone().platform;
  const identity = getAccountIdentity(storage);
  expect(identity).toMatchObject({ account: '7', auth: 'token-1' });
  expect(isAccountIdentityCurrent(storage, identity)).toBe(true);
  expect(isAccountIdentityCurrent(storage, { ...identity, account: '8' })).toBe(false);
  expect(isAccountIdentityCurrent(storage, null)).toBe(false);
  // Account and token stay the same here; the epoch alone makes the identity stale.
  advanceLoginEpoch();
  expect(isAccountIdentityCurrent(storage, identity)).toBe(false);

  storage.clear();
  expect(isAccountIdentityCurrent(storage, getAccountIdentity(storage))).toBe(false);
});

it('reads a login that is not stored yet as if its token were', () => {
  const { storage } = newPhone().platform;
  const before = getLoginEpoch(storage);
  const other = getAccountIdentity(storage, { account: '9', auth: 'other' });
  expect(other).toEqual({ account: '9', auth: 'other', loginEpoch: before + 1 });
  // 'other' differs from the token last seen, which gives `before + 1`; the stored token then
  // differs from 'other', which gives `before + 2`.
  expect(getLoginEpoch(storage)).toBe(before + 2);
});

it('knows whether the learner who asked is still the one who gets the answer', () => {
  const { storage } = newPhone().platform;
  const asked = captureRequestIdentity(storage);
  expect(isSameRequestIdentity(asked, storage)).toBe(true);
  storage.set('userInfo', { user_id: 8 });
  expect(isSameRequestIdentity(asked, storage)).toBe(false);
  expect(isSameRequestIdentity(undefined, storage)).toBe(false);
  const broken = {
    get: () => {
      throw new Error('storage');
    },
  };
  expect(captureRequestIdentity(broken)).toEqual({ token: '', account: '' });
});
