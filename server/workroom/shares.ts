/** A tenth of the time is everybody's own. */
const FORGOTTEN_OF_EACH_MS = 0.1;

/** For how long each has lately held something that only few can hold at once, beyond the tenth that is their own. */
export class Shares<Whose> {
  /** When all that somebody has held it is forgotten. Who has held it last stands last. */
  readonly #forgottenAt = new Map<Whose, number>();

  /** `now` gives milliseconds from whenever. */
  constructor(private readonly now: () => number) {}

  /** In milliseconds. */
  heldBy(whose: Whose): number {
    return Math.max(0, (this.#forgottenAt.get(whose) ?? 0) - this.now()) * FORGOTTEN_OF_EACH_MS;
  }

  add(whose: Whose, ms: number): void {
    const now = this.now();
    const before = Math.max(now, this.#forgottenAt.get(whose) ?? 0);
    this.#forgottenAt.delete(whose);
    this.#forgottenAt.set(whose, before + ms / FORGOTTEN_OF_EACH_MS);
    for (const [one, time] of this.#forgottenAt) {
      if (time > now) break;
      this.#forgottenAt.delete(one);
    }
  }
}
