import { inTransaction } from '../database/database';
import type { House } from '../house';

/** The next words of the current book are learned without a mistake; answers their ids. */
export function learnNext({ db, workbooks, standings, learnedWords }: House, userId: number, count: number): number[] {
  const book = workbooks.current(userId)!;
  const entryIds = standings.of(userId, book).unlearned.slice(0, count);
  const state = { familiarity: 3, mark_type: 'simple' };
  inTransaction(db, () => {
    for (const entryId of entryIds) learnedWords.learn(userId, book, { entryId, state, flawless: true });
  });
  return entryIds;
}
