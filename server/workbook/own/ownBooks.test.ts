/*
 * Tests the books that learners make, from creation to deletion, and the words that wait in them
 * for the dictionary. Requests go through the phone of a learner, as the app would send them.
 * Where a limit is too far off for requests, or the operator has to act, a test reaches into the
 * house directly. Most tests have a second learner, to show what one may do to the books of
 * another.
 */
import { existsSync } from 'node:fs';
import { encode } from 'fast-png';
import { expect, it, vi } from 'vitest';
import { testWord } from '../../dictionary/testWord';
import { answerQuestion, beginExercise, classicTask, granted, groupOf, passWords } from '../../learning/testing';
import { testServer } from '../../testing';
import { dashboard, idsUpTo, library, listed, makeBook, study } from '../testLibrary';
import { waitingWordCommands } from './commands';

/**
 * All share the reading ご, so a lookup by ご is ambiguous while 語2 names one entry.
 */
const wordsUpTo = (count: number) =>
  idsUpTo(count).map((id) => testWord({ id, headword: `語${id}`, kana: 'ご', gloss: `词${id}` }));

it('copies source books in their order, then the single words, each word once', async () => {
  const { learner, first, second } = await library();
  const phone = learner();
  const named = { workbook_id: await makeBook(phone, { source_workbook_ids: [second], entry_ids: [30, 8, 2, 30] }) };
  const before = (await dashboard(phone, named)).workbook!;
  // Of these two only 7 stays in the book, which is why the progress below is 1.
  await study(phone, named.workbook_id, [7, 8]);

  granted(await phone.post('/workbook/addEntries', { ...named, source_workbook_ids: [first], entry_ids: [40] }));
  // Sent twice on purpose: the second finds no word to delete and answers the same total, with
  // idempotent set.
  const remove = () => phone.post('/workbook/removeEntry', { ...named, entry_id: 8 });
  expect((await remove()).data).toEqual({ total: 10, idempotent: 0 });
  expect((await remove()).data).toEqual({ total: 10, idempotent: 1 });
  // Added words go to the end, so those of the first book stand behind 30 and 2, and the removal
  // of 8 moves none of the others.
  expect(await listed(phone, named)).toEqual([7, 9, 30, 2, 1, 3, 4, 5, 6, 40]);
  // Adding moves updatetime by one and the first removal by one more, even within the same second.
  // The second removal changes nothing and must not move it.
  expect((await dashboard(phone, named)).workbook).toMatchObject({
    updatetime: before.updatetime + 2,
    user_state: { total: 10, progress: 1 },
  });
});

it('refuses a book whole, with the code for what is wrong', async () => {
  const { learner, house } = await library();
  const [phone, other] = [learner(), learner()];
  // Entry 10,001 has to exist, or the case of the full book would end in entry_not_found, which is
  // checked before the room in the book.
  house.dictionary.replace(wordsUpTo(10_001));
  const [empty, secret, full] = [
    await makeBook(phone, {}),
    await makeBook(other, { entry_ids: [1] }),
    await makeBook(phone, { title: '万词' }),
  ];
  // A request may not carry so many single words, as 1001 are refused below. Exactly 10,000 fit,
  // so one more is over the limit.
  house.ownBooks.append(full, idsUpTo(10_000));

  // The first title is a space and a zero-width space: not an empty string, but nothing to see.
  for (const [code, fields] of [
    ['title_required', { title: ' \u200b' }],
    ['invalid_params', { title: '字'.repeat(21) }],
    ['invalid_params', { category_primary: 'other' }],
    ['entry_ids_too_many', { entry_ids: idsUpTo(1001) }],
    ['entry_not_found', { entry_ids: [1, 20_000] }],
    ['source_workbook_too_many', { source_workbook_ids: idsUpTo(11) }],
    ['source_workbook_not_found', { source_workbook_ids: [secret] }],
    ['source_workbook_empty', { source_workbook_ids: [empty] }],
    ['workbook_entries_limit_exceeded', { source_workbook_ids: [full], entry_ids: [10_001] }],
  ] as const) {
    expect((await phone.post('/workbook/create', { title: '词本', ...fields })).msg).toBe(code);
  }
  // A book may be created without words, but adding must bring at least one.
  expect((await phone.post('/workbook/addEntries', { workbook_id: empty })).msg).toBe('entry_ids_required');
  // Still the two books from the start: no refused request left one behind.
  expect((await phone.get('/workbook/index', { owned_only: 1 })).data).toMatchObject({ total: 2 });
});

it('keeps no more than 100,000 words of one learner, until a book is deleted', async () => {
  const { learner, house } = await library();
  const phone = learner();
  const full = await makeBook(phone, { entry_ids: [1] });
  // Sets only the count, which is what the limit adds up. The book has one real word, so a copy of
  // it would make 100,001.
  house.db.prepare('UPDATE workbook SET word_count = 100000 WHERE id = ?').run(full);
  const copy = () => phone.post('/workbook/create', { title: '词本', source_workbook_ids: [full] });
  expect((await copy()).msg).toContain('最多 10 万词');
  await phone.post('/workbook/deleteCustom', { workbook_id: full });
  // The sum takes in deleted books too, so there is room again only because deleting recounts the
  // emptied book.
  expect((await phone.post('/workbook/create', { title: '词本', entry_ids: [1] })).code).toBe(1);
});

it("lets nobody change another learner's book or one of the catalogue", async () => {
  const { learner, first } = await library();
  const [owner, other] = [learner(), learner()];
  const [open, secret] = [await makeBook(owner, { is_public: 1, entry_ids: [1] }), await makeBook(owner, {})];
  // One body with the fields for all five paths.
  const fields = { entry_id: 1, entry_ids: [2], is_public: 0, words: ['語3'] };
  for (const path of ['addEntries', 'removeEntry', 'setVisibility', 'deleteCustom', 'submitMissingWords']) {
    const answers = [open, first, secret].map((id) => other.post(`/workbook/${path}`, { workbook_id: id, ...fields }));
    // A book that the learner can see is forbidden, whether another learner's or the catalogue's.
    // A hidden one answers as if it did not exist.
    expect((await Promise.all(answers)).map(({ msg }) => msg)).toEqual([
      'forbidden',
      'forbidden',
      'workbook_not_found',
    ]);
  }
  // The requests asked to remove 1 and to add 2: neither has happened.
  expect(await listed(other, { workbook_id: open })).toEqual([1]);
});

it("takes only the learner's own picture as a cover, which goes with the book; a second delete succeeds too", async () => {
  const { learner, house } = await library();
  const [phone, other] = [learner(), learner()];
  const picture = await house.uploads.keep(
    phone.id,
    Buffer.from(encode({ width: 1, height: 1, data: new Uint8Array(4) })),
  );
  expect((await other.post('/workbook/create', { title: '词本', cover_image: picture.path })).code).toBe(0);
  // Given with its host, the address is kept as the bare path, as the check below shows.
  const named = { workbook_id: await makeBook(phone, { cover_image: `http://localhost${picture.path}` }) };
  // Discarding the upload must not take the picture from a book that uses it.
  await house.uploads.discard(phone.id, picture.id);
  expect((await dashboard(phone, named)).workbook?.cover_image).toBe(picture.path);
  expect(existsSync(house.uploads.placeOf(picture))).toBe(true);

  const remove = async () => (await phone.post('/workbook/deleteCustom', named)).data;
  // A book already marked as deleted ends the request early with the same answer, instead of
  // workbook_not_found.
  expect([await remove(), await remove()]).toEqual(Array(2).fill({ ...named, deleted: 1 }));
  expect((await phone.get('/workbook/current', named)).msg).toBe('workbook_not_found');
  expect(existsSync(house.uploads.placeOf(picture))).toBe(false);
});

it('ends the open tasks and exercises of all learners with a removed word, and can be studied down to one word', async () => {
  const { learner, house } = await testServer({ shipped: true });
  const [owner, other, done] = [learner(), learner(), learner()];
  const [cat, dog] = [house.dictionary.named('猫', 'ねこ')!.id, house.dictionary.named('犬', 'いぬ')!.id];
  const id = await makeBook(owner, { is_public: 1, entry_ids: [cat, dog] });
  // One learner is still at work and one has passed every word, to show that only what is open
  // gets cancelled.
  const [open, finished] = [await classicTask(other, id), await classicTask(done, id)];
  await passWords(house, done, finished);
  // With task_id 0 the exercise belongs to no task, so it must be ended for the removed word and
  // not along with the task.
  const free = granted(await beginExercise(other, { ...groupOf(open, [cat, dog]), task_id: 0 }));

  await owner.post('/workbook/removeEntry', { workbook_id: id, entry_id: dog });
  expect(house.tasks.get(other.id, open.task_id).status).toBe('cancelled');
  expect(house.tasks.get(done.id, finished.task_id).status).toBe('workbook_completed');
  expect((await answerQuestion(house, other, free.session_id, 1)).msg).toBe('session_not_ongoing');

  // The book is down to 猫 alone, and a task of one word must still be completed.
  const next = await classicTask(other, id);
  await passWords(house, other, next);
  expect((await dashboard(other, { workbook_id: id })).workbook?.user_state).toMatchObject({ total: 1, progress: 1 });
});

it('lets ten thousand missing words of a learner wait, in however many books', async () => {
  const { learner, house } = await library();
  const [phone, other] = [learner(), learner()];
  const missing = idsUpTo(6000).map((id) => `無${id}`);
  const submit = async (from: typeof phone, title: string) =>
    house.waitingWords.submit(from.id, await makeBook(from, { title }), missing);
  await submit(phone, '一');
  // The limit counts a word once for each book: 6000 wait already, so 4000 of the same words fit
  // and 2000 fail.
  expect(await submit(phone, '二')).toEqual({ added_count: 0, pending_count: 4000, failed_count: 2000 });
  // Another learner has a limit of their own.
  expect(await submit(other, '三')).toMatchObject({ failed_count: 0 });
});

it('lets missing words wait until the dictionary gains them, or the operator links or rejects them', async () => {
  const { learner, house } = await library();
  const phone = learner();
  const named = { workbook_id: await makeBook(phone, {}) };
  // All seven are counted: 語1 is added at once, 語46 counts twice among the four pending, and the
  // overlong and the blank one fail.
  const words = ['語1', '語46', '語46', 'ごに', 'でたらめ', '長'.repeat(41), ' '];
  expect((await phone.post('/workbook/submitMissingWords', { ...named, words })).data).toEqual({
    added_count: 1,
    pending_count: 4,
    failed_count: 2,
  });

  // Brings entry 46 and drops entry 1. 語46 thereby stops waiting by itself, which leaves two words
  // for the operator.
  house.dictionary.replace(wordsUpTo(46).slice(1));
  const [misspelt, nonsense] = house.waitingWords.all().map(({ id }) => String(id));
  vi.spyOn(console, 'log').mockImplementation(() => {});
  // The command throws before it returns a promise, hence the plain toThrow. ご is the reading of
  // every entry, so it names none.
  expect(() => waitingWordCommands['words link']!.run(house, misspelt!, 'ご')).toThrow('no single entry');
  await waitingWordCommands['words link']!.run(house, misspelt!, '語2');
  await waitingWordCommands['words reject']!.run(house, nonsense!);
  expect(house.waitingWords.all()).toEqual([]);
  // The first word has left the dictionary meanwhile.
  expect(await listed(phone, named)).toEqual([46, 2]);
  expect((await dashboard(phone, named)).workbook?.item_total).toBe(2);
});
