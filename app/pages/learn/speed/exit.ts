import { platform } from '../../../../platform/current';
import { whileLocked } from '../../../utils/async/whileLocked';
import { askToDeferExit, askToSaveAndExit } from '../../../utils/learning/judging/exitDialogs';
import { VOCABULARY_HOME } from '../../../utils/learning/roundEnd';
import { readSpeedDraft } from './speedDraft';
import { speedItemsById } from '../../../utils/learning/speedItems';
import { hasUnsentItems, type SpeedSubmissionRecovery } from './speedRecovery';
import { judgedStateForItem } from './speedWords';
import { toast } from '../../../utils/toast';
import { storedRecovery } from './batch';
import { isTakenOver, persistSpeedDraft } from './progress';
import { buildItems, hasWaitingBatch, isCurrentSpeedIdentity, scopeOf, type SpeedRound } from './round';
import { finalizeDraft, flushSpeedQueue, retryPending } from './submission';

export const canLeaveEmptySession = (round: SpeedRound): boolean =>
  round.words.length === 0 &&
  !round.submitting &&
  Object.keys(round.draftJudgments).length === 0 &&
  !round.pendingBatch &&
  !hasUnsentItems(round.speedRecovery);

/** From here on the page is no longer current, and whatever still runs on it stops. */
export async function leaveSpeedPage(round: SpeedRound): Promise<void> {
  const { nav } = platform;
  round.exitConfirmed = true;
  await nav
    .back()
    .catch(() => nav.switchTab(VOCABULARY_HOME))
    .catch(() => nav.relaunch(VOCABULARY_HOME))
    .catch(() => {
      round.exitConfirmed = false;
      toast('返回失败，请重试');
    });
}

/** Saves what was judged, and leaves with the round open. */
export async function onExit(round: SpeedRound): Promise<void> {
  if (round.changingGroup || round.exitConfirmed || round.completingSession) return;
  if (round.exitPending && round.submitting) return offerDeferredExit(round);
  await whileLocked(round, 'exitPending', async () => {
    round.cancelAutoNext();
    try {
      const mayLeave =
        hasNothingToSave(round) || ((await askToSaveAndExit(round, '退出极速模式')) && (await saveForExit(round)));
      if (!mayLeave || round.exitConfirmed) return;
    } catch {
      return toast('待保存进度暂不可读取，请重新加载后重试');
    }
    await leaveSpeedPage(round);
  });
}

/** A page that has not loaded, or may no longer write, loses nothing by leaving: each of its judgements was stored when it was made. */
const hasNothingToSave = (round: SpeedRound): boolean =>
  canLeaveEmptySession(round) || !isCurrentSpeedIdentity(round) || !round.sessionInitialized || isTakenOver(round);

/** Whether to leave now. */
async function saveForExit(round: SpeedRound): Promise<boolean> {
  if (hasNothingToSave(round)) return true;
  if (round.submitting || hasWaitingBatch(round)) await flushSpeedQueue(round);
  if (!hasWaitingBatch(round) && !round.currentGroupSubmitted && !hasNothingToSave(round)) {
    if (round.draftFrozen || buildItems(round).length > 0) await finalizeDraft(round, 'stay');
    else persistSpeedDraft(round);
  }
  // The batch that waited was the one that ends the round, and the result is taking this page's place.
  if (round.completingSession) return false;
  const isAllSent = !hasWaitingBatch(round) && buildItems(round).length === 0;
  return isAllSent || hasNothingToSave(round) || confirmDeferredExit(round);
}

const isKept = (round: SpeedRound): boolean => isKeptInRecord(round, storedRecovery(round)) || isKeptInDraft(round);

/** On a slow network the save takes long. It is brought to its end at the next visit. */
const offerDeferredExit = (round: SpeedRound): Promise<void> =>
  whileLocked(round, 'deferralAsked', async () => {
    if (isKept(round) && (await askToDeferExit(round)) && !round.exitConfirmed) await leaveSpeedPage(round);
  });

async function confirmDeferredExit(round: SpeedRound): Promise<boolean> {
  if (round.deferralAsked) return false;
  if (!isKept(round)) {
    toast('进度尚未安全暂存，请重试保存后退出', 2600);
    return false;
  }
  if (await askToDeferExit(round)) return true;
  await retryPending(round);
  return false;
}

const sameItems = (one: unknown, other: unknown): boolean =>
  JSON.stringify(speedItemsById(one)) === JSON.stringify(speedItemsById(other));

function isKeptInRecord(
  { pendingBatch, speedRecovery: held }: SpeedRound,
  stored: SpeedSubmissionRecovery | null,
): boolean {
  if (!stored || !sameItems(stored.queued_items, held?.queued_items)) return false;
  if (stored.state === 'confirmed') return hasUnsentItems(stored);
  return stored.client_token === pendingBatch?.token && sameItems(stored.items, pendingBatch.items);
}

/** Where the storage is too full for a record, the draft still has every judgement. */
function isKeptInDraft(round: SpeedRound): boolean {
  const kept = readSpeedDraft(platform.storage, scopeOf(round))?.draft_judgments;
  const unsent = [...buildItems(round), ...(round.pendingBatch?.items ?? [])];
  return unsent.every((item) => kept?.[item.entry_id] === judgedStateForItem(item));
}
