import type { Locator, Page } from '@playwright/test';
import { setTimeout as pass } from 'node:timers/promises';

/** A finger that comes sooner than this on something newly drawn was meant for what stood there before: the app drops its tap. */
export async function lookAtWhatIsNew(phone: Page): Promise<void> {
  await phone.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
  await pass(400);
}

const MOVES = 8;
const FRAME_SECONDS = 0.016;

/** Sideways by a real touch. Its events carry their own times, so it is as brisk on a busy machine as on any. */
export async function swipeFinger(phone: Page, { x, y }: { x: number; y: number }, distance: number): Promise<void> {
  const browser = await phone.context().newCDPSession(phone);
  const start = Date.now() / 1000 - (MOVES + 1) * FRAME_SECONDS;
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', frame: number) =>
    browser.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x: x + (distance * frame) / MOVES, y }],
      timestamp: start + frame * FRAME_SECONDS,
    });
  await touch('touchStart', 0);
  const moves = Array.from({ length: MOVES }, (_, at) => touch('touchMove', at + 1));
  await Promise.all([...moves, touch('touchEnd', MOVES + 1)]);
}

const HELD_SECONDS = 0.03;

/** Taps on one control, so many milliseconds apart by their own times, however late a busy machine sends them. */
export async function tapAgain(control: Locator, gapsMs: readonly number[]): Promise<void> {
  const phone = control.page();
  const box = (await control.boundingBox())!;
  const touchPoints = [{ x: box.x + box.width / 2, y: box.y + box.height / 2 }];
  const browser = await phone.context().newCDPSession(phone);
  let timestamp = Date.now() / 1000;
  for (const gap of [0, ...gapsMs]) {
    timestamp += gap / 1000;
    await pass(timestamp * 1000 - Date.now());
    await Promise.all([
      browser.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp }),
      browser.send('Input.dispatchTouchEvent', {
        type: 'touchEnd',
        touchPoints: [],
        timestamp: timestamp + HELD_SECONDS,
      }),
    ]);
  }
}

/** Two taps on one control, a moment apart. */
export const tapTwice = (control: Locator): Promise<void> => tapAgain(control, [100]);
