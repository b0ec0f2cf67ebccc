import { expect, it } from 'vitest';
import { catalogueBook, classicTask, granted, groupOf, newToken, passWords } from '../learning/testing';
import { firstWords, reviewQueue, reviewWord, scheduleWords } from '../review/testing';
import { testServer } from '../testing';
import { removeLeftovers } from './leftovers';

const TABLES = [
  'usage_event',
  'receipt',
  'exercise_session',
  'exercise_question',
  'prepared_group',
  'task_preparation',
];

it('removes after four weeks what nobody will read any more, and nothing that was learned', async () => {
  const { house, learner, clock } = await testServer({ shipped: true });
  const me = learner();
  const bookId = catalogueBook(house, 'n5');
  granted(await me.post('/workbook/join', { workbook_id: bookId }));
  const task = await classicTask(me, bookId);
  await passWords(house, me, task, task.entry_ids.slice(0, 1));
  const group = { ...groupOf(task, task.entry_ids.slice(1, 2)), preparation_token: newToken() };
  granted(await me.post('/workbook/classicPracticePrepare', group));
  scheduleWords(house, me.id, firstWords(house, 1));
  granted(await reviewWord(me, (await reviewQueue(me)).list[0]!));
  const slice = { event_id: 'e', event_name: 'listen_play_slice', occurred_at: 0, duration_ms: 1000 };
  await me.post('/analytics/batch', { events: [slice] });

  const rows = (table: string) => house.db.prepare(`SELECT COUNT(*) FROM ${table}`).pluck().get();
  const kept = ['learned_word', 'word_review', 'study_event', 'learning_task'].map((table) => [table, rows(table)]);
  clock.pass({ days: 28 });
  removeLeftovers(house.db, clock);
  expect(TABLES.filter((table) => rows(table) === 0)).toEqual([]);
  clock.pass({ days: 1 });
  removeLeftovers(house.db, clock);
  expect(TABLES.filter((table) => rows(table) !== 0)).toEqual([]);
  for (const [table, count] of kept) expect(rows(table as string)).toBe(count);
});
