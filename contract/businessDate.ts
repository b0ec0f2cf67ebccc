export const DAY_SECONDS = 86_400;
export const DAY_MS = 1000 * DAY_SECONDS;
export const CHINA_OFFSET_MS = 8 * 3_600_000;

/** The calendar date in UTC+8, as `2026-12-26`: learning days, streaks and daily limits go by it. */
export const getBusinessDate = (now = Date.now()): string => new Date(now + CHINA_OFFSET_MS).toISOString().slice(0, 10);

/** The same with the time of day, as `2026-12-26 09:05`. */
export const getBusinessMinute = (now: number): string =>
  new Date(now + CHINA_OFFSET_MS).toISOString().slice(0, 16).replace('T', ' ');

/** Both as `2026-12-26`. */
export const dayAfter = (day: string, days = 1): string =>
  new Date(Date.parse(day) + days * DAY_MS).toISOString().slice(0, 10);
