/** An app that was loaded a moment ago is not started once more: whatever is wrong then, it could go on for ever. */
const YOUNG_MS = 10_000;

/**
 * The server may get a new build while the app is open. Pages that the open app has not fetched yet are then gone: when it misses one, it starts
 * anew. The login is stored, so the learner stays who they are. Answers whether that is happening.
 */
export async function restartWithNewBuild(): Promise<boolean> {
  if (performance.now() < YOUNG_MS || !(await isReplaced())) return false;
  location.reload();
  return true;
}

/** Every change of the code gives the first script another name. */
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
