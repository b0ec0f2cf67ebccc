/*
 * Moves an element with Playwright's mouse or, for a finger, with raw touch events sent through a
 * DevTools session.
 */
import type { Locator, Page } from '@playwright/test';

/** Takes an element by its middle and moves it so far. */
export async function drag(phone: Page, by: 'finger' | 'mouse', element: Locator, right: number, down: number) {
  await element.hover();
  const box = (await element.boundingBox())!;
  // Shares of the way from the middle: with `right` 200 and `down` 0 the points lie 0, 20, 100 and
  // 200 pixels along.
  const way = [0, 0.1, 0.5, 1].map((share) => ({
    x: box.x + box.width / 2 + right * share,
    y: box.y + box.height / 2 + down * share,
  }));
  if (by === 'mouse') {
    await phone.mouse.down();
    for (const { x, y } of way) await phone.mouse.move(x, y, { steps: 12 });
    return phone.mouse.up();
  }
  const screen = await phone.context().newCDPSession(phone);
  for (const [at, point] of way.entries()) {
    // Index 0 is falsy, so the first point alone starts the touch.
    await screen.send('Input.dispatchTouchEvent', { type: at ? 'touchMove' : 'touchStart', touchPoints: [point] });
  }
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}
