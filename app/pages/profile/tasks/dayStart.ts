import { CHINA_OFFSET_MS } from '../../../../contract/businessDate';
import { twoDigits } from '../../../utils/time/durationText';

const CHINA_OFFSET_MINUTES = CHINA_OFFSET_MS / 60_000;
const DAY_MINUTES = 24 * 60;

/** The time at which the study day begins on a phone so many minutes ahead of UTC; empty where that is midnight. */
export function localDayStart(offsetMinutes: number): string {
  const minutes = (DAY_MINUTES + offsetMinutes - CHINA_OFFSET_MINUTES) % DAY_MINUTES;
  return minutes === 0 ? '' : `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;
}
