import { loadavg } from 'node:os';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Walk } from '../../../e2e/kit/browser';
import { Install } from '../../../e2e/kit/install';
import { hashPassword } from '../../../server/accounts/passwords';
import { addPosts } from '../community';
import { percentile } from '../figures';
import { type Attacker, attacksOn, PASSWORD } from './attacks';
import { SchoolClass } from './schoolClass';

const MOST_MS = 100;

/** From one round of an attack to the next, and for how long it goes on: one hiccup of the machine must not decide. */
const ROUND_MS = 1000;
const MEASURE_MS = 6000;

const POSTS = 10_000;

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

  let isHeldUp = false;
  const measure = async (name: string, attackers: Attacker[], names: string[]): Promise<void> => {
    const startedAt = performance.now();
    const goOn = async (attacker: Attacker, attack: string): Promise<void> => {
      do await Promise.all([attacks[attack]!.make(attacker), sleep(ROUND_MS)]);
      while (performance.now() - startedAt < MEASURE_MS);
    };
    const ownDelay = monitorEventLoopDelay({ resolution: 1 });
    ownDelay.enable();
    const all = attackers.flatMap((attacker) => names.map((attack) => goOn(attacker, attack)));
    const seen = await schoolClass.studyDuring(Promise.all([...all, sleep(MEASURE_MS)]));
    ownDelay.disable();

    const [lookUps, answers, pictures] = [seen.lookUps, seen.answers, seen.pictures].map((times) =>
      percentile(times, 0.95),
    ) as [number, number, number];
    const figures = [lookUps, answers, pictures, ownDelay.percentile(95) / 1e6].map((ms) => ms.toFixed(0).padStart(7));
    console.log(`${name.padEnd(44)}${figures.join('')}${String(seen.refused).padStart(9)}`);
    isHeldUp ||= lookUps >= MOST_MS || answers >= MOST_MS || seen.refused > 0;
  };

  console.log(
    `The machine's load is ${loadavg()[0]!.toFixed(1)}. 95 of 100 things that a class asked for came within ms:`,
  );
  console.log(`${''.padEnd(44)}look-up answer picture (bench) refused`);
  await measure('nothing', [], []);
  for (const [name, { isOpen }] of Object.entries(attacks))
    await measure(`${name}, ${isOpen ? 'a guest' : 'one account'}`, isOpen ? guest() : accounts(1), [name]);
  const open = Object.keys(attacks).filter((name) => attacks[name]!.isOpen);
  await measure('all that a guest can do', guest(), open);
  await measure('all at once, one account', accounts(1), Object.keys(attacks));
  await measure('all at once, ten accounts', accounts(10), Object.keys(attacks));
  if (isHeldUp) {
    console.log(`More than ${MOST_MS} ms, or told to wait: somebody holds up the others.`);
    process.exitCode = 1;
  }
}
