import { DAY_MS, getBusinessDate } from '../contract/businessDate';

/** The one source of time of the back end; tests put their own in its place. */
export interface Clock {
  /** Milliseconds since 1970. */
  now(): number;
}

export const systemClock: Clock = { now: () => Date.now() };

export const seconds = (clock: Clock): number => Math.floor(clock.now() / 1000);

export const businessDay = (clock: Clock, daysLater = 0): string => getBusinessDate(clock.now() + daysLater * DAY_MS);
