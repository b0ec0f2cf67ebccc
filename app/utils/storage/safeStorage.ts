import type { KeyValueStore } from '../../../platform/platform';

/** An empty text when the storage cannot be read: for pages that must open all the same. */
export function safeGetStorage(storage: Pick<KeyValueStore, 'get'>, key: string): unknown {
  try {
    return storage.get(key) ?? '';
  } catch {
    return '';
  }
}

/** Whether the value was stored. */
export function safeSetStorage(storage: Pick<KeyValueStore, 'set'>, key: string, value: unknown): boolean {
  try {
    storage.set(key, value);
    return true;
  } catch {
    return false;
  }
}

/** None when the storage cannot be read. */
export function safeStorageKeys(storage: Pick<KeyValueStore, 'keys'>): string[] {
  try {
    return storage.keys();
  } catch {
    return [];
  }
}

/** What cannot be removed stays: whoever reads it next must check it anyway. */
export function safeRemoveStorage(storage: Pick<KeyValueStore, 'remove'>, key: string): void {
  try {
    storage.remove(key);
  } catch {
    // Nothing else can be done about it.
  }
}

/** For records that guard against loss: whether the storage gives back just what it was given. */
export const storeVerified = (storage: Pick<KeyValueStore, 'get' | 'set'>, key: string, value: unknown): boolean =>
  safeSetStorage(storage, key, value) && JSON.stringify(safeGetStorage(storage, key)) === JSON.stringify(value);
