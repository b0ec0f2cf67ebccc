/*
 * Checks the workbook requests from joining to restarting: which book is current, who may see it,
 * how its words are paged and ordered, and how progress is counted where two books share words.
 * Each test builds its own `library`, acts through learners' requests and reads the result back
 * from the dashboard or the word list. A few reach past the requests into `house`, to edit the
 * catalogue, move the clock or change the database.
 */
import { expect, it } from 'vitest';
import { openDatabase } from '../database/database';
import { catalogueBook, ownBook } from '../learning/testing';
import { book, dashboard, idsUpTo, library, listed, study } from './testLibrary';
import { Workbooks } from './workbooks';

it('makes the book that was joined last the current one, and counts each member once', async () => {
  const { learner, house, first, second } = await library();
  const [phone, other] = [learner(), learner()];
  expect(await dashboard(phone)).toMatchObject({ has_selected: 0, workbook: null, today_plan: { new_total: 0 } });
  // The third join meets the row of the first one and only raises its recency: `first` has 1,
  // `second` 2, then `first` 3. So `first` is current again and still has one membership for this
  // learner.
  for (const id of [first, second, first]) await phone.post('/workbook/join', { workbook_id: id });
  await other.post('/workbook/join', { workbook_id: first });

  // The goal of 30 is more than the book holds, so the plan offers its 8 words. The two learners
  // are `phone` and `other`.
  expect(await dashboard(phone)).toMatchObject({
    has_selected: 1,
    workbook: { id: first, level_min: 'N5', item_total: 8, learn_user_count: 2, user_state: { is_joined: 1 } },
    today_plan: { new_learn_goal: 30, new_total: 8 },
  });
  // Naming a book shows it without making it current: the next request, whose id is empty, gets
  // `first` again.
  expect((await dashboard(phone, { workbook_id: second })).today_plan.new_total).toBe(3);
  expect((await dashboard(phone, { workbook_id: '' })).workbook?.id).toBe(first);
  house.db.prepare('DELETE FROM user WHERE id = ?').run(other.id);
  expect((await dashboard(phone)).workbook?.learn_user_count).toBe(1);
});

it('hides a private book from everybody but its owner, on every path', async () => {
  const { learner, house } = await library();
  const [owner, other] = [learner(), learner()];
  const named = { workbook_id: ownBook(house, owner.id, [1, 2]) };
  expect((await dashboard(owner, named)).workbook).toMatchObject({ source: 'user', is_owner: 1, chapters: [] });

  // One body serves all five paths, so it carries the fields of each, and the answer turns on the
  // book alone.
  const asked = { ...named, mode: 'speed', client_token: 'a_long_token', entry_ids: [1], excluded_entry_ids: [] };
  const posts = ['join', 'todaySelectionSave', 'learningTaskCreate', 'learningTaskPrepare', 'classicPracticeCreate'];
  const answers = [
    await other.get('/workbook/current', named),
    await other.get('/workbook/entries', named),
    await study(other, named.workbook_id, [1]),
    ...(await Promise.all(posts.map((path) => other.post(`/workbook/${path}`, asked)))),
  ];
  // All eight answers must carry the one message that `visible` throws for a book that doesn't
  // exist, so that a stranger can't learn that the id is taken.
  expect(new Set(answers.map(({ msg }) => msg))).toEqual(new Set(['workbook_not_found']));
});

it('keeps ids and progress when the catalogue is edited, and moves the time of edited books alone', async () => {
  const { learner, house, clock, first, second } = await library();
  const phone = learner();
  for (const id of [first, second]) await phone.post('/workbook/join', { workbook_id: id });
  await study(phone, first, [1, 2]);
  // This is `second`, which was joined last; the words studied above belong to `first`.
  const before = (await dashboard(phone)).workbook!;

  clock.pass({ minutes: 1 });
  // `second` changes its place but not its words, so it must come back exactly as before, time
  // included. `first` is edited here, a minute after it was made.
  house.catalogue.replace([book('new', [9]), book('second', [7, 8, 9]), book('first', [2, 3, 99])]);
  expect((await dashboard(phone)).workbook).toEqual(before);
  // With `second` gone, `first` becomes current. Its time is that of the edit above, 60 seconds
  // on, as this replacement leaves it unchanged. Word 99 is not in the dictionary, so the total is
  // 2; of words 2 and 3 only 2 was studied.
  house.catalogue.replace([book('first', [2, 3, 99])]);
  expect((await dashboard(phone)).workbook).toMatchObject({
    id: first,
    updatetime: before.updatetime + 60,
    user_state: { total: 2, progress: 1 },
  });
});

it('lists words by page, chapter, stage and selection, and unlearned ones first for a round', async () => {
  const { learner, house, first } = await library();
  const phone = learner();
  await phone.post('/workbook/join', { workbook_id: first });
  await study(phone, first, [1, 4]);
  // Without chapters its stages are runs of twenty, so stage 3 holds words 41 to 45. It doesn't
  // become current: cases that name no book still read `first`.
  const own = ownBook(house, phone.id, idsUpTo(45));
  // A chapter round puts the learned word 4 last, while a stage keeps the book's order, with the
  // learned word 1 in front. `first` has two chapters, hence nothing in stage 3. Of the provided
  // ids, 9 is dropped because it is not in `first`.
  const cases: [query: object, ids: number[]][] = [
    [{ page: 2, page_size: 3 }, [4, 5, 6]],
    [{ chapter_id: 2, source: 'chapter' }, [5, 6, 7, 8, 4]],
    [{ stage_no: 1, chapter_id: '' }, [1, 2, 3]],
    [{ stage_no: 3 }, []],
    [{ workbook_id: own, stage_no: 3 }, idsUpTo(5, 41)],
    [{ entry_ids: '8,4,9,1', source: 'workbook', order: 'provided' }, [8, 4, 1]],
    [{ filter: 'unlearned', page_size: 500 }, [2, 3, 5, 6, 7, 8]],
  ];
  for (const [query, ids] of cases) expect(await listed(phone, query), JSON.stringify(query)).toEqual(ids);
  // The page size cuts the list alone: `total` counts the whole book, and `filtered_total` the 6
  // words left without 1 and 4.
  expect((await phone.get('/workbook/entries', { filter: 'unlearned', page_size: 1 })).data).toMatchObject({
    list: [{ entry_id: 2, headword: '語2', primary_gloss: '词2', user_entry_state: { familiarity: 0 } }],
    total: 8,
    filtered_total: 6,
  });
});

it('gives each learner a shuffle of their own, which stays while words are learned', async () => {
  const { learner, house } = await library();
  house.catalogue.replace([book('large', idsUpTo(45))]);
  const large = catalogueBook(house, 'large');
  const [phone, other] = [learner(), learner()];
  // A page of 50 holds all 45 words, so whole orders can be compared.
  const query = { workbook_id: large, filter: 'unlearned', page_size: 50 };
  await phone.post('/study_setting/save', { sort_order: 'random' });

  const order = await listed(phone, query);
  expect(order).not.toEqual(idsUpTo(45));
  expect(order).not.toEqual(await listed(other, { ...query, order: 'shuffle' }));
  await study(phone, large, order.slice(0, 5));
  // Dropping the five learned words must leave the rest as they stood; a shuffle drawn anew for
  // each request would fail here.
  expect(await listed(phone, query)).toEqual(order.slice(5));
});

it('counts a word once in each book, and once in the diary of first times and the reviews', async () => {
  const { learner, house, clock, first, second } = await library();
  const phone = learner();
  for (const id of [first, first, second]) await study(phone, id, [7, 8]);
  // The other is not in this book.
  expect((await study(phone, second, [8, 1])).data).toEqual({ saved_count: 1, failed_count: 1 });

  const diary = house.db.prepare(`SELECT SUM(amount) FROM study_event WHERE kind = ?`).pluck();
  // Words 7 and 8 in two books make 4 first times, but only 2 different words, however often they
  // are saved.
  expect([diary.get('learned'), diary.get('words')]).toEqual([4, 2]);
  expect(await dashboard(phone, { workbook_id: first })).toMatchObject({
    workbook: { user_state: { progress: 2 }, chapters: [{ learned: 0 }, { learned: 2, total: 5 }] },
    today_plan: { new_done: 2, need_review: 0 },
  });
  // On the next day both words are due, and they count as 2 reviews although they were learned in
  // two books.
  clock.pass({ days: 1 });
  expect(await dashboard(phone, { workbook_id: second })).toMatchObject({
    workbook: { user_state: { progress: 2 } },
    today_plan: { new_done: 0, need_review: 2 },
  });
});

it('counts words known from another book as progress, but not as work of today, where the learner wishes so', async () => {
  const { learner, first, second } = await library();
  const phone = learner();
  await study(phone, first, [7, 8]);
  await phone.post('/study_setting/save', { filter_mode: 1 });
  // Words 7 and 8 count as progress here too, which leaves only 9 as new.
  expect(await dashboard(phone, { workbook_id: second })).toMatchObject({
    workbook: { user_state: { progress: 2 } },
    today_plan: { new_done: 0, new_total: 1 },
  });
});

it('offers every word of a book that is begun anew, also those known from another', async () => {
  const { learner, first, second } = await library();
  const phone = learner();
  await phone.post('/study_setting/save', { filter_mode: 1, sort_order: 'asc' });
  await study(phone, first, [7, 8]);
  await study(phone, second, [9]);
  await phone.post('/workbook/restartCompleted', { workbook_id: second, client_token: 'restart_1' });
  expect(await dashboard(phone)).toMatchObject({ workbook: { id: second, user_state: { progress: 0 } } });
  // By now 7 and 8 are known from `first` and 9 from this book. The filter mode would otherwise
  // leave out 7 and 8, but after the restart all three are offered.
  expect(await listed(phone, { workbook_id: second, filter: 'unlearned' })).toEqual([7, 8, 9]);
});

it('has the words and chapters of books that were made before their contents were listed', async () => {
  const { learner, house, first } = await library();
  const own = ownBook(house, learner().id, [9, 99, 2]);
  // Takes the database back to the state before this migration, so that opening a copy of it runs
  // the migration again and has to fill the lists from the stored words.
  house.db.exec(`DROP TABLE workbook_contents; DELETE FROM migration WHERE name = '130_book_contents.sql'`);
  const workbooks = new Workbooks(openDatabase(house.db.serialize()));
  // The order of the book stays, 9 before 2, and 99 is left out.
  expect(workbooks.words(own)).toEqual([9, 2]);
  expect(workbooks.stages(first)).toEqual([
    [1, 2, 3],
    [4, 5, 6, 7, 8],
  ]);
});
