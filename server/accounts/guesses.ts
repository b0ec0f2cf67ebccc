import type { Clock } from '../clock';
import { Refusal } from '../http/refusal';

const HOUR_MS = 3_600_000;
const MAX_PER_ADDRESS_AND_HOUR = 100;

/**
 * Counts by address what could be a guess. Whoever tries one password on many numbers never meets the limit of an account, and whoever asks for
 * all numbers learns which are registered.
 */
export class Guesses {
  readonly #counts = new Map<string, number>();
  #countedUntil = 0;

  constructor(private readonly clock: Clock) {}

  /** Comes before anything is looked up: a refusal must not tell what the answer would have told. */
  count(address: string): void {
    if (this.clock.now() >= this.#countedUntil) {
      this.#counts.clear();
      this.#countedUntil = this.clock.now() + HOUR_MS;
    }
    const before = this.#counts.get(address) ?? 0;
    if (before >= MAX_PER_ADDRESS_AND_HOUR) throw new Refusal('尝试次数过多，请一小时后再试');
    this.#counts.set(address, before + 1);
  }

  /** It was none. */
  forgive(address: string): void {
    this.#counts.set(address, Math.max(0, (this.#counts.get(address) ?? 0) - 1));
  }
}
