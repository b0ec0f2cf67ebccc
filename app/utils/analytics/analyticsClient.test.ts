/*
 * Drives the analytics client on an imitated phone: a map as storage, a server that notes the
 * batches it gets, and a fake clock. A test changes the user, the consent or the server's answer
 * on world, then reads the queue or the batches. A fresh world and client are made before each
 * test, while calling world.start again within a test gives a second client over the same storage,
 * as a restart does. Many tests let the server refuse, because accepted events leave the queue and
 * could no longer be read there.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createAnalyticsClient } from './analyticsClient';
import type { AnalyticsEvent } from './analyticsEvent';

const MINUTE_MS = 60_000;

/** What the phone keeps, who uses it, and what the server is sent. */
function createWorld() {
  const stored = new Map<string, unknown>();
  const world = {
    user: '7',
    consents: true,
    batches: [] as AnalyticsEvent[][],
    // Looked up again for each batch, so a test can replace it halfway and change how the next
    // batch ends.
    accept: async (): Promise<unknown> => undefined,
    /** Another start of the app on the same phone. */
    start: () =>
      createAnalyticsClient({
        storage: { get: (key) => structuredClone(stored.get(key)), set: (key, value) => void stored.set(key, value) },
        // The batch is noted before the answer is known, so refused batches count in world.batches
        // too.
        sendBatch: (events) => {
          world.batches.push(events);
          return world.accept();
        },
        hasConsent: () => world.consents,
        getUserId: () => world.user,
        getAppMeta: () => ({ platform: 'android', app_version: '1.2' }),
      }),
    stored,
  };
  return world;
}

let world: ReturnType<typeof createWorld>;
let client: ReturnType<typeof createAnalyticsClient>;

/**
 * The async variant also lets promises settle between timers; pass(0) moves no time and serves
 * only to let a batch under way come to its end.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
const names = (events: AnalyticsEvent[] = client.getQueue()) => events.map((event) => event.event_name);
/**
 * Runs without a pause, so no answer of the server can arrive between two of these events.
 */
const trackMany = (count: number) => {
  for (let index = 0; index < count; index += 1) client.track(`event_${index}`, 'app');
};
const refuse = () => Promise.reject(new Error('offline'));

beforeEach(() => {
  // Date is faked along with the timers, so measured durations match exactly the time that pass
  // lets go by.
  vi.useFakeTimers({ now: Date.parse('2026-12-01T04:00:00Z') });
  world = createWorld();
  client = world.start();
});
afterEach(() => vi.useRealTimers());

describe('sending', () => {
  it('starts with the tenth event, and takes the oldest fifty at a time', async () => {
    world.accept = refuse;
    trackMany(9);
    expect(world.batches).toHaveLength(0);
    // The first of these is the tenth event and starts a batch; the flushes asked for by the later
    // ones share a single follow-up. 9 + 48 makes 57 waiting events, of which one batch takes 50
    // and leaves 7.
    trackMany(48);
    await pass(0);
    // Forgets the refused attempts, so that the count of ids below covers accepted batches only.
    world.batches.length = 0;
    world.accept = async () => undefined;
    expect(await client.flush()).toEqual({ sent: 50 });
    expect(client.getQueue()).toHaveLength(7);
    await client.flush();
    const sent = world.batches.flat().map((event) => event.event_id);
    // Event names repeat between the two trackMany calls, so the ids have to show that each of the
    // 57 went out once.
    expect(new Set(sent).size).toBe(57);
  });

  it('keeps what was recorded while a batch was on its way, and sends it next', async () => {
    let accept = (_: unknown) => {};
    // Each batch puts its own resolver into accept, so the first call below ends the first batch
    // and the later call the second.
    world.accept = () => new Promise((resolve) => (accept = resolve));
    client.track('first', 'app');
    const first = client.flush();
    client.track('second', 'app');
    const second = client.flush();
    accept(undefined);
    await first;
    expect(names()).toEqual(['second']);
    await pass(0);
    accept(undefined);
    expect(await second).toEqual({ sent: 1 });
    expect(world.batches.map((batch) => names(batch))).toEqual([['first'], ['second']]);
  });

  it('follows a failed batch by one more try, however many asked for it', async () => {
    world.accept = refuse;
    client.track('first', 'app');
    // The first call sends at once and the other 19 share one promise for the retry, which makes
    // two batches, not twenty.
    const answers = await Promise.all(Array.from({ length: 20 }, () => client.flush()));
    expect(answers).toContainEqual({ sent: 0 });
    expect(world.batches).toHaveLength(2);
    expect(names()).toEqual(['first']);
  });

  it('goes on after a restart with what was left', async () => {
    client.track('before', 'app');
    // The second client starts with empty memory; it finds the event because the queue is read
    // from storage under the user's key.
    client = world.start();
    expect(await client.flush()).toEqual({ sent: 1 });
    expect(client.getQueue()).toEqual([]);
  });

  it('drops the oldest event when two hundred wait', () => {
    world.accept = refuse;
    // add keeps the last 200 of 201, so event_0 is the one that goes.
    trackMany(201);
    expect(names()).toHaveLength(200);
    expect(names()[0]).toBe('event_1');
  });
});

describe('two accounts on one phone', () => {
  it('have a queue each, and a batch leaves the one it came from', async () => {
    client.track('of_7', 'app');
    const flushed = client.flush();
    // The account changes while the batch is on its way. The queue remembers whose batch it was,
    // so it clears the events of 7 and leaves those of 8 alone.
    world.user = '8';
    client.track('of_8', 'app');
    await flushed;
    expect(names()).toEqual(['of_8']);
    world.user = '7';
    expect(names()).toEqual([]);
  });

  it('do not get what the other had left open', async () => {
    world.accept = refuse;
    client.onAppShow();
    client.enterPage('exam_doing_vocab', { module: 'exam', pageRole: 'learn' });
    client.startExamSession({ sessionId: 5 });
    client.openListenMaterial('video', 3);
    client.startListenPlay();
    await pass(MINUTE_MS / 2);
    world.user = '8';
    // The first call under user 8. It makes the client drop the page, exam and material of 7 and
    // start the slice anew, so the two exits that follow find nothing open.
    client.enterPage('dict_home', { module: 'home', pageRole: 'home' });
    client.exitListenMaterial();
    client.exitExamSession();
    await pass(MINUTE_MS / 2);
    client.onAppHide();
    // User 8 arrived after 30 seconds of the minute, so the slice and the stay are 30_000 each
    // instead of 60_000.
    expect(client.getQueue().map(({ event_name: name, duration_ms: length }) => [name, length])).toEqual([
      ['app_foreground_slice', 30_000],
      ['page_stay', 30_000],
    ]);
  });

  it('do not take over each other’s session', async () => {
    client.onAppShow();
    const first = client.getSessionId();
    world.user = '8';
    // The open session belongs to 7 while 8 is logged in, so this hide is not written for either,
    // and 8 finds no stored session to resume.
    client.onAppHide();
    client.onAppShow();
    expect(client.getSessionId()).not.toBe(first);
    world.user = '7';
    // The stored session of 7 was never marked as hidden, so it is resumed under its old id.
    client.onAppShow();
    expect(client.getSessionId()).toBe(first);
  });
});

it.each([
  ['consent', () => (world.consents = false)],
  ['a login', () => (world.user = '')],
])('records, stores and sends nothing without %s', async (_missing, remove) => {
  // Either case makes the client see an empty user, which is its sign to do nothing.
  remove();
  client.onAppShow();
  client.enterPage('dict_home', { module: 'home' });
  await pass(MINUTE_MS);
  client.onAppHide();
  expect(client.track('any', 'app')).toBeNull();
  expect(await client.flush()).toEqual({ sent: 0 });
  // Not even a session may be written, since resolving one already stores an id.
  expect(world.stored.size).toBe(0);
});

describe('the visit to the app', () => {
  it.each([
    [29, 'resumed', []],
    [31, 'new', ['app_session_start']],
  ])('after a break of %i minutes is %s', async (minutes, _kind, recorded) => {
    client.onAppShow();
    const first = client.getSessionId();
    client.onAppHide();
    // The limit is 30 minutes between the hide and the next show: 29 keep the session, 31 bring a
    // new one.
    await pass(minutes * MINUTE_MS);
    // Refusing starts only here. The first app_session_start was accepted and is gone, so the
    // queue shows just what the second client recorded.
    world.accept = refuse;
    client = world.start();
    client.onAppShow();
    expect(names()).toEqual(recorded);
    expect(client.getSessionId() === first).toBe(recorded.length === 0);
  });

  it('is told in slices that lose no time', async () => {
    world.accept = refuse;
    client.onAppShow();
    await pass(MINUTE_MS);
    await pass(800);
    client.onAppHide();
    client.onAppShow();
    await pass(1500);
    client.onAppHide();
    const slices = client.getQueue().filter((event) => event.event_name === 'app_foreground_slice');
    // The minute timer gives 60_000 and the second hide gives 1500. The 800 ms between them are
    // under the 1000 ms a slice needs and bring no entry.
    expect(slices.map((slice) => slice.duration_ms)).toEqual([60_000, 1500]);
    // The start is the fake clock's first moment in Unix seconds, and the end lies 60 seconds
    // later.
    expect(slices[0]?.props).toEqual({ slice_start_at: 1_796_097_600, slice_end_at: 1_796_097_660 });
  });
});

describe('the time on a page', () => {
  const stays = () => client.getQueue().filter((event) => event.event_name === 'page_stay');

  beforeEach(() => {
    world.accept = refuse;
    // A page entered while the app is not in front gets no start time, and leaving it would then
    // record no stay.
    client.onAppShow();
  });

  // 400 ms is under the shortest stay, 500 is just enough, and five hours are cut to the longest
  // duration of four, 14_400_000 ms.
  it.each([
    [400, []],
    [500, [500]],
    [5 * 60 * MINUTE_MS, [14_400_000]],
  ])('of %i ms is recorded as %j', async (milliseconds, recorded) => {
    client.enterPage('vocab_home', { module: 'vocab', pageRole: 'select' });
    // Moves the clock without running timers, so five hours do not set off hundreds of slices and
    // flushes.
    vi.setSystemTime(Date.now() + milliseconds);
    client.leavePage('vocab_home');
    expect(stays().map((stay) => stay.duration_ms)).toEqual(recorded);
  });

  it('stands still while the app is hidden', async () => {
    client.enterPage('vocab_home', { module: 'vocab', pageRole: 'select' });
    await pass(2000);
    client.onAppHide();
    await pass(MINUTE_MS);
    client.onAppShow();
    await pass(3000);
    client.enterPage('dict_home', { module: 'home', pageRole: 'home' });
    // One visit gives two stays: the hide closes the first after 2000 ms, the show starts the
    // clock again, and the hidden minute appears in neither.
    expect(stays().map(({ page_key: page, duration_ms: length }) => [page, length])).toEqual([
      ['vocab_home', 2000],
      ['vocab_home', 3000],
    ]);
  });
});

describe('an exam session', () => {
  beforeEach(() => void (world.accept = refuse));

  it.each([
    [{ module: 'exam', pageRole: 'learn' }, false],
    [{ module: 'exam', pageRole: 'result' }, false],
    [{ module: 'exam', pageRole: 'select' }, true],
    [{ module: 'vocab', pageRole: 'learn' }, true],
  ] as const)('that goes on to a page of %j is left: %s', (entry, left) => {
    client.startExamSession({ sessionId: 5, answeredQ: 2, pageKey: 'exam_reading' });
    client.recordExamAnswer({ questionType: 'reading' });
    // An answer for another session must not count, so answered_q is 2 from the start plus 1,
    // which is 3.
    client.recordExamAnswer({ sessionId: 6 });
    // No page was open before, so enterPage has no page key to hand on, and the exit uses the one
    // given at the start.
    client.enterPage('next', entry);
    expect(client.getActiveExamSession() === null).toBe(left);
    const exit = client.getQueue().find((event) => event.event_name === 'exam_answer_exit');
    if (left) {
      expect(exit).toMatchObject({
        page_key: 'exam_reading',
        target_type: 'question_type',
        target_id: 'reading',
        props: { session_id: '5', answered_q: 3 },
      });
    }
  });

  it('is started once, and learns what was not known at first', () => {
    // A paper id of 0 counts as not known, so the second start may fill in 9. That start matches
    // although it writes the id as text and under another name.
    client.startExamSession({ sessionId: 5, paperId: 0 });
    expect(client.startExamSession({ session_id: '5', paperId: 9, examType: 'jlpt' })).toBeNull();
    // More right answers than questions are cut to the total: 12 of 10 becomes 10.
    expect(client.finishExamSession({ totalQ: 10, rightQ: 12 })).toMatchObject({
      exam_type: 'jlpt',
      target_type: 'paper',
      target_id: '9',
      props: { session_id: '5', total_q: 10, right_q: 10 },
    });
    expect(client.getActiveExamSession()).toBeNull();
    expect(names()).toEqual(['exam_answer_start', 'exam_answer_finish']);
  });

  it('stays open when another one is finished', () => {
    client.startExamSession({ sessionId: 5, examType: 'jlpt' });
    // A total of 0 sets no limit, so 3 right answers stay 3; the exam type is empty because that
    // of the open session 5 is not borrowed.
    const finished = client.finishExamSession({ sessionId: 6, totalQ: 0, rightQ: 3 });
    expect(finished).toMatchObject({ exam_type: '', props: { session_id: '6', total_q: 0, right_q: 3 } });
    expect(client.getActiveExamSession()).toMatchObject({ sessionId: '5' });
  });
});

it('tells what was done with a listening material, and how long it was heard', async () => {
  client.openListenMaterial('video', 3, { pageKey: 'listen_video' });
  expect(client.openListenMaterial('video', '3', { pageKey: 'listen_video' })).toBeNull();
  client.startListenPlay();
  await pass(2000);
  client.pauseListenPlay();
  client.startListenPlay('video', 3);
  // Too short to be told: the exit closes this second play, yet only the slice of 2000 ms is in
  // the queue.
  await pass(300);
  client.markListenRecorded();
  // Names a material that is not open, so it must leave material 3 open for the next line.
  expect(client.exitListenMaterial('video', 4)).toBeNull();
  const exit = client.exitListenMaterial('video', 3, { props: { from: 'back' } });
  expect(exit).toMatchObject({
    page_key: 'listen_video',
    target_id: '3',
    props: { content_type: 'video', material_id: '3', played: 1, repeated: 0, recorded: 1, from: 'back' },
  });
  const slices = client.getQueue().filter((event) => event.event_name === 'listen_play_slice');
  expect(slices.map((slice) => slice.duration_ms)).toEqual([2000]);
});

it('keeps nothing of what was typed or searched for', () => {
  const event = client.track('share_button_click', 'share', {
    targetId: 0,
    durationMs: 5000,
    props: {
      Search_Text: '恋人',
      search_box: 'top',
      q: 3,
      tags: ['a'],
      n: null,
      long: 'x'.repeat(200),
      meta: { token: 'secret', k: true },
    },
  });
  // Keys are compared in lower case, so Search_Text goes while search_box is the exception that
  // stays. Lists and null are dropped, texts end at 128 characters, and nested records are
  // filtered in the same way.
  expect(event?.props).toEqual({ search_box: 'top', long: 'x'.repeat(128), meta: { k: true } });
  // A share click has no duration, whatever was passed, and a target id of 0 is kept as a text
  // rather than taken for missing.
  expect(event).toMatchObject({ target_id: '0', duration_ms: 0, page_key: '', mode: '' });
});
