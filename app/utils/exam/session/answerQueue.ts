import { clamp } from '../../../../contract/arithmetic';
import type { AnswerReceipt, SessionQuestion } from '../../../../contract/exam/session';
import { platform } from '../../../../platform/current';
import { recordStudyBreadcrumb } from '../../diagnostics/breadcrumbs';
import { type FieldsOf, recordOf, recordsOf } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { safeStorageKeys } from '../../storage/safeStorage';
import { sha256Text } from '../../text/sha256';
import { textOf } from '../../text/textOf';
import { studyDay } from '../../time/studyDay';
import { type Queued, type QueueDrainResult, SessionQueue, stampOf, storageUnavailableResult } from './sessionQueue';

export type AnswerPayload = {
  session_id: number;
  question_item_id: number;
  question_no: number;
  section_id: number;
  /** An option's key or a written text; empty takes the answer back. */
  user_answer: string;
  /** The options among which that key was chosen: a correction may put them in another order before the answer arrives. */
  option_list_id: number;
  /** Of a text: the hash of the server's text that its page had seen. What another phone has written since must not be replaced. */
  continues: string;
  cost_ms: number;
  /** Since it was given. Of two phones the later answer counts, and their clocks may differ. */
  waited_ms: number;
  /** The day of an answer that has waited past midnight. Any other counts for the day on which it arrives. */
  business_date?: string;
};

type PendingAnswer = Omit<AnswerPayload, 'waited_ms' | 'business_date'> & Queued;

/** Answers with the server's `AnswerReceipt`. */
type AnswerSender = (payload: AnswerPayload) => Promise<unknown>;

export type SessionId = number | string;

const MAX_COST_MS = 86_400_000;

type Place = Pick<SessionQuestion, 'question_item_id' | 'question_no' | 'section_id'>;

/** An answer as it is queued. The mode and the code of its section are for the diagnostics. */
type AnswerFields = FieldsOf<PendingAnswer, 'item_id' | 'section_code' | 'mode' | 'exam_mode'>;

/** Where a question stands; `null` when a part of that is missing. */
function placeOf(fields: FieldsOf<Place, 'item_id'>): Place | null {
  const place = {
    question_item_id: positiveId(fields.question_item_id ?? fields.item_id),
    question_no: positiveId(fields.question_no),
    section_id: Number(fields.section_id),
  };
  const inSection = Number.isFinite(place.section_id) && place.section_id >= 0;
  return place.question_item_id && place.question_no && inSection ? place : null;
}

function normalizePendingAnswer(input: unknown): PendingAnswer | null {
  const fields: AnswerFields = recordOf(input);
  const sessionId = positiveId(fields.session_id);
  const place = placeOf(fields);
  if (!sessionId || !place) return null;
  return {
    session_id: sessionId,
    ...place,
    user_answer: textOf(fields.user_answer).trim(),
    option_list_id: positiveId(fields.option_list_id),
    continues: textOf(fields.continues),
    cost_ms: clamp(Number(fields.cost_ms) || 0, 0, MAX_COST_MS),
    ...stampOf(fields),
  };
}

const isSameAnswer = (one: PendingAnswer, other: PendingAnswer): boolean =>
  one.option_list_id === other.option_list_id && one.user_answer === other.user_answer;

const KEY_PREFIX = 'exam_answer_pending_v1_';

/** By version: the text of another phone that an own one would replace. The learner chooses. */
const disputes = new Map<string, string>();

const answers = new SessionQueue<PendingAnswer>({
  keyPrefix: KEY_PREFIX,
  normalize: normalizePendingAnswer,
  slotOf: (answer) => answer.question_item_id,
  isLateOnceOver: ({ option_list_id }) => option_list_id > 0,
  isDisputed: ({ version }) => disputes.has(version),
});

function payloadOf({ version: _version, queued_at: queuedAt, ...answer }: PendingAnswer): AnswerPayload {
  const payload = { ...answer, waited_ms: Math.max(0, Date.now() - queuedAt) };
  const day = studyDay(queuedAt);
  return day === studyDay() ? payload : { ...payload, business_date: day };
}

export const sessionsWithAnswers = (): number[] =>
  safeStorageKeys(platform.storage)
    .filter((key) => key.startsWith(KEY_PREFIX))
    .map((key) => positiveId(key.slice(KEY_PREFIX.length)));

export const listPendingAnswerPayloads = (sessionId: SessionId): AnswerPayload[] =>
  answers.list(positiveId(sessionId)).map(payloadOf);

const waitingAnswer = (sessionId: number, itemId: number): PendingAnswer | undefined =>
  answers.list(sessionId).find(({ question_item_id }) => question_item_id === itemId);

/** Queues without sending. `ok` says that the answer is in the storage; `record` is `null` for one that cannot be sent. */
export function enqueuePendingAnswer(input: AnswerFields): { ok: boolean; record: PendingAnswer | null } {
  const record = normalizePendingAnswer(input);
  const waiting = record && waitingAnswer(record.session_id, record.question_item_id);
  if (waiting) {
    record.continues = waiting.continues;
    // A text is as old as its first word that waits: with a word after the end of its paper, all of it would come too late.
    if (record.continues || isSameAnswer(waiting, record)) record.queued_at = waiting.queued_at;
  }
  return { ok: record !== null && answers.enqueue(record), record };
}

/** By item: the last answer that the server has taken since the app was started. */
const sent = new Map<number, PendingAnswer>();

export const drainPendingAnswers = (sessionId: SessionId, send: AnswerSender): Promise<QueueDrainResult> =>
  answers.drain(positiveId(sessionId), async (answer) => {
    const { is_outdated, unseen_text } = recordOf<AnswerReceipt>(await send(payloadOf(answer)));
    if (unseen_text) {
      disputes.set(answer.version, textOf(unseen_text));
      throw new Error('answer_disputed');
    }
    if (!is_outdated) sent.set(answer.question_item_id, answer);
  });

export interface Dispute {
  question_item_id: number;
  question_no: number;
  own: string;
  /** Of another phone. */
  other: string;
}

/** The first question for which a text waits until the learner has chosen. */
export function firstDispute(id: SessionId): Dispute | undefined {
  const answer = answers.list(positiveId(id)).find(({ version }) => disputes.has(version));
  if (!answer) return undefined;
  const { question_item_id, question_no, user_answer: own, version } = answer;
  return { question_item_id, question_no, own, other: disputes.get(version)! };
}

/** The learner has seen both texts. Their own one still has to be sent; the other one is on the server. */
export function settleDispute(id: SessionId, { question_item_id, other }: Dispute, keepsOwn: boolean): void {
  const sessionId = positiveId(id);
  const own = waitingAnswer(sessionId, question_item_id);
  if (!own) return;
  if (keepsOwn) answers.enqueue({ ...own, continues: sha256Text(other), ...stampOf({ queued_at: own.queued_at }) });
  else
    answers.replace(
      sessionId,
      answers.list(sessionId).filter(({ version }) => version !== own.version),
    );
}

/** Of a session that has ended: it takes both texts, so nobody is asked any more. */
export const endDisputes = (id: SessionId): void =>
  answers.list(positiveId(id)).forEach(({ version }) => disputes.delete(version));

/** Queues an answer and sends all that waits. */
export async function submitQueuedAnswer(input: AnswerFields, send: AnswerSender): Promise<QueueDrainResult> {
  const { ok: stored, record } = enqueuePendingAnswer(input);
  if (!record) return { ok: false, pending: 0 };
  recordStudyBreadcrumb({
    ...record,
    event: 'answer_submit',
    section_code: input.section_code,
    mode: input.mode ?? input.exam_mode,
  });
  const result = await drainPendingAnswers(record.session_id, send);
  return stored ? result : { ...result, storage_unavailable: true };
}

type AnsweredQuestions = Readonly<
  Record<number, Pick<SessionQuestion, 'question_item_id' | 'option_list_id' | 'user_answer'>>
>;

/**
 * Call it before the server is asked for its answers. What it gives lays over them those that were sent meanwhile, and those that still wait. An
 * item that has another number or other options by now is left alone: only the server can tell what its answer means.
 */
export function newerAnswers(id: SessionId): (questionsByNo: AnsweredQuestions) => void {
  const sessionId = positiveId(id);
  const known = new Set(sent.values());
  return (questionsByNo) => {
    const isNewer = (answer: PendingAnswer) => answer.session_id === sessionId && !known.has(answer);
    for (const answer of [...[...sent.values()].filter(isNewer), ...answers.list(sessionId)]) {
      const question = questionsByNo[answer.question_no];
      const isSame =
        question?.question_item_id === answer.question_item_id && question.option_list_id === answer.option_list_id;
      if (isSame) question.user_answer = answer.user_answer;
    }
  };
}

function keepRemovedAnswers(sessionId: number, removed: readonly PendingAnswer[]): boolean {
  const key = `exam_answer_removed_v1_${sessionId}`;
  try {
    const earlier = recordsOf<PendingAnswer>(platform.storage.get(key)).filter((answer) =>
      removed.every(({ question_item_id }) => question_item_id !== answer.question_item_id),
    );
    platform.storage.set(key, [...earlier, ...removed]);
    return true;
  } catch {
    return false;
  }
}

/** After a paper was corrected: waiting answers follow their questions to their new places, those of removed questions are put aside. */
export async function reconcilePendingAnswers(
  id: SessionId,
  list: readonly unknown[],
): Promise<QueueDrainResult & { removed?: number }> {
  const sessionId = positiveId(id);
  await answers.whenIdle(sessionId);
  const { ok, records } = answers.read(sessionId);
  if (!ok) return storageUnavailableResult(0);

  const waiting = answers.list(sessionId, records);
  const places = new Map(
    list
      .flatMap((item) => placeOf(recordOf<SessionQuestion>(item)) ?? [])
      .map((place) => [place.question_item_id, place]),
  );
  if (!sessionId || places.size !== list.length) return { ok: false, pending: waiting.length };

  const removed = waiting.filter((answer) => !places.has(answer.question_item_id));
  const kept = waiting
    .filter((answer) => places.has(answer.question_item_id))
    .map((answer) => ({ ...answer, ...places.get(answer.question_item_id) }));
  const written = (removed.length === 0 || keepRemovedAnswers(sessionId, removed)) && answers.replace(sessionId, kept);
  return written
    ? { ok: true, pending: kept.length, removed: removed.length }
    : storageUnavailableResult(waiting.length);
}
