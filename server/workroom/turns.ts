import { Refusal } from '../http/refusal';
import { Shares } from './shares';

export const BUSY = '现在人太多了，请稍后再试';

/** Nobody needs more at once. */
const MOST_WAITING_OF_ONE = 3;

const MEMORY_MS = 60_000;

type Whose = number | string;

interface Waiting {
  whose: Whose;
  group: Whose;
  begin: () => void;
  refuse: (refusal: Refusal) => void;
}

/**
 * Lets a few costly things be done at once, but only one for each person. The others wait in a short line, in which whoever has had many turns stands
 * behind whoever has had none. Those for whom it is too short are told to come again.
 */
export class Turns {
  readonly #underWay = new Set<Whose>();
  readonly #line: Waiting[] = [];
  readonly #shares;

  constructor(
    private readonly places: number,
    private readonly longestLine: number,
    private readonly now = () => performance.now(),
  ) {
    this.#shares = new Shares<Whose>(now, MEMORY_MS);
  }

  /** What somebody has had counts for their whole group, such as all behind one address. */
  async take<Result>(whose: Whose, act: () => Promise<Result>, group = whose): Promise<Result> {
    if (this.#line.filter((waiting) => waiting.whose === whose).length >= MOST_WAITING_OF_ONE) throw new Refusal(BUSY);
    await new Promise<void>((begin, refuse) => {
      this.#line.push({ whose, group, begin, refuse });
      this.#callNext();
      if (this.#line.length > this.longestLine) this.#sendAway();
    });
    const startedAt = this.now();
    try {
      return await act();
    } finally {
      this.#shares.add(group, this.now() - startedAt);
      this.#underWay.delete(whose);
      this.#callNext();
    }
  }

  #callNext(): void {
    if (this.#underWay.size >= this.places) return;
    const ready = this.#line.filter(({ whose }) => !this.#underWay.has(whose));
    const [next] = ready.sort((one, other) => this.#shares.heldBy(one.group) - this.#shares.heldBy(other.group));
    if (!next) return;
    this.#leave(next);
    this.#underWay.add(next.whose);
    next.begin();
  }

  /** The last one of whoever has had most, or while nobody has had any, of whoever wants most. */
  #sendAway(): void {
    const wish = ({ group }: Waiting): number => this.#shares.heldBy(group) + this.#waitingOf(group);
    const last = this.#line.toSorted((one, other) => wish(one) - wish(other)).at(-1)!;
    this.#leave(last);
    last.refuse(new Refusal(BUSY));
  }

  #leave = (waiting: Waiting): void => void this.#line.splice(this.#line.indexOf(waiting), 1);

  #waitingOf = (group: Whose): number => this.#line.filter((waiting) => waiting.group === group).length;
}
