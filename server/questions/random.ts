import { createHash } from 'node:crypto';

/** Gives a number from 0 up to 1, as `Math.random` does. */
export type Random = () => number;

/** The same numbers for the same text. */
export function seededRandom(seed: string): Random {
  let bytes = createHash('sha512').update(seed).digest();
  let at = 0;
  return () => {
    if (at === bytes.length) [bytes, at] = [createHash('sha512').update(bytes).digest(), 0];
    at += 4;
    return bytes.readUInt32BE(at - 4) / 2 ** 32;
  };
}

/** The items in a random order, drawn one by one: who takes only a few pays only for those. */
export function* drawn<Item>(items: readonly Item[], random: Random): Generator<Item> {
  const moved = new Map<number, Item>();
  for (let next = 0; next < items.length; next += 1) {
    const place = next + Math.floor(random() * (items.length - next));
    yield moved.get(place) ?? items[place]!;
    moved.set(place, moved.get(next) ?? items[next]!);
  }
}

export const shuffled = <Item>(items: readonly Item[], random: Random): Item[] => [...drawn(items, random)];
