/*
 * Plays exercises through the HTTP routes of a test server, as a phone would, and looks into the
 * tables where an effect is not in the answers. Nearly every test starts from `exercising`, which
 * joins a book, takes a task and begins a session on two of its words, giving four questions. From
 * there the tests go through wrong answers, repeats, leaving, prepared groups, edits of the
 * dictionary and refusals.
 */
import { expect, it } from 'vitest';
import type { BundleRecord, SessionRecord } from '../../../contract/vocabulary/exercise';
import type { LearningTaskRecord } from '../../../contract/vocabulary/learning';
import { testServer } from '../../testing';
import {
  answerQuestion,
  beginExercise,
  catalogueBook,
  classicTask,
  granted,
  groupOf,
  newToken,
  passWords,
  restartBook,
} from '../testing';

/** An exercise on the first two words of today's task. */
async function exercising(fields = {}) {
  // The steps build on each other: the task needs a joined book, and the group needs the task's
  // words. `fields` can add to the request that begins the session, such as a fixed client token.
  const server = await testServer({ shipped: true });
  const { house } = server;
  const phone = server.learner();
  const book = catalogueBook(house, 'n4');
  await phone.post('/workbook/join', { workbook_id: book });
  const task = await classicTask(phone, book);
  const [one, two] = task.entry_ids as [number, number];
  const group = groupOf(task, [one, two]);
  const session = granted(await beginExercise(phone, { ...group, ...fields }));
  const { session_id } = session;
  return {
    ...server,
    phone,
    book,
    task,
    one,
    two,
    group,
    session,
    session_id,
    answer: (no: number, how?: 'wrong') => answerQuestion(house, phone, session_id, no, how),
    state: async () => granted(await phone.get<SessionRecord>('/workbook/classicPracticeState', { session_id })),
    learnedToday: async () =>
      granted(await phone.get<LearningTaskRecord>('/workbook/learningTaskState', { task_id: task.task_id }))
        .learned_today,
  };
}

it('asks again for each wrong answer until the word passes, and counts nothing twice', async () => {
  const { house, session, one, two, answer, state, learnedToday } = await exercising();
  // The words take turns, so questions 1 and 3 are for the first word, 2 and 4 for the second.
  expect(session.questions.map(({ entry_id }) => entry_id)).toEqual([one, two, one, two]);
  // This session was begun without a preparation token, so the phone must not be told any right
  // answer.
  expect(JSON.stringify(session)).not.toContain('correct');

  const wrong = await answer(1, 'wrong');
  // The new question goes to the end as number 5. It is the word's third attempt, because the word
  // already has its own two.
  expect(wrong.data).toMatchObject({
    answer: { is_right: 0 },
    appended_questions: [{ question_no: 5, entry_id: one, is_makeup_question: 1, attempt_no: 3 }],
  });
  // The same answer sent again gets the same receipt and adds no further question; a different
  // answer to that question is refused.
  expect(await answer(1, 'wrong')).toEqual(wrong);
  expect((await answer(1)).msg).toBe('classic_question_already_answered');
  expect((await answer(3)).data).toMatchObject({ error: 'classic_question_out_of_order', expected_question_no: 2 });

  // Question 4 is sent twice on purpose. The second word passes with 2 and 4 and is counted once,
  // while the first still has question 5 open.
  for (const no of [2, 3, 4, 4]) await answer(no);
  expect((await state()).word_results).toMatchObject({ [one]: { status: 'pending' }, [two]: { status: 'passed' } });
  expect(await learnedToday()).toBe(1);
  expect((await answer(5, 'wrong')).data.appended_questions).toMatchObject([{ question_no: 6, attempt_no: 4 }]);
  // The four questions of the first word are 1, 3, 5 and 6.
  expect((await answer(6)).data.word_result).toMatchObject({ status: 'passed', question_count: 4, applied: 1 });

  expect([(await state()).status, await learnedToday()]).toEqual(['finished', 2]);
  // Two wrong answers, to questions 1 and 5; the repeat of the first has added nothing.
  expect(house.db.prepare('SELECT entry_id, wrong_count FROM wrong_word').raw().all()).toEqual([[one, 2]]);
  // Only the second word passed on its own two questions, so it alone is flawless, yet both fall
  // due on the same day.
  expect(house.db.prepare('SELECT entry_id, flawless, due_day FROM word_review').raw().all()).toEqual([
    [one, 0, '2026-12-02'],
    [two, 1, '2026-12-02'],
  ]);
});

it('is the same session for the same token until it is left, and keeps the words that passed', async () => {
  const client_token = newToken();
  const { phone, task, group, two, session_id, answer, learnedToday } = await exercising({ client_token });
  for (const no of [1, 2, 3]) await answer(no);
  // The same token finds the session with its three answers instead of beginning another.
  expect(granted(await beginExercise(phone, { ...group, client_token }))).toMatchObject({
    session_id,
    progress: { current_index: 3 },
  });
  // Leaving twice gives the same result as leaving once.
  for (let repeat = 0; repeat < 2; repeat += 1)
    expect((await phone.post('/workbook/classicPracticeExit', { session_id })).data).toEqual({ status: 'cancelled' });

  // The one learned word is the first, which passed with questions 1 and 3 before the exit; the
  // second had only question 2 right.
  expect([(await answer(4)).code, await learnedToday()]).toEqual([0, 1]);
  // One word that has already passed is enough to refuse the whole group.
  expect((await beginExercise(phone, group)).msg).toBe('learning_task_entry_not_pending');
  // The token is free again because its session was cancelled, and the group now holds just the
  // word still pending.
  const anew = granted(await beginExercise(phone, { ...groupOf(task, [two]), client_token }));
  expect(anew.session_id).not.toBe(session_id);
});

it('begins with the questions of its preview, and renews the bundle when it grows', async () => {
  const { house, clock, phone, group } = await exercising();
  const prepared = { ...group, preparation_token: newToken() };
  const preview = async () =>
    (await phone.post<{ bundle?: BundleRecord }>('/workbook/classicPracticePreview', prepared)).data.bundle;
  // Nothing is kept under this token until the group is prepared.
  expect(await preview()).toBeUndefined();
  await phone.post('/workbook/classicPracticePrepare', prepared);
  const bundle = (await preview())!;

  const session = granted(await beginExercise(phone, prepared));
  expect(session.client_bundle).toEqual(bundle);
  const { answer, client_bundle: grown } = granted(await answerQuestion(house, phone, session.session_id, 1, 'wrong'));
  // The bundle shown before the start already held the answer to the first question, which proves
  // that the session took over the prepared queue.
  expect(answer.correct_answer).toBe(bundle.feedback[0]?.correct_option);
  // The wrong answer adds one question, so the renewed bundle has the old feedback plus one entry.
  expect(grown?.feedback).toEqual([...bundle.feedback, expect.anything()]);
  // A prepared group is no longer found after ten minutes.
  clock.pass({ minutes: 10 });
  expect(await preview()).toBeUndefined();
});

type Exercising = Awaited<ReturnType<typeof exercising>>;

// An answer depends on the session's status and the book's generation, not on the day or on which
// task is newest. Asking for a task does not cancel a session; beginning an exercise on the same
// task does, as the next test shows.
it.each<[string, (study: Exercising) => unknown]>([
  ['the day is over', ({ clock }) => clock.pass({ days: 1 })],
  ['another phone asked for a task', ({ phone, book }) => classicTask(phone, book)],
])('can be finished though %s', async (_, happen) => {
  const study = await exercising();
  await happen(study);
  for (const no of [1, 2, 3, 4]) granted(await study.answer(no));
  expect(await study.learnedToday()).toBe(2);
});

// The first case cancels the session through its task. In the second the book has a new
// generation, which is checked before the session's status.
it.each<[string, (study: Exercising) => unknown, string]>([
  ['another phone began the group', ({ phone, group }) => beginExercise(phone, group), 'learning_task_cancelled'],
  [
    'the book was begun anew',
    ({ house, phone, book }) => restartBook(house, phone.id, book),
    'workbook_restart_generation_conflict',
  ],
])('takes no more answers when %s', async (_, happen, code) => {
  const study = await exercising();
  await happen(study);
  expect(await study.answer(1)).toMatchObject({ msg: code, data: { error: code, code } });
});

it('refuses strangers, words from outside and a task that is done', async () => {
  const { house, learner, phone, task, group, session_id, one } = await exercising();
  const stranger = learner();
  const answers = [
    await stranger.get('/workbook/classicPracticeState', { session_id }),
    await stranger.get('/workbook/classicPracticeContentRevision', { session_id }),
    await stranger.post('/workbook/classicPracticeExit', { session_id }),
    await stranger.post('/workbook/classicPracticeCardViewed', { session_id, entry_id: one }),
    await stranger.post('/workbook/classicPracticeAnswer', {
      session_id,
      question_id: 1,
      question_content_revision: '',
      user_answer: 'A',
    }),
  ];
  // A session of someone else gets the same refusal on every route, so nothing tells a stranger
  // that the id exists. The made-up answer is enough, since the session is looked up before its
  // content is checked.
  expect(new Set(answers.map(({ msg }) => msg))).toEqual(new Set(['session_not_found']));
  expect((await beginExercise(stranger, group)).msg).toBe('learning_task_not_found');
  // With task 0 the words need only belong to the book, and entry 1 does not.
  expect((await beginExercise(phone, { ...group, task_id: 0, entry_ids: [1] })).msg).toBe('entry_not_in_workbook');

  await passWords(house, phone, task);
  expect((await beginExercise(phone, group)).msg).toBe('daily_goal_completed');
  // Practice without a task stays open after the day's goal is reached: two words with two
  // questions each.
  expect((await beginExercise(phone, { ...group, task_id: 0 })).data.questions).toHaveLength(4);
});

it('makes the open questions of an edited word anew, and takes no answer to the old ones', async () => {
  const { house, phone, task, session, session_id, one, answer, state } = await exercising();
  const entries = task.entry_ids.map((id) => house.dictionary.entry(id)!);
  entries[0]!.pos_list[0]!.senses[0]!.zh_gloss = '改过的意思';
  house.dictionary.replace(entries);

  // The session still holds the question made before the edit, so the answer is refused and
  // nothing is stored.
  expect((await answer(1)).data).toMatchObject({ error: 'classic_content_changed' });
  // Reading the state is what puts new questions in the place of the open ones; after it question
  // 1 can be answered.
  const { content_revision, questions } = await state();
  expect(content_revision).not.toBe(session.content_revision);
  expect((await phone.get('/workbook/classicPracticeContentRevision', { session_id })).data).toEqual({
    content_revision,
  });
  expect(questions[0]?.options.map(({ text }) => text)).toContain('改过的意思');
  // The second word was not edited, and its question stays as it was.
  expect(questions[1]).toEqual(session.questions[1]);
  expect((await answer(1)).data).toMatchObject({ answer: { entry_id: one, is_right: 1 } });
});

it('serves the recording of a question under an address that does not name the word', async () => {
  const { app, session } = await exercising();
  // The address is absolute, and only its path is sent to the app.
  const { pathname, search } = new URL(session.questions[0]!.audio_url);
  const clip = await app.inject(pathname);
  expect([search, clip.statusCode, clip.headers['content-type']]).toEqual(['', 200, 'audio/mpeg']);
  // The encoded slash makes the name climb out of its folder, and it must not find a file there.
  expect((await app.inject('/api/speech/clip/..%2f/index.mp3')).statusCode).toBe(404);
});
