import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { accessSync, constants } from 'node:fs';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { createInterface } from 'node:readline';
import { type Browser, type BrowserContextOptions, chromium, type Locator, type Page } from 'playwright-core';
import { toneWav } from './tone';

/** What a file of roads exports: a sentence on what the learner gets, and the way there. */
export type Roads = Record<string, (walk: Walk) => Promise<void>>;

const ARTIFACTS = '.artifacts';
const PHONE: BrowserContextOptions = {
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
  locale: 'zh-CN',
  timezoneId: 'Asia/Shanghai',
};

const isProgram = (path: string): boolean => {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
};

function findChromium(): string | undefined {
  const onPath = (process.env['PATH'] ?? '')
    .split(delimiter)
    .flatMap((folder) => ['chromium', 'chromium-browser', 'google-chrome'].map((name) => join(folder, name)));
  return [...onPath, chromium.executablePath()].find(isProgram);
}

/** The Chromium on PATH; without one Debian's is installed, or else the one that Playwright brings. */
function provideChromium(): string {
  const installers = [
    'apt-get update -qq && apt-get install -y -qq --no-install-recommends chromium',
    'npx playwright-core install chromium',
  ];
  let found = findChromium();
  for (const command of installers) {
    if (found) return found;
    console.log(`No Chromium found: ${command}`);
    spawnSync(command, { shell: true, stdio: 'inherit' });
    found = findChromium();
  }
  if (!found) throw new Error('The browser roads need a Chromium on PATH');
  return found;
}

/** A browser whose microphone hears a tone, as soon as a page may use it. */
export async function launchBrowser(): Promise<{ browser: Browser; close(): Promise<void> }> {
  const folder = await mkdtemp(join(tmpdir(), 'varnelo-voice-'));
  const voice = join(folder, 'voice.wav');
  await writeFile(voice, toneWav(2));
  const browser = await chromium.launch({
    executablePath: provideChromium(),
    args: [
      // Each phone would bring the pages of an address bar that nobody sees, which take longer to start than the app. Chromium heeds the last
      // such list only: this one replaces Playwright's.
      '--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup',
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-audio-capture=${voice}`,
      // As in a real window: no sound before the first tap.
      '--autoplay-policy=document-user-activation-required',
    ],
  });
  return {
    browser,
    async close() {
      await browser.close();
      await rm(folder, { recursive: true });
    },
  };
}

/** One road from its first page to its end. What it opened is closed behind it. */
export class Walk {
  readonly #closers: (() => Promise<unknown>)[] = [];
  readonly #pages: Page[] = [];
  readonly #servers = new Map<string, { process: ChildProcess; env: NodeJS.ProcessEnv }>();

  constructor(private readonly browser: Browser) {}

  /** Runs when the road has ended, last one first. */
  afterwards(close: () => Promise<unknown>): void {
    this.#closers.push(close);
  }

  /** A phone of its own: nothing stored, nothing allowed. */
  async openPhone(address: string, options: BrowserContextOptions = {}): Promise<Page> {
    const context = await this.browser.newContext({ ...PHONE, ...options });
    this.afterwards(() => context.close());
    const page = await context.newPage();
    this.#pages.push(page);
    await page.goto(address);
    return page;
  }

  /** The built server on a free port, with an empty data folder unless one is given. Answers its address. */
  async startServer(dataFolder?: string): Promise<string> {
    const data = dataFolder ?? (await mkdtemp(join(tmpdir(), 'varnelo-data-')));
    if (!dataFolder) this.afterwards(() => rm(data, { recursive: true, force: true }));
    return this.#serve({ ...process.env, PORT: '0', VARNELO_DATA: data });
  }

  async stopServer(address: string): Promise<void> {
    const server = this.#servers.get(address)?.process;
    if (server?.exitCode === null && server.kill()) await once(server, 'exit');
  }

  /** At the same address and with the same data. */
  async startServerAgain(address: string): Promise<void> {
    await this.#serve({ ...this.#servers.get(address)?.env, PORT: new URL(address).port });
  }

  async #serve(env: NodeJS.ProcessEnv): Promise<string> {
    const server = spawn(process.execPath, ['dist/server.js'], { env, stdio: ['ignore', 'pipe', 'inherit'] });
    for await (const line of createInterface(server.stdout)) {
      const address = /http:\/\/\S+/.exec(line)?.[0];
      if (!address) continue;
      this.#servers.set(address, { process: server, env });
      this.afterwards(() => this.stopServer(address));
      return address;
    }
    throw new Error('The server did not start: build it first with "npm run build"');
  }

  async screenshot(name: string): Promise<void> {
    await mkdir(ARTIFACTS, { recursive: true });
    for (const [at, page] of this.#pages.entries()) {
      const path = join(ARTIFACTS, `${name.replace(/[^\p{L}\p{N}]+/gu, '-')}${at > 0 ? `-${at + 1}` : ''}.png`);
      await page.screenshot({ path }).catch(() => {});
    }
  }

  async end(): Promise<void> {
    for (const close of this.#closers.reverse()) await close();
  }
}

/** The page that a learner sees after the start, when it is the one on top. */
export const FIRST_TAB = '[data-route="pages/index/index"]:not([inert])';

/**
 * Makes an account the way every learner does: consent, phone number, the code from the phone's banner. Ends on the first tab and answers the
 * number.
 */
export async function logInNewLearner(page: Page): Promise<string> {
  const mobile = `139${String(Date.now()).slice(-8)}`;
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '手机号快捷登录' }).click();
  await page.getByPlaceholder('请输入手机号').fill(mobile);
  await page.getByRole('checkbox').click();
  await page.getByRole('button', { name: '获取验证码' }).click();
  await page.getByPlaceholder('请输入验证码').fill(await codeFromBanner(page));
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
