/*
 * Takes a snapshot of who is logged in and later compares it with the storage. An account identity
 * also carries the login epoch, so `advanceLoginEpoch` alone makes it stale, while a request
 * identity compares just token and account. Reading the epoch can itself advance it and run the
 * callbacks of `whenLoginChanges`.
 */
import type { KeyValueStore } from '../../../platform/platform';
import { getLoginEpoch } from './loginEpoch';
import { accountIdOf, loginKeys, readToken, readUserInfo } from './storedLogin';

type Readable = Pick<KeyValueStore, 'get'>;

export interface AccountIdentity {
  account: string;
  auth: string;
  loginEpoch: number;
}

/** With `override`, the identity is that of a login which is not stored (yet), read as if its token were. */
export function getAccountIdentity(storage: Readable, override?: { account: string; auth: string }): AccountIdentity {
  if (!override) {
    const account = accountIdOf(readUserInfo(storage));
    return { account, auth: readToken(storage), loginEpoch: getLoginEpoch(storage) };
  }
  // `getLoginEpoch` remembers `override.auth` as the token last seen, so the next reading of a
  // different stored token advances the epoch again.
  const view: Readable = { get: (key) => (key === loginKeys.token ? override.auth : storage.get(key)) };
  return { ...override, loginEpoch: getLoginEpoch(view) };
}

export function isAccountIdentityCurrent(storage: Readable, identity: AccountIdentity | null | undefined): boolean {
  const now = getAccountIdentity(storage);
  return Boolean(
    identity?.account &&
    identity.auth &&
    identity.account === now.account &&
    identity.auth === now.auth &&
    identity.loginEpoch === now.loginEpoch,
  );
}

/** Who asked: taken before a page loads something, compared when the answer arrives. */
export interface RequestIdentity {
  token: string;
  account: string;
}

export function captureRequestIdentity(storage: Readable): RequestIdentity {
  try {
    // `readToken` catches a failing storage itself, `readUserInfo` does not; both fields are then
    // empty, not the account alone.
    return { token: readToken(storage), account: accountIdOf(readUserInfo(storage)) };
  } catch {
    return { token: '', account: '' };
  }
}

/**
 * Two empty identities count as the same, so a caller that needs a login has to check for empty
 * fields as well.
 */
export function isSameRequestIdentity(identity: RequestIdentity | null | undefined, storage: Readable): boolean {
  const now = captureRequestIdentity(storage);
  return Boolean(identity) && identity?.token === now.token && identity.account === now.account;
}
