import type { UserIndexAnswer, UserRecord } from '../../../contract/account';
import type { ApiEnvelope } from '../../../contract/envelope';
import type { KeyValueStore } from '../../../platform/platform';
import { audioPrefetchCache } from '../learning/caches/audioPrefetch';
import { classicBundleCache } from '../learning/caches/classicBundle';
import { resetLearningPrewarm } from '../learning/prewarm';
import { markIdentityVerified } from '../learning/warmup/conditions';
import { isRecord } from '../records/fields';
import { advanceLoginEpoch, getLoginEpoch } from './loginEpoch';
import { accountIdOf, loginKeys, readToken, readUserInfo } from './storedLogin';

type UserInfoRefreshGuard = (fetch: () => Promise<ApiEnvelope>, storage: KeyValueStore) => Promise<ApiEnvelope>;

/** A positive whole number, as a number or in plain decimal digits. */
function readAccountId(id: unknown): number {
  const isText = typeof id === 'string' && /^[1-9]\d*$/.test(id);
  const value = isText || typeof id === 'number' ? Number(id) : 0;
  return Number.isSafeInteger(value) && value > 0 ? value : 0;
}

const storedRecord = (storage: KeyValueStore): string => JSON.stringify(storage.get(loginKeys.userInfo) ?? null);

/**
 * Lets a refreshed user record in only when it still belongs to the login that asked for it. Whoever asks while the same question is under
 * way gets its answer. Where a page has written to the stored record meanwhile, the answer may be older than that: it is asked for again.
 */
export function createUserInfoRefreshGuard(
  getEpoch: (storage: KeyValueStore) => number,
  invalidate: () => void,
  updated: (storage: KeyValueStore) => void = () => {},
): UserInfoRefreshGuard {
  let underWay: { asker: string; answer: Promise<ApiEnvelope> } | null = null;

  const refresh: UserInfoRefreshGuard = async (fetch, storage) => {
    const token = readToken(storage);
    const epoch = getEpoch(storage);
    const before = storedRecord(storage);

    const envelope = await fetch();

    if (!token || readToken(storage) !== token || getEpoch(storage) !== epoch)
      throw new Error('用户身份已变化，请重新加载');
    if (storedRecord(storage) !== before) return guard(fetch, storage);

    const answered =
      envelope.code === 1 && isRecord<UserIndexAnswer>(envelope.data) ? envelope.data.userinfo : undefined;
    const id = isRecord<UserRecord>(answered) ? readAccountId(answered.id) : 0;
    if (!isRecord(answered) || !id) throw new Error('用户资料身份无效，请重新加载');

    const stored = readUserInfo(storage);
    if (accountIdOf(stored) !== String(id)) invalidate();
    storage.set(loginKeys.userInfo, { ...stored, ...answered, id, user_id: id });
    updated(storage);
    return envelope;
  };

  const guard: UserInfoRefreshGuard = (fetch, storage) => {
    const asker = JSON.stringify([readToken(storage), getEpoch(storage), storedRecord(storage)]);
    if (underWay?.asker === asker) return underWay.answer;
    const mine = { asker, answer: refresh(fetch, storage) };
    underWay = mine;
    const settle = () => {
      if (underWay === mine) underWay = null;
    };
    mine.answer.then(settle, settle);
    return mine.answer;
  };
  return guard;
}

export const userInfoRefreshGuard = createUserInfoRefreshGuard(
  getLoginEpoch,
  () => {
    resetLearningPrewarm();
    classicBundleCache.clear();
    audioPrefetchCache.clear();
    advanceLoginEpoch();
  },
  markIdentityVerified,
);
