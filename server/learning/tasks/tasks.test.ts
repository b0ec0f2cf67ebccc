/*
 * Plays whole days of study against a test server, calling the routes as a phone would and
 * comparing the words and statuses that come back. The studying helper builds the common starting
 * point, and its closures create, reread or prepare tasks for that one learner. Words are learned
 * by really answering exercises, and days pass by moving the server's clock. Each test builds its
 * own server, so order matters only among the steps inside a test.
 */
import { describe, expect, it } from 'vitest';
import type { BundleRecord } from '../../../contract/vocabulary/exercise';
import type {
  CandidateGroupRecord,
  LearningTaskRecord,
  PreparationRecord,
  WarmupRecord,
} from '../../../contract/vocabulary/learning';
import type { LearningDashboard, WorkbookEntries } from '../../../contract/vocabulary/workbook';
import { testWord } from '../../dictionary/testWord';
import { testServer } from '../../testing';
import { catalogueBook, classicTask, granted, groupOf, newToken, ownBook, passWords, restartBook } from '../testing';

/** A learner with a goal of 4 words a day in a book of 10. */
async function studying() {
  const server = await testServer({ shipped: true });
  const { house } = server;
  const phone = server.learner();
  // The private book stores these ids at positions 1 to 10 in this order, so with the normal order
  // a slice of words is exactly what a task should hold.
  const words = house.workbooks.words(catalogueBook(house, 'n4')).slice(0, 10);
  const book = ownBook(house, phone.id, words);
  await phone.post('/workbook/join', { workbook_id: book });
  await phone.post('/study_setting/save', { daily_goal: 4 });
  return {
    ...server,
    phone,
    words,
    book,
    // Sends a new token unless the fields bring one, so a plain call asks for a new task and ends
    // an open classic one.
    task: (fields = {}) => classicTask(phone, book, fields),
    now: async ({ task_id }: LearningTaskRecord) =>
      granted(await phone.get<LearningTaskRecord>('/workbook/learningTaskState', { task_id })),
    plan: async () => granted(await phone.get<LearningDashboard>('/workbook/current')).today_plan,
    prepare: async (fields: object) =>
      granted(await phone.post<PreparationRecord>('/workbook/learningTaskPrepare', { workbook_id: book, ...fields })),
    poll: async ({ prepare_id }: PreparationRecord) =>
      granted(await phone.get<PreparationRecord>('/workbook/learningTaskPreparationState', { prepare_id })),
  };
}

describe('a task', () => {
  it('leads through a book day by day: goal, extra words, an unfinished day, the end and a new round', async () => {
    const { house, clock, phone, words, book, task, now, plan } = await studying();
    const monday = await task();
    expect(monday).toMatchObject({ status: 'ready', entry_ids: words.slice(0, 4), remaining_today: 4 });
    await passWords(house, phone, monday);
    // The goal is checked before the task's own words, so a finished daily task reports the day's
    // end instead of task_completed.
    expect(await now(monday)).toMatchObject({ status: 'daily_goal_completed', learned_today: 4, unlearned_count: 6 });
    // With no share left the target is 0 and a gate answers: no row is stored, hence the id 0.
    expect(await task()).toMatchObject({ status: 'daily_goal_completed', task_id: 0, entry_ids: [], task_count: 0 });

    // An extra task ignores the share and takes the next unlearned word, words[4]. It counts as
    // learned today, 5 in all, but the plan's total stays at the goal of 4.
    const extra = await task({ task_type: 'extra', extra_count: 1 });
    await passWords(house, phone, extra);
    expect(await now(extra)).toMatchObject({ status: 'task_completed', entry_ids: [words[4]], learned_today: 5 });
    expect(await plan()).toMatchObject({ new_done: 5, new_total: 4 });

    clock.pass({ days: 1 });
    const tuesday = await task();
    await passWords(house, phone, tuesday, [words[5]!]);
    expect(await now(tuesday)).toMatchObject({ status: 'ready', remaining_entry_ids: words.slice(6, 9) });

    clock.pass({ days: 1 });
    expect((await now(tuesday)).status).toBe('expired');
    // The last four words, 6 to 9 by index, fill the goal and empty the book: 4 + 1 + 1 + 4 = 10.
    const wednesday = await task();
    await passWords(house, phone, wednesday);
    expect(await now(wednesday)).toMatchObject({ status: 'workbook_completed', workbook_total_count: 10 });
    expect((await task({ task_type: 'extra', extra_count: 5 })).status).toBe('workbook_completed');

    restartBook(house, phone.id, book);
    // The row keeps generation 0 while the book is now at 1, and that is checked before
    // completion. The same day then starts again with nothing learned.
    expect((await now(wednesday)).status).toBe('cancelled');
    expect(await task()).toMatchObject({ entry_ids: words.slice(0, 4), restart_generation: 1, learned_today: 0 });
  });

  it('is the same for the same token, and gives way to a newer one of its mode', async () => {
    const { house, learner, phone, words, book, task, now } = await studying();
    const client_token = newToken();
    const first = await task({ client_token });
    await passWords(house, phone, first, [words[0]!]);
    const speed = granted(
      await phone.post<LearningTaskRecord>('/workbook/learningTaskCreate', {
        workbook_id: book,
        mode: 'speed',
        client_token: newToken(),
      }),
    );
    // The speed task made in between has not ended this one, since only tasks of the same mode are
    // cancelled. The answer is the stored task read against today, with one word learned.
    expect(await task({ client_token })).toMatchObject({ task_id: first.task_id, status: 'ready', learned_today: 1 });
    await expect(task({ client_token, entry_order: 'shuffle' })).rejects.toThrow('learning_client_token_conflict');

    // The new token ends the first task, which still had three words pending. One of today's four
    // is learned, so the new task gets three.
    expect((await task()).entry_ids).toEqual(words.slice(1, 4));
    expect([(await now(first)).status, (await now(speed)).status]).toEqual(['cancelled', 'ready']);
    const stranger = learner();
    // Tokens are looked up together with the learner's id, so the same token may serve two
    // learners.
    expect((await classicTask(stranger, catalogueBook(house, 'n5'), { client_token })).status).toBe('ready');
    expect((await stranger.get('/workbook/learningTaskState', { task_id: first.task_id })).msg).toBe(
      'learning_task_not_found',
    );
  });

  it('leaves the places of excluded words empty, and never holds more than today has left', async () => {
    const { house, phone, words, book, task, now, plan } = await studying();
    const whole = await task();
    await phone.post('/workbook/todaySelectionSave', { workbook_id: book, excluded_entry_ids: [words[1]] });
    expect((await now(whole)).status).toBe('cancelled');
    const reduced = await task();
    expect(reduced.entry_ids).toEqual([words[0], words[2], words[3]]);
    expect((await plan()).new_total).toBe(3);
    await passWords(house, phone, reduced);
    expect((await task()).status).toBe('daily_goal_completed');
    const extra = await task({ task_type: 'extra', extra_count: 7 });
    // Extra study may reach excluded words, but only after the others: six remain, so the seventh
    // is words[1].
    expect(extra.entry_ids).toEqual([...words.slice(4), words[1]]);
    await passWords(house, phone, extra, [words[4]!]);
    expect([(await now(extra)).daily_goal, (await plan()).new_total]).toEqual([3, 3]);

    await phone.post('/study_setting/save', { daily_goal: 9 });
    const larger = await task();
    await phone.post('/study_setting/save', { daily_goal: 6 });
    // The lower goal leaves a share smaller than the words still pending, which makes a daily task
    // outdated.
    expect((await now(larger)).status).toBe('cancelled');
  });

  it('takes the shuffle that the list of words shows, and brings its cards along', async () => {
    const { phone, task } = await studying();
    await phone.post('/study_setting/save', { sort_order: 'random' });
    const { list } = granted(await phone.get<WorkbookEntries>('/workbook/entries', { filter: 'unlearned' }));
    const { entry_ids: ids, selection, classic_initial_data: data } = await task({ include_initial_data: 1 });
    expect(ids).toEqual(list.slice(0, 4).map(({ id }) => id));
    expect(selection.global_shuffle_version).not.toBe('');
    expect(data?.entries).toEqual(list.slice(0, 4));
    expect(ids.map((id) => data?.details[id]?.entry.id)).toEqual(ids);
  });

  it('passes over words that cannot be asked, and shows a gate where none can', async () => {
    const { house, learner } = await testServer();
    const phone = learner();
    const glosses = ['', '山', '河', '天空', '海'];
    const entries = glosses.map((gloss, at) =>
      testWord({ id: at + 1, headword: 'あいうえお'[at]!, kana: 'あいうえお'[at]!, gloss }),
    );
    house.dictionary.replace(entries.slice(0, 3));
    const book = ownBook(house, phone.id, [1, 2, 3]);
    const client_token = newToken();
    // Three words were wanted but none could be asked. A target above 0 with no words chosen gives
    // this status, not daily_goal_completed.
    expect(await classicTask(phone, book, { client_token })).toMatchObject({
      status: 'classic_content_unavailable',
      task_id: 0,
    });

    house.dictionary.replace(entries);
    // Words 4 and 5 are not in the book, yet with them in the dictionary 2 and 3 can be asked.
    // Word 1 is passed over: target 3, chosen 2, shortfall 1. The token is the earlier one, so the
    // call names the attempt it retries.
    expect(await classicTask(phone, book, { client_token, retry_failed: 1, attempt_no: 1 })).toMatchObject({
      entry_ids: [2, 3],
      content_skipped_count: 1,
      content_shortfall_count: 1,
    });
  });
});

it('answers a preparation with its task at once, and calls it expired on the next day', async () => {
  const { clock, prepare, poll } = await studying();
  const prepared = await prepare({ client_token: newToken() });
  expect(await poll(prepared)).toEqual(prepared);
  clock.pass({ days: 1 });
  expect((await poll(prepared)).state).toBe('expired');
});

describe('a warm-up', () => {
  async function warmedUp() {
    const study = await studying();
    const { phone, book } = study;
    const client_token = newToken();
    const { prepare_id, prepared_data: data } = granted(
      await phone.post<WarmupRecord>('/workbook/learningTaskWarmup', { workbook_id: book, client_token }),
    );
    const { candidate_token } = granted(
      await phone.post<CandidateGroupRecord>('/workbook/learningTaskPrepareClassicGroup', {
        prepare_id,
        ordered_entry_ids: data.entry_ids,
      }),
    );
    // A function, so that a test can change the selection before the task is asked for. The token
    // of the warm-up is sent again along with the candidate's id and token.
    return { ...study, claim: () => study.task({ client_token, candidate_prepare_id: prepare_id, candidate_token }) };
  }

  it('makes no task, and hands its first group to the one that follows', async () => {
    const { house, phone, words, claim } = await warmedUp();
    expect(house.db.prepare('SELECT COUNT(*) FROM learning_task').pluck().get()).toBe(0);
    const task = await claim();
    const { entry_ids: group, preparation_token } = task.classic_preparation!;
    expect(group).toEqual(words.slice(0, 4));
    const preview = await phone.post<{ bundle: BundleRecord }>('/workbook/classicPracticePreview', {
      ...groupOf(task, group),
      preparation_token,
    });
    expect(preview.data.bundle.questions).toHaveLength(8);
  });

  it('brings back no word that was taken off the list since', async () => {
    const { phone, words, book, claim } = await warmedUp();
    await phone.post('/workbook/todaySelectionSave', { workbook_id: book, excluded_entry_ids: [words[0]] });
    const task = await claim();
    // The prepared group still holds words[0], so the task comes without it, and with three words
    // instead of four.
    expect([task.entry_ids, task.classic_preparation]).toEqual([words.slice(1, 4), undefined]);
  });
});
