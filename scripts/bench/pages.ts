import { routes } from '../../app/routes';
import type { Walk } from '../../e2e/kit/browser';
import { Install, openAt } from '../../e2e/kit/install';
import { backToFirstTab, insidePages, openFromFirstTab, validAddress } from '../../e2e/kit/pages';
import { median, percentile, row } from './figures';
import { slowWayTo } from './slowNetwork';

const STAY_MS = 30_000;
const SLOWEST = 10;
const tabs = new Set(routes.filter(({ isTabBar }) => isTabBar).map(({ path }) => path));

/** Half a minute on the first tab, over a mobile network: how long each page then takes until it stands, and what of the app it still fetches. */
export async function benchPages(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  const phone = await install.learner().newPhone({ serviceWorkers: 'allow' }, await slowWayTo(walk, install.address));
  const startedAt = performance.now();
  await openAt(phone, '/pages/index/index');
  row('first start to the first tab', performance.now() - startedAt, 'ms');
  await phone.waitForTimeout(STAY_MS);

  let fetched = 0;
  phone.on('request', async (request) => {
    const isOwn = /\/assets\//.test(request.url()) && !request.serviceWorker();
    if (isOwn && !(await request.response())?.fromServiceWorker()) fetched += 1;
  });
  const opened: { path: string; ms: number }[] = [];
  // Tabs open in another way, and stay.
  for (const path of insidePages.filter((one) => !tabs.has(one))) {
    // What lies behind some addresses, a learner can do only once.
    const learner = install.learner();
    const address = await validAddress(path, learner);
    await phone.evaluate((token) => localStorage.setItem('varnelo:token', JSON.stringify(token)), learner.token);
    opened.push({ path, ms: await openFromFirstTab(phone, address) });
    await backToFirstTab(phone);
  }
  const times = opened.map(({ ms }) => ms);
  row(`${times.length} pages, median`, median(times), 'ms');
  row('95 of 100', percentile(times, 0.95), 'ms');
  for (const { path, ms } of opened.toSorted((one, other) => other.ms - one.ms).slice(0, SLOWEST)) row(path, ms, 'ms');
  row('pieces of code fetched over the network', fetched, '');
}
