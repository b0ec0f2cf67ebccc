import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { InjectOptions } from 'fastify';
import { onTestFinished } from 'vitest';
import type { ApiEnvelope } from '../contract/envelope';
import { buildApp, type App } from './app';
import type { Clock } from './clock';
import { openDatabase } from './database/database';
import { type House, openHouse } from './house';
import type { Settings } from './settings';

/** Noon in UTC+8, so that a few hours more or less stay on the same business day. */
const START = Date.parse('2026-12-01T04:00:00Z');

class TestClock implements Clock {
  #now = START;
  now = (): number => this.#now;
  pass({ days = 0, hours = 0, minutes = 0, seconds = 0 }): void {
    this.#now += (((days * 24 + hours) * 60 + minutes) * 60 + seconds) * 1000;
  }
}

type Fields = Record<string, unknown>;

export interface Caller {
  /** The answer's whole envelope. */
  get<T = unknown>(path: string, query?: Record<string, string | number>): Promise<ApiEnvelope<T>>;
  post<T = unknown>(path: string, body?: Fields): Promise<ApiEnvelope<T>>;
}

export interface TestLearner extends Caller {
  id: number;
  token: string;
  mobile: string;
}

export interface TestServer {
  app: App;
  house: House;
  clock: TestClock;
  guest: Caller;
  /** Registers a new learner and logs them in. */
  learner(mobile?: string): TestLearner;
  caller(token?: string, headers?: InjectOptions['headers']): Caller;
}

/** A whole back end of its own for one test: database in memory, a clock that stands still, a data folder that goes when the test ends. */
export async function testServer(settings: Partial<Settings> = {}): Promise<TestServer> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'varnelo-test-'));
  const clock = new TestClock();
  const house = openHouse(
    { host: '127.0.0.1', port: 0, dataFolder, simulatedIdentities: false, ...settings },
    clock,
    openDatabase(':memory:'),
  );
  const app = await buildApp(house);
  onTestFinished(async () => {
    await app.close();
    house.db.close();
    rmSync(dataFolder, { recursive: true, force: true });
  });

  const caller = (token?: string, headers: InjectOptions['headers'] = {}): Caller => {
    const ask = async <T>(options: InjectOptions): Promise<ApiEnvelope<T>> =>
      (await app.inject({ ...options, headers: { ...headers, ...(token && { token }) } })).json();
    return {
      get: (path, query = {}) => ask({ method: 'GET', url: `/api${path}`, query: texts(query) }),
      post: (path, body = {}) => ask({ method: 'POST', url: `/api${path}`, payload: body }),
    };
  };

  let learners = 0;
  return {
    app,
    house,
    clock,
    guest: caller(),
    caller,
    learner(mobile = `139${String(++learners).padStart(8, '0')}`) {
      const id = house.accounts.create(mobile);
      const token = house.sessions.begin(id, { type: 'mobile', device: 'Test', ip: '127.0.0.1' });
      return { id, token, mobile, ...caller(token) };
    },
  };
}

const texts = (query: Record<string, string | number>): Record<string, string> =>
  Object.fromEntries(Object.entries(query).map(([name, value]) => [name, String(value)]));
