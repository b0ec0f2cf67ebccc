import { toast } from '../toast';

const STANDSTILL_MS = 6000;

const tellSlowNetwork = (): void => toast('网络较慢，正在加载…');

/** A network that stalls reports no failure: `onStall` runs as long as a sound that should be heard does not move. */
export class StallWatch {
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(
    private readonly position: () => number,
    private readonly onStall = tellSlowNetwork,
    private readonly standstillMs = STANDSTILL_MS,
  ) {}

  /** With every play. */
  start(): void {
    this.stop();
    let last = this.position();
    this.#timer = setInterval(() => {
      const position = this.position();
      if (position === last) this.onStall();
      last = position;
    }, this.standstillMs);
  }

  stop(): void {
    clearInterval(this.#timer);
  }
}
