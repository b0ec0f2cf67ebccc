import type { Verdict } from '../utils/learning/judging/judging';
import { type Fields, recordsOf } from '../utils/records/fields';
import type { TestApp } from './openApp';
import { sentTo } from './study';

/** Helps tests to judge words, in speed study and in a review. */

const buttons = { known: /^认识$/, unknown: /^不认识$/ } as const;

const rowsOf = (app: TestApp): HTMLElement[] => [...app.root().querySelectorAll<HTMLElement>('li:has([aria-pressed])')];

export const shownWords = (app: TestApp): string[] => rowsOf(app).map((row) => row.querySelector('b')!.textContent);

/** One sign a row: "k" for known, "u" for unknown, "-" for neither. */
export const shownVerdicts = (app: TestApp): string =>
  rowsOf(app)
    .map((row) => row.dataset['verdict']?.[0] ?? '-')
    .join('');

export async function judgeRow(app: TestApp, index: number, verdict: Verdict): Promise<void> {
  // Vue hands a click that has passed another listener to no element which was drawn in the same millisecond.
  app.skip({ ms: 1 });
  await app.tap(buttons[verdict], index);
}

/** Taps what these signs say, from the first row on. */
export async function judgeRows(app: TestApp, signs: string): Promise<void> {
  for (const [index, sign] of [...signs].entries()) {
    if (sign !== '-') await judgeRow(app, index, sign === 'k' ? 'known' : 'unknown');
  }
}

/** An unknown word no longer opens its card. */
export const withoutCards = (app: TestApp): void => app.storage.set('drillSettings', { speedAutoCard: false });

/** Says yes to the first question of an exit. */
export async function confirmExit(app: TestApp): Promise<void> {
  await app.tap(/^退出$/);
  await app.tap('确定');
}

/** The events of learning that the phone has sent, or keeps to send. */
export function learningEvents(app: TestApp): Fields[] {
  const sent = sentTo(app, '/analytics/batch').flatMap(({ events }) => recordsOf(events));
  const queued = recordsOf(app.storage.get(`analytics_queue_v1_u${app.learner.id}`));
  return [...sent, ...queued].filter((event) => String(event['event_name']).startsWith('vocab_learn_'));
}
