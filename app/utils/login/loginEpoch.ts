import type { KeyValueStore } from '../../../platform/platform';
import { readToken } from './storedLogin';

/**
 * A counter that rises whenever the login changes. What was loaded under one epoch is worth nothing under the next: pages and caches
 * compare the value of before with the value of now. It lives as long as the process and is never stored.
 */
let epoch = 0;
let lastSeenToken: string | null = null;

/** What belongs to one login and is emptied with it. */
const endings = new Set<() => void>();

export function whenLoginChanges(forget: () => void): void {
  endings.add(forget);
}

export function advanceLoginEpoch(): void {
  for (const forget of endings) forget();
  lastSeenToken = null;
  epoch += 1;
}

/** Answers whether somebody is logged in. While nobody is, every reading counts as a change. */
export function syncLoginEpoch(storage: Pick<KeyValueStore, 'get'>): boolean {
  const token = readToken(storage) || null;
  if (token === null || token !== lastSeenToken) {
    advanceLoginEpoch();
    lastSeenToken = token;
  }
  return token !== null;
}

export function getLoginEpoch(storage: Pick<KeyValueStore, 'get'>): number {
  syncLoginEpoch(storage);
  return epoch;
}
