/*
 * Builds test data for the learning code: a storage with a login, words, and one task both as a
 * raw answer and in the app's own form. `readyTask` sends the raw answer through
 * `normalizeLearningTask`, so tests work with what the app itself would make of it.
 */
import { getBusinessDate } from '../../../contract/businessDate';
import { createFakePhone } from '../../../platform/fake/fakePlatform';
import type { KeyValueStore } from '../../../platform/platform';
import type { ClassicWord } from './groups/classicWord';
import { type LearningTask, normalizeLearningTask } from './task/learningTask';

/** The storage of a phone on which learner 7 is logged in. */
export function learnerStorage(token = 'token-1'): KeyValueStore {
  const { storage } = createFakePhone().platform;
  storage.set('token', token);
  storage.set('userInfo', { id: 7 });
  return storage;
}

/**
 * Starts at 1: `idsUpTo(3)` gives [1, 2, 3].
 */
export const idsUpTo = (count: number): number[] => Array.from({ length: count }, (_, at) => at + 1);

export const wordsOf = (ids: number[], wellKnown: number[] = []): ClassicWord[] =>
  ids.map((id) => ({ id, word: `語${id}`, fam: wellKnown.includes(id) ? 3 : 0, learned: false }));

/** Task 345 of wordbook 12, as the server sends it. */
export const taskAnswer = (ids = idsUpTo(12), changes: object = {}) => ({
  task_id: 345,
  workbook_id: 12,
  mode: 'classic',
  task_type: 'daily',
  status: 'ready',
  business_date: getBusinessDate(),
  restart_generation: 0,
  classic_question_version: 3,
  entry_ids: ids,
  remaining_entry_ids: ids,
  task_count: ids.length,
  daily_goal: 30,
  learned_today: 0,
  remaining_today: 30,
  unlearned_count: 500,
  ...changes,
});

/**
 * Changes are made to the raw answer, so `{ daily_goal: 10 }` replaces the 30 before normalizing.
 */
export const readyTask = (ids?: number[], changes?: object): LearningTask =>
  normalizeLearningTask(taskAnswer(ids, changes));
