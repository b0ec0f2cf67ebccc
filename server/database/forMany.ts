import { setTimeout as sleep } from 'node:timers/promises';
import { inTransaction, type Db } from './database';

/** So long may one step hold up the others. */
const STEP_MS = 5;

/** Of the time, three parts in four stay free for requests, which also wait for the changes of an operator's command. */
const REST = 3;

/**
 * Makes a change for each of many, such as all learners, a few in a step: each step is whole or not made at all, and between them others get their answers.
 * It may be broken off between two steps, so that whoever calls it again must find what is done.
 */
export async function forMany<Item>(db: Db, items: readonly Item[], change: (item: Item) => void): Promise<void> {
  let at = 0;
  // A server that stops closes its database. The next one goes on.
  while (at < items.length && db.open) {
    const startedAt = performance.now();
    const lasted = (): number => performance.now() - startedAt;
    inTransaction(db, () => {
      do change(items[at++]!);
      while (at < items.length && lasted() < STEP_MS);
    });
    await sleep(REST * lasted());
  }
}
