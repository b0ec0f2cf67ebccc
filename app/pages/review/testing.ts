import type { ReviewReceipt } from '../../../contract/vocabulary/review';
import { firstWords, scheduleWords } from '../../../server/review/testing';
import { withoutCards } from '../../testing/judging';
import { newApp } from '../../testing/openApp';

export const SUBMIT = '/workbook/learningReviewSubmit';
export const QUEUE = '/workbook/learningReviewQueue';

/** A learner who has so many words due. The app is not open yet. */
export async function newReview(dueCount: number) {
  const app = await newApp();
  const { server, learner } = app;
  const { house } = server;
  const entryIds = firstWords(house, dueCount).sort((one, other) => one - other);
  scheduleWords(house, learner.id, entryIds);
  withoutCards(app);
  const receipts = (): ReviewReceipt[] =>
    house.db
      .prepare<[], string>(`SELECT answer FROM receipt WHERE kind = 'review' ORDER BY answer ->> 'task_key'`)
      .pluck()
      .all()
      .map((answer) => JSON.parse(answer) as ReviewReceipt);
  const signsOf = (entryId: number): string =>
    receipts()
      .flatMap(({ entry_id, result }) => (entry_id === entryId ? result[0] : []))
      .join('');
  return {
    app,
    server,
    house,
    learner,
    entryIds,
    /** What the server has booked, word by word: "k", "u", "uk" for a known second pass, "-" for nothing. */
    booked: (): string => entryIds.map((id) => signsOf(id) || '-').join(' '),
    async enter(address = '/pages/review/session'): Promise<void> {
      await app.open(address);
      await app.pass({ ms: 400 });
    },
  };
}
