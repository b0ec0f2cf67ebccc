import { routes } from '../../app/routes';
import type { Walk } from '../../e2e/kit/browser';
import { Install, type Learner, openAt } from '../../e2e/kit/install';
import { backToFirstTab, insidePages, openFromFirstTab, validAddress } from '../../e2e/kit/pages';
import { median, percentile, row } from './figures';
import { slowWayTo } from './slowNetwork';

const STAY_MS = 30_000;
const SLOWEST = 10;
/** Each page's better time counts: what else the machine did meanwhile is not the page's doing. */
const PHONES = 2;
const tabs = new Set(routes.filter(({ isTabBar }) => isTabBar).map(({ path }) => path));

/** Half a minute on the first tab, over a mobile network: how long each page then takes until it stands, and what of the app it still fetches. */
export async function benchPages(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  const address = await slowWayTo(walk, install.address);
  const best = new Map<string, number>();
  for (let count = 0; count < PHONES; count += 1) {
    for (const [path, ms] of await openAll(install.learner(), address))
      best.set(path, Math.min(ms, best.get(path) ?? Infinity));
  }
  const times = [...best.values()];
  row(`${times.length} pages, median`, median(times), 'ms');
  row('95 of 100', percentile(times, 0.95), 'ms');
  for (const [path, ms] of [...best].toSorted((one, other) => other[1] - one[1]).slice(0, SLOWEST)) row(path, ms, 'ms');
}

async function openAll(owner: Learner, address: string): Promise<Map<string, number>> {
  const { install } = owner;
  const phone = await owner.newPhone({ serviceWorkers: 'allow' }, address);
  const startedAt = performance.now();
  await openAt(phone, '/pages/index/index');
  row('first start to the first tab', performance.now() - startedAt, 'ms');
  await phone.waitForTimeout(STAY_MS);

  let fetched = 0;
  phone.on('request', async (request) => {
    const isOwn = /\/assets\//.test(request.url()) && !request.serviceWorker();
    if (isOwn && !(await request.response())?.fromServiceWorker()) fetched += 1;
  });
  const { sessionId } = install.house.sessions.resolve(owner.token);
  const giveLoginTo = install.house.db.prepare('UPDATE session SET user_id = ? WHERE id = ?');
  const opened = new Map<string, number>();
  // Tabs open in another way, and stay.
  for (const path of insidePages.filter((one) => !tabs.has(one))) {
    // What lies behind some addresses, a learner can do only once. The phone would start anew with another login.
    const learner = install.learner();
    const page = await validAddress(path, learner);
    giveLoginTo.run(learner.id, sessionId);
    const ms = await openFromFirstTab(phone, page);
    if (!Number.isNaN(ms)) opened.set(path, ms);
    await backToFirstTab(phone);
  }
  row('pieces of code fetched over the network', fetched, '');
  await phone.context().close();
  return opened;
}
