/*
 * Measures starting up: the server's first and later starts, what a phone loads before login, how
 * soon a tapped page is drawn, and how many answers a second a logged-in learner's request gets.
 * The server is stopped and started again at the same address, and the rest runs against that
 * second start. The tap timer here also serves the shop's measurements.
 */
import type { Page } from '@playwright/test';
import { logInNewLearner, type Walk } from '../../e2e/kit/browser';
import { answersPerSecond, median, row } from './figures';

export async function benchStart(walk: Walk): Promise<void> {
  const address = await timed('first start of the server', () => walk.startServer());
  await walk.stopServer(address);
  await timed('every later start', () => walk.startServerAgain(address));

  // An empty page first, so that counting can begin before anything of the app is loaded.
  await measureFirstPages(await walk.openPhone('about:blank'), address);

  const page = await walk.openPhone(address);
  await logInNewLearner(page);
  const token = await page.evaluate(() => JSON.parse(localStorage.getItem('varnelo:token') ?? '""') as string);
  row('GET /user/index', await answersPerSecond(`${address}/api/user/index`, { token }), 'answers a second');
}

/**
 * Hands on what the act returns, so a step can be timed and its result, such as the server's
 * address, still be used. An act that fails prints no row.
 */
async function timed<Result>(name: string, act: () => Promise<Result>): Promise<Result> {
  const startedAt = performance.now();
  const result = await act();
  row(name, performance.now() - startedAt, 'ms');
  return result;
}

/** What a phone loads until it can log in, and how long a tap takes to the drawn next page. */
async function measureFirstPages(page: Page, address: string): Promise<void> {
  const loaded = { code: 0, pictures: 0 };
  const network = await page.context().newCDPSession(page);
  const kinds = new Map<string, keyof typeof loaded>();
  // The type is known with the response, the size only at the end, so the request's id joins the
  // two. Event streams get no kind, and their bytes are left out.
  network.on('Network.responseReceived', ({ requestId, type }) => {
    if (type !== 'EventSource') kinds.set(requestId, type === 'Image' ? 'pictures' : 'code');
  });
  network.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    const kind = kinds.get(requestId);
    if (kind) loaded[kind] += encodedDataLength;
  });
  // The listeners stand and events are switched on before the page is opened; otherwise the first
  // responses would be missing from the sums.
  await network.send('Network.enable');
  await page.goto(address);
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '账号密码登录' }).waitFor();
  // A network that never falls quiet must not end the run: after the timeout, what has loaded so
  // far counts.
  await page.waitForLoadState('networkidle').catch(() => {});
  row('splash, consent and login: code and answers', loaded.code / 1024, 'kB');
  row('splash, consent and login: pictures', loaded.pictures / 1024, 'kB');

  const times: number[] = [];
  for (let tap = 0; tap < 10; tap += 1) {
    times.push(await timeToDrawn(page, '《用户协议》'));
    await page.getByRole('button', { name: '返回' }).click();
    // The page must be gone before the next tap, as the timer waits for the number of pages to
    // grow.
    await page.locator('[data-route="pages/profile/agreement"]').waitFor({ state: 'detached' });
  }
  row('first tap to the drawn next page', times[0] ?? NaN, 'ms');
  row('later taps, median', median(times.slice(1)), 'ms');
}

/** From the tap, as the browser dates it, to the first frame that shows more of what `awaited` selects. */
export async function timeToDrawn(page: Page, name: string, awaited = '[data-route]'): Promise<number> {
  // Not awaited here: the promise settles only after the tap below, which needs the listener and
  // observer in place.
  const drawn = page.evaluate(
    (selector) =>
      new Promise<number>((resolve) => {
        let tappedAt = 0;
        addEventListener('pointerup', (event) => (tappedAt = event.timeStamp), { capture: true, once: true });
        let fewest = document.querySelectorAll(selector).length;
        const observer = new MutationObserver(() => {
          // A page may take away what it showed before it draws it anew.
          const { length } = document.querySelectorAll(selector);
          // The mark sinks with the count: from 20 rows cleared to 0, the first new row already
          // counts as drawn, though 1 is less than 20.
          fewest = Math.min(fewest, length);
          if (length === fewest) return;
          observer.disconnect();
          // A frame callback runs before painting; the timeout inside it lets that frame go out
          // first. The event's time stamp and performance.now() share one origin, so their
          // difference is in milliseconds.
          requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - tappedAt)));
        });
        observer.observe(document.body, { childList: true, subtree: true });
      }),
    awaited,
  );
  await page.getByText(name).first().click();
  return drawn;
}
