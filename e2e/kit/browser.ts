import type { Browser, BrowserContextOptions, Locator, Page } from '@playwright/test';
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { cp, mkdtemp, rm } from 'node:fs/promises';
import { createServer, type RequestListener, type Server } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

const PHONE: BrowserContextOptions = {
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
  locale: 'zh-CN',
  timezoneId: 'Asia/Shanghai',
  // Most phones are done before the rest of the app would have come to them.
  serviceWorkers: 'block',
};

/** So many times slower than this machine, to find what depends on being quick: `SLOW=6 npm run e2e`. */
const SLOWNESS = Number(process.env['SLOW'] ?? 1);

/** So long are the turns in which a slow server works and stands still. */
const SLICE_MS = 100;

async function slowDown(page: Page): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  await browser.send('Emulation.setCPUThrottlingRate', { rate: SLOWNESS });
}

/**
 * The app drops a tap that comes too soon to be meant for what has just come up. A road means what it clicks, however quick the machine is: its
 * clicks tell of a second more each. Touches keep their own times (`finger.ts`).
 */
function letClicksBeMeant(): void {
  let clicks = 0;
  addEventListener(
    'click',
    (event) => {
      if ((event as PointerEvent).pointerType !== 'mouse') return;
      clicks += 1;
      Object.defineProperty(event, 'timeStamp', { value: event.timeStamp + clicks * 1000 });
    },
    { capture: true },
  );
}

declare const messages: string[];

/** A message stands for a moment only, which a busy machine may miss: the phone of a road notes each. */
function noteMessages(): void {
  Object.assign(globalThis, { messages: [] });
  new MutationObserver(() => {
    const message = document.querySelector('[data-phone] > [role=status]')?.textContent?.trim();
    if (message && message !== messages.at(-1)) messages.push(message);
  }).observe(document, { subtree: true, childList: true, characterData: true });
}

/** Ends when the phone has told this since its app was started, however short. */
export async function isTold(phone: Page, message: string): Promise<void> {
  await phone.waitForFunction((wanted) => messages.some((told) => told.includes(wanted)), message);
}

/** One road from its first page to its end. What it opened is closed behind it. */
export class Walk {
  readonly #closers: (() => Promise<unknown>)[] = [];
  readonly #servers = new Map<string, { process: ChildProcess; env: NodeJS.ProcessEnv }>();

  /** Without a browser it only starts servers. */
  constructor(private readonly browser?: Browser) {}

  /** Runs when the road has ended, last one first. */
  afterwards(close: () => Promise<unknown>): void {
    this.#closers.push(close);
  }

  /** A phone of its own: nothing stored, nothing allowed. */
  async openPhone(address: string, options: BrowserContextOptions = {}): Promise<Page> {
    const context = await this.browser!.newContext({ ...PHONE, ...options });
    this.afterwards(() => context.close());
    await context.addInitScript(letClicksBeMeant);
    await context.addInitScript(noteMessages);
    const page = await context.newPage();
    if (SLOWNESS > 1) await slowDown(page);
    await page.goto(address);
    return page;
  }

  /** The built server on a free port, with the data of a fresh install unless a folder is given. Answers its address. */
  async startServer(dataFolder?: string, settings: NodeJS.ProcessEnv = {}): Promise<string> {
    const data = dataFolder ?? (await this.newDataFolder());
    return this.#serve({ ...process.env, ...settings, PORT: '0', VARNELO_DATA: data });
  }

  dataFolderOf(address: string): string {
    return this.#servers.get(address)!.env['VARNELO_DATA']!;
  }

  /** Copied from an install whose first start is behind it, where the run has made one. */
  async newDataFolder(): Promise<string> {
    const data = await mkdtemp(join(tmpdir(), 'varnelo-data-'));
    this.afterwards(() => rm(data, { recursive: true, force: true }));
    const fresh = process.env['VARNELO_FRESH_INSTALL'];
    if (fresh) await cp(fresh, data, { recursive: true });
    return data;
  }

  async stopServer(address: string, signal?: NodeJS.Signals): Promise<void> {
    const server = this.#servers.get(address)?.process;
    if (server?.exitCode === null && server.kill(signal)) await once(server, 'exit');
  }

  /** Lets the server have only this share of the time, as on a machine that has other work, until the answer is called. */
  slowServer(address: string, share: number): () => void {
    const { process: server } = this.#servers.get(address)!;
    const goOn = (): unknown => server.kill('SIGCONT');
    const timer = setInterval(() => {
      server.kill('SIGSTOP');
      setTimeout(goOn, SLICE_MS * (1 - share));
    }, SLICE_MS).unref();
    return () => clearInterval(timer);
  }

  /** At the same address and with the same data, be it that of another version. */
  async startServerAgain(address: string, version?: string): Promise<void> {
    await this.#serve({ ...this.#servers.get(address)?.env, PORT: new URL(address).port }, version);
  }

  /** Something else answers at the address of a stopped server, or takes each request and says nothing. */
  async standIn(address: string, answer: RequestListener = () => {}): Promise<Server> {
    const server = createServer(answer).listen(Number(new URL(address).port), '127.0.0.1');
    await once(server, 'listening');
    this.afterwards(async () => {
      server.close();
      server.closeAllConnections();
    });
    return server;
  }

  async #serve(env: NodeJS.ProcessEnv, version = '.'): Promise<string> {
    const program = join(version, 'dist/server.js');
    const server = spawn(process.execPath, [program], { env, stdio: ['ignore', 'pipe', 'inherit'] });
    for await (const line of createInterface(server.stdout)) {
      const address = /http:\/\/\S+/.exec(line)?.[0];
      if (!address) continue;
      this.#servers.set(address, { process: server, env });
      this.afterwards(() => this.stopServer(address));
      return address;
    }
    throw new Error('The server did not start: build it first with "npm run build"');
  }

  async end(): Promise<void> {
    for (const close of this.#closers.reverse()) await close();
  }
}

/** The page that a learner sees after the start, when it is the one on top. */
export const FIRST_TAB = '[data-route="pages/index/index"]:not([inert])';

/**
 * Makes an account the way every learner does: consent, phone number, the code, mostly from the phone's banner. Ends on the first tab and answers
 * the number.
 */
export async function logInNewLearner(page: Page, readCode = codeFromBanner): Promise<string> {
  const mobile = `139${String(Date.now()).slice(-8)}`;
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '手机号快捷登录' }).click();
  await page.getByPlaceholder('请输入手机号').fill(mobile);
  await page.getByRole('checkbox').click();
  await page.getByRole('button', { name: '获取验证码' }).click();
  await page.getByPlaceholder('请输入验证码').fill(await readCode(page));
  await page.getByRole('button', { name: '登录', exact: true }).click();
  await page.locator(FIRST_TAB).waitFor();
  return mobile;
}

/** The page on top, when it is this one: those below stay in the document. */
export const pageOn = (phone: Page, route: string): Locator => phone.locator(`[data-route="${route}"]:not([inert])`);

/** Starts the app again, and looks a word up on the first tab. Answers its card. */
export async function openWord(phone: Page, word: string): Promise<Locator> {
  await phone.reload();
  const home = pageOn(phone, 'pages/index/index');
  const field = home.getByRole('textbox', { name: '查词' });
  // Not taken for a tap on the card around it.
  await field.click({ force: true });
  await field.fill(word);
  await home.getByRole('button', { name: word }).first().click();
  const card = pageOn(phone, 'pages/word/detail');
  await card.getByRole('heading', { name: word }).waitFor();
  return card;
}

export async function codeFromBanner(page: Page): Promise<string> {
  const message = await page.getByRole('alert').filter({ hasText: /\d{6}/ }).innerText();
  return /\d{6}/.exec(message)?.[0] ?? '';
}
