import { type Random, seededRandom } from '../../server/questions/random';
import type { Fault } from './network';
import type { TestApp } from './openApp';

/** What a learner does next on a page: one tap at most, or nothing while there is nothing to tap. "done" ends the walk. */
type Move = () => Promise<'done' | undefined | void>;

/** Somebody who takes a round of some kind to its end. A new kind of round brings one of these, and what must hold after it. */
export interface Walker {
  /** By route. A walk that comes to any other page has lost its way. */
  moves: Record<`pages/${string}`, Move>;
  /** The app is closed and opened again, where the walk allows that. */
  restart?(): Promise<void>;
}

/** The time that a learner takes for a move: a faster tap on a new page counts as the second half of a double tap. */
const MOVE_MS = 400;
/** Enough for any round of a test, and for the time-outs that faults have left running. */
const CALM_MOVES = 600;
const STORMY_MOVES = 250;

const faults: Fault[] = ['request-lost', 'answer-lost', 'answer-lost', 503, { delayMs: 700 }, { delayMs: 4000 }];

/** `WALKS=200 npx vitest run faultWalk` looks further than the usual count. */
export const walkSeeds = (usual: number): number[] =>
  Array.from({ length: Number(process.env['WALKS'] ?? usual) }, (_, seed) => seed);

/** Walks to the end, and fails when the learner finds no way on. `beforeMove` may make trouble. */
export async function walk(
  app: TestApp,
  { moves }: Walker,
  beforeMove?: (move: number) => Promise<void>,
): Promise<void> {
  for (let move = 0; move < CALM_MOVES + STORMY_MOVES; move += 1) {
    await beforeMove?.(move);
    await app.pass({ ms: MOVE_MS });
    const next = moves[app.stack.pages().at(-1)?.route as `pages/${string}`];
    if (!next) break;
    if ((await next()) === 'done') return;
  }
  throw new Error(`There is no way on from ${app.address()}: ${app.text()} (${app.phone.toasts.at(-1)})`);
}

/**
 * The same walk over a network that loses, refuses and delays requests and answers, and is gone altogether now and then, until it recovers.
 * One seed gives one sequence of faults. Answers how many requests met a fault.
 */
export async function walkWithFaults(app: TestApp, walker: Walker, seed: string): Promise<number> {
  const random = seededRandom(seed);
  const { network } = app;
  let met = 0;
  let offlineMoves = 0;
  network.faultOf = () => {
    const fault = offlineMoves > 0 ? 'request-lost' : random() < 0.2 ? oneOf(faults, random) : undefined;
    if (fault) met += 1;
    return fault;
  };
  await walk(app, walker, async (move) => {
    if (move === STORMY_MOVES) network.mend();
    if (move >= STORMY_MOVES) return;
    if (offlineMoves > 0) offlineMoves -= 1;
    else if (random() < 0.05) offlineMoves = 1 + Math.floor(random() * 12);
    if (random() < 0.02) await walker.restart?.();
  });
  network.mend();
  return met;
}

const oneOf = <Item>(items: readonly Item[], random: Random): Item => items[Math.floor(random() * items.length)]!;

/** Taps the first of these controls that is there and enabled. Answers whether one was. */
export async function tapAny(app: TestApp, ...names: (string | RegExp)[]): Promise<boolean> {
  const name = names.find((one) =>
    app.controls(one).some((control) => !control.matches('[disabled], [aria-disabled="true"]')),
  );
  if (name) await app.tap(name);
  return name !== undefined;
}
