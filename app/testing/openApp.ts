import { encode } from 'fast-png';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, onTestFinished, vi } from 'vitest';
import * as current from '../../platform/current';
import * as failure from '../../platform/failure';
import { createFakePhone } from '../../platform/fake/fakePlatform';
import { createNotedEvents } from '../../platform/fake/notedEvents';
import {
  millisecondsOf,
  type Span,
  type TestLearner,
  type TestServer,
  testServer,
  type TestSettings,
} from '../../server/testing';
import { TEST_START_MS } from '../../server/testingSetup';
import { routes } from '../routes';
import { privacyConsentVersion } from '../utils/privacyConsent';
import type { AppProcess } from './appProcess';
import { controlsNamed, textOn } from './mountPages';
import { PHONE_FRAME, TestNetwork } from './network';

const picture = encode({ width: 2, height: 2, channels: 3, data: new Uint8Array(12).fill(200) });

/** A page that asks without end would keep a test waiting without end. */
const MOST_ROUNDS = 2000;

/**
 * A server with the shipped content, whose clock and that of the phones are one, and in the test's hand: from here on timers run only
 * when the test lets time pass. `server.clock.pass` moves the server's alone.
 */
export async function appServer(settings: TestSettings = {}): Promise<TestServer> {
  vi.useFakeTimers({
    now: TEST_START_MS,
    toFake: [
      'Date',
      'performance',
      'setTimeout',
      'clearTimeout',
      'setInterval',
      'clearInterval',
      'requestAnimationFrame',
      'cancelAnimationFrame',
    ],
  });
  onTestFinished(() => void vi.useRealTimers());
  return testServer({ shipped: true, now: () => Date.now(), ...settings });
}

/** A new phone with the app on it, opened at this address, on a new server unless one is given. */
export async function openApp(
  address: string,
  { server, learner }: { server?: TestServer; learner?: TestLearner | null } = {},
): Promise<TestApp> {
  const app = new TestApp(server ?? (await appServer()), learner);
  await app.open(address);
  return app;
}

/** A new phone whose app is not open yet: for what must be on the server, in the storage or wrong with the network before. */
export const newApp = async (settings?: TestSettings): Promise<TestApp> => new TestApp(await appServer(settings));

/** The phone in hand. Modules know one phone only, so taking up another ends the app on this one; its storage stays. */
const inHand: { app?: TestApp } = {};

/**
 * The real app on a phone in memory, against the real server in memory. A test fails by itself when a page throws, leaves a sound playing or
 * does not take back what it has subscribed to, or when the server fails or is asked for an endpoint that it lacks.
 */
export class TestApp {
  readonly phone = createFakePhone();
  readonly network: TestNetwork;
  /** Who is logged in. They also make calls by hand: `learner.post('/workbook/join', …)`. */
  readonly learner: TestLearner;
  /** The bytes that an upload sends for a path; a small picture for every path that is not here. */
  readonly files = new Map<string, Uint8Array>();
  /** What pages threw. A test that expects an error takes it out. */
  readonly errors: unknown[] = [];
  #process: AppProcess | undefined;
  #launched = false;
  /** So many of the phone's sounds fell silent with an earlier run of the app. */
  #silenced = 0;

  /** `learner` null is a phone on which nobody is logged in. */
  constructor(
    readonly server: TestServer,
    learner?: TestLearner | null,
  ) {
    this.learner = learner ?? server.learner();
    this.network = new TestNetwork(server.app, server.clock, (path) => this.files.get(path) ?? picture);
    this.phone.network = this.network;
    this.storage.set('app_privacy_consent_version', privacyConsentVersion);
    if (learner !== null) this.logIn(this.learner);
    onTestFinished(async () => {
      if (inHand.app === this) inHand.app = undefined;
      // What pages have registered with modules must not hear the next test.
      this.network.offline = true;
      this.#process?.unloadPages();
      // What they sent as they closed must fail, not hang: the analytics queue would wait for it in the next test.
      await nextTurn();
      const playingOn = this.phone.sounds
        .slice(this.#silenced)
        .filter(({ paused, destroyed }) => !paused && !destroyed);
      const ended = this.#process;
      this.#end();
      await Promise.all(this.network.working);
      const unstoppable = playingOn.map(({ src }) => `plays on without its page: ${src}`);
      const listening = (ended?.listeners() ?? []).map((listener) => `listens on without its page: ${listener}`);
      expect([...this.errors, ...this.network.mishaps, ...unstoppable, ...listening]).toEqual([]);
    });
  }

  get storage() {
    return this.phone.platform.storage;
  }

  get stack() {
    return this.#running.stack;
  }

  /** Stores a login, also over another one. */
  logIn({ id, token }: TestLearner): void {
    this.storage.set('token', token);
    this.storage.set('userInfo', { ...this.server.house.profiles.record(id), token });
  }

  /** Opens a page over the one on top; the first one has the first tab beneath it. */
  async open(address: string): Promise<void> {
    const isFirst = !this.#process;
    if (isFirst) await this.#start(inHand.app !== undefined);
    const isTab = routes.some(({ path, isTabBar }) => isTabBar && `/${path}` === address.split('?')[0]);
    if (isFirst && !isTab) await this.stack.relaunch('/pages/index/index');
    if (isTab) await (isFirst ? this.stack.relaunch(address) : this.stack.switchTab(address));
    else await this.stack.push(address);
    await this.settle();
  }

  /**
   * As a reload does: pages are hidden and never unloaded, all that was in memory is gone, the storage stays. Modules that the test file has
   * imported itself are no longer those of the app.
   */
  async restart(address: string): Promise<void> {
    this.#process?.stack.setForeground(false);
    this.#end();
    await this.#start(true);
    if (!address.startsWith('/pages/index/index')) await this.stack.relaunch('/pages/index/index');
    await this.open(address);
  }

  /** A cold start with all the app's own start-up work, from the splash page on. */
  async launch(): Promise<void> {
    this.#end();
    await this.#start(true);
    this.#launched = true;
    const opened = this.stack.relaunch('/pages/splash/index');
    this.#running.lifecycle.onLaunch();
    await opened;
    this.#running.lifecycle.onShow();
    await this.pass({ seconds: 2 });
  }

  /** Another app comes to the front, or this one again. */
  async setForeground(foreground: boolean): Promise<void> {
    const { lifecycle, stack } = this.#running;
    if (!foreground) stack.setForeground(false);
    if (this.#launched) lifecycle[foreground ? 'onShow' : 'onHide']();
    this.phone.signals.emit(foreground ? 'show' : 'hide', undefined);
    if (foreground) stack.setForeground(true);
    await this.settle();
  }

  address(): string {
    return this.#running.address();
  }

  /** The element of the page on top. */
  root(): HTMLElement {
    const route = this.stack.pages().at(-1)?.route;
    return [...this.#running.root.querySelectorAll<HTMLElement>(`[data-route="${route}"]`)].at(-1)!;
  }

  text(): string {
    return textOn(this.root());
  }

  /** The page on top itself: `app.state<InstanceType<typeof Page>>()`. */
  state<Page = Record<string, unknown>>(): Page {
    return this.stack.pages().at(-1)?.state as Page;
  }

  /** What can be tapped under this name: in the dialog that lies over the page, if one does. */
  controls(name: string | RegExp): HTMLElement[] {
    const layer = [...this.root().querySelectorAll('[aria-modal="true"]')].at(-1);
    const inLayer = controlsNamed(layer, name);
    return inLayer.length > 0 ? inLayer : controlsNamed(this.root(), name);
  }

  /** Taps the control that reads, or is labelled, so; `index` chooses among several. */
  async tap(name: string | RegExp, index = 0): Promise<void> {
    const control = this.controls(name).at(index);
    if (!control) throw new Error(`There is no "${name}" to tap on ${this.address()}: ${this.text().slice(0, 400)}`);
    control.click();
    await this.settle();
  }

  /** Types into the field whose label or placeholder holds this name. */
  async fill(name: string, text: string): Promise<void> {
    const field = [...this.root().querySelectorAll<HTMLInputElement>('input, textarea')].findLast((one) =>
      ['aria-label', 'placeholder'].some((attribute) => one.getAttribute(attribute)?.includes(name)),
    );
    if (!field) throw new Error(`There is no field "${name}" on ${this.address()}`);
    field.value = text;
    field.dispatchEvent(new Event('input', { bubbles: true }));
    await this.settle();
  }

  /** The code in the newest message that has come since the last look. */
  lastCode(): string {
    let code = '';
    this.server.house.phone.connect(PHONE_FRAME, ({ text }) => (code = /\d{6}/.exec(text)?.[0] ?? ''))();
    return code;
  }

  /** The phone's own way back. */
  async pressBack(): Promise<void> {
    this.stack.pressBack();
    await this.settle();
  }

  /** Lets answers arrive, code load and pages draw, without any time passing. */
  async settle(): Promise<void> {
    for (let round = 0, quiet = 0; quiet < 2; round += 1) {
      if (round > MOST_ROUNDS) throw new Error(`The app never stops asking for ${this.phone.requests.at(-1)?.path}`);
      const asked = this.phone.requests.length;
      await Promise.all(this.network.working);
      await (quiet === 1 ? vi.dynamicImportSettled() : nextTurn());
      await vi.advanceTimersByTimeAsync(0);
      quiet = this.network.working.size === 0 && this.phone.requests.length === asked ? quiet + 1 : 0;
    }
  }

  /** Lets time pass for phone and server. Every timer fires in its turn, and what it asks for is answered before the next. */
  async pass(span: Span): Promise<void> {
    let over = false;
    setTimeout(() => (over = true), millisecondsOf(span));
    await this.settle();
    while (!over) {
      await vi.advanceTimersToNextTimerAsync();
      if (this.network.working.size > 0) await this.settle();
    }
    await this.settle();
  }

  /** Sets both clocks forward at once, as after a sleep: no timer fires. */
  skip(span: Span): void {
    vi.setSystemTime(Date.now() + millisecondsOf(span));
  }

  get #running(): AppProcess {
    if (!this.#process) throw new Error('The app is not open on this phone');
    return this.#process;
  }

  async #start(withEmptyMemory: boolean): Promise<void> {
    if (inHand.app) inHand.app.#end();
    inHand.app = this;
    if (withEmptyMemory) {
      // What the run before has sent is done before this one asks: on a busy machine the two would race.
      await nextTurn();
      await Promise.all(this.network.working);
      vi.resetModules();
      // The phone, and what it fails with, outlive the app.
      vi.doMock('../../platform/current', () => current);
      vi.doMock('../../platform/failure', () => failure);
      const { events, ...noted } = createNotedEvents();
      this.phone.platform.events = events;
      Object.assign(this.phone, noted);
    }
    current.usePlatform(this.phone.platform);
    const { startProcess } = await import('./appProcess');
    this.#process = startProcess(this.phone, (error) => this.errors.push(error));
  }

  #end(): void {
    if (!this.#process) return;
    this.network.hangUp();
    this.#process.unmount();
    this.#process = undefined;
    this.#launched = false;
    this.#silenced = this.phone.sounds.length;
    // Clearing the timers also sets their clock back to its start.
    const now = Date.now();
    vi.clearAllTimers();
    if (vi.isFakeTimers()) vi.setSystemTime(now);
  }
}

export const lastToast = (app: TestApp): string | undefined => app.phone.toasts.at(-1);
