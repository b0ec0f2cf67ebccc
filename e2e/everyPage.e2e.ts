import { test as base, expect, type Page } from '@playwright/test';
import { Walk } from './kit/browser';
import { Install } from './kit/install';
import { insidePages, validAddress } from './kit/pages';

/** With `SHEETS=1` every page is also photographed; `npm run sheets` lays the pictures side by side. */
const PICTURES = process.env['SHEETS'] ? '.artifacts/pages' : undefined;

const test = base.extend<object, { install: Install }>({
  install: [
    async ({ browser }, use) => {
      const walk = new Walk(browser);
      await use(await Install.start(walk));
      await walk.end();
    },
    { scope: 'worker' },
  ],
});

// Its failures say in words what is wrong, and hundreds of traces would double its time.
test.use({ trace: 'off' });

for (const path of insidePages) {
  test(`${path} opens with its address, without a query and without a server`, async ({ install }) => {
    const learner = install.learner();
    const address = await validAddress(path, learner);
    const phone = await learner.newPhone({ reducedMotion: 'reduce' });
    const { faults, open } = watch(phone);
    const look = async (state: string): Promise<void> => {
      for (const fault of await phone.evaluate(faultsOnScreen)) faults.push(`${state}: ${fault}`);
      if (PICTURES) await phone.screenshot({ path: `${PICTURES}/${state}/${path.slice(6).replace('/', '_')}.png` });
    };

    await open(address);
    await look('content');
    await expect(phone.locator('[data-route]:not([inert])').last(), 'the name of the page').toHaveAttribute(
      'aria-label',
      /./,
    );
    await phone.setViewportSize({ width: 320, height: 640 });
    await phone.evaluate(nextFrames);
    await look('narrow');
    await phone.setViewportSize({ width: 390, height: 844 });
    await phone.addStyleTag({ content: 'html { font-size: 150% }' });
    await phone.evaluate(nextFrames);
    await look('larger type');
    if (address !== `/${path}`) {
      await open(`/${path}`);
      await look('bare');
    }
    await phone.route('**/api/**', (route) => route.abort());
    await open(address);
    await look('offline');
    await phone.context().close();
    expect(faults).toEqual([]);
  });
}

/** So long without a request, a page has what it wanted. */
const QUIET_MS = 200;

function watch(phone: Page): { faults: string[]; open(address: string): Promise<void> } {
  const faults: string[] = [];
  const underWay = new Set<unknown>();
  let lastMoveAt = 0;
  const moved = (): number => (lastMoveAt = Date.now());
  phone.on('request', (request) => {
    // Streams stay open.
    if (!['eventsource', 'media'].includes(request.resourceType())) underWay.add(request);
    moved();
  });
  phone.on('requestfinished', (request) => underWay.delete(request) && moved());
  phone.on('requestfailed', (request) => underWay.delete(request) && moved());
  phone.on('pageerror', (error) => faults.push(`uncaught: ${error.message}`));
  phone.on('response', (response) => {
    if (response.status() === 404 || response.status() >= 500) faults.push(`${response.status()}: ${response.url()}`);
  });
  return {
    faults,
    async open(address) {
      await phone.goto(`/?open=${address}`, { waitUntil: 'commit' });
      underWay.clear();
      await phone.locator('[data-route]:not([data-route="pages/splash/index"])').first().waitFor({ state: 'attached' });
      moved();
      const isReady = async (): Promise<boolean> => {
        if (underWay.size > 0 || Date.now() - lastMoveAt < QUIET_MS) return false;
        const lastMove = lastMoveAt;
        // What came last may not be drawn yet, or lead to further requests.
        await phone.evaluate(nextFrames);
        return (await phone.evaluate(topPageHasText)) && lastMoveAt === lastMove;
      };
      await expect.poll(isReady, { message: `${address} leads to a page with text`, intervals: [50] }).toBe(true);
    },
  };
}

/** Runs in the browser. Pages that only lead on to another are blank. */
const topPageHasText = (): boolean =>
  Boolean([...document.querySelectorAll<HTMLElement>('[data-route]:not([inert])')].at(-1)?.innerText.trim());

/** Runs in the browser, until it has drawn what was changed. */
const nextFrames = (): Promise<unknown> =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

/** Runs in the browser. */
async function faultsOnScreen(): Promise<string[]> {
  const page = [...document.querySelectorAll<HTMLElement>('[data-route]:not([inert])')].at(-1);
  if (!page) return ['no page is shown'];
  const faults: string[] = [];
  if (!page.innerText.trim()) faults.push('the page is blank');
  const nonsense = /.{0,12}(undefined|NaN|\[object ).{0,12}/.exec(page.innerText);
  if (nonsense) faults.push(`shows "${nonsense[0]}"`);

  // What Vue has caught reaches no listener of the browser, only the app's own record.
  const recorded = localStorage.getItem('varnelo:runtime_diagnostics_v1');
  if (recorded) faults.push(`recorded: ${recorded.slice(0, 600)}`);
  localStorage.removeItem('varnelo:runtime_diagnostics_v1');
  for (const { complete, naturalWidth, src } of page.querySelectorAll('img')) {
    if (complete && naturalWidth === 0 && !src.includes('/api/')) faults.push(`picture does not load: ${src}`);
  }

  const edge = page.getBoundingClientRect();
  /** A row that is meant to be swiped, or a box that cuts its own content, may hold wider things. */
  const isHeld = (element: Element): boolean => {
    for (let box = element.parentElement; box && box !== page; box = box.parentElement) {
      const isWholePage = box.clientWidth >= edge.width && box.clientHeight > edge.height / 2;
      if (!isWholePage && getComputedStyle(box).overflowX !== 'visible') return true;
    }
    return false;
  };
  for (const element of page.querySelectorAll<HTMLElement>('*')) {
    const { left, right, width } = element.getBoundingClientRect();
    const juts =
      width > 0 && left < edge.right && right > edge.left && (right > edge.right + 1 || left < edge.left - 1);
    const matters =
      element.matches('button, input, textarea') || (!element.children.length && element.innerText?.trim());
    if (juts && matters && element.checkVisibility({ visibilityProperty: true }) && !isHeld(element)) {
      faults.push(`wider than the phone: <${element.localName}> ${element.innerText.slice(0, 30)}`);
    }
  }
  return faults;
}
