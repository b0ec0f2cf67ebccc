import type { KeyValueStore } from '../platform';

/** Other programs of the same origin keep their own keys; "clear" must not touch them. */
const PREFIX = 'varnelo:';

/** The phone's storage over the browser's. Values go through JSON, so what is read is always a copy; a full storage throws. */
export function createStorage(store: Storage): KeyValueStore {
  const names = () =>
    Array.from({ length: store.length }, (_, at) => store.key(at) ?? '').filter((name) => name.startsWith(PREFIX));
  return {
    get(key) {
      const text = store.getItem(PREFIX + key);
      if (text === null) return undefined;
      try {
        return JSON.parse(text) as unknown;
      } catch {
        return undefined;
      }
    },
    set(key, value) {
      if (value === undefined) store.removeItem(PREFIX + key);
      else store.setItem(PREFIX + key, JSON.stringify(value));
    },
    remove: (key) => store.removeItem(PREFIX + key),
    clear: () => names().forEach((name) => store.removeItem(name)),
    keys: () => names().map((name) => name.slice(PREFIX.length)),
    sizeKb: () => {
      // Two bytes a character, as browsers count.
      const characters = names().reduce((sum, name) => sum + name.length + (store.getItem(name)?.length ?? 0), 0);
      return Math.ceil((characters * 2) / 1024);
    },
  };
}
