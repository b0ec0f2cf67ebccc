import { PlatformFailure } from '../failure';

/**
 * Files under a path, as a phone has them. A temporary path is an object URL and dies with the document; a kept path begins with
 * "_doc/", lies in the browser's database and survives a reload. The store holds what an object URL forgets: name and type.
 */

const KEPT_FOLDER = '_doc/';
const DATABASE = 'varnelo-files';
const KEPT = 'kept';
/** The ceiling of every network operation. */
const FETCH_TIMEOUT_MS = 60_000;

const temporaryFiles = new Map<string, File>();
/** One object URL a kept file, made when it is first played or shown. */
const keptUrls = new Map<string, Promise<string>>();

/** The new file's temporary path. */
export function register(blob: Blob, name: string): string {
  const path = URL.createObjectURL(blob);
  temporaryFiles.set(path, new File([blob], name, { type: blob.type }));
  return path;
}

export function isKept(path: string): boolean {
  return path.startsWith(KEPT_FOLDER);
}

/** The file behind any path: temporary, kept, packaged ("/static/…") or remote. */
export async function blobOf(path: string): Promise<File> {
  const file = temporaryFiles.get(path) ?? (isKept(path) ? await readKept(path) : await fetchFile(path));
  if (!file) throw new PlatformFailure(`file:fail no such file ${path}`);
  return file;
}

/** An address that an audio, video or image element can load. */
export async function playableUrl(path: string): Promise<string> {
  if (!isKept(path)) return path;
  let url = keptUrls.get(path);
  if (!url) {
    url = blobOf(path).then((file) => URL.createObjectURL(file));
    keptUrls.set(path, url);
    url.catch(() => keptUrls.delete(path));
  }
  return url;
}

/** Moves a temporary file to where it survives a reload, and answers its new path. */
export async function keep(path: string): Promise<string> {
  if (isKept(path)) return path;
  const file = await blobOf(path);
  const extension = /\.[a-z0-9]+$/i.exec(file.name)?.[0].toLowerCase() ?? '';
  const keptPath = `${KEPT_FOLDER}${Date.now()}-${crypto.getRandomValues(new Uint32Array(1))[0]}${extension}`;
  await store(keptPath, file, file.name);
  forgetTemporary(path);
  return keptPath;
}

/** Files on their way to the disk. Who reads or removes one waits for it. */
const writing = new Map<string, Promise<void>>();

/** Writes a file where it survives a reload, under a path that begins with "_doc/". */
export async function save(path: string, content: Blob): Promise<void> {
  const written = store(path, content, nameInUrl(path));
  writing.set(path, written);
  await written.finally(() => writing.delete(path));
}

/** As it is stored: in a private window, WebKit takes no files. */
interface KeptFile {
  bytes: ArrayBuffer;
  name: string;
  type: string;
}

async function store(path: string, content: Blob, name: string): Promise<void> {
  const kept: KeptFile = { bytes: await content.arrayBuffer(), name, type: content.type };
  await inKept('readwrite', (files) => files.put(kept, path));
}

export async function remove(path: string): Promise<void> {
  if (isKept(path)) {
    await blobOf(path);
    await inKept('readwrite', (files) => files.delete(path));
    const url = keptUrls.get(path);
    keptUrls.delete(path);
    if (url) URL.revokeObjectURL(await url);
  } else if (!forgetTemporary(path)) {
    throw new PlatformFailure(`file:fail no such file ${path}`);
  }
}

export async function clear(): Promise<void> {
  await inKept('readwrite', (files) => files.clear());
  for (const url of keptUrls.values()) url.then(URL.revokeObjectURL, () => {});
  keptUrls.clear();
}

function forgetTemporary(path: string): boolean {
  URL.revokeObjectURL(path);
  return temporaryFiles.delete(path);
}

async function fetchFile(url: string): Promise<File> {
  try {
    const response = await fetch(url, { signal: AbortSignal.timeout(FETCH_TIMEOUT_MS) });
    if (!response.ok) throw new PlatformFailure(`request:fail status ${response.status}`);
    const blob = await response.blob();
    return new File([blob], nameInUrl(url), { type: blob.type });
  } catch (failure) {
    if (failure instanceof PlatformFailure) throw failure;
    const timedOut = failure instanceof DOMException && failure.name === 'TimeoutError';
    throw new PlatformFailure(timedOut ? 'request:fail timeout' : 'request:fail');
  }
}

function nameInUrl(url: string): string {
  if (url.startsWith('data:')) return 'file';
  return (
    url
      .replace(/[?#].*$/, '')
      .split('/')
      .pop() || 'file'
  );
}

async function readKept(path: string): Promise<File | undefined> {
  await writing.get(path);
  const stored = await inKept<KeptFile | File | undefined>('readonly', (files) => files.get(path));
  // Takes of earlier versions are files.
  if (!stored || stored instanceof File) return stored;
  return new File([stored.bytes], stored.name, { type: stored.type });
}

let database: Promise<IDBDatabase> | undefined;

function openDatabase(): Promise<IDBDatabase> {
  database ??= new Promise<IDBDatabase>((resolve, reject) => {
    const opening = indexedDB.open(DATABASE, 1);
    opening.onupgradeneeded = () => opening.result.createObjectStore(KEPT);
    opening.onsuccess = () => {
      // The browser may close it by itself, for instance when the person clears the site's data.
      opening.result.onclose = () => (database = undefined);
      resolve(opening.result);
    };
    opening.onerror = () => reject(storeFailure(opening.error));
  }).catch((failure: unknown) => {
    database = undefined;
    throw failure;
  });
  return database;
}

/** Resolves when the change is really written, not when it was accepted. */
async function inKept<T>(mode: IDBTransactionMode, work: (files: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const open = await openDatabase();
  return new Promise<T>((resolve, reject) => {
    const transaction = open.transaction(KEPT, mode);
    const request = work(transaction.objectStore(KEPT));
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(storeFailure(transaction.error));
  });
}

function storeFailure(error: DOMException | null): PlatformFailure {
  return new PlatformFailure(`file:fail ${error?.message ?? 'the browser keeps no files'}`);
}
