import { reactive } from 'vue';
import { clamp } from '../../../../contract/arithmetic';
import type { TimedLine } from '../../../utils/listen/video/timedLine';
import { nextDisplayTime, tokenAtTime } from './tokenTimes';

interface ClockHost {
  lines(): readonly TimedLine[];
  /** Media seconds a second: 0 while a seek is under way. */
  pace(): number;
  /** The display stays before it. */
  limit(): number;
  onTick(): void;
}

const TICK_MS = 32;
/** A player that has stalled reports nothing: the display runs no further ahead of its last report than this. */
const LONGEST_RUN_MS = 300;

/** Players report their position a few times a second. This clock runs on between the reports, so that every word lights up in turn. */
export class SubtitleClock {
  /** The word that is lit, −1 and −1 for none. The time itself is not watched: a tick that lights no other word draws nothing. */
  readonly active = reactive({ line: -1, token: -1 });
  #displayTime = 0;
  #anchor: { time: number; at: number } | undefined;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(private readonly host: ClockHost) {}

  get secondsSinceAnchor(): number {
    return this.#anchor ? (Date.now() - this.#anchor.at) / 1000 : 0;
  }

  /** Without `jumps` the display catches up through the ticks, and is never set back. */
  anchor(time: number, jumps: boolean): void {
    if (!jumps && this.#anchor && this.#anchor.time >= time) return;
    if (jumps || !this.#anchor) this.#show(time);
    this.#anchor = { time, at: Date.now() };
  }

  /** Before the pace changes, so that the display does not leap. */
  anchorAtDisplay(): void {
    if (this.#anchor) this.anchor(this.#displayTime, true);
  }

  start(time: number): void {
    if (this.#timer !== undefined) return;
    this.#timer = setInterval(() => this.#tick(), TICK_MS);
    this.anchor(time, true);
  }

  stop(): void {
    clearInterval(this.#timer);
    [this.#timer, this.#anchor] = [undefined, undefined];
    this.#show(this.#displayTime);
  }

  #tick(): void {
    const { time, at } = this.#anchor!;
    const runMs = clamp(Date.now() - at, 0, LONGEST_RUN_MS);
    const target = Math.min(time + (runMs / 1000) * this.host.pace(), this.host.limit());
    this.#show(nextDisplayTime(this.host.lines(), this.#displayTime, target));
    this.host.onTick();
  }

  #show(time: number): void {
    this.#displayTime = time;
    const lines = this.#timer === undefined ? [] : this.host.lines();
    const line = lines.findIndex((one) => tokenAtTime(one, time) >= 0);
    Object.assign(this.active, { line, token: line < 0 ? -1 : tokenAtTime(lines[line]!, time) });
  }
}
