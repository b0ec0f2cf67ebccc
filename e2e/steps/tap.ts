import type { Locator, Page } from '@playwright/test';

/** Taps buttons one after the other: those of one page, or of the phone's page on top and what lies over it. */
export async function tap(within: Page | Locator, ...names: (string | RegExp)[]): Promise<void> {
  const inReach = ('page' in within ? within.page() : within).locator(':not([inert] *)');
  for (const name of names) await within.getByRole('button', { name, exact: true }).and(inReach).last().click();
}
