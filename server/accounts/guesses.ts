import type { Clock } from '../clock';
import { Refusal } from '../http/refusal';

const HOUR_MS = 3_600_000;
const MAX_PER_NETWORK_AND_HOUR = 100;

/**
 * Counts by network what could be a guess. Whoever tries one password on many numbers never meets the limit of an account, and whoever asks for
 * all numbers learns which are registered.
 */
export class Guesses {
  readonly #counts = new Map<string, number>();
  #hour = 0;

  constructor(private readonly clock: Clock) {}

  /** Comes before anything is looked up: a refusal must not tell what the answer would have told. */
  count(network: string, isWelcome = false): void {
    const hour = Math.floor(this.clock.now() / HOUR_MS);
    if (hour !== this.#hour) this.#counts.clear();
    this.#hour = hour;
    const before = this.#counts.get(network) ?? 0;
    if (before >= MAX_PER_NETWORK_AND_HOUR && !isWelcome) throw new Refusal('尝试次数过多，请一小时后再试');
    this.#counts.set(network, before + 1);
  }

  /** It was none. */
  forgive(network: string): void {
    this.#counts.set(network, Math.max(0, (this.#counts.get(network) ?? 0) - 1));
  }
}
