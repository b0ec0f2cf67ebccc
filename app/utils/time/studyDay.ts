import { getBusinessDate } from '../../../contract/businessDate';

/** Clocks that differ by less are taken for the same. */
const SLACK_MS = 60_000;

let serverAheadMs = 0;

/**
 * Told with every answer: when it was sent by the server's clock, and when it was asked for by the phone's. The phone may have slept before
 * the answer reached it.
 */
export function followServerClock(sentAt: number, askedAt: number): void {
  const [least, most] = [sentAt - Date.now(), sentAt - askedAt];
  if (least > SLACK_MS) serverAheadMs = least;
  else serverAheadMs = most < -SLACK_MS ? most : 0;
}

/** The day for which the server counts a moment of this phone, whose own date may be wrong; by default that of today. */
export const studyDay = (phoneTime = Date.now()): string => getBusinessDate(phoneTime + serverAheadMs);
