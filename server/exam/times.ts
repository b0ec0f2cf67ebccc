import { CHINA_OFFSET_MS } from '../../contract/businessDate';

export const secondsOf = (timeMs: number): number => Math.floor(timeMs / 1000);

/** "2026-12-26 09:07" in business time, for the pages that show a date as it comes. */
export const businessMinuteOf = (timeMs: number): string =>
  new Date(timeMs + CHINA_OFFSET_MS).toISOString().slice(0, 16).replace('T', ' ');
