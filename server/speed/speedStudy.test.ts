/*
 * Plays speed study through the API on a test server and then looks into the house behind it: word
 * states, schedules, favourites and the count of learned words. Each test starts from speedRound,
 * whose book has 20 words and whose task takes the first 10 of them. The tests cover how a round
 * is cut into groups, what a judgement changes, what may happen meanwhile without losing it, and
 * which batches are refused whole.
 */
import { expect, it } from 'vitest';
import type { FavoriteToggleAnswer } from '../../contract/favorite';
import type { LearningTaskRecord } from '../../contract/vocabulary/learning';
import type { SpeedGroupAnswer, SpeedSessionAnswer, SpeedSubmitReceipt } from '../../contract/vocabulary/speed';
import { catalogueBook, classicTask, granted, newToken, ownBook, passWords, restartBook } from '../learning/testing';
import { reviewQueue, reviewWord, scheduleWords } from '../review/testing';
import { type Caller, testServer } from '../testing';

/**
 * The two judgements differ in every field, so a mix-up between words of one batch shows.
 */
const known = (entry_id: number) => ({ entry_id, mark_type: 'simple', is_star: 0, familiarity: 3 });
const unknown = (entry_id: number) => ({ entry_id, mark_type: 'newword', is_star: 1, familiarity: 0 });

async function speedRound() {
  const server = await testServer({ shipped: true });
  const { house } = server;
  const me = server.learner();
  const words = house.workbooks.words(catalogueBook(house, 'n5')).slice(0, 20);
  const bookId = ownBook(house, me.id, words);
  house.workbooks.join(me.id, bookId);
  // Saved before the task is made, which then holds words 0 to 9; words 10 to 19 are in the book
  // but not in the task.
  granted(await me.post('/study_setting/save', { daily_goal: 10, sort_order: 'asc' }));
  const newTask = async () =>
    granted(
      await me.post<LearningTaskRecord>('/workbook/learningTaskCreate', {
        workbook_id: bookId,
        mode: 'speed',
        client_token: newToken(),
      }),
    );
  const round = { workbook_id: String(bookId), task_id: (await newTask()).task_id };
  // The fields come last and can replace anything before them, even the items or the task. Each
  // call has a new token unless the fields bring one.
  const submit = (items: object[], fields = {}, caller: Caller = me) =>
    caller.post<SpeedSubmitReceipt>('/workbook/speedSessionSubmit', {
      ...round,
      items,
      restart_generation: 0,
      client_token: newToken(),
      ...fields,
    });
  const session = async (fields = {}) =>
    granted(await me.post<SpeedSessionAnswer>('/workbook/speedSessionCreate', { ...round, ...fields }));
  const learned = () => house.studyEvents.sum(me.id, 'learned');
  return { ...server, me, words, bookId, newTask, submit, session, learned };
}

type Round = Awaited<ReturnType<typeof speedRound>>;

it('a session keeps the whole task in its order, and opens at the first group with a word to learn', async () => {
  const { me, bookId, words, submit, session } = await speedRound();
  // With groups of 6, ten words make two groups. Seven judged words fill the first and reach one
  // into the second, which is still sent whole: words 6 to 9.
  granted(await submit(words.slice(0, 7).map(known)));
  const { entries, ...answer } = await session();
  expect(answer).toMatchObject({ session_entry_ids: words.slice(0, 10), entry_total: 10, group_no: 2, group_total: 2 });
  expect(entries.map(({ id }) => id)).toEqual(words.slice(6, 10));

  // An undefined task drops out of the JSON, and the session then covers the whole book: 20 words
  // in four groups, the last with words 18 and 19.
  expect(await session({ task_id: undefined })).toMatchObject({ restart_generation: 0, entry_total: 20 });
  const last = await me.get<SpeedGroupAnswer>('/workbook/speedSessionGroup', { workbook_id: bookId, group_no: 4 });
  expect(last.data.entries.map(({ id }) => id)).toEqual(words.slice(18));
});

it('every judged word is learned once, and the unknown ones are kept in a folder that the star does not follow', async () => {
  const { house, clock, me, words, submit, learned } = await speedRound();
  const [familiar, forgotten, third] = words as [number, number, number];
  // Both start at 5. The known word is sent with 3 and must stay at 5, while the unknown one must
  // fall to 0.
  for (const id of [familiar, forgotten]) house.wordStates.set(me.id, id, { familiarity: 5, mark_type: '' });
  const send = (client_token: string) => submit([known(familiar), unknown(forgotten)], { client_token });
  const token = newToken();
  const receipt = granted(await send(token));
  expect(receipt).toEqual({
    formal_status: 'saved',
    saved: [{ entry_id: familiar }, { entry_id: forgotten }],
    failed: [],
  });
  // Neither a new token for the same words nor the old token a day later may count them again: the
  // receipt stays the same and the sum stays 2.
  expect(granted(await send(newToken()))).toEqual(receipt);
  clock.pass({ days: 1 });
  expect(granted(await send(token))).toEqual(receipt);

  expect(learned()).toBe(2);
  expect([familiar, forgotten].map((id) => house.wordStates.of(me.id, id))).toEqual([
    { familiarity: 5, mark_type: 'simple' },
    { familiarity: 0, mark_type: 'newword' },
  ]);
  const stabilities = [familiar, forgotten].map((id) => house.schedules.memory(me.id, id).stability);
  expect(stabilities[0]).toBeGreaterThan(stabilities[1]!);
  // The clock has passed one day since the judgements, and both words are due, the known one too.
  expect(house.schedules.today(me.id).due).toBe(2);
  expect(house.favorites.folders(me.id)).toMatchObject([{ name: '极速模式', type: 'speed', word_count: 1 }]);
  // A word starred by hand goes into the ordinary folder, although the speed folder already
  // exists.
  const starred = await me.post<FavoriteToggleAnswer>('/favorite/toggle', { entry_id: third });
  expect(starred.data.folder?.name).toBe('我的收藏');
});

it('a word that is known from another book keeps its reviews, and comes back tomorrow when it is unknown here', async () => {
  const { house, clock, me, words, submit } = await speedRound();
  const [familiar, forgotten] = words as [number, number];
  // Both words are scheduled and reviewed before the batch arrives, so it meets memories that are
  // already there.
  scheduleWords(house, me.id, [familiar, forgotten], 1);
  clock.pass({ days: 1 });
  for (const row of (await reviewQueue(me)).list) granted(await reviewWord(me, row));
  granted(await submit([known(familiar), unknown(forgotten)]));
  // The window of a year also shows words that are not due yet: the unknown one is back after 1
  // day, the known one after 7.
  const later = await reviewQueue(me, { window_days: 365 });
  expect(later.list.map((row) => [row.entry_id, row.days_from_today])).toEqual([
    [forgotten, 1],
    [familiar, 7],
  ]);
});

it('a task that was completed in the other mode meanwhile is answered as saved', async () => {
  const { house, me, bookId, words, submit, session, learned } = await speedRound();
  const classic = await classicTask(me, bookId);
  // Classic study passes all ten words in two batches of five. The same ten sent from speed study
  // are reported as saved, yet the sum stays 10 and does not become 20.
  for (const from of [0, 5]) await passWords(house, me, classic, words.slice(from, from + 5));
  expect(granted(await submit(words.slice(0, 10).map(known))).saved).toHaveLength(10);
  expect([learned(), (await session()).task?.status]).toEqual([10, 'daily_goal_completed']);
});

// Each change happens after the round was made and before its judgements are sent, as when a phone
// was offline for a while.
it.each<[string, (round: Round) => unknown]>([
  ['the day has turned', ({ clock }) => clock.pass({ days: 1 })],
  ['another phone has begun a new task', ({ newTask }) => newTask()],
  [
    'the dictionary has lost a word of them',
    ({ house, words }) => {
      house.db.prepare('DELETE FROM dictionary_entry WHERE id = ?').run(words[1]);
      house.workbooks.recountAll();
    },
  ],
])('judgements count although %s', async (_what, change) => {
  const round = await speedRound();
  const { house, me, words, submit } = round;
  await change(round);
  expect(granted(await submit([unknown(words[0]!), unknown(words[1]!)])).saved).toHaveLength(2);
  // A word that has left the dictionary is still reported as saved, but it is neither counted as
  // learned nor put into the folder, so 1 is left of 2.
  const left = house.dictionary.entry(words[1]!) ? 2 : 1;
  expect([round.learned(), house.favorites.folders(me.id)]).toMatchObject([left, [{ word_count: left }]]);
});

// Word 15 is in the book but outside the task of ten. With task 0 the book itself is the measure,
// so only an id from outside the book is refused.
it.each<[string, string, (round: Round) => unknown]>([
  ['after a restart', 'learning_task_cancelled', ({ house, me, bookId }) => restartBook(house, me.id, bookId)],
  [
    'for a task of classic study',
    'learning_task_not_found',
    async ({ me, bookId }) => ({ task_id: (await classicTask(me, bookId)).task_id }),
  ],
  ['for another generation', 'workbook_restart_generation_conflict', () => ({ restart_generation: 1 })],
  [
    'with one word from outside the task',
    'entry_not_in_workbook',
    ({ words }) => ({ items: [known(words[0]!), known(words[15]!)] }),
  ],
  [
    'with one picked word from outside the book',
    'entry_not_in_workbook',
    ({ words }) => ({ task_id: 0, items: [known(words[0]!), known(987_654_321)] }),
  ],
])('a batch is refused whole %s', async (_when, code, change) => {
  const round = await speedRound();
  // What a change returns is laid over the batch; one that returns undefined alters only the
  // server.
  const fields = (await change(round)) ?? {};
  expect((await round.submit([unknown(round.words[0]!)], fields)).msg).toBe(code);
  // A valid word that comes first in the batch must leave no trace either: nothing is learned and
  // no folder is made.
  expect([round.learned(), round.house.favorites.folders(round.me.id)]).toEqual([0, []]);
});

// The task is looked up for the learner who sends. Without a task the book is what gives the
// stranger away, hence the two different answers.
it('nobody sends to the task or the private book of another learner', async () => {
  const { learner, words, submit } = await speedRound();
  const [items, other] = [[known(words[0]!)], learner()];
  expect((await submit(items, {}, other)).msg).toBe('learning_task_not_found');
  expect((await submit(items, { task_id: 0 }, other)).msg).toBe('workbook_not_found');
});
