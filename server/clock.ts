/** The one source of time of the back end; tests put their own in its place. */
export interface Clock {
  /** Milliseconds since 1970. */
  now(): number;
}

export const systemClock: Clock = { now: () => Date.now() };

export const seconds = (clock: Clock): number => Math.floor(clock.now() / 1000);

const CHINA_OFFSET_MS = 8 * 3_600_000;

/** The calendar day in UTC+8, as `2026-12-26`: learning days, streaks and daily limits go by it. */
export const businessDay = (clock: Clock, daysLater = 0): string =>
  new Date(clock.now() + CHINA_OFFSET_MS + daysLater * 86_400_000).toISOString().slice(0, 10);
