/** So long has nothing been fetched when the phone counts as idle. */
const QUIET_MS = 2000;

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

/**
 * Brings the rest of the app onto the phone, as an installed app would have it: its service worker keeps code and pictures. There is none for an
 * address that is not secure, nor while the app is worked on: each page is then fetched when it is first opened.
 */
export async function keepApp(): Promise<void> {
  const worker = document.querySelector<HTMLMetaElement>('meta[name="service-worker"]')?.content;
  if (!worker || !('serviceWorker' in navigator)) return;
  await networkQuiet();
  // Without a network, or without room on the phone, there is another try at the next start.
  const registration = await navigator.serviceWorker.register(worker).catch(() => undefined);
  registration?.waiting?.postMessage('');
}
