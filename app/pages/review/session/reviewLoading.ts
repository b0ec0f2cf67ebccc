import { readAnswerErrorCode } from '../../../api/request/serverErrors';
import { collectReviewQueue, REVIEW_NOT_READY } from '../../../utils/review/reviewQueue';
import { drainPending } from './reviewSaving';
import type { ReviewSession } from './reviewSession';
import type { ReviewDraft } from './reviewStore';
import { firstOf, toReviewSessionItem, withDraftJudgements } from '../../../utils/review/sessionWords';

/** Fills the session. Answers whether it has found a finish that was interrupted, and is to go on now. */
export async function loadSession(session: ReviewSession): Promise<boolean> {
  if (session.isBusy) return false;
  session.loading = true;
  session.loadError = '';
  session.enabled = false;
  try {
    session.readPending();
    const stored = session.store.readDraft();
    // Of words that were only skipped there is nothing to go on with.
    const begun = stored?.words.some(({ judge }) => judge) ? stored : null;
    const draft = stored?.frozen ? stored : await draftOfQueue(session, begun);
    session.allWords = draft.words;
    session.businessDate = draft.business_date;
    session.draftFrozen = draft.frozen;
    session.finishIntent = draft.finish_intent;
    session.selectGroup(draft.current_group);
    session.saveError = '';
    session.enabled = true;
    return draft.frozen;
  } catch (failure) {
    const isDisabled = readAnswerErrorCode(failure) === 'learning_v1_disabled';
    session.loadError = isDisabled ? REVIEW_NOT_READY : '复习列表加载失败，请重试';
    return false;
  } finally {
    session.loading = false;
  }
}

/** The words that are due, with the judgements of a stored draft where it is of the same day and the same tasks. */
async function draftOfQueue(session: ReviewSession, stored: ReviewDraft | null): Promise<ReviewDraft> {
  await drainPending(session);
  const queue = await collectReviewQueue(session.api, {
    // The words of a draft may stand anywhere in the queue.
    count: stored ? 'all' : session.requestedCount,
    actionableOnly: true,
    guard: () => session.isCurrent(),
  });
  const fresh = queue.list.map(toReviewSessionItem);
  const restored = stored?.business_date === queue.business_date && withDraftJudgements(fresh, stored.words);
  return {
    business_date: queue.business_date,
    current_group: restored ? stored.current_group : 1,
    frozen: false,
    finish_intent: 'complete',
    words: restored || firstOf(fresh, session.requestedCount),
  };
}
