/*
 * Checks whom `ThreadLine` lets in, in which order and whom it refuses. The first tests use a
 * simulated thread whose clock stands still except when a request does its work or `rest` is
 * called, so order and shares come out the same on every machine. The later ones attach
 * `waitInLine` to real Fastify servers and send requests over sockets or by injection. Those
 * servers set `learner` in `onRequest`, since the line reads its id before it lets a request in.
 */
import Fastify from 'fastify';
import { once } from 'node:events';
import { get } from 'node:http';
import { connect } from 'node:net';
import { expect, it } from 'vitest';
import type { App } from './routes';
import { ThreadLine, waitInLine } from './threadLine';

/** A thread whose time passes with the work on it. So much of it the processor works, where the machine has other work, too. */
function thread(processorShare = 1) {
  let now = 0;
  const line = new ThreadLine(
    () => now,
    () => now * processorShare,
  );
  const order: (number | string)[] = [];
  return {
    line,
    order,
    now: () => now,
    /** Nobody asks for anything. */
    rest: async (ms: number) => {
      // Rounds run on immediates too, so those already queued get their turn before the clock
      // jumps.
      await new Promise(setImmediate);
      now += ms;
    },
    /** Answers whether the request was let in. */
    ask: async (whose: number | string, ms: number): Promise<boolean> => {
      try {
        await line.wait(whose);
      } catch {
        return false;
      }
      // Runs as soon as the line lets the request begin, before the immediate that ends its turn,
      // so the line counts this time as held. A refused request never gets here: it costs nothing
      // and is missing from `order`.
      now += ms;
      order.push(whose);
      return true;
    },
  };
}

it('lets whoever has held the thread least go first, however many wait', async () => {
  const { ask, order } = thread();
  const flood = [1, 1, 1, 2, 2, 2].map((whose) => ask(whose, 50));
  await flood[0];
  await Promise.all([...flood, ask('a guest', 1), ask(3, 1), ask(3, 1)]);
  // Ties go to whoever stands first in the line. Once 1 has held 50 ms, the others are at 0, so 2
  // follows, then the guest. Both requests of 3 pass, as 1 ms is still less than 50, and then 1
  // and 2 take turns.
  expect(order).toEqual([1, 2, 'a guest', 3, 3, 1, 2, 1, 2]);
});

// Each row gives who floods and what one request costs in milliseconds. A string is counted as
// guests, at a fifth: 4 ms weigh 0.8.
it.each([
  ['an account', 1, 0.5],
  ['the guests of a school', 'its guests', 4],
])('lets nobody wait for a thousand quick requests of %s', async (_, whose, ms) => {
  const { ask, order } = thread();
  const many = Array.from({ length: 1000 }, () => ask(whose, ms));
  await many[9];
  const before = order.length;
  await Promise.all([...many, ask(2, 1)]);
  expect(order.indexOf(2) - before).toBeLessThanOrEqual(1);
});

it('lets in whoever has had next to nothing, also while many share the thread evenly', async () => {
  const { ask, order } = thread();
  const many = Array.from({ length: 30 }, (_, at) => 1 + at);
  const flood = many.flatMap((whose) => Array.from({ length: 20 }, () => ask(whose, 50)));
  // The flood is grouped by learner, so this is the tenth request of learner 1. As turns go round,
  // the others have had about nine each by then.
  await flood[9];
  const before = order.length;
  await Promise.all([...flood, ask('a guest', 1)]);
  expect(order.indexOf('a guest') - before).toBeLessThanOrEqual(1);
});

it('leaves a tenth of the time to whoever holds the thread on and on, and never stops a quick hand or a school', async () => {
  const { ask, now, rest } = thread();
  // Accounts have numbers.
  const phones = Array.from({ length: 40 }, (_, at) => 100 + at);
  const welcome: boolean[] = [];
  let held = 0;
  while (now() < 200_000) {
    const greedy = [1, 2, 3, 4].map(() => ask(1, 300));
    const school = phones.flatMap((phone) => [ask(phone, 5), ask('its guests', 5)]);
    // Without the greedy one a lap takes 1000 ms: 400 for the school, 100 for this quick hand and
    // 500 of rest. So the quick hand stays within a tenth, and the guests' 200 ms count as 40.
    const quick = [1, 2, 3, 4, 5].map(() => ask(2, 20));
    welcome.push(...(await Promise.all([...school, ...quick])));
    held += (await Promise.all(greedy)).filter(Boolean).length * 300;
    await rest(500);
  }
  // Within 0.05 of a tenth.
  expect(held / now()).toBeCloseTo(0.1, 1);
  expect(welcome).not.toContain(false);
});

it('stops nobody for the sake of nobody', async () => {
  const { ask } = thread();
  for (let count = 0; count < 100; count += 1) expect(await ask(1, 300)).toBe(true);
  // Although 1 asked first, 2 has held less and goes first. That makes 2 the last welcome one,
  // less than a second ago, so 1 is now refused for its 30 seconds.
  expect(await Promise.all([ask(1, 300), ask(2, 1)])).toEqual([false, true]);
});

it('never stops anybody because the machine is slow', async () => {
  // Of 300 ms held, the processor worked 30. The smaller figure counts, about a twentieth of each
  // lap of 601 ms.
  const { ask } = thread(0.1);
  for (let count = 0; count < 200; count += 1)
    expect(await Promise.all([ask(1, 300), ask(2, 300), ask(3, 1)])).toEqual([true, true, true]);
});

it('lets newcomers in first, but not for long', async () => {
  const { line, ask, now, rest } = thread();
  let isOver = false;
  const asked = ask(1, 1).then(() => (isOver = true));
  // Somebody connects every 5 ms, which would hold the request back forever if newcomers did not
  // stop counting after 20 ms.
  while (!isOver) {
    line.newcomers += 1;
    await rest(5);
  }
  await asked;
  expect(now()).toBeGreaterThan(10);
  expect(now()).toBeLessThan(40);
});

it('takes in many quick requests between two looks at what else has come, and one that takes long', async () => {
  const { ask } = thread();
  let looks = 0;
  // An immediate set while others run waits for the next lap of the event loop, so `looks` counts
  // the laps.
  const lookRound = () => {
    looks += 1;
    next = setImmediate(lookRound);
  };
  let next = setImmediate(lookRound);
  const looksDuring = async (ms: number): Promise<number> => {
    const before = looks;
    await Promise.all(Array.from({ length: 50 }, (_, at) => ask(at, ms)));
    return looks - before;
  };
  const [quick, long] = [await looksDuring(1), await looksDuring(50)];
  clearImmediate(next);
  // A round takes no more requests after 5 ms: at 1 ms each, five share a round and fifty need
  // about ten. At 50 ms each has a round to itself.
  expect(quick).toBeLessThan(15);
  expect(long).toBeGreaterThanOrEqual(49);
});

it('does nothing for whoever has gone without waiting for the answer', async () => {
  const answered: string[] = [];
  const app = Fastify();
  app.decorateRequest('learner');
  app.addHook('onRequest', async (request) => {
    request.learner = { id: 1, sessionId: 0 };
    leaving.destroy();
    // Waits until the server has seen the socket close, or the line would still find it open. The
    // request for `/here` meets the same promise, settled by then, and goes straight on.
    await (gone ??= once(request.raw.socket, 'close'));
  });
  waitInLine(app as unknown as App, () => 0);
  app.get('/*', async ({ url }) => void answered.push(url));
  const address = await app.listen({ port: 0 });
  let gone: Promise<unknown> | undefined;
  const leaving = get(`${address}/gone`);
  await new Promise((done) => leaving.on('error', done));
  await once(get(`${address}/here`), 'response');
  await app.close();
  expect(answered).toEqual(['/here']);
});

it('passes over those who have broken off before they were taken in', async () => {
  const failures: string[] = [];
  const app = Fastify();
  app.decorateRequest('learner');
  app.addHook('onRequest', async (request) => {
    request.learner = { id: 0, sessionId: 0 };
  });
  waitInLine(app as unknown as App, () => 0);
  app.setErrorHandler((error: Error) => void failures.push(error.message));
  app.all('/', async () => {});
  const address = await app.listen({ host: '127.0.0.1', port: 0 });
  const breakOff = async () => {
    const socket = connect(Number(new URL(address).port), '127.0.0.1');
    await once(socket, 'connect');
    socket.write('POST / HTTP/1.1\r\nhost: x\r\ncontent-type: application/json\r\ncontent-length: 2\r\n\r\n{}');
    // A reset, unlike an ordinary close, can leave the server with a whole request on a connection
    // that has lost its address.
    socket.resetAndDestroy();
  };
  await Promise.all(Array.from({ length: 20 }, breakOff));
  await once(get(address, { agent: false }), 'response');
  await app.close();
  expect(failures).toEqual([]);
});

/** Each request costs 50 ms, and names its learner in the token. */
function costlyServer() {
  let now = 0;
  const order: number[] = [];
  const app = Fastify();
  app.decorateRequest('learner');
  app.addHook('onRequest', async (request) => {
    request.learner = { id: Number(request.headers['token']), sessionId: 0 };
  });
  waitInLine(app as unknown as App, () => now);
  app.all('/', async ({ learner }) => {
    // Falls within the request's turn, so the line charges these 50 ms to its learner.
    now += 50;
    order.push(learner.id);
  });
  return { app, order };
}

it('lets nobody wait who connects behind a flood of costly requests', async () => {
  const { app, order } = costlyServer();
  const address = await app.listen({ host: '127.0.0.1', port: 0 });
  const ask = (token: string) => once(get(address, { agent: false, headers: { token } }), 'response');
  await Promise.all([...Array.from({ length: 100 }, () => ask('1')), ask('2')]);
  expect(order.indexOf(2)).toBeLessThan(10);
  await app.close();
});

it('takes in every request, with a body or without', async () => {
  const { app, order } = costlyServer();
  const get = (token: string) => app.inject({ url: '/', headers: { token } });
  const post = (token: string) => app.inject({ method: 'POST', url: '/', headers: { token }, payload: {} });
  await Promise.all([get('1'), post('1'), get('1'), post('1'), get('2'), post('3')]);
  // Nobody appears twice for one request: those with a body wait in the JSON parser and then pass
  // `preValidation`, where the others wait.
  expect(order).toEqual([1, 2, 3, 1, 1, 1]);
});
