import { keyKinds } from './keys';
import { entryAt } from './spots';

/** What a text leads to. */
export interface Matches {
  /** One for each entry, best first; of a crowd only the first ones. */
  spots: Uint32Array;
  total: number;
  /** So many, from the first on, match the whole text. */
  exact: number;
}

export interface KeyRow {
  text: string;
  kind: number;
  spot: number;
}

/** A beginning that many keys share. */
interface Crowd extends Matches {
  text: string;
}

/** Added to the rank of a key of which only the beginning was typed. */
const BEGINNING = 100;

/** Ranks are multiples of this, so that rank and spot make one number that sorts by both. */
const RANK = 2 ** 32;

export const nothing: Matches = { spots: new Uint32Array(), total: 0, exact: 0 };

/** The text alone is no word then. */
const partial = new Set<number>([keyKinds.inflected, keyKinds.inflectedTwice, keyKinds.inside]);

/** Ranks the entries behind all keys that begin with the text. */
export function ranked(keys: Iterable<KeyRow>, text: string): Matches {
  const best = new Map<number, number>();
  for (const key of keys) {
    const isWhole = key.text === text && !partial.has(key.kind);
    const score = ((isWhole ? 0 : BEGINNING) + key.kind) * RANK + key.spot;
    const entry = entryAt(key.spot);
    if (score < (best.get(entry) ?? Infinity)) best.set(entry, score);
  }
  const scores = Float64Array.from(best.values()).sort();
  const rest = scores.findIndex((score) => score >= BEGINNING * RANK);
  return {
    spots: Uint32Array.from(scores, (score) => score % RANK),
    total: scores.length,
    exact: rest < 0 ? scores.length : rest,
  };
}

/** Whole matches in this order, each entry once. */
export function matchesOf(spots: number[]): Matches {
  const byEntry = new Map<number, number>();
  for (const spot of spots) if (!byEntry.has(entryAt(spot))) byEntry.set(entryAt(spot), spot);
  return { spots: Uint32Array.from(byEntry.values()), total: byEntry.size, exact: byEntry.size };
}

/** Joins what several languages found: whole matches first, and each entry once. */
export function joined(found: Matches[]): Matches {
  const byEntry = new Map<number, number>();
  const add = (spots: Uint32Array): void => {
    for (const spot of spots) if (!byEntry.has(entryAt(spot))) byEntry.set(entryAt(spot), spot);
  };
  for (const { spots, exact } of found) add(spots.subarray(0, exact));
  const exact = byEntry.size;
  for (const { spots } of found) add(spots);
  return { spots: Uint32Array.from(byEntry.values()), total: byEntry.size, exact };
}

/** The beginnings, from this length on, that more than `limit` of these sorted keys share. */
export function crowdsIn(keys: KeyRow[], limit: number, length = 1): Crowd[] {
  const crowds: Crowd[] = [];
  for (let start = 0, end = 0; start < keys.length; start = end) {
    const text = [...keys[start]!.text].slice(0, length).join('');
    while (keys[end]?.text.startsWith(text)) end++;
    if (end - start <= limit) continue;
    const group = keys.slice(start, end);
    const longer = group.filter((key) => key.text !== text);
    crowds.push({ text, ...ranked(group, text) }, ...crowdsIn(longer, limit, length + 1));
  }
  return crowds;
}
