import { getBusinessDate } from '../../../contract/businessDate';
import { platform } from '../../../platform/current';
import { safeGetStorage, safeRemoveStorage, safeSetStorage } from '../storage/safeStorage';

/** Clocks that differ by less are taken for the same. */
const SLACK_MS = 60_000;

/** Kept, since the app may start on a page that needs the day before any answer has come. */
const AHEAD_KEY = 'server_ahead_ms';

const readAhead = (): number => Number(safeGetStorage(platform.storage, AHEAD_KEY)) || 0;

/**
 * Told with every answer: when it was sent by the server's clock, and when it was asked for by the phone's. The phone may have slept before
 * the answer reached it.
 */
export function followServerClock(sentAt: number, askedAt: number): void {
  const [least, most] = [sentAt - Date.now(), sentAt - askedAt];
  const known = readAhead();
  if (known !== 0 && least - SLACK_MS <= known && known <= most + SLACK_MS) return;
  if (least > SLACK_MS) safeSetStorage(platform.storage, AHEAD_KEY, least);
  else if (most < -SLACK_MS) safeSetStorage(platform.storage, AHEAD_KEY, most);
  else if (known !== 0) safeRemoveStorage(platform.storage, AHEAD_KEY);
}

/** A moment of this phone, whose clock may be wrong, by that of the server; by default now. To a minute. */
export const serverTime = (phoneTime = Date.now()): number => phoneTime + readAhead();

/** The day for which the server counts a moment of this phone; by default that of today. */
export const studyDay = (phoneTime = Date.now()): string => getBusinessDate(serverTime(phoneTime));
