/*
 * Puts words into the review schedule on chosen days and calls the review routes for the tests.
 * The two schedule helpers write straight to the table, so that a word can be overdue without
 * moving the clock, while reviewQueue and reviewWord go through HTTP.
 */
import type { ApiEnvelope } from '../../contract/envelope';
import type { ReviewQueuePage, ReviewQueueRow, ReviewReceipt, ReviewResult } from '../../contract/vocabulary/review';
import { businessDay } from '../clock';
import { inTransaction } from '../database/database';
import type { House } from '../house';
import { catalogueBook, granted, newToken } from '../learning/testing';
import type { Caller } from '../testing';

/** Of the N5 book. */
export const firstWords = (house: House, count: number): number[] =>
  house.workbooks.words(catalogueBook(house, 'n5')).slice(0, count);

/** As if these words had been learned without a mistake on the day before they are due. */
export function scheduleWords({ db, clock }: House, userId: number, entryIds: readonly number[], dueInDays = 0): void {
  // Replacing drops an earlier row with its review history, so the word starts afresh.
  const add = db.prepare(
    'INSERT OR REPLACE INTO word_review (user_id, entry_id, learned_day, flawless, due_day) VALUES (?, ?, ?, 1, ?)',
  );
  // The learned day never lies ahead: due in -3 days means learned on day -4, due in 8 days means
  // learned today.
  const days = [businessDay(clock, Math.min(0, dueInDays - 1)), businessDay(clock, dueInDays)];
  inTransaction(db, () => entryIds.forEach((entryId) => add.run(userId, entryId, ...days)));
}

/** As if the word had been known at its last review. */
export function scheduleKnownWord(
  house: House,
  userId: number,
  entryId: number,
  { intervalDays, dueInDays }: Record<'intervalDays' | 'dueInDays', number>,
): void {
  scheduleWords(house, userId, [entryId], dueInDays);
  // An interval of 10, due in -20 days, puts the last review 30 days back. The queue reckons the
  // interval from these two days, and would take an interval of 1 for a forgotten word.
  house.db
    .prepare('UPDATE word_review SET review_count = 1, reviewed_day = ? WHERE user_id = ? AND entry_id = ?')
    .run(businessDay(house.clock, dueInDays - intervalDays), userId, entryId);
}

export const reviewQueue = async (learner: Caller, query = {}): Promise<ReviewQueuePage> =>
  granted(await learner.get<ReviewQueuePage>('/workbook/learningReviewQueue', query));

/**
 * Returns the whole envelope, so that refusals can be examined too. By default each call has a new
 * token; pass one to repeat a submission.
 */
export const reviewWord = (
  learner: Caller,
  { entry_id, task_key, business_date }: Pick<ReviewQueueRow, 'entry_id' | 'task_key' | 'business_date'>,
  result: ReviewResult = 'known',
  client_token = newToken(),
): Promise<ApiEnvelope<ReviewReceipt>> =>
  learner.post('/workbook/learningReviewSubmit', {
    workbook_id: 0,
    entry_id,
    result,
    task_key,
    business_date,
    client_token,
  });
