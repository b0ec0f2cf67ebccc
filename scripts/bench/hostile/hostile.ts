import { loadavg } from 'node:os';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Walk } from '../../../e2e/kit/browser';
import { Install } from '../../../e2e/kit/install';
import { hashPassword } from '../../../server/accounts/passwords';
import { addPosts } from '../community';
import { percentile } from '../figures';
import { type Attacker, attacksOn, PASSWORD } from './attacks';
import { floods } from './floods';
import { SchoolClass } from './schoolClass';

const MOST_MS = 100;

/** From one round of an attack to the next, and for how long it goes on: one hiccup of the machine must not decide. */
const ROUND_MS = 1000;
const MEASURE_MS = 6000;

/** A machine that has other work leaves the server this share of the time. Whoever learns quickly beside few others then waits, but is never told to. */
const SLOW_SHARE = 0.1;
const SLOW = { ms: 30_000, mostMs: Infinity, pace: { everyMs: 60, quick: 2 } };

const POSTS = 10_000;

type Round = () => Promise<unknown>;

/** The worst that the server takes comes from one account, from ten and from guests, while a school class learns. */
export async function benchHostile(walk: Walk): Promise<void> {
  // Behind a proxy, so that attackers and class have addresses of their own.
  const install = await Install.start(walk, {
    VARNELO_TRUSTED_PROXY: '127.0.0.1',
    VARNELO_MESSAGE_GATEWAY: 'http://127.0.0.1:9/',
  });
  addPosts(install, POSTS);
  const attacks = attacksOn(install.house);
  const schoolClass = new SchoolClass(install);
  await schoolClass.begin();
  const password = await hashPassword(PASSWORD);

  /** New ones for each attack: what one learner may store, and how often log in, has an end. */
  const accounts = (count: number): Attacker[] =>
    Array.from({ length: count }, () => {
      const { id, token, mobile } = install.learner();
      install.house.db.prepare('UPDATE user SET password = ? WHERE id = ?').run(password, id);
      return { address: install.address, token, mobile };
    });
  const guest = (): Attacker[] => accounts(1).map(({ address, mobile }) => ({ address, mobile }));

  const by = (attackers: Attacker[], names: string[]): Round[] =>
    attackers.flatMap((attacker) => names.map((attack) => () => attacks[attack]!.make(attacker)));

  let isHeldUp = false;
  /** Each of these comes again and again. */
  const measure = async (name: string, rounds: Round[], how: Partial<typeof SLOW> = {}): Promise<void> => {
    const { ms = MEASURE_MS, mostMs = MOST_MS, pace } = how;
    const startedAt = performance.now();
    const goOn = async (makeRound: Round): Promise<void> => {
      do await Promise.all([makeRound(), sleep(ROUND_MS)]);
      while (performance.now() - startedAt < ms);
    };
    const ownDelay = monitorEventLoopDelay({ resolution: 1 });
    ownDelay.enable();
    const seen = await schoolClass.studyDuring(Promise.all([...rounds.map(goOn), sleep(ms)]), pace);
    ownDelay.disable();

    const [lookUps, answers, pictures] = [seen.lookUps, seen.answers, seen.pictures].map((times) =>
      percentile(times, 0.95),
    ) as [number, number, number];
    const figures = [lookUps, answers, pictures, ownDelay.percentile(95) / 1e6].map((ms) => ms.toFixed(0).padStart(7));
    console.log(`${name.padEnd(44)}${figures.join('')}${String(seen.refused).padStart(9)}`);
    isHeldUp ||= lookUps >= mostMs || answers >= mostMs || seen.refused > 0;
  };

  console.log(
    `The machine's load is ${loadavg()[0]!.toFixed(1)}. 95 of 100 things that a class asked for came within ms:`,
  );
  console.log(`${''.padEnd(44)}look-up answer picture (bench) refused`);
  await measure('nothing', []);
  for (const [name, { isOpen }] of Object.entries(attacks))
    await measure(`${name}, ${isOpen ? 'a guest' : 'one account'}`, by(isOpen ? guest() : accounts(1), [name]));
  const open = Object.keys(attacks).filter((name) => attacks[name]!.isOpen);
  await measure('all that a guest can do', by(guest(), open));
  await measure('all at once, one account', by(accounts(1), Object.keys(attacks)));
  await measure('all at once, ten accounts', by(accounts(10), Object.keys(attacks)));
  for (const [name, flood] of Object.entries(floods)) await measure(name, [() => flood(install.address)]);
  const endSlowness = walk.slowServer(install.address, SLOW_SHARE);
  await measure('nothing, with a tenth of a processor', [], SLOW);
  endSlowness();
  if (isHeldUp) {
    console.log(`More than ${MOST_MS} ms, or told to wait: somebody holds up the others.`);
    process.exitCode = 1;
  }
}
