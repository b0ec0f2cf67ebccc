/*
 * Downloads sounds ahead of time into temporary files and hands out their paths. prefetch fills a
 * queue, #pump takes one entry at a time and #fetch keeps the file if it is still wanted and small
 * enough. All of it belongs to one scope key; prefetch and resolve with another key throw
 * everything away first. Files leave when they expire, when room is needed or when they are
 * forgotten, and their copy on the device is removed with them.
 */
import { platform } from '../../../../platform/current';
import { isSecureUrl } from '../../../../platform/origin';
import type { Platform } from '../../../../platform/platform';
import { within } from '../../async/within';
import { PREPARED_LIFETIME_MS } from './expiringCache';

/**
 * Limits the waiting queue as well as the kept files.
 */
const MAX_FILES = 6;
const MAX_FILE_BYTES = 2 * 1024 * 1024;
const MAX_TOTAL_BYTES = 8 * 1024 * 1024;
const DOWNLOAD_TIMEOUT_MS = 15_000;

type Check = () => boolean;

interface CachedFile {
  path: string;
  size: number;
  expiresAt: number;
}

interface Download {
  url: string;
  isCurrent: Check;
  abort?: () => void;
}

/** A plain sound file: nothing that is made on request, and nothing whose address carries a secret. */
export const isPrefetchableAudioUrl = (url: unknown): url is string =>
  typeof url === 'string' &&
  isSecureUrl(url) &&
  /^https?:\/\/[^\s?#]+\.(mp3|m4a|aac|wav|ogg)([?#]\S*)?$/i.test(url) &&
  !/[?&](token|authorization|text)=/i.test(url);

/**
 * The next few sounds of one group, fetched one at a time so that they never compete with what the learner is listening to. Whoever names
 * another scope empties it.
 */
export class AudioPrefetchCache {
  readonly #phone: () => Pick<Platform, 'http' | 'files'>;
  /**
   * A Map keeps the order of insertion, so its first key is the oldest file.
   */
  readonly #files = new Map<string, CachedFile>();
  #scopeKey = '';
  #queue: Download[] = [];
  #running: Download | null = null;

  constructor(phone: () => Pick<Platform, 'http' | 'files'>) {
    this.#phone = phone;
  }

  prefetch(scopeKey: string, urls: readonly unknown[], isCurrent: Check = () => true): void {
    const isWanted = scopeKey !== '' && isCurrent();
    if (!isWanted || scopeKey !== this.#scopeKey) this.clear();
    if (!isWanted) return;
    this.#scopeKey = scopeKey;
    this.#prune();
    for (const url of urls.filter(isPrefetchableAudioUrl)) {
      const isKnown = this.#files.has(url) || [this.#running, ...this.#queue].some((one) => one?.url === url);
      if (!isKnown && this.#queue.length < MAX_FILES) this.#queue.push({ url, isCurrent });
    }
    this.#pump();
  }

  /** The file on the device, else the address itself. */
  resolve(scopeKey: string, url: string, isCurrent: Check = () => true): string {
    if (scopeKey !== this.#scopeKey || !isCurrent()) this.clear();
    this.#prune();
    return this.#files.get(url)?.path ?? url;
  }

  /** For a file that would not play. */
  forget(scopeKey: string, url: string): void {
    if (scopeKey !== this.#scopeKey) return;
    this.#drop(url);
    this.#queue = this.#queue.filter((one) => one.url !== url);
    if (this.#running?.url === url) this.#abort();
    this.#pump();
  }

  clear(): void {
    this.#scopeKey = '';
    this.#queue = [];
    this.#abort();
    for (const url of this.#files.keys()) this.#drop(url);
  }

  #pump(): void {
    const download = this.#running ? undefined : this.#queue.shift();
    if (!download) return;
    this.#running = download;
    void this.#fetch(download).then(() => {
      // After an abort another download may be running, and the end of the old one must not free
      // its place.
      if (this.#running !== download) return;
      this.#running = null;
      this.#pump();
    });
  }

  async #fetch(download: Download): Promise<void> {
    if (!download.isCurrent()) return;
    this.#makeRoom();
    const { http, files } = this.#phone();
    let path = '';
    try {
      const task = http.download({ url: download.url, timeoutMs: DOWNLOAD_TIMEOUT_MS });
      download.abort = () => task.abort();
      task.onProgress(({ transferred, expected }) => {
        // Either number over 2 MiB is enough, so a large file that is announced as such stops at
        // the first report.
        if (Math.max(transferred, expected) > MAX_FILE_BYTES) task.abort();
      });
      const { statusCode, tempFilePath } = await within(DOWNLOAD_TIMEOUT_MS, 'download_timeout', task.result);
      path = tempFilePath;
      const size = statusCode === 200 && path ? (await files.info(path)).size : 0;
      // Asked again after the waiting, since a clear or a change of scope may have come in
      // between.
      if (this.#running === download && download.isCurrent() && size > 0 && size <= MAX_FILE_BYTES) {
        this.#files.set(download.url, { path, size, expiresAt: Date.now() + PREPARED_LIFETIME_MS });
        return;
      }
    } catch {
      download.abort?.();
    }
    // Whatever was downloaded but not kept is removed here.
    if (path) this.#remove(path);
  }

  /** For one more file of the largest size. */
  #makeRoom(): void {
    this.#prune();
    const total = () => [...this.#files.values()].reduce((sum, { size }) => sum + size, 0);
    for (const oldest of this.#files.keys()) {
      // Counts a full 2 MiB for the newcomer, whose size is not known yet: three files of 2 MiB
      // may stay, a fourth makes the oldest go.
      if (this.#files.size < MAX_FILES && total() + MAX_FILE_BYTES <= MAX_TOTAL_BYTES) return;
      this.#drop(oldest);
    }
  }

  #prune(): void {
    for (const [url, { expiresAt }] of this.#files) if (expiresAt <= Date.now()) this.#drop(url);
  }

  #abort(): void {
    const download = this.#running;
    // Emptied before the abort, so #fetch and #pump no longer take the stopped download for the
    // current one.
    this.#running = null;
    download?.abort?.();
  }

  #drop(url: string): void {
    const file = this.#files.get(url);
    // Out of the map first, so resolve hands out no path whose file is being removed.
    this.#files.delete(url);
    if (file) this.#remove(file.path);
  }

  #remove(path: string): void {
    this.#phone()
      .files.remove(path)
      .catch(() => {});
  }
}

export const audioPrefetchCache = new AudioPrefetchCache(() => platform);
