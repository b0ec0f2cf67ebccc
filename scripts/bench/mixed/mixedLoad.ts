import { setMaxListeners } from 'node:events';
import { loadavg } from 'node:os';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Walk } from '../../../e2e/kit/browser';
import { inTransaction } from '../../../server/database/database';
import { openHouse } from '../../../server/house';
import { seededRandom } from '../../../server/questions/random';
import { readSettings } from '../../../server/settings';
import { median, percentile, row } from '../figures';
import { Connection } from './connection';
import { addLearnersWithHistory } from './history';
import { Visit } from './visit';
import { addYear } from './year';

const ACCOUNTS = 10_000;
const LEARNERS_AT_ONCE = 500;

/** The learners come in over this time, in which only failures count. */
const ARRIVAL_MS = 60_000;
const MEASURED_MS = 60_000;

const SLOWEST_SHOWN = 5;

/** After a year of 10,000 learners, so many at once study, review and sit papers: `mixed`, or `mixed=1000,2000` for other crowds, one after the other. */
export async function benchMixedLoad(walk: Walk, crowds: number[]): Promise<void> {
  const address = await walk.startServer();
  await walk.stopServer(address);
  const tokens = fill(walk.dataFolderOf(address));
  await walk.startServerAgain(address);
  let visits = 0;
  // Who leaves makes room for another, of whom the server has read nothing yet.
  const nextToken = (): string => tokens[visits++ % tokens.length]!;
  for (const crowd of crowds.length > 0 ? crowds : [LEARNERS_AT_ONCE]) await measure(address, crowd, nextToken);
}

/** Answers a login of each account. */
function fill(dataFolder: string): string[] {
  const house = openHouse(readSettings({ VARNELO_DATA: dataFolder }));
  const { db, sessions } = house;
  try {
    const ids = addLearnersWithHistory(house, ACCOUNTS);
    addYear(house, ids[0]!, ids.length);
    row('accounts', ids.length, '');
    for (const table of ['learned_word', 'study_event', 'exam_answer', 'search_history', 'note'])
      row(`rows of ${table}`, db.prepare<[], number>(`SELECT COUNT(*) FROM ${table}`).pluck().get()!, '');
    const login = { type: 'mobile', device: 'Bench', ip: '127.0.0.1' } as const;
    return inTransaction(db, () => ids.map((id) => sessions.begin(id, login)));
  } finally {
    db.close();
  }
}

async function measure(address: string, crowd: number, nextToken: () => string): Promise<void> {
  const times = new Map<string, number[]>();
  const failures: unknown[] = [];
  const measuredFrom = performance.now() + ARRIVAL_MS;
  const closing = AbortSignal.timeout(ARRIVAL_MS + MEASURED_MS);
  setMaxListeners(0, closing);
  const note = (endpoint: string, ms: number): void => {
    if (performance.now() >= measuredFrom && !times.get(endpoint)?.push(ms)) times.set(endpoint, [ms]);
  };

  const keepPlaceTaken = async (place: number): Promise<void> => {
    const random = seededRandom(`${crowd}:${place}`);
    await sleep((ARRIVAL_MS * place) / crowd);
    while (!closing.aborted) {
      const connection = new Connection(address, nextToken(), note);
      await new Visit(connection, random, closing).run().catch(async (error: unknown) => {
        if (error === closing.reason) return;
        failures.push(error);
        // Or a server that refuses at once would be asked without a pause.
        await sleep(1000);
      });
      connection.close();
    }
  };
  const ownDelay = monitorEventLoopDelay({ resolution: 1 });
  ownDelay.enable();
  await Promise.all(Array.from({ length: crowd }, (_, place) => keepPlaceTaken(place)));
  ownDelay.disable();

  console.log(`${crowd} learners at once; the machine's load is ${loadavg()[0]!.toFixed(1)}:`);
  report(times, failures);
  row('delay within the bench itself, 99th percentile', ownDelay.percentile(99) / 1e6, 'ms');
}

function report(times: Map<string, number[]>, failures: unknown[]): void {
  const all = [...times.values()].flat();
  row('requests', all.length / (MEASURED_MS / 1000), 'a second');
  row('median', median(all), 'ms');
  row('99th percentile', percentile(all, 0.99), 'ms');
  row('longest', percentile(all, 1), 'ms');
  row('visits that a failed request has ended', failures.length, '');
  for (const text of new Set(failures.map(String))) console.log(`  ${text}`);
  if (failures.length > 0) process.exitCode = 1;
  const slowest = [...times].sort(([, one], [, other]) => median(other) - median(one)).slice(0, SLOWEST_SHOWN);
  for (const [endpoint, list] of slowest) row(`${endpoint}, median`, median(list), 'ms');
}
