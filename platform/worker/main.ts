import { type PackedFile, unpack } from './parcel';

/*
 * The service worker: it keeps the app's own code and pictures on the phone. The page is still asked for at each start, so that a new version is
 * taken there and then; what is kept opens without a network. All else passes it by.
 */

/** What this file uses of a worker's surroundings, whose types contradict those of a page. */
interface LifeEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}
/** Where the browser itself takes an answer from. */
interface StaticRoute {
  condition: { urlPattern: string };
  source: 'network' | { cacheName: string };
}
interface InstallEvent extends LifeEvent {
  /** Not every browser has it. */
  addRoutes?(routes: readonly StaticRoute[]): Promise<void>;
}
interface FetchEvent extends LifeEvent {
  readonly request: Request;
  readonly preloadResponse: Promise<Response | undefined>;
  respondWith(answer: Promise<Response>): void;
}
interface Surroundings {
  readonly registration: ServiceWorkerRegistration;
  readonly clients: {
    matchAll(wanted: { type: 'window'; includeUncontrolled: boolean }): Promise<readonly unknown[]>;
    claim(): Promise<void>;
  };
  skipWaiting(): Promise<void>;
  addEventListener(type: 'install', listener: (event: InstallEvent) => void): void;
  addEventListener(type: 'activate' | 'message', listener: (event: LifeEvent) => void): void;
  addEventListener(type: 'fetch', listener: (event: FetchEvent) => void): void;
}
const worker = globalThis as unknown as Surroundings;

/** The page names this worker together with its parcels, whose names change with their content: each version of the app has its own worker. */
const version = location.search.slice(1);
const [code = '', pictures = ''] = version.split('.');

const PAGE = '/';
/** Lies in a cache once all else does. */
const COMPLETE = '/complete';

const inCache = (cacheName: string, path: string): Promise<Response | undefined> => caches.match(path, { cacheName });

async function keepParcel(name: string): Promise<void> {
  if (await inCache(name, COMPLETE)) return;
  const parcel = await fetch(`/assets/${name}.parcel`, { priority: 'low' });
  if (!parcel.ok) throw new Error(`${name}: ${parcel.status}`);
  const cache = await caches.open(name);
  const files = unpack(await parcel.arrayBuffer());
  const keep = ({ path, type, bytes }: PackedFile) =>
    cache.put(path, new Response(bytes, { headers: { 'content-type': type } }));
  await Promise.all(files.map(keep));
  await cache.put(COMPLETE, new Response());
}

async function keepPage(): Promise<void> {
  const page = await fetch(PAGE, { cache: 'no-cache' });
  if (!(await page.clone().text()).includes(version)) throw new Error('The server has another version by now');
  await (await caches.open(code)).put(PAGE, page);
}

/** Whoever else has the app open may be in the middle of a round, for which the version before is still needed. */
async function takeOverWhenAlone(): Promise<void> {
  const open = await worker.clients.matchAll({ type: 'window', includeUncontrolled: true });
  if (open.length <= 1) await worker.skipWaiting();
}

async function forgetOtherVersions(): Promise<void> {
  const others = (await caches.keys()).filter((name) => name !== code && name !== pictures);
  await Promise.all(others.map((name) => caches.delete(name)));
}

/** The server's page, so that it never meets a version that it no longer understands. The kept one where there is no server. */
async function openPage({ request, preloadResponse }: FetchEvent): Promise<Response> {
  let page: Response;
  try {
    page = (await preloadResponse) ?? (await fetch(request));
  } catch (failure) {
    const kept = await inCache(code, PAGE);
    if (kept) return kept;
    throw failure;
  }
  // A proxy answers for a server that is just being replaced.
  if (page.status >= 500) return (await inCache(code, PAGE)) ?? page;
  // Code has other names in another version. Pictures have not.
  if (page.ok && !(await page.clone().text()).includes(pictures)) await caches.delete(pictures);
  return page;
}

/** A request that the browser answers by these need not wait until this worker has been started, which takes a cheap phone a while. */
const routes: readonly StaticRoute[] = [
  { condition: { urlPattern: '/assets/*' }, source: { cacheName: code } },
  { condition: { urlPattern: '/static/*' }, source: { cacheName: pictures } },
  { condition: { urlPattern: '/*/*' }, source: 'network' },
];

worker.addEventListener('install', (event) => {
  event.addRoutes?.(routes).catch(() => {});
  event.waitUntil(
    (async () => {
      await keepParcel(code);
      await keepPage();
      await keepParcel(pictures);
      await takeOverWhenAlone();
    })(),
  );
});

worker.addEventListener('message', (event) => event.waitUntil(takeOverWhenAlone()));

worker.addEventListener('activate', (event) =>
  event.waitUntil(
    Promise.all([
      forgetOtherVersions(),
      worker.clients.claim(),
      // The page is on its way while this worker starts.
      worker.registration.navigationPreload?.enable(),
    ]),
  ),
);

worker.addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (origin !== location.origin || request.method !== 'GET') return;
  if (request.mode === 'navigate') {
    if (pathname === PAGE) event.respondWith(openPage(event));
    return;
  }
  const name = { assets: code, static: pictures }[pathname.split('/')[1] ?? ''];
  // Sounds and films are asked for piece by piece.
  if (!name || request.headers.has('range')) return;
  event.respondWith(inCache(name, pathname).then((kept) => kept ?? fetch(request)));
});
