/** An app that was loaded a moment ago is not started once more: whatever is wrong then, it could go on for ever. */
const YOUNG_MS = 10_000;

/**
 * The server may get a new build while the app is open. Pages that the open app has not fetched yet are then gone: it starts anew when it
 * misses the first of them. The login is stored, so the learner stays who they are.
 */
export function restartWithNewBuild(): void {
  // Told by what the build tool puts around every import of code that is fetched later.
  addEventListener('vite:preloadError', () => {
    if (performance.now() < YOUNG_MS) return;
    void isReplaced().then((replaced) => {
      if (replaced) location.reload();
    });
  });
}

/** Each build names its first script anew. */
async function isReplaced(): Promise<boolean> {
  const running = document.querySelector('script[type="module"][src]')?.getAttribute('src');
  try {
    const page = await (await fetch(location.pathname, { cache: 'no-store' })).text();
    const served = new DOMParser().parseFromString(page, 'text/html').querySelector('script[type="module"][src]');
    return served !== null && served.getAttribute('src') !== running;
  } catch {
    // The server is out of reach, which says nothing about its build.
    return false;
  }
}
