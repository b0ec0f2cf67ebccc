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

const HELD_MS = 30;

/** A finger on the middle of a control. Its taps carry their own times, which must have come: a busy machine sends them late. */
async function fingerOn(control: Locator): Promise<(at: number) => Promise<void>> {
  const box = (await control.boundingBox())!;
  const touchPoints = [{ x: box.x + box.width / 2, y: box.y + box.height / 2 }];
  const browser = await control.page().context().newCDPSession(control.page());
  return async (at) => {
    await pass(at + HELD_MS - Date.now());
    await Promise.all([
      browser.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp: at / 1000 }),
      browser.send('Input.dispatchTouchEvent', {
        type: 'touchEnd',
        touchPoints: [],
        timestamp: (at + HELD_MS) / 1000,
      }),
    ]);
  };
}

export async function tapTwice(control: Locator, gapMs = 100): Promise<void> {
  const tap = await fingerOn(control);
  const start = Date.now();
  await pass(gapMs + HELD_MS);
  await Promise.all([tap(start), tap(start + gapMs)]);
}

/** Each tap follows the one before after `gapMs`, or as soon as a busy machine has `answered` that. */
export async function tapSteadily(
  control: Locator,
  times: number,
  gapMs: number,
  answered: (taps: number) => Promise<unknown>,
): Promise<void> {
  const tap = await fingerOn(control);
  let at = Date.now();
  for (let taps = 1; taps <= times; taps += 1) {
    await tap(at);
    await answered(taps);
    at = Math.max(at + gapMs, Date.now());
  }
}
