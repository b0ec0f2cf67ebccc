import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { InjectOptions } from 'fastify';
import { inject, onTestFinished } from 'vitest';
import type { ApiEnvelope } from '../contract/envelope';
import { buildApp } from './app';
import type { Clock } from './clock';
import { Content } from './content';
import { openDatabase } from './database/database';
import { furnish } from './furnish';
import { type House, openHouse } from './house';
import type { App } from './http/routes';
import { readSettings, type Settings } from './settings';
import { TEST_START_MS } from './testingSetup';

export type Span = Partial<Record<'days' | 'hours' | 'minutes' | 'seconds' | 'ms', number>>;

export const millisecondsOf = ({ days = 0, hours = 0, minutes = 0, seconds = 0, ms = 0 }: Span): number =>
  (((days * 24 + hours) * 60 + minutes) * 60 + seconds) * 1000 + ms;

class TestClock implements Clock {
  #aheadMs = 0;
  constructor(private readonly base: () => number) {}
  now = (): number => this.base() + this.#aheadMs;
  pass(span: Span): void {
    this.#aheadMs += millisecondsOf(span);
  }
}

export interface TestSettings extends Partial<Settings> {
  /** With the content that ships: dictionary, books, papers and the rest. `samples` adds the sample learners to it. */
  shipped?: boolean;
  /** Fills the data folder before the server starts. Its database is then the file in there. */
  data?: (dataFolder: string) => void;
  /** What the clock follows, where it shall not stand still. */
  now?: () => number;
}

let shippedDatabase: Buffer | undefined;

/** A copy of the database that was filled once for all tests. */
function openShippedHouse(settings: Settings, clock: Clock): House {
  const { file, read } = inject('shipped');
  shippedDatabase ??= readFileSync(file);
  const house = openHouse(settings, clock, openDatabase(shippedDatabase));
  furnish(house, new Content(house, undefined, new Map(read)));
  return house;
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
export async function testServer({
  shipped = false,
  data,
  now = () => TEST_START_MS,
  ...chosen
}: TestSettings = {}): Promise<TestServer> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'varnelo-test-'));
  const clock = new TestClock(now);
  const settings = { ...readSettings({}), port: 0, dataFolder, samples: false, ...chosen };
  data?.(dataFolder);
  const house = shipped
    ? openShippedHouse(settings, clock)
    : openHouse(settings, clock, data ? undefined : openDatabase(':memory:'));
  // However busy the machine is, no request costs time here, or a test would be told that it asks too much.
  const app = await buildApp(house, () => 0);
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
