import { reactive } from 'vue';

const AFTER_START_MS = 900;
const WHEN_UNTOUCHED_MS = 5000;

/** Folds a player's panel into the mini player once it has begun to play and is left alone. */
export class PlayerFold {
  readonly state = reactive({ playerCollapsed: false });
  #autoCollapseEnabled = false;
  #isHidden = false;
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** `mayFold` is for pages on which the panel must sometimes stay, as in full screen. */
  constructor(private readonly mayFold = (): boolean => true) {}

  playingChanged(isPlaying: boolean): void {
    if (isPlaying) this.#autoCollapseEnabled = true;
    this.schedule(isPlaying ? AFTER_START_MS : WHEN_UNTOUCHED_MS);
  }

  /** Also for every touch of the panel. */
  schedule(delayMs = WHEN_UNTOUCHED_MS): void {
    this.cancel();
    if (!this.#autoCollapseEnabled || this.state.playerCollapsed || this.#isHidden || !this.mayFold()) return;
    this.#timer = setTimeout(() => {
      this.state.playerCollapsed = this.mayFold();
    }, delayMs);
  }

  cancel(): void {
    clearTimeout(this.#timer);
  }

  expand(): void {
    this.#autoCollapseEnabled = true;
    this.state.playerCollapsed = false;
    this.schedule();
  }

  /** Playing has ended by itself: the panel comes back, and stays. */
  reset(): void {
    this.#autoCollapseEnabled = false;
    this.state.playerCollapsed = false;
    this.cancel();
  }

  setHidden(isHidden: boolean): void {
    this.#isHidden = isHidden;
    this.schedule();
  }
}
