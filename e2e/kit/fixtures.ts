import { test as base, type Page, type TestInfo } from '@playwright/test';
import { setTimeout as wait } from 'node:timers/promises';
import { CHINA_OFFSET_MS, DAY_MS } from '../../contract/businessDate';
import { Walk } from './browser';
import { Install, type Learner } from './install';

export { expect } from '@playwright/test';

interface Fixtures {
  /** Starts further servers and phones, and closes them behind the road. */
  walk: Walk;
  /** The built server with the data of a fresh install, for this road alone. */
  install: Install;
  /** Somebody who is logged in there. */
  learner: Learner;
  /** Their phone, which may use microphone and clipboard: `openAt(phone, '/pages/…')` starts the app. */
  phone: Page;
}

/** Roads count on what was done today: one in whose time the day would turn begins after midnight. */
async function waitOutMidnight(road: TestInfo): Promise<void> {
  const leftMs = DAY_MS - ((Date.now() + CHINA_OFFSET_MS) % DAY_MS);
  if (leftMs > road.timeout) return;
  road.setTimeout(road.timeout + leftMs);
  await wait(leftMs);
}

export const test = base.extend<Fixtures>({
  async walk({ browser }, use, road) {
    await waitOutMidnight(road);
    const walk = new Walk(browser);
    await use(walk);
    await walk.end();
  },
  install: async ({ walk }, use) => use(await Install.start(walk)),
  learner: ({ install }, use) => use(install.learner()),
  phone: async ({ learner }, use) =>
    use(await learner.newPhone({ permissions: ['microphone', 'clipboard-read', 'clipboard-write'] })),
});
