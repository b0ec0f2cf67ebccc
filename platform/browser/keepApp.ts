import type { Wish } from '../worker/wish';
import { servedPage } from './servedPage';

/** So long has nothing been fetched when the phone counts as idle. */
const QUIET_MS = 2000;

/** So long a tap waits for code to be mended. */
const TAP_PATIENCE_MS = 10_000;

export const whenIdle = globalThis.requestIdleCallback ?? setTimeout;

/** Resolves when the app has what it wants for now. */
export function networkQuiet(): Promise<void> {
  return new Promise((resolve) => {
    const settle = (): void => {
      watcher.disconnect();
      whenIdle(() => resolve());
    };
    let timer = setTimeout(settle, QUIET_MS);
    const watcher = new PerformanceObserver(() => {
      clearTimeout(timer);
      timer = setTimeout(settle, QUIET_MS);
    });
    watcher.observe({ type: 'resource' });
  });
}

const workerOf = (page?: Document): string | undefined =>
  page?.querySelector<HTMLMetaElement>('meta[name="service-worker"]')?.content;

/**
 * Brings the rest of the app onto the phone, as an installed app would have it: its service worker keeps code and pictures. There is none for an
 * address that is not secure, nor while the app is worked on: each page is then fetched when it is first opened.
 */
export async function keepApp(): Promise<void> {
  const worker = workerOf(document);
  if (!worker || !('serviceWorker' in navigator)) return;
  // As long as this page is open: the workers see by it which versions are still needed.
  void navigator.locks.request(worker.split('?')[1]!, { mode: 'shared' }, () => new Promise(() => {}));
  await networkQuiet();
  const { controller } = navigator.serviceWorker;
  controller?.postMessage('keep' satisfies Wish);
  // Where the network was slow, the page that opened is the phone's own, and the server may have a newer one.
  const newest = controller ? workerOf(await servedPage()) : undefined;
  // Without a network, or without room on the phone, there is another try at the next start.
  const registration = await navigator.serviceWorker.register(newest ?? worker).catch(() => undefined);
  registration?.waiting?.postMessage('keep' satisfies Wish);
}

let mending: Promise<boolean> | undefined;

/** Has damaged code on the phone replaced by the server's. Answers whether there was any, as far as is known in time for a tap. */
export function mendKeptCode(): Promise<boolean> {
  const worker = navigator.serviceWorker?.controller;
  if (!worker) return Promise.resolve(false);
  mending ??= new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = ({ data }) => resolve(data === true);
    worker.postMessage('mend' satisfies Wish, [port2]);
  });
  const inTime = new Promise<boolean>((resolve) => setTimeout(resolve, TAP_PATIENCE_MS, false));
  return Promise.race([mending, inTime]);
}
