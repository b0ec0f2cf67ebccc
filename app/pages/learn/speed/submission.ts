/*
 * Sends the judgements of a round in batches and carries each confirmed batch into the round.
 * Finalizing freezes the draft, flushes what still waits, then sends batch after batch until
 * nothing is left or the last one completes the session. Both new and waiting batches end in
 * applyConfirmedRecovery, where the action of the record decides between staying, advancing and
 * completing. The flags finalizingDraft, submitting and runningFlush on the round keep these runs
 * from overlapping.
 */
import { MAX_SPEED_ITEMS } from '../../../../contract/vocabulary/speed';
import { platform } from '../../../../platform/current';
import type { FinalAction } from './speedDraft';
import { clearSpeedRecovery, hasUnsentItems, isSettledWith, type SpeedSubmissionRecovery } from './speedRecovery';
import { toast } from '../../../utils/toast';
import { type Batch, knownRecovery, newBatch, storedRecovery, submitItems } from './batch';
import { completeSession, forgetTask } from './ending';
import { fetchGroup } from './groups';
import { persistSpeedDraft, persistSpeedProgress } from './progress';
import {
  applyConfirmedEntryItems,
  buildItems,
  isCurrentSpeedIdentity,
  scopeOf,
  showJudgements,
  type SpeedRound,
  takeCounts,
  taskIdOf,
} from './round';

async function sendAndApply(round: SpeedRound, batch: Batch): Promise<boolean> {
  const confirmed = await submitItems(round, batch);
  return confirmed !== null && applyConfirmedRecovery(round, confirmed);
}

/** Runs a step that sends, and shows how it ended: unless the page has gone on to another task meanwhile. */
async function showingFailure(round: SpeedRound, send: () => Promise<boolean>): Promise<boolean> {
  const taskId = taskIdOf(round);
  round.saveFailed = false;
  // A throw is turned into false with a toast; a step that answers false by itself gets no toast
  // here.
  const isSaved = await send().catch(() => {
    toast('进度尚未同步，请点击重试保存');
    return false;
  });
  if (isCurrentSpeedIdentity(round) && taskIdOf(round) === taskId) round.saveFailed = !isSaved;
  return isSaved;
}

/** Freezes the draft and sends all its judgements. Answers whether the server has them all. */
export async function finalizeDraft(round: SpeedRound, action: FinalAction): Promise<boolean> {
  if (round.finalizingDraft || round.submitting || !isCurrentSpeedIdentity(round)) return false;
  const record = knownRecovery(round);
  // The server already has everything, so only the ending is run again and nothing is sent.
  if (record && isSettledWith(record, 'complete')) return applyConfirmedRecovery(round, record);

  round.finalizingDraft = true;
  try {
    round.cancelAutoNext();
    // The frozen draft is stored before the first batch goes out; if it can't be stored, nothing
    // is sent.
    return setFrozen(round, true, action) && (await showingFailure(round, () => sendDraft(round, action)));
  } finally {
    round.finalizingDraft = false;
  }
}

/** It holds only once it is stored. */
function setFrozen(round: SpeedRound, frozen: boolean, action: FinalAction): boolean {
  const before = { draftFrozen: round.draftFrozen, draftFinalAction: round.draftFinalAction };
  round.draftFrozen = frozen;
  round.draftFinalAction = action;
  if (persistSpeedDraft(round)) return true;
  Object.assign(round, before);
  return false;
}

/** Only the last batch carries the action. */
async function sendDraft(round: SpeedRound, action: FinalAction): Promise<boolean> {
  // A batch that still waits goes first; new items are not built until it is confirmed.
  if (hasUnsentItems(knownRecovery(round)) && !(await flushSpeedQueue(round))) return false;
  // A batch with 'stay' leaves currentGroupSubmitted false, so the items are built anew after it.
  // The loop ends when a 'complete' batch sets the flag, when no items are left, or when the
  // page's identity has changed.
  while (!round.currentGroupSubmitted && isCurrentSpeedIdentity(round)) {
    const items = buildItems(round);
    if (items.length === 0) {
      if (action === 'stay') return setFrozen(round, false, action);
      await completeSession(round);
      return true;
    }
    // With one item more than MAX_SPEED_ITEMS, the first batch is sent as 'stay' and the second,
    // of one item, carries the action. Exactly MAX_SPEED_ITEMS still fit in one final batch.
    const batch = newBatch(round, items.slice(0, MAX_SPEED_ITEMS), items.length > MAX_SPEED_ITEMS ? 'stay' : action);
    if (!(await sendAndApply(round, batch))) return false;
  }
  return round.currentGroupSubmitted;
}

/** Sends again what waits for its confirmation. Who asks while that runs gets the same answer. */
export async function flushSpeedQueue(round: SpeedRound): Promise<boolean> {
  if (round.runningFlush) return round.runningFlush;
  if (round.submitting || !isCurrentSpeedIdentity(round)) return false;
  round.runningFlush = showingFailure(round, () => sendWaiting(round)).finally(() => (round.runningFlush = null));
  return round.runningFlush;
}

async function sendWaiting(round: SpeedRound): Promise<boolean> {
  const record = knownRecovery(round);
  if (!record) {
    // A batch without a stored record lives only in memory. It goes out again under the token it
    // had, so a retry does not become a second batch. With no such batch there is nothing to do,
    // which counts as success.
    const { pendingBatch: unstored } = round;
    return !unstored || sendAndApply(round, newBatch(round, unstored.items, 'stay', unstored.token));
  }
  const isApplied = record.state === 'pending' ? sendAndApply(round, record) : applyConfirmedRecovery(round, record);
  if (!(await isApplied)) return false;

  // Read again, because applying the record may have removed or changed it.
  const stored = storedRecovery(round);
  if (!stored?.queued_items.length) return true;
  const mayFollow = stored.client_token === record.client_token && stored.action === 'stay';
  return mayFollow && sendAndApply(round, newBatch(round, stored.queued_items, 'stay'));
}

/** Takes a confirmed batch into the round, and does what its action says. */
export async function applyConfirmedRecovery(round: SpeedRound, given: SpeedSubmissionRecovery): Promise<boolean> {
  const stored = storedRecovery(round);
  // Of two copies of the same batch the stored one counts; a stored record with another token is
  // ignored.
  const record = stored?.client_token === given.client_token ? stored : given;
  if (record.state !== 'confirmed') return false;
  round.speedRecovery = record;
  round.pendingBatch = null;
  // Nothing of the old task is left to send or finish, so a round that was only recovering it can
  // start on a new task.
  const wasAllThatWasLeft = !round.draftFrozen && record.action !== 'complete' && !hasUnsentItems(record);
  if (round.recoveringDailyPending && wasAllThatWasLeft) return goOnWithNewTask(round);

  takeCounts(round, record);
  applyConfirmedEntryItems(round, [...record.confirmed_items, ...record.items]);
  round.currentGroupSubmitted = record.action !== 'stay';
  if (record.action === 'advance') return advance(round, record.next_group_no);
  if (record.action === 'complete') {
    await completeSession(round);
    return true;
  }
  showJudgements(round, record.queued_items);
  return persistSpeedProgress(round);
}

function goOnWithNewTask(round: SpeedRound): boolean {
  if (!clearSpeedRecovery(platform.storage, scopeOf(round))) {
    toast('确认记录暂无法清理，请重试');
    return false;
  }
  round.clearDailyTaskReference();
  forgetTask(round);
  round.restartSpeedSession();
  return true;
}

/** Only earlier versions wrote a record that leads to the next group. */
async function advance(round: SpeedRound, groupNo: number): Promise<boolean> {
  // The numbers are equal when an earlier try loaded the group but could not store the progress;
  // it is not fetched twice.
  if (groupNo !== round.currentGroup && !(await fetchGroup(round, groupNo))) {
    toast('本组已保存，下一组加载失败，请重试', 2200);
    return false;
  }
  round.currentGroupSubmitted = false;
  if (!persistSpeedProgress(round)) return false;
  // Removed only after the progress is stored: until then the record lets a retry repeat this
  // step.
  clearSpeedRecovery(platform.storage, scopeOf(round));
  round.speedRecovery = null;
  return true;
}

export async function retryPending(round: SpeedRound): Promise<void> {
  // Asked before the flush, since applying the batch sets pendingBatch to null.
  const wasUnstored = round.pendingBatch !== null && !knownRecovery(round);
  if ((await flushSpeedQueue(round)) && wasUnstored) toast('已保存', 900);
}
