import { toast } from '../toast';

const STANDSTILL_MS = 6000;

/** A network that stalls reports no failure. Whoever waits for a sound that does not move is told, again and again. */
export class StallWatch {
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(private readonly position: () => number) {}

  /** With every play. */
  start(): void {
    this.stop();
    let last = this.position();
    this.#timer = setInterval(() => {
      const position = this.position();
      if (position === last) toast('网络较慢，正在加载…');
      last = position;
    }, STANDSTILL_MS);
  }

  stop(): void {
    clearInterval(this.#timer);
  }
}
