import { dropOldest } from '../../storage/dropOldest';

/** As long as the server keeps what it has prepared. */
export const PREPARED_LIFETIME_MS = 600_000;

/** A few values in memory, each until its time is over. When there are too many, the one that was stored first goes. */
export class ExpiringCache<Value> {
  readonly #entries = new Map<string, { value: Value; expiresAt: number }>();
  readonly #most: number;

  constructor(most: number) {
    this.#most = most;
  }

  get(key: string, now = Date.now()): Value | null {
    this.#prune(now);
    return this.#entries.get(key)?.value ?? null;
  }

  set(key: string, value: Value, expiresAt: number, now = Date.now()): void {
    this.#prune(now);
    this.#entries.delete(key);
    this.#entries.set(key, { value, expiresAt });
    dropOldest(this.#entries, this.#most);
  }

  delete(key: string): void {
    this.#entries.delete(key);
  }

  deleteWhere(matches: (value: Value) => boolean): void {
    for (const [key, { value }] of this.#entries) if (matches(value)) this.#entries.delete(key);
  }

  clear(): void {
    this.#entries.clear();
  }

  #prune(now: number): void {
    for (const [key, { expiresAt }] of this.#entries) if (expiresAt <= now) this.#entries.delete(key);
  }
}
