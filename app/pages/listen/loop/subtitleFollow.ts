import { nextTick, reactive } from 'vue';
import type { Rect } from '../../../../platform/view/measure';
import { Latest } from '../../../utils/async/latest';

interface FollowHost {
  /** The lines are shown, and play. */
  mayFollow(): boolean;
  /** The element with this id, and the list. */
  measure(id: string): Promise<(Rect | null)[]>;
}

const MANUAL_HOLD_MS = 2500;
const MEASURE_EVERY_MS = 120;
const MEASURE_LIMIT_MS = 500;
const EDGE_PX = 8;

export const tokenIdPrefix = (line: number): string => `ab-token-${line}-`;

/** Keeps the word that is being said within sight, unless the learner has taken the list in hand. */
export class SubtitleFollow {
  readonly state = reactive({ scrollTarget: '' });
  readonly #measurements = new Latest({ anyLogin: true });
  #followed = '';
  #measureAt = 0;
  #isTouching = false;
  #manualUntil = 0;

  constructor(private readonly host: FollowHost) {}

  async follow({ line, token }: { line: number; token: number }): Promise<void> {
    if (!this.#canFollow) return this.reset();
    const id = `${tokenIdPrefix(line)}${token}`;
    const now = Date.now();
    if (line < 0 || id === this.#followed || now < this.#measureAt) return;
    const isNewest = this.#measurements.begin();
    const isWanted = (): boolean => isNewest() && this.#canFollow;
    this.#measureAt = now + MEASURE_LIMIT_MS;
    const [word, list] = await this.host.measure(id);
    if (!isWanted()) return;
    this.#measureAt = now + MEASURE_EVERY_MS;
    if (!word?.height || !list?.height) return;
    this.#followed = id;
    if (word.top >= list.top + EDGE_PX && word.bottom <= list.bottom - EDGE_PX) return;
    // The list scrolls when its target changes, and this may be the last one again.
    this.state.scrollTarget = '';
    await nextTick();
    if (isWanted()) this.state.scrollTarget = id;
  }

  /** What was measured or followed no longer counts. */
  reset(): void {
    this.#measurements.drop();
    [this.#followed, this.#measureAt] = ['', 0];
  }

  /** For a press of "play". */
  resume(): void {
    this.#manualUntil = 0;
    this.reset();
  }

  setTouching(isTouching: boolean): void {
    this.#isTouching = isTouching;
    this.reset();
  }

  noteScrolledByHand(): void {
    this.#manualUntil = Date.now() + MANUAL_HOLD_MS;
    this.state.scrollTarget = '';
    this.reset();
  }

  get #canFollow(): boolean {
    return this.host.mayFollow() && !this.#isTouching && Date.now() >= this.#manualUntil;
  }
}
