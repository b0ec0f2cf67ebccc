import { expect, type Locator, type Page } from '@playwright/test';
import { once } from 'node:events';
import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { createServer as createVite, type ViteDevServer } from 'vite';
import { pageOn, type Walk } from './browser';

/** One for all roads; it ends with the process. */
let vite: Promise<ViteDevServer> | undefined;

/**
 * The app as it runs while it is worked on: it can pose as a phone (`?device=ios`), and its modules can be loaded one by one. Passes requests
 * for the back end on to a running server, if there is one, and answers its own address.
 */
export async function startDevApp(walk: Walk, backEnd?: string): Promise<string> {
  vite ??= createVite({ server: { middlewareMode: true, ws: false, hmr: false, watch: null }, logLevel: 'error' });
  const { middlewares } = await vite;
  const app = createServer((asked, answer) => {
    if (backEnd && /^\/(api|uploads|phone)\//.test(asked.url ?? '')) passOn(asked, answer, backEnd);
    else middlewares(asked, answer);
  }).listen(0, '127.0.0.1');
  await once(app, 'listening');
  walk.afterwards(async () => {
    app.close();
    app.closeAllConnections();
  });
  return `http://127.0.0.1:${(app.address() as AddressInfo).port}/`;
}

/**
 * Starts it at a page's address on a simulated iPhone. Here the code of a page comes in hundreds of files: a busy machine may take longer for them
 * than the app waits, which then stays on the first tab. At the next start they are ready.
 */
export async function openOnIPhone(phone: Page, address: string): Promise<Locator> {
  const page = pageOn(phone, address.slice(1).split('?')[0]!);
  await expect(async () => {
    await phone.goto(`/?device=ios&open=${address}`);
    await page.or(phone.getByText('页面打开失败')).first().waitFor();
    expect(await page.isVisible()).toBe(true);
  }).toPass();
  return page;
}

/** For a script, which would otherwise never end. */
export async function stopDevApps(): Promise<void> {
  const running = vite;
  vite = undefined;
  await (await running)?.close();
}

function passOn(asked: IncomingMessage, answer: ServerResponse, backEnd: string): void {
  const { method, headers } = asked;
  const passed = request(new URL(asked.url ?? '', backEnd), { method, headers }, (given) => {
    answer.writeHead(given.statusCode ?? 502, given.headers);
    given.pipe(answer);
  });
  passed.on('error', () => answer.destroy());
  asked.pipe(passed);
}
