import { toRaw } from 'vue';
import { platform } from '../../../../platform/current';
import { entryIdsOf, sameIds } from '../../../utils/learning/entryIds';
import { readSpeedDraft, type SpeedProgress, storedRevision, writeSpeedDraft } from './speedDraft';
import { readSpeedRecovery } from './speedRecovery';
import { toast } from '../../../utils/toast';
import { fetchEntries, keepShownGroup, showEntries } from './groups';
import {
  applyConfirmedEntryItems,
  countStudyTime,
  isCurrentSpeedIdentity,
  judgementsOf,
  scopeOf,
  type SpeedRound,
  takeCounts,
} from './round';

const draftTexts = { overtaken: '其他学习页面已更新草稿，请重新进入', failed: '续学进度保存失败，请重试' } as const;

/** A batch is stored that this page has neither sent nor taken over. */
function hasForeignRecord(round: SpeedRound): boolean {
  const stored = readSpeedRecovery(platform.storage, scopeOf(round));
  return stored !== null && stored.client_token !== round.speedRecovery?.client_token;
}

/** Another page has gone on with the round: this one can store nothing more. */
export const isTakenOver = (round: SpeedRound): boolean =>
  storedRevision(platform.storage, scopeOf(round)) !== round.progressRevision || hasForeignRecord(round);

/** Whether the draft was written. */
export function persistSpeedProgress(round: SpeedRound): boolean {
  if (!isCurrentSpeedIdentity(round) || !round.workbookId) return false;
  const revision = round.progressRevision + 1;
  const outcome = hasForeignRecord(round)
    ? 'overtaken'
    : writeSpeedDraft(platform.storage, scopeOf(round), {
        group_no: round.currentGroup,
        total_groups: round.totalGroups,
        total_count: round.totalCount,
        entry_ids: entryIdsOf(round.words),
        snapshot_ids: round.sessionEntryIds,
        cum_known: round.cumKnown,
        cum_judged: round.cumJudged,
        study_ms: countStudyTime(round),
        draft_judgments: round.draftJudgments,
        // Every tap writes all rows of the round, which is slow through the page's watchers.
        draft_groups: toRaw(round.draftGroups),
        draft_frozen: round.draftFrozen,
        draft_final_action: round.draftFinalAction,
        progress_revision: revision,
        confirmed_items: Object.values(round.confirmedEntryItems),
      });
  if (outcome === 'written') round.progressRevision = revision;
  else toast(draftTexts[outcome]);
  return outcome === 'written';
}

/** The same, with what is on screen. */
export function persistSpeedDraft(round: SpeedRound): boolean {
  if (!isCurrentSpeedIdentity(round)) return false;
  round.draftJudgments = judgementsOf(round);
  keepShownGroup(round);
  return persistSpeedProgress(round);
}

/** For a load that has no use for the stored draft: its first write replaces it. */
export function passOverDraft(round: SpeedRound): void {
  round.progressRevision = storedRevision(platform.storage, scopeOf(round));
}

/** Whether the round stands where its draft left it. With `targetGroup`, only a draft at that group will do. */
export async function restoreSpeedProgress(round: SpeedRound, targetGroup = 0): Promise<boolean> {
  const { dailyTask: task } = round;
  const draft = readSpeedDraft(platform.storage, scopeOf(round));
  const fits = draft && (!task || sameIds(draft.snapshot_ids, task.entry_ids));
  if (!fits || (targetGroup > 0 && draft.group_no !== targetGroup)) {
    passOverDraft(round);
    return false;
  }
  const entries = await fetchEntries(round, draft.entry_ids);
  if (!isCurrentSpeedIdentity(round)) return false;
  if (!entries) throw new Error('续学词条已变化，请重新选择词本');

  takeProgress(round, draft);
  showEntries(round, draft.group_no, entries);
  return true;
}

/** All of a draft but the words on screen. */
export function takeProgress(round: SpeedRound, draft: SpeedProgress): void {
  if (draft.snapshot_ids.length > 0) round.sessionEntryIds = draft.snapshot_ids;
  round.totalGroups = Math.max(draft.group_no, draft.total_groups || round.totalGroups);
  round.totalCount = draft.total_count || round.totalCount;
  round.draftJudgments = draft.draft_judgments;
  round.draftGroups = draft.draft_groups;
  round.draftFrozen = draft.draft_frozen;
  round.draftFinalAction = draft.draft_final_action;
  round.progressRevision = draft.progress_revision;
  round.studyMs = draft.study_ms;
  takeCounts(round, draft);
  applyConfirmedEntryItems(round, draft.confirmed_items);
}
