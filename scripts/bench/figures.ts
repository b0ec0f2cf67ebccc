import { Agent, get, request } from 'node:http';
import type { Learner } from '../../e2e/kit/install';

export function row(name: string, value: number, unit: string): void {
  console.log(`${name.padEnd(56)} ${value.toFixed(value < 10 && unit !== '' ? 2 : 0).padStart(8)} ${unit}`);
}

export function percentile(values: readonly number[], share: number): number {
  const sorted = [...values].sort((a, b) => a - b);
  return sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * share))] ?? NaN;
}

export const median = (values: readonly number[]): number => percentile(values, 0.5);

export async function medianTime(rounds: number, ask: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    const startedAt = performance.now();
    await ask();
    times.push(performance.now() - startedAt);
  }
  return median(times);
}

const REQUESTS = 6000;
const CONNECTIONS = 16;

/** A bounded load on a server of this machine. */
export async function answersPerSecond(url: string, headers: Record<string, string>): Promise<number> {
  const agent = new Agent({ keepAlive: true, maxSockets: CONNECTIONS });
  const ask = () =>
    new Promise<void>((resolve, reject) => {
      get(url, { agent, headers }, (response) => {
        if (response.statusCode !== 200) reject(new Error(`${url} answered ${response.statusCode}`));
        response.resume().on('end', resolve);
      }).on('error', reject);
    });
  const askInTurn = async (): Promise<void> => {
    for (let count = 0; count < REQUESTS / CONNECTIONS; count += 1) await ask();
  };
  await ask();
  const startedAt = performance.now();
  await Promise.all(Array.from({ length: CONNECTIONS }, askInTurn));
  agent.destroy();
  return REQUESTS / ((performance.now() - startedAt) / 1000);
}

/** From a request to the end of its answer; with a body it is a POST. A refusal is no answer to time. */
export function answerTime(
  url: string,
  agent: Agent,
  { headers = {}, body }: { headers?: Record<string, string>; body?: object } = {},
): Promise<number> {
  return new Promise((done, fail) => {
    const startedAt = performance.now();
    const options = body
      ? { method: 'POST', headers: { ...headers, 'content-type': 'application/json' } }
      : { headers };
    request(url, { agent, ...options }, (answer) => {
      answer.once('data', (start: Buffer) => {
        if (start.toString('utf8', 0, 10) !== '{"code":1,') fail(new Error(`${url} answered ${start}`));
      });
      answer.on('end', () => done(performance.now() - startedAt));
    })
      .on('error', fail)
      .end(JSON.stringify(body));
  });
}

const ROUNDS = 40;

/** Times the answers to each group of paths below /api, and prints them under its name. */
export async function measureAnswers({ install, token }: Learner, asked: Record<string, string[]>): Promise<void> {
  const agent = new Agent({ keepAlive: true });
  for (const [name, paths] of Object.entries(asked)) {
    const times: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      for (const path of paths)
        times.push(await answerTime(`${install.address}/api${path}`, agent, { headers: { token } }));
    }
    row(`${name}: median`, median(times), 'ms');
    row(`${name}: 95th percentile`, percentile(times, 0.95), 'ms');
  }
  agent.destroy();
}
