import type { Page } from '@playwright/test';
import { readdirSync, readFileSync } from 'node:fs';
import { routes } from '../../app/routes';
import type { Addresses } from '../addresses/address';
import { pageOn } from './browser';
import { type Learner, openAt } from './install';

/** They lie before consent and login, and have their own roads. */
const doors = ['pages/splash/index', 'pages/privacy-consent/index', 'pages/login/index'];

export const insidePages = routes.map(({ path }) => path).filter((path) => !doors.includes(path));

const addresses: Addresses = {};
for (const file of readdirSync('e2e/addresses').filter((name) => name !== 'address.ts')) {
  Object.assign(addresses, ((await import(`../addresses/${file}`)) as { default: Addresses }).default);
}

/** Without a row, what such a page shows for its address would never be looked at. */
for (const path of insidePages) {
  const readsAddress = /\bonLoad\((?!\))/.test(readFileSync(`app/${path}.vue`, 'utf8'));
  if (readsAddress && !(path in addresses))
    throw new Error(`Give ${path} a row in e2e/addresses: it reads its address`);
}

/** With which the page shows content, once this learner has done what it takes. */
export async function validAddress(path: string, learner: Learner): Promise<string> {
  const given = addresses[path as keyof Addresses] ?? '';
  const query = typeof given === 'string' ? given : await given(learner);
  return `/${path}${query && `?${query}`}`;
}

/** As a button of the first tab does it. Answers how long it took until the page stood; NaN for one that sends the learner elsewhere. */
export function openFromFirstTab(phone: Page, address: string): Promise<number> {
  return phone.evaluate(async (url) => {
    const firstTab = document.querySelector('[data-route="pages/index/index"]') as unknown as {
      _vnode: { component: { proxy: { go(url: string): void } } };
    };
    const page = `[data-route="${url.slice(1).split('?')[0]}"]`;
    const startedAt = performance.now();
    firstTab._vnode.component.proxy.go(url);
    while (!document.querySelector(page)) {
      if (performance.now() - startedAt > 10_000) return NaN;
      await new Promise((resolve) => setTimeout(resolve));
    }
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    return performance.now() - startedAt;
  }, address);
}

export async function backToFirstTab(phone: Page): Promise<void> {
  const firstTab = pageOn(phone, 'pages/index/index');
  for (let tries = 0; tries < 5 && !(await firstTab.count()); tries += 1) {
    await phone.keyboard.press('Escape');
    await phone.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
  }
  if (!(await firstTab.count())) await openAt(phone, '/pages/index/index');
}
