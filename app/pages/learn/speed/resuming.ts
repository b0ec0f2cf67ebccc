/*
 * Puts back what earlier visits stored, trying one source after another: a recovery record, then
 * the older pending batch, then the draft, then the checkpoint of a submitted group. The older
 * batch and the checkpoint are skipped in a round of the daily task. A source that is found ends
 * the search, though a record also draws on the draft. The paths meet in the shared round, whose
 * counts mark where the visit began.
 */
import { platform } from '../../../../platform/current';
import {
  readPersistedPendingSubmission,
  readSubmittedGroupCheckpoint,
  type SpeedPendingSubmission,
} from './olderRecords';
import { hasUnsentItems, isSettledWith, type SpeedSubmissionRecovery } from './speedRecovery';
import type { SpeedProgress } from './speedDraft';
import { toast } from '../../../utils/toast';
import { restorePendingRecovery, storedRecovery } from './batch';
import { fetchGroup } from './groups';
import { passOverDraft, restoreSpeedProgress } from './progress';
import { isCurrentSpeedIdentity, scopeOf, showJudgements, type SpeedRound, takeCounts } from './round';
import { applyConfirmedRecovery } from './submission';

/** Lays what earlier visits have left on the phone over a session that was just loaded. */
export async function takeBackLocalState(round: SpeedRound): Promise<void> {
  await layOver(round);
  beginVisit(round, { cum_judged: round.cumJudged, cum_known: round.cumKnown });
}

function beginVisit(round: SpeedRound, counts: Pick<SpeedProgress, 'cum_judged' | 'cum_known'>): void {
  // Keeps the first value it gets. A record's counts arrive before that record is applied, so the
  // later call with the round's totals changes nothing.
  round.before ??= { cum_judged: counts.cum_judged, cum_known: counts.cum_known, study_ms: round.studyMs };
}

async function layOver(round: SpeedRound): Promise<void> {
  const record = storedRecovery(round);
  if (record) return resumeWithRecord(round, record);
  const older = !round.useDailyTask && readPersistedPendingSubmission(platform.storage, scopeOf(round));
  if (older) return restorePendingSubmission(round, older);
  if (!(await restoreSpeedProgress(round)) && !round.useDailyTask) await restoreSubmittedGroupCheckpoint(round);
}

async function resumeWithRecord(round: SpeedRound, record: SpeedSubmissionRecovery): Promise<void> {
  // A confirmed advance from group 1 with next_group_no 2 leads to group 2; a pending or staying
  // record leads back to its own group.
  const target = record.state === 'confirmed' && record.action === 'advance' ? record.next_group_no : record.group_no;
  // The learner may have gone on to other groups since an exit was saved.
  const isRestored = await restoreSpeedProgress(round, isSettledWith(record, 'stay') ? 0 : target);
  if (!isRestored && target !== round.currentGroup) await fetchGroup(round, target);
  if (!isCurrentSpeedIdentity(round)) return;
  beginVisit(round, record);
  if (record.state === 'pending') return void restorePendingRecovery(round, record);
  round.saveFailed = hasUnsentItems(record);
  await applyConfirmedRecovery(round, record);
}

async function restorePendingSubmission(round: SpeedRound, older: SpeedPendingSubmission): Promise<void> {
  passOverDraft(round);
  if (older.group_no !== round.currentGroup && !(await fetchGroup(round, older.group_no))) return;
  if (older.workbook_id !== round.workbookId) return;
  // While this is set, draftEditsLocked holds, so the judgements can't drift from the batch that
  // the retry sends under its stored token.
  round.pendingBatch = { items: older.items, token: older.client_token };
  round.saveFailed = true;
  takeCounts(round, older);
  showJudgements(round, older.items);
  toast('检测到未完成保存，点击重试', 2200);
}

async function restoreSubmittedGroupCheckpoint(round: SpeedRound): Promise<void> {
  const checkpoint = readSubmittedGroupCheckpoint(platform.storage, scopeOf(round));
  if (!checkpoint || !isCurrentSpeedIdentity(round)) return;
  takeCounts(round, checkpoint);
  if (!(await fetchGroup(round, checkpoint.next_group_no))) toast('已保存本组，下一组加载失败，请重试', 2200);
}
