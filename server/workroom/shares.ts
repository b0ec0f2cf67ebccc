/** Too little to tell who has had less. Requests of a millisecond count: somebody may send a thousand. */
const FORGOTTEN_MS = 0.001;

/** How long each has lately held something that only few can hold at once. */
export class Shares<Whose> {
  /** Who has held it last stands last. */
  readonly #held = new Map<Whose, { ms: number; at: number }>();

  /** `now` gives milliseconds from whenever. After `memoryMs` two thirds of what somebody has held are forgotten. */
  constructor(
    private readonly now: () => number,
    private readonly memoryMs: number,
  ) {}

  /** In milliseconds. Whoever always holds a tenth of the thing comes to a tenth of the memory. */
  heldBy(whose: Whose): number {
    const held = this.#held.get(whose);
    return held ? held.ms * Math.exp((held.at - this.now()) / this.memoryMs) : 0;
  }

  add(whose: Whose, ms: number): void {
    const held = { ms: this.heldBy(whose) + ms, at: this.now() };
    this.#held.delete(whose);
    this.#held.set(whose, held);
    for (const one of this.#held.keys()) {
      if (this.heldBy(one) >= FORGOTTEN_MS) break;
      this.#held.delete(one);
    }
  }
}
