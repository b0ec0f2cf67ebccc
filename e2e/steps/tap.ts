import type { Locator, Page } from '@playwright/test';
import { setTimeout as pass } from 'node:timers/promises';

/** Both a little more than what the app takes for a double tap. */
const DOUBLE_TAP = { ms: 400, px: 48 } as const;

/** A tap that comes sooner on a new word or group was meant for the one before, and is dropped. */
export const lookAtWhatIsNew = (): Promise<void> => pass(DOUBLE_TAP.ms);

const lastTaps = new WeakMap<Page, { y: number; pageKey?: string | undefined }>();

/** Taps as a learner does: on a page that has just come up not at once where the page before was tapped, which would count as impatience. */
export async function press(control: Locator): Promise<void> {
  const phone = control.page();
  const place = await control.evaluate((element) => {
    element.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'instant' });
    const { y, height } = element.getBoundingClientRect();
    return { y: y + height / 2, pageKey: element.closest<HTMLElement>('[data-key]')?.dataset['key'] };
  });
  const last = lastTaps.get(phone);
  if (last && last.pageKey !== place.pageKey && Math.abs(last.y - place.y) < DOUBLE_TAP.px) await lookAtWhatIsNew();
  await control.click();
  lastTaps.set(phone, place);
}

/** Taps buttons one after the other: those of one page, or of the phone's page on top and what lies over it. */
export async function tap(within: Page | Locator, ...names: (string | RegExp)[]): Promise<void> {
  const inReach = ('page' in within ? within.page() : within).locator(':not([inert] *)');
  for (const name of names) await press(within.getByRole('button', { name, exact: true }).and(inReach).last());
}
