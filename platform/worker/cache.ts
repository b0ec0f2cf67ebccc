import { type PackedFile, unpack } from './parcel';

/** Lies in a cache once all else does, and lists it. */
const COMPLETE = '/complete';

/** What the browser can't read any more is as good as gone. */
export const inCache = (cacheName: string, path: string): Promise<Response | undefined> =>
  caches.match(path, { cacheName }).catch(() => undefined);

/** Whether the files of a parcel lie in its cache. What they hold is not looked at, which would take a cheap phone some seconds. */
export async function isWhole(name: string): Promise<boolean> {
  const list = (await (await inCache(name, COMPLETE))?.json().catch(() => undefined)) as string[] | undefined;
  if (!list) return false;
  const kept = new Set((await (await caches.open(name)).keys()).map(({ url }) => url));
  return list.every((path) => kept.has(new URL(path, location.origin).href));
}

async function isKept(name: string, { path, bytes }: PackedFile): Promise<boolean> {
  const kept = await (await inCache(name, path))?.arrayBuffer().catch(() => undefined);
  if (kept?.byteLength !== bytes.length) return false;
  return new Uint8Array(kept).every((byte, at) => byte === bytes[at]);
}

/** Brings what is missing or damaged in the cache of a parcel, and answers whether anything was. */
export async function mend(name: string): Promise<boolean> {
  const parcel = await fetch(`/assets/${name}.parcel`, { cache: 'no-cache', priority: 'low' });
  if (!parcel.ok) throw new Error(`${name}: ${parcel.status}`);
  const files = unpack(await parcel.arrayBuffer());
  const cache = await caches.open(name);
  const keep = async (file: PackedFile): Promise<boolean> => {
    if (await isKept(name, file)) return false;
    await cache.put(file.path, new Response(file.bytes, { headers: { 'content-type': file.type } }));
    return true;
  };
  try {
    const mended = await Promise.all(files.map(keep));
    await cache.put(COMPLETE, Response.json(files.map(({ path }) => path)));
    return mended.includes(true);
  } catch (failure) {
    // The phone is full. A part of what was never there is of no use, and takes the room of what its owner records.
    if (!(await inCache(name, COMPLETE))) await caches.delete(name);
    throw failure;
  }
}
