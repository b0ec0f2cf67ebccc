import type { KeyValueStore } from '../platform';

/** Other programs of the same origin keep their own keys; "clear" must not touch them. */
const PREFIX = 'varnelo:';

/**
 * The phone's storage over the browser's. Values go through JSON, so what is read is always a copy; a full storage throws. `open` gives the
 * browser's: one that may keep nothing for this site throws already there.
 */
export function createStorage(open: () => Storage): KeyValueStore {
  const names = () => Object.keys(open()).filter((name) => name.startsWith(PREFIX));
  return {
    get(key) {
      const text = open().getItem(PREFIX + key);
      if (text === null) return undefined;
      try {
        return JSON.parse(text) as unknown;
      } catch {
        return undefined;
      }
    },
    set(key, value) {
      if (value === undefined) open().removeItem(PREFIX + key);
      else open().setItem(PREFIX + key, JSON.stringify(value));
    },
    remove: (key) => open().removeItem(PREFIX + key),
    clear: () => names().forEach((name) => open().removeItem(name)),
    keys: () => names().map((name) => name.slice(PREFIX.length)),
    sizeKb: () => {
      // Two bytes a character, as browsers count.
      const characters = names().reduce((sum, name) => sum + name.length + (open().getItem(name)?.length ?? 0), 0);
      return Math.ceil((characters * 2) / 1024);
    },
  };
}
