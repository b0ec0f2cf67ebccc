import { inCache, isWhole, mend } from './cache';
import type { Wish } from './wish';

/*
 * The service worker: it keeps the app's own code and pictures on the phone. The page is still asked for at each start, so that a new version is
 * taken there and then; what is kept opens without a network, and where none answers in time. All else passes it by.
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
interface MessageToWorker extends LifeEvent {
  readonly data: Wish;
  readonly ports: readonly MessagePort[];
}
interface FetchEvent extends LifeEvent {
  readonly request: Request;
  readonly preloadResponse: Promise<Response | undefined>;
  readonly resultingClientId: string;
  respondWith(answer: Promise<Response>): void;
}
interface OpenPage {
  readonly url: string;
  navigate(url: string): Promise<unknown>;
}
interface Surroundings {
  readonly registration: ServiceWorkerRegistration;
  readonly clients: {
    get(id: string): Promise<OpenPage | undefined>;
    matchAll(wanted: { type: 'window'; includeUncontrolled: boolean }): Promise<readonly OpenPage[]>;
    claim(): Promise<void>;
  };
  skipWaiting(): Promise<void>;
  addEventListener(type: 'install', listener: (event: InstallEvent) => void): void;
  addEventListener(type: 'activate', listener: (event: LifeEvent) => void): void;
  addEventListener(type: 'message', listener: (event: MessageToWorker) => void): void;
  addEventListener(type: 'fetch', listener: (event: FetchEvent) => void): void;
}
const worker = globalThis as unknown as Surroundings;

/** The page names this worker together with its parcels, whose names change with their content: each version of the app has its own worker. */
const version = location.search.slice(1);
const [code = '', pictures = ''] = version.split('.');

const PAGE = '/';

/** So long the server may take for its page. */
const PATIENCE_MS = 2000;
/** A phone that has the app starts it sooner. */
const START_MS = 8000;

const pass = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

async function keepPage(): Promise<void> {
  if ((await (await inCache(code, PAGE))?.text())?.includes(version)) return;
  const page = await fetch(PAGE, { cache: 'no-cache' });
  if (!(await page.clone().text()).includes(version)) throw new Error('The server has another version by now');
  await (await caches.open(code)).put(PAGE, page);
}

async function keepAll(): Promise<void> {
  if (!(await isWhole(code))) await mend(code);
  await keepPage();
  if (!(await isWhole(pictures))) await mend(pictures);
}

/** How many pages the app has open, and which versions run there: each running app holds a lock that is named by its version. */
async function openPages(): Promise<{ count: number; running: readonly (string | undefined)[] }> {
  const pages = await worker.clients.matchAll({ type: 'window', includeUncontrolled: true });
  const { held = [] } = await navigator.locks.query();
  return {
    count: pages.filter(({ url }) => new URL(url).pathname === PAGE).length,
    running: held.map(({ name }) => name),
  };
}

/** A page of another version may be in the middle of a round, for which its code is still needed. */
async function takeOverWhenAlone(): Promise<void> {
  const { count, running } = await openPages();
  if (running.filter((name) => name === version).length >= count) await worker.skipWaiting();
}

async function forgetOtherVersions(): Promise<void> {
  const others = (await caches.keys()).filter((name) => name !== code && name !== pictures);
  await Promise.all(others.map((name) => caches.delete(name)));
}

async function pageOfServer({ request, preloadResponse }: FetchEvent): Promise<Response> {
  const page = (await preloadResponse) ?? (await fetch(request));
  // Its end may hang as well.
  await page.clone().text();
  return page;
}

/** The server's page, so that it never meets a version that it no longer understands. The kept one where none comes. */
async function openPage(event: FetchEvent): Promise<Response> {
  const served = pageOfServer(event);
  const kept = await inCache(code, PAGE);
  if (!kept) return served;
  return Promise.race([
    served.then(
      // A proxy answers for a server that is just being replaced.
      (page) => (page.status >= 500 ? kept : page),
      () => kept,
    ),
    pass(PATIENCE_MS).then(() => kept),
  ]);
}

/** Damaged code may keep the app from starting, and so from asking for help. */
async function watchStart(id: string): Promise<void> {
  const isStuck = async (): Promise<boolean> => {
    const { count, running } = await openPages();
    return running.length < count && (await worker.clients.get(id)) !== undefined;
  };
  await pass(START_MS);
  if (!(await isStuck()) || !(await mend(code)) || !(await isStuck())) return;
  const page = await worker.clients.get(id);
  await page?.navigate(page.url);
}

/** Without a network, or without room on the phone, there is another try at the next start. */
const tryTo = (work: Promise<unknown>): Promise<unknown> => work.catch(() => false);

/** A request that the browser answers by these need not wait until this worker has been started, which takes a cheap phone a while. */
const routes: readonly StaticRoute[] = [
  { condition: { urlPattern: '/assets/*' }, source: { cacheName: code } },
  { condition: { urlPattern: '/static/*' }, source: { cacheName: pictures } },
  { condition: { urlPattern: '/*/*' }, source: 'network' },
];

worker.addEventListener('install', (event) => {
  event.addRoutes?.(routes).catch(() => {});
  event.waitUntil(keepAll().then(takeOverWhenAlone));
});

worker.addEventListener('message', (event) => {
  const wishes = {
    keep: () => keepAll().then(takeOverWhenAlone),
    mend: async () => event.ports[0]?.postMessage(await tryTo(mend(code))),
  } satisfies Record<Wish, () => Promise<unknown>>;
  event.waitUntil(tryTo(wishes[event.data]()));
});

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
    if (pathname !== PAGE) return;
    event.respondWith(openPage(event));
    event.waitUntil(tryTo(watchStart(event.resultingClientId)));
    return;
  }
  const name = { assets: code, static: pictures }[pathname.split('/')[1] ?? ''];
  // Sounds and films are asked for piece by piece.
  if (!name || request.headers.has('range')) return;
  event.respondWith(inCache(name, pathname).then((kept) => kept ?? fetch(request)));
});
