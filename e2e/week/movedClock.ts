import type { Page } from '@playwright/test';
import { renameSync, writeFileSync } from 'node:fs';
import type { Clock } from '../../server/clock';

const OFFSET_KEY = 'clock-offset-ms';

/** Runs in the page, before the app. The offset lies in the session's storage, which outlives a restart of the app. */
function shiftDate(key: string): void {
  const now = (RealDate: DateConstructor) => RealDate.now() + Number(sessionStorage.getItem(key));
  globalThis.Date = new Proxy(Date, {
    get: (RealDate, name) => (name === 'now' ? () => now(RealDate) : Reflect.get(RealDate, name)),
    construct: (RealDate, parts) => Reflect.construct(RealDate, parts.length > 0 ? parts : [now(RealDate)]),
  });
}

/**
 * One running time for a server and a phone. Both add the same offset to the machine's clock: Playwright's own clock would lag behind by the
 * time that its call takes, and a phone that is behind the server refuses the leaderboard.
 */
export class MovedClock implements Clock {
  #offsetMs = 0;
  #phone?: Page;

  constructor(
    private readonly offsetFile: string,
    start: number,
  ) {
    this.#tellServer(start - Date.now());
  }

  /** A server that is started with these keeps this time. */
  get serverSettings(): NodeJS.ProcessEnv {
    return {
      NODE_OPTIONS: `--import=${new URL('serverClock.js', import.meta.url)}`,
      CLOCK_OFFSET_FILE: this.offsetFile,
    };
  }

  now(): number {
    return Date.now() + this.#offsetMs;
  }

  /** Before the app is first opened on it. */
  async putOn(phone: Page): Promise<void> {
    this.#phone = phone;
    await phone.addInitScript(`sessionStorage['${OFFSET_KEY}'] ??= ${this.#offsetMs}; (${shiftDate})('${OFFSET_KEY}')`);
  }

  async moveTo(time: number): Promise<void> {
    const offsetMs = time - Date.now();
    await this.#phone?.evaluate(`sessionStorage['${OFFSET_KEY}'] = ${offsetMs}`);
    this.#tellServer(offsetMs);
  }

  /** Renamed into place: the server never reads half a number. */
  #tellServer(offsetMs: number): void {
    this.#offsetMs = offsetMs;
    writeFileSync(`${this.offsetFile}.next`, String(offsetMs));
    renameSync(`${this.offsetFile}.next`, this.offsetFile);
  }
}
