const CONFIRM_MS = 600;
const END_S = 0.5;
const REPORTS_TO_GO_ON = 2;

/** In full screen the system's controls can pause, but a system also pauses in passing: only a pause that lasts is the learner's. */
export class FullscreenPause {
  #timer: ReturnType<typeof setTimeout> | undefined;
  #advances = 0;

  constructor(private readonly isWatched: () => boolean) {}

  notePause(position: number, duration: number, onConfirmed: () => void): void {
    if (!this.isWatched() || (duration > 0 && position >= duration - END_S)) return;
    this.clear();
    this.#timer = setTimeout(() => {
      this.clear();
      if (this.isWatched()) onConfirmed();
    }, CONFIRM_MS);
  }

  /** For a position that has advanced. Answers whether this shows that the pause was none. */
  noteProgress(): boolean {
    if (this.#timer === undefined || ++this.#advances < REPORTS_TO_GO_ON) return false;
    this.clear();
    return true;
  }

  clear(): void {
    clearTimeout(this.#timer);
    [this.#timer, this.#advances] = [undefined, 0];
  }
}
