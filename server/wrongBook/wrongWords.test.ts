/*
 * Plays learners' phones against the error book's routes, each test on a library of its own. Wrong
 * answers go in directly through house.wrongWords.add; the lists read back over HTTP show what
 * became of them.
 */
import { expect, it } from 'vitest';
import type { WrongWordList } from '../../contract/vocabulary/workbook';
import { granted } from '../learning/testing';
import type { Caller } from '../testing';
import { library, makeBook } from '../workbook/testLibrary';

const errorsOf = async (phone: Caller, query = {}) =>
  granted(await phone.get<WrongWordList>('/wrong/book/list', query));

it('lists each error word once, the latest first, with figures over all pages', async () => {
  const { learner, house, clock, first, second } = await library();
  const phone = learner();
  const gone = await makeBook(phone, { entry_ids: [2] });
  house.wrongWords.add(phone.id, 7, first);
  house.wrongWords.add(phone.id, 2, gone);
  clock.pass({ days: 1 });
  house.wrongWords.add(phone.id, 3, first);
  clock.pass({ minutes: 1 });
  house.wrongWords.add(phone.id, 7, second);
  // The row of word 2 outlives its book: the title is no longer found, and book_name falls to ''.
  await phone.post('/workbook/deleteCustom', { workbook_id: gone });

  // Word 7 keeps one row with count 2 and its first day in active_since, so only word 3 is new
  // today; the wrong answers are 2 + 1 + 1 = 4.
  expect(await errorsOf(phone, { page_size: 1, status: 'active', question_type: 'vocab' })).toMatchObject({
    list: [{ entry_id: 7, headword: '語7', primary_gloss: '词7', book_name: 'second', wrong_count: 2 }],
    total: 3,
    stats: { total: 3, today_new: 1, total_wrong: 4 },
  });
  expect((await errorsOf(phone, { page_size: 500 })).list.map((row) => row.book_name)).toEqual(['second', 'first', '']);
});

it("deletes any number of ids, but only the caller's rows", async () => {
  const { learner, house } = await library();
  const [phone, other] = [learner(), learner()];
  for (const { id } of [phone, other]) house.wrongWords.add(id, 1);
  // About 229 kB as JSON, under the route's bodyLimit of 262,144 bytes; the SQL takes all ids as a
  // single parameter.
  const ids = Array.from({ length: 40_000 }, (_, index) => index + 1);
  expect((await phone.post('/wrong/book/batchDelete', { ids })).data).toEqual({ deleted_count: 1 });
  expect([(await errorsOf(phone)).total, (await errorsOf(other)).total]).toEqual([0, 1]);
});

it("clears the caller's own word, as often as asked, until its next wrong answer", async () => {
  const { learner, house } = await library();
  const [phone, other] = [learner(), learner()];
  house.wrongWords.add(phone.id, 1);
  const { id } = (await errorsOf(phone)).list[0]!;
  expect((await other.post('/wrong/book/resolve', { id })).code).toBe(0);
  expect((await errorsOf(phone)).total).toBe(1);

  // The second call still matches, as resolve's UPDATE asks for id and owner, not for status.
  for (let time = 0; time < 2; time += 1) granted(await phone.post('/wrong/book/resolve', { id }));
  expect([(await errorsOf(phone)).total, (await errorsOf(phone, { status: 'cleared' })).total]).toEqual([0, 1]);
  // Clearing kept the row, so add raises its count from 1 to 2 under the same id.
  house.wrongWords.add(phone.id, 1);
  expect((await errorsOf(phone)).list).toMatchObject([{ id, wrong_count: 2 }]);
});
