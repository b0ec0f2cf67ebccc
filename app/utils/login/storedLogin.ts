import type { KeyValueStore } from '../../../platform/platform';
import { recordOf } from '../records/fields';
import { safeRemoveStorage, safeSetStorage } from '../storage/safeStorage';

/** The user record as the server gives it; which fields are there depends on the answer. */
export interface UserInfo {
  id?: number | string;
  user_id?: number | string;
  token?: string;
  username?: string;
  nickname?: string;
  avatar?: string;
  avatar_full?: string;
  mobile?: string;
  email?: string;
  level?: number;
  level_name?: string;
  group_name?: string;
  bio?: string;
  learning_goal?: string;
  gender?: number;
  birthday?: string;
  updatetime?: number;
  avatar_frame_url?: string;
  avatar_frame_selection?: { source: string; id: number };
}

export const loginKeys = { token: 'token', userInfo: 'userInfo' } as const;

/** The token of the login, or an empty text: also when the storage fails. */
export function readToken(storage: Pick<KeyValueStore, 'get'>): string {
  try {
    const token = storage.get(loginKeys.token);
    return typeof token === 'string' ? token : '';
  } catch {
    return '';
  }
}

/** An empty record when nobody is logged in. */
export function readUserInfo(storage: Pick<KeyValueStore, 'get'>): UserInfo {
  const stored = storage.get(loginKeys.userInfo);
  return recordOf(stored);
}

/** The app event for a name, picture or frame that has changed. */
export const PROFILE_UPDATED = 'user-profile-updated';

/** For what the server has already: where the storage is full, the next refresh brings it. */
export function mergeUserInfo(storage: Pick<KeyValueStore, 'get' | 'set'>, changes: UserInfo): void {
  safeSetStorage(storage, loginKeys.userInfo, { ...readUserInfo(storage), ...changes });
}

/** The id that scopes what is kept for an account; empty when there is none. */
export const accountIdOf = ({ id, user_id }: UserInfo): string => String(id || user_id || '');

/** Removing cannot fail on purpose: a login that ends must end. */
export function forgetLogin(storage: Pick<KeyValueStore, 'remove'>): void {
  for (const key of Object.values(loginKeys)) safeRemoveStorage(storage, key);
}
