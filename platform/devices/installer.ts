/*
 * Downloads a package into the file store, describes and checks it there, and reloads the page as
 * the restart. A download collects the response in chunks, tells its listeners after each, and
 * registers the whole under the given path. `fileInfo` and `install` read the content back from
 * the store by address.
 */
import { blobOf, register, remove } from '../browser/fileStore';
import { PlatformFailure } from '../failure';
import type { PackageInstaller, Task, TransferProgress } from '../platform';

/** Packages are ZIP archives, which begin so. */
const ARCHIVE_MARK = 'PK';

/** Goes every step of an update and unpacks nothing: what was downloaded is looked at and never run. */
export const installer: PackageInstaller = {
  download,
  async fileInfo(address) {
    const content = await (await blobOf(address)).arrayBuffer();
    const digest = new Uint8Array(await crypto.subtle.digest('SHA-1', content));
    // The padding keeps leading zeros, so byte 10 becomes "0a" and the 20 bytes of the digest give
    // 40 digits.
    return { size: content.byteLength, sha1: [...digest].map((byte) => byte.toString(16).padStart(2, '0')).join('') };
  },
  async install(path) {
    const start = await (await blobOf(path)).slice(0, ARCHIVE_MARK.length).text();
    if (start !== ARCHIVE_MARK) throw new PlatformFailure('install:fail not a package');
  },
  remove,
  restart: () => location.reload(),
};

function download({
  url,
  path,
  timeoutMs,
  retries,
}: Parameters<PackageInstaller['download']>[0]): ReturnType<PackageInstaller['download']> {
  const stop = new AbortController();
  // The timer starts once and covers all tries together, including the reading of the body.
  const timer = setTimeout(() => stop.abort(), timeoutMs);
  const listeners = new Set<(progress: TransferProgress) => void>();

  const load = async (): Promise<{ statusCode: number; path: string }> => {
    const response = await fetch(url, { signal: stop.signal });
    // A missing or unreadable length counts as 0, and the percentage then stays at 0.
    const expected = Number(response.headers.get('Content-Length')) || 0;
    const chunks: BlobPart[] = [];
    let transferred = 0;
    for (const reader = response.body?.getReader(); reader;) {
      const { done, value } = await reader.read();
      if (done) break;
      chunks.push(value);
      transferred += value.byteLength;
      // 50 of 200 bytes give 25. For a compressed response the header counts fewer bytes than the
      // reader delivers, hence the cap at 100.
      const percent = expected ? Math.min(100, Math.round((transferred / expected) * 100)) : 0;
      for (const listener of listeners) listener({ percent, transferred, expected });
    }
    // An error status is no failure and is not tried again: the result carries the code and an
    // empty path.
    return { statusCode: response.status, path: response.ok ? register(new Blob(chunks), path) : '' };
  };

  const loadPatiently = async (triesLeft: number): ReturnType<typeof load> => {
    try {
      return await load();
    } catch (failure) {
      // With 2 retries up to three loads run, each from the first byte. After an abort or the
      // timeout none follows.
      if (triesLeft > 0 && !stop.signal.aborted) return loadPatiently(triesLeft - 1);
      throw new PlatformFailure(`download:fail ${failure instanceof Error ? failure.message : ''}`);
    }
  };

  const task: Task<{ statusCode: number; path: string }> = {
    result: loadPatiently(retries).finally(() => clearTimeout(timer)),
    abort: () => stop.abort(),
    onProgress: (listener) => void listeners.add(listener),
  };
  return task;
}
