import { availableParallelism } from 'node:os';

/** Runs the work for every item, a few at a time: programs started by scripts leave some cores to others. */
export async function runPool<Item>(items: Item[], work: (item: Item) => Promise<void>): Promise<void> {
  const rest = items.values();
  const runner = async (): Promise<void> => {
    for (const item of rest) await work(item);
  };
  const runners = Math.max(1, Math.ceil(availableParallelism() * 0.6));
  await Promise.all(Array.from({ length: runners }, runner));
}
