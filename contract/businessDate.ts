export const DAY_SECONDS = 86_400;
export const DAY_MS = 1000 * DAY_SECONDS;
export const CHINA_OFFSET_MS = 8 * 3_600_000;

/** The date on a calendar in China, as `2026-12-26`: for what is only shown. */
export const getChinaDate = (time: number): string => getChinaMinute(time).slice(0, 10);

/** The same with the time of day, as `2026-12-26 09:05`. */
export const getChinaMinute = (time: number): string =>
  new Date(time + CHINA_OFFSET_MS).toISOString().slice(0, 16).replace('T', ' ');

/** The study day, as `2026-12-26`: learning days, streaks and daily limits go by it. It begins at midnight in China. */
export const getBusinessDate = (now = Date.now()): string => getChinaDate(now);

/** The moment at which a study day begins. */
export const startOfBusinessDate = (day: string): number => Date.parse(day) - CHINA_OFFSET_MS;

/** Both as `2026-12-26`. */
export const dayAfter = (day: string, days = 1): string =>
  new Date(Date.parse(day) + days * DAY_MS).toISOString().slice(0, 10);
