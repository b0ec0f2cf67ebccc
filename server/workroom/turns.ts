import { Refusal } from '../http/refusal';

export const BUSY = '现在人太多了，请稍后再试';

/** Nobody needs more at once: whoever sends so many keeps others from the line. */
const MOST_WAITING_OF_ONE = 3;

interface Waiting {
  whose: number | string;
  begin: () => void;
}

/** Lets a few costly things be done at once, but only one for each person. The others wait in a short line, beyond which all are told to come again. */
export class Turns {
  readonly #underWay = new Set<Waiting['whose']>();
  readonly #line: Waiting[] = [];

  constructor(
    private readonly places: number,
    private readonly longestLine: number,
  ) {}

  async take<Result>(whose: Waiting['whose'], act: () => Promise<Result>): Promise<Result> {
    const own = this.#line.filter((waiting) => waiting.whose === whose).length;
    if (own >= MOST_WAITING_OF_ONE || this.#line.length >= this.longestLine) throw new Refusal(BUSY);
    await new Promise<void>((begin) => {
      this.#line.push({ whose, begin });
      this.#callNext();
    });
    try {
      return await act();
    } finally {
      this.#underWay.delete(whose);
      this.#callNext();
    }
  }

  #callNext(): void {
    if (this.#underWay.size >= this.places) return;
    const at = this.#line.findIndex(({ whose }) => !this.#underWay.has(whose));
    const [next] = at < 0 ? [] : this.#line.splice(at, 1);
    if (!next) return;
    this.#underWay.add(next.whose);
    next.begin();
  }
}
