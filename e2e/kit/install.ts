import type { BrowserContextOptions, Locator, Page } from '@playwright/test';
import { execFileSync } from 'node:child_process';
import { privacyConsentVersion } from '../../app/utils/privacyConsent';
import type { ApiEnvelope } from '../../contract/envelope';
import { type House, openHouse } from '../../server/house';
import { readSettings } from '../../server/settings';
import { pageOn, type Walk } from './browser';

/** A running server, with a way into its database beside it, as an operator has. */
export class Install {
  readonly house: House;
  #learners = 0;

  private constructor(
    readonly walk: Walk,
    readonly address: string,
  ) {
    this.house = openHouse(readSettings({ VARNELO_DATA: walk.dataFolderOf(address) }));
    walk.afterwards(async () => this.house.db.close());
  }

  static async start(walk: Walk, settings?: NodeJS.ProcessEnv): Promise<Install> {
    return new Install(walk, await walk.startServer(undefined, settings));
  }

  /** A new account with a login, for roads that are not about logging in. */
  learner(): Learner {
    const mobile = `137${String(++this.#learners).padStart(8, '0')}`;
    const id = this.house.accounts.create(mobile);
    const token = this.house.sessions.begin(id, { type: 'mobile', device: 'Test', ip: '127.0.0.1' });
    return new Learner(this, { id, token, mobile });
  }

  /** `npm run operator -- …`; answers what it printed. */
  operator(...words: string[]): string {
    return execFileSync(process.execPath, ['--import', 'tsx', 'server/operator.ts', ...words], {
      env: { ...process.env, VARNELO_DATA: this.house.settings.dataFolder },
      encoding: 'utf8',
    });
  }
}

export class Learner {
  readonly id: number;
  readonly token: string;
  readonly mobile: string;

  constructor(
    readonly install: Install,
    account: { id: number; token: string; mobile: string },
  ) {
    this.id = account.id;
    this.token = account.token;
    this.mobile = account.mobile;
  }

  /** Calls by hand answer the `data` of a success, and throw a refusal. */
  get<Data = unknown>(path: string, query: Record<string, string | number> = {}): Promise<Data> {
    const pairs = Object.entries(query).map(([name, value]) => [name, String(value)]);
    return this.#call(`${path}?${new URLSearchParams(pairs)}`, { method: 'GET' });
  }

  post<Data = unknown>(path: string, body: object = {}): Promise<Data> {
    return this.#call(path, { method: 'POST', body: JSON.stringify(body) });
  }

  /** A new phone with consent and this login, on which nothing is open yet. `app` is another origin of the app, such as that of `startDevApp`. */
  newPhone(options: BrowserContextOptions = {}, app = this.install.address): Promise<Page> {
    const { token } = this;
    const userInfo = { ...this.install.house.profiles.record(this.id), token };
    const stored = Object.entries({ app_privacy_consent_version: privacyConsentVersion, token, userInfo });
    const localStorage = stored.map(([key, value]) => ({ name: `varnelo:${key}`, value: JSON.stringify(value) }));
    localStorage.push({ name: 'android:privacy-prompt', value: privacyConsentVersion });
    return this.install.walk.openPhone('about:blank', {
      baseURL: app,
      storageState: { cookies: [], origins: [{ origin: new URL(app).origin, localStorage }] },
      ...options,
    });
  }

  async #call<Data>(path: string, request: RequestInit): Promise<Data> {
    const headers = { 'content-type': 'application/json', token: this.token };
    const response = await fetch(`${this.install.address}/api${path}`, { ...request, headers });
    const { code, msg, data } = (await response.json()) as ApiEnvelope<Data>;
    if (code !== 1) throw new Error(`${path}: ${msg}`);
    return data;
  }
}

/** Starts the app at a page's address, and answers that page. A reload of the phone leads there again. */
export async function openAt(phone: Page, address: string): Promise<Locator> {
  await phone.goto(`/?open=${address}`);
  const page = pageOn(phone, address.slice(1).split('?')[0]!);
  await page.waitFor();
  return page;
}
