/*
 * Runs the training routes against a whole server in memory, with requests sent as a phone would
 * send them. Batches are checked through the receipt and then through the stores of the house, to
 * see what was written and what was left alone. The walkman tests ask for playlists and compare
 * ids, moving the test clock where a word must fall due. Each test builds its own library, so no
 * state passes between them.
 */
import { describe, expect, test } from 'vitest';
import type { WalkmanEntry } from '../../contract/vocabulary/training';
import { granted, ownBook } from '../learning/testing';
import { reviewQueue, reviewWord } from '../review/testing';
import type { Caller } from '../testing';
import { dashboard, idsUpTo, library, study } from '../workbook/testLibrary';

const known = (id: number) => ({ entry_id: id, familiarity: 3, mark_type: 'known' });
const unknown = (id: number) => ({ entry_id: id, familiarity: 0, mark_type: 'unknown' });

/**
 * Valid but for the items. Fields given by a test come last and win, and one set to undefined
 * vanishes from the JSON, which is how a missing token is sent.
 */
const save = (phone: Caller, fields: object) =>
  phone.post('/workbook/batchSaveEntryState', {
    account_key: 'whoever',
    client_token: 'train_1_abc',
    workbook_id: 0,
    training_kind: 'spell',
    ...fields,
  });

describe('a batch of training results', () => {
  test('sets how well words are known, once, and leaves the plan alone', async () => {
    const { learner, house, first } = await library();
    const me = learner();
    await me.post('/workbook/join', { workbook_id: first });
    // Both words start at 5, so that a known word which must not sink and an unknown one which
    // must fall to 0 can be told apart.
    for (const id of [2, 3]) house.wordStates.set(me.id, id, { familiarity: 5, mark_type: 'simple' });
    const batch = {
      workbook_id: first,
      training_kind: 'dictation',
      items: [known(1), known(2), unknown(3), unknown(40)],
    };

    const receipt = await save(me, batch);
    expect(receipt.data).toEqual({ saved_count: 4, failed_count: 0 });
    // The same token with the same content gets the first receipt again. The counts further down
    // show that nothing was booked twice.
    expect(await save(me, batch)).toEqual(receipt);

    expect([1, 2, 3].map((id) => house.wordStates.of(me.id, id))).toEqual([
      { familiarity: 3, mark_type: 'known' },
      { familiarity: 5, mark_type: 'known' },
      { familiarity: 0, mark_type: 'unknown' },
    ]);
    // Word 40 is not in the first book, so it is filed under no book although the batch names one.
    expect(house.wrongWords.list(me.id, 'active', { limit: 9, offset: 0 }).list).toMatchObject([
      { entry_id: 40, wrong_count: 1, book_name: '' },
      { entry_id: 3, wrong_count: 1, book_name: 'first' },
    ]);
    // One for each item, right or wrong; a second booking would make it 8.
    expect(house.studyEvents.sum(me.id, 'dictations')).toBe(4);
    expect(await dashboard(me)).toMatchObject({
      today_plan: { new_learn: 0, review_total: 0 },
      workbook: { user_state: { progress: 0 } },
    });
    expect(house.studyDays.streak(me.id)).toBe(0);
    // A token stands for one content: with other items it is refused, not answered with the old
    // receipt.
    expect((await save(me, { ...batch, items: [known(3)] })).msg).toBe('training_client_token_conflict');
  });

  // Empty text and null are read as 0, while 987654 stays as sent; neither keeps the batch from
  // being saved.
  test.each([987_654, '', null])('is saved with the book %j', async (bookId) => {
    const { learner } = await library();
    expect((await save(learner(), { workbook_id: bookId, items: [unknown(1)] })).code).toBe(1);
  });

  // For flashcards 501 items break the limit and 500 pass it, so the latter fail only later, at a
  // word that the dictionary lacks.
  test.each([
    ['items_required', { items: [] }],
    ['items_too_many', { items: idsUpTo(201).map(known) }],
    ['items_too_many', { items: idsUpTo(501).map(known), training_kind: 'flashcard' }],
    ['training_entry_not_found', { items: idsUpTo(500).map(known), training_kind: 'flashcard' }],
    ['training_kind_invalid', { training_kind: 'constructor' }],
    ['training_item_invalid', { items: [known(1), { ...known(2), mark_type: 'simple' }] }],
    ['training_item_invalid', { items: [known(1), null] }],
    ['training_entry_duplicate', { items: [known(1), unknown(1)] }],
    ['training_submission_invalid', { items: 'all' }],
    ['training_submission_invalid', { client_token: undefined }],
    ['training_submission_invalid', { client_token: undefined, training_kind: undefined }],
  ])('is refused whole with %s (%#)', async (msg, fields) => {
    const { learner, house } = await library();
    const me = learner();
    expect(await save(me, { items: [known(1)], ...fields })).toMatchObject({ code: 0, msg });
    // With the 500 flashcards, word 1 is raised before the missing word is met. Its empty mark
    // shows that this was undone.
    expect(house.wordStates.of(me.id, 1).mark_type).toBe('');
  });
});

test('only a mode that exists can be started', async () => {
  const me = (await library()).learner();
  const start = async (mode: string) => (await me.post('/workbook/vocabModeStart', { mode })).code;
  expect([await start('flashcard'), await start('karaoke')]).toEqual([1, 0]);
});

describe('the walkman', () => {
  const playlist = async (phone: Caller, range: string, bookId: number) => {
    // The book goes out as text, and start_index is a field that the route's schema does not name.
    const request = { workbook_id: String(bookId), range, playlist_size: 15, start_index: 0 };
    return granted(await phone.post<{ entries: WalkmanEntry[] }>('/workbook/walkmanSessionCreate', request)).entries;
  };
  const idsOf = async (...asked: Parameters<typeof playlist>) => (await playlist(...asked)).map(({ id }) => id);

  test('plays in each range the words that its figure counts', async () => {
    const { learner, house, clock, first } = await library();
    const me = learner();
    await me.post('/study_setting/save', { daily_goal: 4, sort_order: 'asc' });
    await me.post('/workbook/join', { workbook_id: first });
    await study(me, first, [1, 2]);
    clock.pass({ days: 1 });
    await study(me, first, [8]);
    house.favorites.toggle(me.id, 30);
    house.wrongWords.add(me.id, 31);

    const ranges = ['today', 'review', 'newwords', 'wrong', 'all'];
    // Today holds word 8, already learned, and three new ones to fill the goal of 4. Words 1 and
    // 2, learned the day before, are due for review.
    expect(await Promise.all(ranges.map((range) => idsOf(me, range, first)))).toEqual([
      [8, 3, 4, 5],
      [1, 2],
      [30],
      [31],
      idsUpTo(8),
    ]);
    const [entry] = await playlist(me, 'wrong', first);
    expect(entry).toMatchObject({ headword: '語31', primary_gloss: '词31', level: expect.stringMatching(/^(N\d)?$/) });
    expect(entry).not.toHaveProperty('jlpt_level');
  });

  test("keeps a word among today's reviews when it has been reviewed", async () => {
    const { learner, clock, first } = await library();
    const me = learner();
    await study(me, first, [1, 2, 3]);
    clock.pass({ days: 1 });
    const { list } = await reviewQueue(me);
    await reviewWord(me, list[1]!, 'known');
    await reviewWord(me, list[2]!, 'unknown');
    // Reviewed words come first, then those still due. Word 3 was not known, and even if it is due
    // again it appears once.
    expect(await idsOf(me, 'review', first)).toEqual([2, 3, 1]);
  });

  test('goes on behind a playlist that was heard to its end, and wraps round', async () => {
    const { learner, house } = await library();
    const me = learner();
    const book = ownBook(house, me.id, idsUpTo(20));
    const played = (id: number) =>
      me.post('/workbook/walkmanSessionSubmit', { workbook_id: '', entry_id: String(id), familiarity: 1 });

    await idsOf(me, 'all', book);
    // The first playlist was never reported as heard, so the second begins at the same place.
    expect(await idsOf(me, 'all', book)).toEqual(idsUpTo(15));
    await played(15);
    await played(15);
    // Hearing 15 to the end moves the start to 15, and the second report sets the same value
    // again. The next list takes 16 to 20, then wraps to 1 to 10.
    expect(await idsOf(me, 'all', book)).toEqual([...idsUpTo(5, 16), ...idsUpTo(10)]);
    await played(10);
    // The stored start is now 15 + 15 = 30, and 30 % 20 = 10 leads to the eleventh word.
    expect((await idsOf(me, 'all', book))[0]).toBe(11);
    // The familiarity sent along with the played word is not stored.
    expect(house.wordStates.of(me.id, 15).familiarity).toBe(0);
  });
});
