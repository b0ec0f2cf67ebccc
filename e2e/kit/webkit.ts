import { type ChildProcess, spawn, type SpawnOptions, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync } from 'node:fs';
import { createServer, type AddressInfo } from 'node:net';
import { createInterface } from 'node:readline';
import type { Readable } from 'node:stream';
import { setTimeout as pass } from 'node:timers/promises';
import type { Walk } from './browser';
import { debianInstaller, findOnPath, isProgram } from './program';

const PACKAGES = 'webkit2gtk-driver xvfb gstreamer1.0-plugins-good gstreamer1.0-plugins-bad gstreamer1.0-libav';

/** How long anything may take, also on a busy machine. */
const PATIENCE_MS = 60_000;
const LOOK_AGAIN_MS = 100;
/** Two taps that follow each other faster may count as one double tap. */
const BETWEEN_TAPS_MS = 450;

/** What a driver calls an element. */
const ELEMENT = 'element-6066-11e4-a52e-4f735466cecf';

function findWebKit(): string | undefined {
  if (!findOnPath('WebKitWebDriver') || !findOnPath('Xvfb')) return undefined;
  return readdirSync('/usr/lib')
    .map((folder) => `/usr/lib/${folder}/webkit2gtk-4.1/MiniBrowser`)
    .find(isProgram);
}

/** Debian's browser with the engine of iPhones, which is installed where there is none. Empty where it can't be had. */
export function provideWebKit(): string {
  // The workers of a run are told what its first process has found.
  process.env['VARNELO_WEBKIT'] ??= findWebKit() ?? install();
  return process.env['VARNELO_WEBKIT'];
}

function install(): string {
  const command = debianInstaller(PACKAGES);
  console.log(`No WebKit found: ${command}`);
  const { status } = spawnSync(command, { shell: true, stdio: ['ignore', 'ignore', 'ignore'] });
  const found = status === 0 && findWebKit();
  if (!found) console.log('No WebKit can be had here: its road is left out');
  return found || '';
}

/** A phone with the engine of iPhones: a window on a screen that nobody sees, driven over the W3C's WebDriver protocol. */
export class WebKitPhone {
  #session = '';

  private constructor(private readonly driver: string) {}

  static async start(walk: Walk, browser: string): Promise<WebKitPhone> {
    const run = (command: string, args: string[], env: NodeJS.ProcessEnv = {}): ChildProcess => {
      const options: SpawnOptions = {
        env: { ...process.env, ...env },
        stdio: ['ignore', 'pipe', 'ignore'],
        detached: true,
      };
      const child = spawn(command, args, options);
      // With all that it has started itself.
      walk.afterwards(async () => {
        if (child.exitCode === null && child.signalCode === null) process.kill(-child.pid!, 'SIGKILL');
      });
      return child;
    };
    const screen = run('Xvfb', ['-displayfd', '1', '-screen', '0', '1200x1100x24']);
    const [display] = (await once(createInterface(screen.stdout as Readable), 'line', {
      signal: AbortSignal.timeout(PATIENCE_MS),
    })) as [string];
    const port = await freePort();
    run('WebKitWebDriver', [`--port=${port}`], {
      DISPLAY: `:${display}`,
      GDK_BACKEND: 'x11',
      NO_AT_BRIDGE: '1',
      // Its sandbox can't be had by root.
      WEBKIT_DISABLE_SANDBOX_THIS_IS_DANGEROUS: '1',
    });
    const phone = new WebKitPhone(`http://127.0.0.1:${port}`);
    await phone.#begin(browser);
    return phone;
  }

  async #begin(binary: string): Promise<void> {
    await until(() =>
      fetch(`${this.driver}/status`).then(
        ({ ok }) => ok,
        () => false,
      ),
    );
    const args = ['--automation', '--enable-media-stream=true', '--enable-mock-capture-devices=true'];
    const options = { browserName: 'MiniBrowser', 'webkitgtk:browserOptions': { binary, args } };
    const { sessionId } = await this.#call<{ sessionId: string }>('', { capabilities: { alwaysMatch: options } });
    this.#session = `/${sessionId}`;
    await this.#call('/window/rect', { width: 390, height: 900 });
  }

  async #call<Value>(command: string, body: object): Promise<Value> {
    const response = await fetch(`${this.driver}/session${this.#session}${command}`, {
      method: 'POST',
      body: JSON.stringify(body),
    });
    const { value } = (await response.json()) as { value: Value & { error?: string; message?: string } };
    if (!response.ok) throw new Error(`${command}: ${value.error} ${value.message}`);
    return value;
  }

  open = (url: string): Promise<void> => this.#call('/url', { url });

  /** The browser's own button. */
  pressBack = (): Promise<void> => this.#call('/back', {});

  /** The body of a function, whose `arguments` are those given here. */
  run = <Value>(script: string, ...args: unknown[]): Promise<Value> => this.#call('/execute/sync', { script, args });

  /** Waits until a script answers something true, and passes that on. */
  waitFor = <Value>(script: string, ...args: unknown[]): Promise<Value> =>
    this.#until([script, ...args].join(), () => this.run<Value>(`return ${script}`, ...args));

  /** Taps what has this name, or begins with it, as soon as nothing covers it. */
  async tap(name: string): Promise<void> {
    await pass(BETWEEN_TAPS_MS);
    await this.#until(`a tap on "${name}"`, async () => {
      const control = await this.run<Record<string, string> | null>(FIND, name);
      return (
        control !== null &&
        this.#call(`/element/${control[ELEMENT]}/click`, {}).then(
          () => true,
          () => false,
        )
      );
    });
  }

  async type(field: string, text: string): Promise<void> {
    await this.tap(field);
    const { [ELEMENT]: element } = await this.run<Record<string, string>>(FIND, field);
    await this.#call(`/element/${element}/value`, { text });
  }

  async #until<Value>(what: string, look: () => Promise<Value>): Promise<Value> {
    const seen = await until(look);
    if (seen) return seen;
    throw new Error(
      `Waited in vain for ${what} on a page that says: ${await this.run('return document.body.textContent')}`,
    );
  }

  /** The route of the page on top. */
  waitForPage = (route: string): Promise<unknown> =>
    this.waitFor(`document.querySelector('[data-route="${route}"]:not([inert])')`);

  waitForText = (text: string): Promise<unknown> =>
    this.waitFor('document.body.textContent.includes(arguments[0])', text);
}

/** Answers the first thing that is there, and nothing where it never comes. */
async function until<Value>(look: () => Promise<Value>): Promise<Value | undefined> {
  for (const deadline = Date.now() + PATIENCE_MS; Date.now() < deadline; await pass(LOOK_AGAIN_MS)) {
    const seen = await look();
    if (seen) return seen;
  }
  return undefined;
}

const FIND = `
  const nameOf = (element) =>
    (element.ariaLabel || element.placeholder || element.innerText || '').trim().replace(/\\s+/g, ' ');
  const controls = [...document.querySelectorAll('button, input, textarea, [role]')]
    .filter((element) => !element.closest('[inert]') && element.getClientRects().length > 0)
    .reverse();
  return controls.find((element) => nameOf(element) === arguments[0])
    ?? controls.find((element) => nameOf(element).startsWith(arguments[0]))
    ?? null;`;

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  server.close();
  await once(server, 'close');
  return port;
}
