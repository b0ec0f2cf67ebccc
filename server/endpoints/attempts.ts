import { expect } from 'vitest';
import type { ApiEnvelope } from '../../contract/envelope';
import type { TestLearner } from '../testing';
import { commonGround } from './belongings';
import { type Change, failWrite, logChanges } from './changeLog';
import { ask, type Endpoint, type Fields, serverWithEndpoints } from './routeTable';

interface Outcome {
  body: string;
  isGranted: boolean;
  changes: Change[];
}

/** A server with its content, on which requests can be tried that leave no trace. */
export async function install() {
  const server = await serverWithEndpoints({ shipped: true });
  const { house } = server;
  const takeChanges = logChanges(house.db);

  /** Whatever the request changes is undone, so that each meets the same state. Of its writes, the one of the number `failing` fails. */
  async function attempt({ token }: TestLearner, endpoint: Endpoint, fields: Fields, failing = 0): Promise<Outcome> {
    takeChanges();
    failWrite(house.db, failing);
    house.db.exec('BEGIN');
    const answer = await ask(server, endpoint, fields, token);
    const changes = takeChanges();
    house.db.exec('ROLLBACK');
    if (!failing) expect(answer.statusCode, endpoint.path).not.toBe(500);
    const isEnvelope = String(answer.headers['content-type']).includes('json');
    return { body: answer.body, isGranted: !isEnvelope || answer.json<ApiEnvelope>().code === 1, changes };
  }

  /** One request a path; `/a/{b,c}` stands for `/a/b` and `/a/c`. */
  const spelledOut = (rows: [paths: string, fields: Fields][]) =>
    rows.flatMap(([paths, fields]) => {
      const [, start = paths, ends = ''] = /^(.*)\{(.*)\}$/.exec(paths) ?? [];
      return ends.split(',').map((end) => {
        const endpoint = server.endpoints.find(({ path }) => path === start + end);
        if (!endpoint) throw new Error(`There is no ${start + end}`);
        return { endpoint, fields };
      });
    });

  return { ...server, takeChanges, attempt, spelledOut, ground: commonGround(house) };
}
