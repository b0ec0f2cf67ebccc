import type { Training } from '../utils/training/round/training';
import type { TestApp } from './openApp';
import type { Study } from './study';

export const BATCH = '/workbook/batchSaveEntryState';

export const trainingOn = (app: TestApp): Training => app.state<{ training: Training }>().training;

/** Waits out the moment in which a tap on a new page counts as the second of a double tap. */
export async function enter(app: TestApp, address: string): Promise<void> {
  await app.open(address);
  await app.pass({ ms: 400 });
}

/** Spells word after word: "r" rightly, "w" wrongly, "s" not at all. */
export async function spell(app: TestApp, answers: string): Promise<void> {
  for (const answer of answers) {
    if (answer !== 's') await app.fill('假名', answer === 'r' ? trainingOn(app).round!.word.kana : 'ぬぬぬ');
    await app.tap(answer === 's' ? '跳过' : '确认');
    await app.pass({ seconds: 1 });
  }
}

/** What the server knows of the book's first words: "k" known, "u" unknown, "-" nothing. */
export const marksOf = ({ server, learner, entryIds }: Study, count: number): string =>
  entryIds
    .slice(0, count)
    .map((id) => server.house.wordStates.of(learner.id, id).mark_type[0] ?? '-')
    .join('');

/** The entries that were spoken, in their order. */
export const spokenOn = (app: TestApp): number[] =>
  app.phone.sounds.map(({ src }) => Number(/entry_id=(\d+)/.exec(src)?.[1]));
