/*
 * Checks over HTTP which books a learner finds on each shelf, and what joining, restarting,
 * collecting and choosing words do to them. Each test sets up its own library or test server and
 * acts through callers made by learner(), often one as the reader and one as the maker of a book.
 * Successful answers are unwrapped with granted, while expected refusals are read from the raw
 * answer by msg, or by a code of 0.
 */
import { expect, it } from 'vitest';
import type { StagePreview, WorkbookList } from '../../contract/vocabulary/workbook';
import { granted, newToken } from '../learning/testing';
import { readEditorsBooks } from '../people/editorsBooks';
import { type Caller, testServer } from '../testing';
import { dashboard, idsUpTo, library, makeBook, study } from './testLibrary';

const shelf = async (phone: Caller, path: string, query = {}) =>
  granted(await phone.get<WorkbookList>(`/workbook/${path}`, query));

/**
 * Keeps the order of the list, so the expectations below check the sorting as well.
 */
const titles = async (phone: Caller, path: string, query = {}) =>
  (await shelf(phone, path, query)).list.map(({ title }) => title);

it('lists the catalogue first, then the visible books of learners from the newest on', async () => {
  const { learner, first } = await library();
  const [phone, other] = [learner(), learner()];
  await makeBook(phone, { title: '自己的', category_primary: 'scene' });
  await makeBook(other, { title: '别人私密的' });
  await makeBook(other, { title: '别人公开的', is_public: 1, entry_ids: [1, 2] });
  await study(phone, first, [1, 4]);

  // The public book was made after the learner's own and so stands before it. The learner's own
  // book is listed though private, the other learner's private one is not.
  expect(await titles(phone, 'index', { keyword: '' })).toEqual(['first', 'second', '别人公开的', '自己的']);
  expect(await titles(phone, 'index', { owned_only: 1 })).toEqual(['自己的']);
  expect(await titles(phone, 'index', { primary_category: 'scene' })).toEqual(['自己的']);
  // Progress is 2 because words 1 and 4 of the book's eight were studied.
  expect((await shelf(phone, 'index')).list[0]).toMatchObject({ creator: null, user_state: { total: 8, progress: 2 } });
  // With one book a page, page 3 holds the third of the four titles above, while total still
  // counts the whole list.
  expect(await shelf(phone, 'index', { page: 3, page_size: 1 })).toMatchObject({
    total: 4,
    list: [{ source: 'user', item_total: 2, level_min: '', creator: { nickname: expect.any(String) } }],
  });
});

it('searches title and level as plain text in either case, and never the description', async () => {
  const phone = (await library()).learner();
  for (const title of ['100%记住', 'a_b [*]?', 'CAFÉ']) await makeBook(phone, { title, description: '早饭' });
  // The signs %, _, * and ? are wildcards in SQL patterns and would match too many titles if they
  // were not taken literally. The padded 'café' also checks trimming and the case of a letter
  // outside ASCII, which SQLite does not fold by itself.
  for (const [keyword, found] of Object.entries({
    '%': ['100%记住'],
    _: ['a_b [*]?'],
    '[*]': ['a_b [*]?'],
    '?': ['a_b [*]?'],
    ' café ': ['CAFÉ'],
    n5: ['first', 'second'],
    早饭: [],
  })) {
    // The second argument names the keyword in the message when one of the rounds fails.
    expect(await titles(phone, 'index', { keyword }), keyword).toEqual(found);
  }
});

it('goes back to the book before when the current one is quit, hidden or deleted, and keeps the progress', async () => {
  const { learner, first, second } = await library();
  const [phone, maker] = [learner(), learner()];
  const shared = await makeBook(maker, { title: 'shared', is_public: 1, entry_ids: [1] });
  const setPublic = (flag: number) => maker.post('/workbook/setVisibility', { workbook_id: shared, is_public: flag });
  for (const id of [first, second, shared]) await phone.post('/workbook/join', { workbook_id: id });
  await study(phone, second, [9]);
  // The book joined last comes first; studying the second one afterwards does not move it up.
  expect(await titles(phone, 'my', { status: 'joined' })).toEqual(['shared', 'second', 'first']);

  await setPublic(0);
  expect(await titles(phone, 'my')).toEqual(['second', 'first']);
  await setPublic(1);
  // Being visible again does not make the shared book the current one.
  expect((await dashboard(phone)).workbook?.id).toBe(second);
  await maker.post('/workbook/deleteCustom', { workbook_id: shared });
  await phone.post('/workbook/myQuit', { workbook_id: second });
  expect(await titles(phone, 'my')).toEqual(['first']);
  // A book that was quit can still be opened by its id. It counts no learner any more, but the
  // progress from word 9 is kept.
  expect((await dashboard(phone, { workbook_id: second })).workbook).toMatchObject({
    learn_user_count: 0,
    user_state: { is_joined: 0, progress: 1 },
  });
});

it('restarts only a finished book, once a token, and keeps diary and reviews', async () => {
  const { learner, clock, first, second } = await library();
  const phone = learner();
  // The same token is sent three times: too early, when the book is finished, and a day later.
  const request = { workbook_id: second, client_token: newToken() };
  await phone.post('/workbook/join', { workbook_id: first });
  await study(phone, second, [7, 8]);
  // Word 9 is still open, so the restart is refused. The refusal does not use up the token, which
  // works below once the word is learned.
  expect((await phone.post('/workbook/restartCompleted', request)).code).toBe(0);

  await study(phone, second, [9]);
  const receipt = granted(await phone.post('/workbook/restartCompleted', request));
  clock.pass({ days: 1 });
  expect(granted(await phone.post('/workbook/restartCompleted', request))).toEqual(receipt);
  // The new round starts from 0, yet the three words 7, 8 and 9 are still due for review.
  expect(await dashboard(phone)).toMatchObject({
    workbook: { id: second, user_state: { progress: 0, restart_generation: 1 } },
    today_plan: { need_review: 3 },
  });
  // A new token is a new attempt, and the restarted book is not finished.
  expect((await phone.post('/workbook/restartCompleted', { ...request, client_token: newToken() })).code).toBe(0);
});

it('lets a learner collect what its maker offers, and lists it while it can be seen', async () => {
  const { learner, first } = await library();
  const [phone, maker] = [learner(), learner()];
  const offered = await makeBook(maker, { title: 'offered', is_public: 1, allow_collect: 1 });
  const collect = (id: number, collected = 1, who = phone) =>
    who.post('/workbook/collectionSet', { workbook_id: id, collected });

  expect((await collect(await makeBook(maker, { is_public: 1 }))).msg).toBe('forbidden');
  // A private book is reported as not found, even though its maker allows collecting, so its
  // existence is not revealed.
  expect((await collect(await makeBook(maker, { allow_collect: 1 }))).msg).toBe('workbook_not_found');
  expect((await collect(offered, 1, maker)).msg).toBe('forbidden');
  // The offered book is collected twice: the second time gives the same answer and no second place
  // in the list.
  for (const id of [first, offered, offered])
    expect((await collect(id)).data).toEqual({ collection: { available: 1, can_collect: 1, is_collected: 1 } });
  expect(await titles(phone, 'collections')).toEqual(['offered', 'first']);

  await maker.post('/workbook/setVisibility', { workbook_id: offered, is_public: 0 });
  await collect(first, 0);
  // The offered book is gone because it is hidden, the first because it was taken out; total
  // leaves out the hidden one too.
  expect(await shelf(phone, 'collections')).toEqual({ list: [], total: 0 });
});

it('keeps the choice of a stage, of its own words only, and learns nothing by it', async () => {
  const phone = (await library()).learner();
  // The 23 words make two stages: 1 to 20, and 21 to 23.
  const stage = { workbook_id: await makeBook(phone, { entry_ids: idsUpTo(23) }), stage_no: 2 };
  const keep = (ids: number[]) => phone.post('/workbook/challengeSelectSubmit', { ...stage, selected_entry_ids: ids });
  // Word 20 belongs to the first stage, which is enough to refuse the whole choice.
  expect((await keep([20, 21])).msg).toBe('entry_not_in_workbook');
  granted(await keep([21, 23]));

  const { entries } = granted(await phone.get<StagePreview>('/workbook/challengeSelectPreview', stage));
  expect(entries.map((entry) => `${entry.entry_id}:${entry.selected}`)).toEqual(['21:1', '22:0', '23:1']);
  expect((await dashboard(phone, stage)).workbook?.user_state.progress).toBe(0);
  expect((await phone.get('/workbook/challengeSelectPreview', { ...stage, stage_no: 3 })).code).toBe(0);
});

it("ships a book for each level, and the editors' books with all their words and no invented learners", async () => {
  const phone = (await testServer({ shipped: true, samples: true })).learner();
  const { list } = await shelf(phone, 'index', { page_size: 100 });
  expect(list.slice(0, 5).map((book) => book.level_min)).toEqual(['N5', 'N4', 'N3', 'N2', 'N1']);
  // Learners' books are listed from the newest on, so the list is reversed to compare it with the
  // order in which readEditorsBooks gives them.
  expect(list.filter(({ source }) => source === 'user').reverse()).toMatchObject(
    readEditorsBooks().map(({ title, words }) => ({
      title,
      item_total: words.length,
      learn_user_count: 0,
      creator: { nickname: 'Varnelo 编辑部' },
    })),
  );
});
