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
