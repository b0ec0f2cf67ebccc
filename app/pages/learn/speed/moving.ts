/*
 * Takes the learner's verdicts and moves the round from group to group. A verdict counts only once
 * the draft is stored, and a move stores the draft both before and after the new group is shown.
 * Moves run under the `changingGroup` lock, which also makes `isBusy` true, so verdicts and
 * further moves are turned away meanwhile. The way forward first settles a waiting batch, then a
 * frozen draft, and only then loads the next group or completes the round.
 */
import { whileLocked } from '../../../utils/async/whileLocked';
import { haptics } from '../../../utils/haptics';
import type { Verdict } from '../../../utils/learning/judging/judging';
import type { SpeedWordRow } from './speedWords';
import { toast } from '../../../utils/toast';
import { trackRound } from './ending';
import { canLeaveEmptySession, leaveSpeedPage } from './exit';
import { fetchGroup, keepShownGroup } from './groups';
import { retryLoad } from './loading';
import { persistSpeedDraft } from './progress';
import {
  buildItems,
  draftEditsLocked,
  hasWaitingBatch,
  isConfirmed,
  isCurrentSpeedIdentity,
  isLastGroup,
  type SpeedRound,
} from './round';
import { finalizeDraft, flushSpeedQueue } from './submission';

const NOTHING_JUDGED = '请至少判断一个单词';

export const isBusy = (round: SpeedRound): boolean =>
  round.loading || round.initializing || round.changingGroup || round.exitPending || round.submitting;

/** Says so, if it is. */
function isLocked(round: SpeedRound): boolean {
  if (draftEditsLocked(round)) toast('结果确认中，暂不能修改，请重试保存或暂存退出');
  return draftEditsLocked(round);
}

/** Gives these words of the group one verdict, whichever they had. Answers whether that is stored; if not, it is taken back. */
export function judge(round: SpeedRound, words: SpeedWordRow[], verdict: Verdict): boolean {
  // `isLocked` comes first so that its message appears even when the page is also busy.
  if (isLocked(round) || isBusy(round) || round.loadError || !isCurrentSpeedIdentity(round)) return false;
  // Confirmed words keep their verdict; if no others are left, the answer is false although
  // nothing failed.
  const open = words.filter(({ id }) => !isConfirmed(round, id));
  if (open.length === 0) return false;
  round.cancelAutoNext();
  haptics.light();
  // The rows are copied because the loop below edits them in place; `draftJudgments` needs no copy
  // for that, as `persistSpeedDraft` assigns the field anew.
  const before = { words: round.words.map((word) => ({ ...word })), draftJudgments: round.draftJudgments };
  // `words` must be the row objects of `round.words` themselves, since the draft is built from the
  // round.
  for (const word of open) word.judged = verdict;
  if (!persistSpeedDraft(round)) {
    Object.assign(round, before);
    // `persistSpeedDraft` has already filed the new verdicts in `draftGroups`, so the restored
    // rows must be filed over them.
    keepShownGroup(round);
    return false;
  }
  if (!round.startTracked) trackRound(round, 'start');
  round.startTracked = true;
  return true;
}

async function moveBy(round: SpeedRound, groups: 1 | -1): Promise<void> {
  // From group 2 to 3: the draft is stored at 2, group 3 is shown, and the draft is stored at 3.
  // If the first write fails, the learner stays at 2.
  if (persistSpeedDraft(round) && (await fetchGroup(round, round.currentGroup + groups))) persistSpeedDraft(round);
}

export async function previousGroup(round: SpeedRound): Promise<void> {
  if (isLocked(round) || isBusy(round) || round.currentGroup === 1 || !round.sessionInitialized) return;
  round.cancelAutoNext();
  await whileLocked(round, 'changingGroup', () => moveBy(round, -1));
}

export async function skipGroup(round: SpeedRound): Promise<void> {
  if (!isLocked(round)) await nextGroup(round, { allowEmpty: true });
}

/** The main button: whatever stands between the learner and the next group, or the end of the round. */
export async function nextGroup(round: SpeedRound, { allowEmpty = false } = {}): Promise<void> {
  if (isBusy(round) || round.completingSession) return;
  round.cancelAutoNext();
  haptics.medium();
  if (round.sessionCreateUncertain) return leaveSpeedPage(round);
  // Not as a change of group: the learner can leave while it loads.
  if (round.loadError) return void (await retryLoad(round));
  if (canLeaveEmptySession(round)) return leaveSpeedPage(round);
  // Tested last, because leaving and retrying above must also work on a page that is no longer
  // current.
  if (isCurrentSpeedIdentity(round)) await whileLocked(round, 'changingGroup', () => goOn(round, allowEmpty));
}

async function goOn(round: SpeedRound, allowEmpty: boolean): Promise<void> {
  if (hasWaitingBatch(round)) {
    const isSent = await flushSpeedQueue(round);
    // Goes on in the same tap only if the batch was sent and has left this group open and the
    // session loaded.
    if (!isSent || round.currentGroupSubmitted || !round.sessionInitialized) return;
  }
  // A frozen draft is finished with the action it was frozen for, whichever button was pressed.
  if (round.draftFrozen) return void (await finalizeDraft(round, round.draftFinalAction));
  if (!isLastGroup(round)) {
    return allowEmpty || round.words.some(({ judged }) => judged) ? moveBy(round, 1) : toast(NOTHING_JUDGED);
  }
  if (allowEmpty) toast('已是最后一组，请点击完成提交');
  else if (round.cumJudged === 0 && buildItems(round).length === 0) toast(NOTHING_JUDGED);
  else await finalizeDraft(round, 'complete');
}
