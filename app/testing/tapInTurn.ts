import type { TestApp } from './openApp';

/** Taps one control after the other, none as the second half of a double tap. */
export async function tapInTurn(app: TestApp, ...names: string[]): Promise<void> {
  for (const name of names) {
    await app.pass({ ms: 400 });
    await app.tap(name);
  }
}
