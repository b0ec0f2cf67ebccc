import type { ReviewSubmission } from '../../../../contract/vocabulary/review';
import {
  type ConfirmedReview,
  isStaleReviewFailure,
  readReviewReceipt,
  SAVED_WITHOUT_REFUSED,
} from '../../../utils/review/reviewReceipt';
import type { ReviewSession } from './reviewSession';
import type { FinishIntent } from './reviewStore';
import {
  countSession,
  type ReviewDoneQuery,
  type ReviewSessionItem,
  secondPassOf,
} from '../../../utils/review/sessionWords';
import { toast } from '../../../utils/toast';

/** Takes the learner off the page once all is saved. */
type ReviewEnding = (intent: FinishIntent, counts: ReviewDoneQuery) => Promise<void>;

const newReviewToken = (entryId: number): string =>
  `review_${entryId}_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 10)}`;

/**
 * Sends every judgement, one at a time. The draft is frozen before the first and removed after the last receipt, so a finish that is
 * interrupted anywhere goes on where it stood, with the same tokens. Answers whether it came to its end.
 */
export async function finishSession(session: ReviewSession, intent: FinishIntent, end: ReviewEnding): Promise<boolean> {
  if (session.isBusy || !session.enabled || !session.isCurrent()) return false;
  return saving(session, async () => {
    freeze(session, intent);
    await drainPending(session);
    for (const word of session.allWords) {
      requireCurrent(session);
      if (word.judge && !word.committed && !word.cancelled) await submitWord(session, word);
    }
    requireCurrent(session);
    if (session.allWords.some(isRefused)) {
      if (!session.allWords.some(({ committed }) => committed)) giveUp(session);
      toast(SAVED_WITHOUT_REFUSED);
    }
    session.store.removeDraft();
    await end(session.finishIntent, countSession(session.allWords));
  });
}

export async function retryPending(session: ReviewSession, end: ReviewEnding): Promise<boolean> {
  if (session.draftFrozen) return finishSession(session, session.finishIntent, end);
  return !session.submitting && saving(session, () => drainPending(session));
}

async function saving(session: ReviewSession, save: () => Promise<void>): Promise<boolean> {
  session.submitting = true;
  session.saveError = '';
  try {
    await save();
    return true;
  } catch {
    session.saveError ||= '结果尚未保存，请重试';
    return false;
  } finally {
    session.submitting = false;
  }
}

function requireCurrent(session: ReviewSession): void {
  if (!session.isCurrent()) throw new Error('review_context_changed');
}

/** Who has asked to leave is not shown the done page after all. */
function freeze(session: ReviewSession, intent: FinishIntent): void {
  const wasFrozen = session.draftFrozen;
  if (wasFrozen && (intent !== 'exit' || session.finishIntent === 'exit')) return;
  if (!wasFrozen) session.requireNothingPending();
  session.finishIntent = intent;
  session.draftFrozen = true;
  try {
    session.persistDraft();
  } catch (failure) {
    session.draftFrozen = wasFrozen;
    throw failure;
  }
}

async function submitWord(session: ReviewSession, word: ReviewSessionItem): Promise<void> {
  const taskKey = word._draftCorrection ? secondTaskKey(session, word) : word.taskKey;
  if (!taskKey) return cancel(session, word);
  word.submitToken ||= newReviewToken(word.entryId);
  session.persistDraft();
  session.persistPending([
    {
      workbook_id: 0,
      entry_id: word.entryId,
      result: word.judge === 'know' ? 'known' : 'unknown',
      task_key: taskKey,
      business_date: word.businessDate || session.businessDate,
      client_token: word.submitToken,
    },
  ]);
  await drainPending(session);
}

/** The server names the task of a second pass in the receipt of the first; empty when it wants none. */
function secondTaskKey({ allWords }: ReviewSession, { sourceTaskKey }: ReviewSessionItem): string {
  const first = allWords.find((word) => word.taskKey === sourceTaskKey);
  if (!first?.committed) throw new Error('review_parent_unconfirmed');
  return first.nextTaskKey ?? '';
}

function cancel(session: ReviewSession, word: ReviewSessionItem): void {
  word.cancelled = true;
  session.selectGroup();
}

/** Sends what the pending store holds. A submission leaves it with its receipt, or with a refusal that is final. */
export async function drainPending(session: ReviewSession): Promise<void> {
  for (const submission of session.readPending()) {
    const confirmed = await send(session, submission);
    const word = session.allWords.find(({ submitToken }) => submitToken === submission.client_token);
    if (word && !session.unloaded) {
      if (confirmed) commit(session, word, confirmed);
      else drop(session, word);
    }
    forget(session, submission);
  }
}

/** `null` when the word is no longer due, such as one that another phone has reviewed meanwhile. */
async function send(session: ReviewSession, submission: ReviewSubmission): Promise<ConfirmedReview | null> {
  const { api, store } = session;
  try {
    store.requireAccount();
    const answer = await api.learningReviewSubmit(submission);
    store.requireAccount();
    return readReviewReceipt(answer, submission);
  } catch (failure) {
    if (isStaleReviewFailure(failure) && store.sameAccount()) return null;
    throw failure;
  }
}

function commit(session: ReviewSession, word: ReviewSessionItem, confirmed: ConfirmedReview): void {
  Object.assign(word, confirmed, { committed: true });
  const second = secondPassOf(session.allWords, word);
  if (second && !confirmed.nextTaskKey) cancel(session, second);
  session.persistDraft();
}

function forget(session: ReviewSession, { client_token: token }: ReviewSubmission): void {
  session.persistPending(session.readPending().filter((other) => other.client_token !== token));
}

/** The other words of the round are saved all the same. */
function drop(session: ReviewSession, word: ReviewSessionItem): void {
  const second = secondPassOf(session.allWords, word);
  for (const refused of second ? [word, second] : [word]) cancel(session, refused);
  session.persistDraft();
}

/** A second pass that the server has not asked for is none. */
const isRefused = ({ judge, cancelled, _draftCorrection: isSecond }: ReviewSessionItem): boolean =>
  judge !== null && cancelled === true && !isSecond;

/** Every judgement was refused: the queue is no longer the one that was judged, and must be read anew. */
function giveUp(session: ReviewSession): never {
  session.draftFrozen = false;
  session.enabled = false;
  session.saveError = '复习任务已更新，请重新加载后判断';
  session.persistDraft();
  throw new Error('review_refused');
}
