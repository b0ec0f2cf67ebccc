import type { Clock } from '../clock';

const MINUTE_MS = 60_000;

/** Changes that are made by the way of a request which doesn't need them. When one fails, as all do on a full disk, learners can still read. */
export class Asides {
  #failedIn = 0;

  constructor(private readonly clock: Clock) {}

  /** A failure is logged, and nothing tried again within the same minute. Whoever calls comes again. */
  make(change: () => void): void {
    const minute = Math.floor(this.clock.now() / MINUTE_MS);
    if (minute === this.#failedIn) return;
    try {
      change();
    } catch (error) {
      this.#failedIn = minute;
      console.error('What is kept by the way waits for the next minute:', error);
    }
  }
}
