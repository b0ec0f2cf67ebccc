import { mendKeptCode } from './keepApp';
import { isCodeRefused } from './lostCode';
import { servedPage } from './servedPage';

/** An app that was loaded a moment ago is not started once more: whatever is wrong then, it could go on for ever. */
const YOUNG_MS = 10_000;

/**
 * The server may get a new build while the app is open. Pages that the open app has not fetched yet are then gone: when it misses one, only a new
 * start brings it. So it is where the browser refuses a page for good, or where its code lay damaged on the phone.
 */
export async function wantsRestart(): Promise<boolean> {
  if (performance.now() < YOUNG_MS) return false;
  const page = await servedPage();
  const served = page && firstScript(page);
  return Boolean(served) && (served !== firstScript(document) || isCodeRefused() || (await mendKeptCode()));
}

/** Every change of the code gives it another name. */
const firstScript = (page: Document): string | null | undefined =>
  page.querySelector('script[type="module"][src]')?.getAttribute('src');
