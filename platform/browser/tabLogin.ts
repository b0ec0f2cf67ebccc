import type { Http, KeyValueStore, Task } from '../platform';

/**
 * All tabs share one storage. When another one has changed the login, what this tab shows, and has half written, is somebody else's: before it
 * sends anything under the new name, it starts anew.
 */
export function bindToLogin(
  phone: { storage: KeyValueStore; http: Http },
  loginKey: string,
  startAnew: () => void,
): { storage: KeyValueStore; http: Http; check(): boolean } {
  const { storage, http } = phone;
  const read = (): unknown => {
    try {
      return storage.get(loginKey);
    } catch {
      return undefined;
    }
  };
  let own = read();

  /** Whether this is still the tab of that login. */
  const check = (): boolean => {
    if (read() === own) return true;
    startAnew();
    return false;
  };
  const unsent = <Result>(): Task<Result> => ({
    result: new Promise(() => {}),
    abort: () => {},
    onProgress: () => {},
  });

  return {
    check,
    storage: {
      ...storage,
      set(key, value) {
        storage.set(key, value);
        if (key === loginKey) own = read();
      },
      remove(key) {
        storage.remove(key);
        if (key === loginKey) own = read();
      },
      clear() {
        storage.clear();
        own = read();
      },
    },
    http: {
      ...http,
      request: (asked) => (check() ? http.request(asked) : unsent()),
      upload: (asked) => (check() ? http.upload(asked) : unsent()),
    },
  };
}
