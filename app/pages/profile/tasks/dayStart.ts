import { DAY_MS, getBusinessDate, startOfBusinessDate } from '../../../../contract/businessDate';

const MINUTE_MS = 60_000;

/** The time at which the study day begins on a phone so many minutes ahead of UTC; empty where that is midnight. */
export function localDayStart(offsetMinutes: number): string {
  const time = (startOfBusinessDate(getBusinessDate()) + offsetMinutes * MINUTE_MS) % DAY_MS;
  return time === 0 ? '' : new Date(time).toISOString().slice(11, 16);
}
