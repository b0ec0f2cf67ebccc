/*
 * Runs the answer queue and the position queue against a fake phone, whose storage the tests read
 * directly, fill by hand or declare full. Senders passed to the queues play the server: `accept`
 * notes what arrives in `sent`, `refuse` rejects with a given message. Each test gets a new phone,
 * an empty `sent` and a session number of its own, so neither stored nor remembered entries cross
 * over.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { usePlatform } from '../../../../platform/current';
import { createFakePhone, type FakePhone } from '../../../../platform/fake/fakePlatform';
import {
  type AnswerPayload,
  drainPendingAnswers,
  enqueuePendingAnswer,
  listPendingAnswerPayloads,
  newerAnswers,
  reconcilePendingAnswers,
  submitQueuedAnswer,
} from './answerQueue';
import {
  pendingTargetQuestionNo,
  type PositionPayload,
  queuePositionSync,
  rememberQuestionRevisionMap,
} from './positionQueue';

let phone: FakePhone;
let sent: string[];
/** What is held in memory outlives a test. */
let session = 0;

beforeEach(() => {
  phone = createFakePhone();
  usePlatform(phone.platform);
  sent = [];
  session += 1;
});

/**
 * The item id is the number plus 100, which is why `late` names 101 for question 1. The empty
 * `section_id` is read as 0.
 */
const answer = (no: number, user_answer: string, rest = {}) => ({
  session_id: session,
  question_item_id: no + 100,
  question_no: no,
  section_id: '',
  user_answer,
  ...rest,
});
const accept = async ({ question_no, user_answer }: AnswerPayload) => void sent.push(question_no + user_answer);
const refuse = (msg: string) => () => Promise.reject({ code: 0, msg });
const stored = (kind = 'answer_pending') => phone.platform.storage.get(`exam_${kind}_v1_${session}`);

describe('queued answers', () => {
  it('wait, the newest of each question, until the server takes them', async () => {
    await submitQueuedAnswer(answer(1, 'A'), refuse('offline'));
    await submitQueuedAnswer(answer(2, 'B', { cost_ms: 1e9 }), refuse('offline'));
    // The new answer to question 1 takes the place of the old one but goes to the end, so question
    // 2 is listed and sent first.
    expect(await submitQueuedAnswer(answer(1, ' C ', { cost_ms: -5 }), refuse('offline'))).toMatchObject({
      ok: false,
      pending: 2,
    });
    // The cost is held between 0 and one day: 1e9 comes out as 86,400,000 and -5 as 0. ' C ' has
    // lost its blanks.
    expect(listPendingAnswerPayloads(session)).toMatchObject([
      { ...answer(2, 'B'), section_id: 0, cost_ms: 86_400_000 },
      { ...answer(1, 'C'), section_id: 0, cost_ms: 0 },
    ]);
    expect(await drainPendingAnswers(session, accept)).toEqual({ ok: true, pending: 0 });
    expect([sent, stored()]).toEqual([['2B', '1C'], undefined]);
  });

  it('name their day once they have waited past midnight', () => {
    // This moment is one minute before midnight at UTC+8.
    enqueuePendingAnswer(answer(1, 'A', { queued_at: Date.parse('2026-12-01T15:59:00Z') }));
    enqueuePendingAnswer(answer(2, 'B'));
    const days = listPendingAnswerPayloads(session).map((payload) => payload.business_date);
    expect(days).toEqual(['2026-12-01', undefined]);
  });

  it('tell how long they have waited, also a text that was saved once more', () => {
    const queued_at = Date.now() - 60_000;
    // The same answer saved again keeps its first time and has waited one minute. A changed one
    // starts anew, since neither has a `continues` that would keep the time.
    for (const [no, then, now] of [
      [1, 'あ', 'あ'],
      [2, 'A', 'B'],
    ] as const) {
      enqueuePendingAnswer(answer(no, then, { queued_at }));
      enqueuePendingAnswer(answer(no, now));
    }
    const waited = listPendingAnswerPayloads(session).map(({ waited_ms }) => Math.floor(waited_ms / 60_000));
    expect(waited).toEqual([1, 0]);
  });

  it('are laid over a question only while it has the options among which they were chosen', () => {
    enqueuePendingAnswer(answer(1, 'A', { option_list_id: 5 }));
    // Chosen from list 6 while the question now has list 5, so its key could mean another option
    // and the question stays empty.
    enqueuePendingAnswer(answer(2, 'B', { option_list_id: 6 }));
    const question = (no: number) => ({ question_item_id: no + 100, option_list_id: 5, user_answer: '' });
    const questions = { 1: question(1), 2: question(2) };
    newerAnswers(session)(questions);
    expect([questions[1].user_answer, questions[2].user_answer]).toEqual(['A', '']);
  });

  it.each([false, true])('send one that was changed on its way again (storage full: %s)', async (full) => {
    phone.storageFull = full;
    const result = await submitQueuedAnswer(answer(1, 'A'), async (payload) => {
      // Gives the second answer while the first is still on its way. The check of `sent` keeps
      // this to the first call; without it, each sending would queue another.
      if (sent.length === 0) void submitQueuedAnswer(answer(1, 'B'), accept);
      await accept(payload);
    });
    // A full storage does not stop the sending: both answers arrive and `ok` is true, but the
    // result tells that the storage failed.
    expect([sent, result.ok, result.storage_unavailable ?? false]).toEqual([['1A', '1B'], true, full]);
  });

  it('all arrive when the storage fills up, and no older answer after its newer one', async () => {
    enqueuePendingAnswer(answer(1, 'A'));
    enqueuePendingAnswer(answer(2, 'B'));
    phone.storageFull = true;
    // 'A' was stored before the storage filled up, and 'C' cannot be written over it. The queue
    // must still send 'C' in its place, and the next drain must not bring 'A' back.
    expect(await submitQueuedAnswer(answer(1, 'C'), accept)).toMatchObject({ ok: true, pending: 0 });
    await drainPendingAnswers(session, accept);
    expect([sent, stored()]).toEqual([['1C', '2B'], undefined]);
  });

  it('are dropped when the session is over, and when they are broken', async () => {
    // Written past the queue, so the second entry has no session or item id and cannot be
    // normalized.
    phone.platform.storage.set(`exam_answer_pending_v1_${session}`, [answer(1, 'A'), { question_no: 2 }]);
    // Question number 0 gives no record, so the call returns before it drains and the stored
    // answer is not sent.
    expect(await submitQueuedAnswer(answer(0, 'A'), accept)).toEqual({ ok: false, pending: 0 });
    // The list is read before the storage: reading it is what writes the queue back without the
    // broken entry.
    expect([listPendingAnswerPayloads(session).length, stored()]).toEqual([
      1,
      [expect.objectContaining({ question_no: 1 })],
    ]);
    expect(await drainPendingAnswers(session, refuse('session_expired'))).toMatchObject({ terminal: true, pending: 0 });
    expect(stored()).toBeUndefined();
  });

  // These answers have no `option_list_id`, so the refusal of the first says nothing about the
  // others. Each is sent, and 2 is taken between two refusals.
  it('are refused one by one when the session is over, since it still takes some', async () => {
    for (const no of [1, 2, 3]) enqueuePendingAnswer(answer(no, 'A'));
    const result = await drainPendingAnswers(session, (payload) =>
      payload.question_no === 2 ? accept(payload) : refuse('session_expired')(),
    );
    expect(result).toMatchObject({ terminal: true, pending: 0, late: new Set([101, 103]) });
    expect([sent, stored()]).toEqual([['2A'], undefined]);
  });

  it('are all late with the first choice that a session refuses when it is over, but for the texts', async () => {
    // A positive `option_list_id` marks a choice. Once 1 is refused, 2 and 3 count as late without
    // being sent, while the text in 4 is still tried.
    for (const no of [1, 2, 3]) enqueuePendingAnswer(answer(no, 'A', { option_list_id: no }));
    enqueuePendingAnswer(answer(4, '作文'));
    const asked: number[] = [];
    const result = await drainPendingAnswers(session, (payload) => {
      asked.push(payload.question_no);
      return payload.option_list_id ? refuse('session_expired')() : accept(payload);
    });
    expect(result).toMatchObject({ terminal: true, pending: 0, late: new Set([101, 102, 103]) });
    expect([asked, sent, stored()]).toEqual([[1, 4], ['4作文'], undefined]);
  });

  it('follow their questions through a correction, unless its list names one twice', async () => {
    enqueuePendingAnswer(answer(1, 'A'));
    enqueuePendingAnswer(answer(2, 'B'));
    const moved = { question_item_id: 102, question_no: 7, section_id: 3 };
    // Two entries for one item leave a single place, fewer than the list is long, so the
    // correction is refused and both answers stay as they were.
    expect(await reconcilePendingAnswers(session, [moved, moved])).toEqual({ ok: false, pending: 2 });
    // Item 101 is not in the list, so its answer is put aside under a key of its own. Item 102
    // takes number 7 and section 3 and keeps its 'B'.
    expect(await reconcilePendingAnswers(session, [moved])).toEqual({ ok: true, pending: 1, removed: 1 });
    expect(listPendingAnswerPayloads(session)).toMatchObject([{ ...moved, user_answer: 'B' }]);
    expect(stored('answer_removed')).toMatchObject([{ question_item_id: 101, user_answer: 'A' }]);
  });
});

describe('a queued position', () => {
  it('names its item once the page knows it, and waits until it is taken', async () => {
    rememberQuestionRevisionMap(session, [{ question_no: 4, question_item_id: 104 }], 'r1');
    // Number 3 is not in the remembered map, so this position goes without an item. The next one
    // replaces it, since a session keeps one position.
    await queuePositionSync(session, 3, refuse('offline'));
    await queuePositionSync(session, 4, refuse('offline'));
    expect(stored('position_pending')).toMatchObject({
      target_question_no: 4,
      question_item_id: 104,
      content_revision: 'r1',
    });
    expect(pendingTargetQuestionNo(session)).toBe(4);
  });

  it('is dropped when the server has no such question, but not a newer one with it', async () => {
    const notFound = refuse('target_question_not_found');
    expect(await queuePositionSync(session, 99, notFound)).toMatchObject({ ok: false, pending: 0, invalid: true });
    // Question 5 is queued while 99 is still on its way, and only then is 99 refused. The refusal
    // must drop 99 alone: 5 is then sent, taken and confirmed.
    const send = async ({ target_question_no }: PositionPayload) => {
      if (target_question_no !== 99) return;
      void queuePositionSync(session, 5, send);
      await notFound();
    };
    expect(await queuePositionSync(session, 99, send)).toEqual({ ok: true, pending: 0, confirmed_question_no: 5 });
  });
});
