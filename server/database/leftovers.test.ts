/*
 * Fills the tables through the server's own requests, then checks the two ways in which rows
 * leave: by age, with a clock moved forward, and by number, when one learner begins too many
 * exercises. Both tests also look at what must stay, namely the records of learning and the rows
 * of another learner.
 */
import { expect, it } from 'vitest';
import { beginExercise, catalogueBook, classicTask, granted, groupOf, newToken, passWords } from '../learning/testing';
import { firstWords, reviewQueue, reviewWord, scheduleWords } from '../review/testing';
import { testServer, type TestLearner } from '../testing';
import { removeLeftovers } from './leftovers';

/**
 * Wider than the list in `removeLeftovers`: `exercise_question` and `pk_battle` are not named
 * there, and must go along with their sessions and players.
 */
const TABLES = [
  'usage_event',
  'receipt',
  'exercise_session',
  'exercise_question',
  'prepared_group',
  'task_preparation',
  'pk_battle',
];

it('removes after four weeks what nobody will read any more, and nothing that was learned', async () => {
  const { house, learner, clock } = await testServer({ shipped: true });
  const me = learner();
  const bookId = catalogueBook(house, 'n5');
  granted(await me.post('/workbook/join', { workbook_id: bookId }));
  const task = await classicTask(me, bookId);
  await passWords(house, me, task, task.entry_ids.slice(0, 1));
  const next = groupOf(task, task.entry_ids.slice(1, 2));
  const group = { ...next, preparation_token: newToken() };
  granted(await beginExercise(me, next));
  granted(await me.post('/workbook/classicPracticePrepare', group));
  scheduleWords(house, me.id, firstWords(house, 1));
  granted(await reviewWord(me, (await reviewQueue(me)).list[0]!));
  const slice = { event_id: 'e', event_name: 'listen_play_slice', occurred_at: 0, duration_ms: 1000 };
  await me.post('/analytics/batch', { events: [slice] });
  granted(await me.post('/pk/matchCreate', { mode: 'ai', match_mode: 'ranked' }));

  const rows = (table: string) => house.db.prepare(`SELECT COUNT(*) FROM ${table}`).pluck().get();
  const kept = ['learned_word', 'word_review', 'study_event', 'learning_task'].map((table) => [table, rows(table)]);
  // The limits are compared with `<`, so this is the last day on which all is kept: a row of day 0
  // is not older than day 28 - 28 = 0. One day later the limit is day 1, and it goes.
  clock.pass({ days: 28 });
  await removeLeftovers(house.db, clock);
  // Filtered to names, so that a failure tells which table was emptied too early.
  expect(TABLES.filter((table) => rows(table) === 0)).toEqual([]);
  clock.pass({ days: 1 });
  await removeLeftovers(house.db, clock);
  expect(TABLES.filter((table) => rows(table) !== 0)).toEqual([]);
  for (const [table, count] of kept) expect(rows(table as string)).toBe(count);
});

it('keeps of one learner the newest twenty exercises that were begun and never finished', async () => {
  const { house, learner } = await testServer({ shipped: true });
  const [me, other] = [learner(), learner()];
  const bookId = catalogueBook(house, 'n5');
  const begin = async (from: TestLearner) => {
    const group = { workbook_id: bookId, entry_ids: house.workbooks.words(bookId).slice(0, 1) };
    granted(await from.post('/workbook/classicPracticePrepare', { ...group, preparation_token: newToken() }));
    return granted(await beginExercise(from, group)).session_id;
  };
  await begin(other);
  const sessions: number[] = [];
  for (let count = 0; count < 22; count += 1) sessions.push(await begin(me));
  const kept = (table: string, column: string) =>
    house.db.prepare(`SELECT ${column} FROM ${table} WHERE user_id = ? ORDER BY 1`).pluck().all(me.id);
  // Of 22 begun, the two oldest leave and 20 stay. Comparing ids shows that the newest were kept,
  // which a count would not.
  expect(kept('exercise_session', 'id')).toEqual(sessions.slice(2));
  expect(kept('prepared_group', 'rowid')).toHaveLength(20);
  // Her 20 and the one of the other learner, whose exercise is the oldest of all: the limit counts
  // for each learner alone.
  expect(house.db.prepare('SELECT COUNT(*) FROM exercise_session').pluck().get()).toBe(21);
});
