/*
 * Decides which words of a group are shown and in what order. A group comes from the rows kept in
 * `draftGroups`, from the session's own id list, or from the server by group number, in that order
 * of choice. Fresh entries pass through `showEntries`, which settles their order, and then `show`,
 * which sets the current group, fills in verdicts and files a copy for the next visit. The round
 * may stop being current during a request, so its identity is checked again before anything is
 * shown.
 */
import type { WorkbookEntries } from '../../../../contract/vocabulary/workbook';
import { platform } from '../../../../platform/current';
import { workbookApi } from '../../../api/workbookApi';
import { readDrillSettings } from '../../../utils/learning/drillSettings';
import { entryIdsOf } from '../../../utils/learning/entryIds';
import { GROUP_SIZE, groupCountOf, groupOf } from '../../../utils/learning/judging/judging';
import { clearSubmittedGroupCheckpointIfLoaded } from './olderRecords';
import { speedLoadErrorMessage } from './speedAnswers';
import { inOrderOf, type SpeedEntryFields, type SpeedWordRow, toSpeedWord } from './speedWords';
import { isRecord, recordOf, recordsOf } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { shuffled } from '../../../utils/lists/shuffled';
import { toast } from '../../../utils/toast';
import { isCurrentSpeedIdentity, scopeOf, type SessionFields, type SpeedRound, taskIdOf, verdictOf } from './round';

export const NO_CONTENT = '学习内容暂未加载，请重试';

/** `null` where an answer has no list of words at all. */
export function entriesIn(answer: SessionFields): SpeedEntryFields[] | null {
  // An empty array still counts as a list and gives `[]`, so a book without words can be told from
  // an answer that holds no list.
  const list = answer.entries ?? answer.words;
  return Array.isArray(list) ? recordsOf(list) : null;
}

/** These words in this order; `null` when the book no longer has them all. */
export async function fetchEntries(round: SpeedRound, ids: readonly number[]): Promise<SpeedEntryFields[] | null> {
  // The page is as long as the id list, so one request covers all the words asked for.
  const query = { workbook_id: round.workbookId, page: 1, page_size: ids.length, entry_ids: ids.join(',') };
  const { data } = await workbookApi.getEntries({ ...query, task_id: taskIdOf(round) || null }, { silent: true });
  return inOrderOf(ids, recordsOf(recordOf<WorkbookEntries>(data).list));
}

/**
 * The rows are copied, because `judge` later changes `judged` in place and must not reach into the
 * kept group.
 */
export function keepShownGroup(round: SpeedRound): void {
  round.draftGroups[round.currentGroup] = round.words.map((word) => ({ ...word }));
}

function show(round: SpeedRound, groupNo: number, words: SpeedWordRow[]): void {
  // Set before `keepShownGroup`, which files the rows under `currentGroup`; the other way round
  // they would overwrite the group just left.
  round.currentGroup = groupNo;
  round.currentGroupSubmitted = false;
  // Verdicts are looked up afresh, so a kept row does not bring back an outdated `judged`.
  round.words = words.map((word) => ({ ...word, judged: verdictOf(round, word.id) }));
  keepShownGroup(round);
}

/** A group that was shown before keeps its order; only words that the learner picked are ever shuffled. */
export function showEntries(round: SpeedRound, groupNo: number, entries: SpeedEntryFields[]): void {
  const before = entryIdsOf(round.draftGroups[groupNo] ?? []);
  const mayShuffle = before.length === 0 && !taskIdOf(round) && readDrillSettings(platform.storage)?.shuffle;
  // With 7, 3, 9 shown before, the same words arriving as 3, 7, 9 are shown as 7, 3, 9 again. If
  // the number differs or a word is missing, the order of arrival stands.
  const asBefore = before.length === entries.length && inOrderOf(before, entries);
  show(round, groupNo, (mayShuffle ? shuffled(entries) : asBefore || entries).map(toSpeedWord));
}

interface FetchedGroup {
  groupNo: number;
  totalGroups: number;
  entries: SpeedEntryFields[];
}

async function groupOfSession(round: SpeedRound, groupNo: number): Promise<FetchedGroup> {
  // A group number past the end of the id list gives no ids and ends here, before a request is
  // made.
  const ids = groupOf(round.sessionEntryIds, groupNo);
  if (ids.length === 0) throw new Error('本轮单词范围已结束');
  const entries = await fetchEntries(round, ids);
  if (!entries) throw new Error('本轮词条已变化，请重新选择词本');
  return { groupNo, totalGroups: groupCountOf(round.sessionEntryIds.length), entries };
}

async function groupOfBook(round: SpeedRound, groupNo: number): Promise<FetchedGroup> {
  const answer = await workbookApi.speedSessionGroup({
    workbook_id: round.workbookId,
    group_no: groupNo,
    group_size: GROUP_SIZE,
    restart_generation: round.restartGeneration,
  });
  if (!isRecord(answer.data)) throw new Error(NO_CONTENT);
  const data: SessionFields = answer.data;
  // Group numbers belong to one generation of the book, so an answer from another generation is
  // refused before its words are shown.
  if (positiveId(data.restart_generation) !== round.restartGeneration)
    throw new Error('词书已重新开始，请返回重新进入');
  // The server's group number wins over the one asked for, so the group shown can differ from
  // `groupNo`.
  return {
    groupNo: positiveId(data.group_no) || groupNo,
    totalGroups: positiveId(data.group_total) || round.totalGroups,
    entries: entriesIn(data) ?? [],
  };
}

/** Whether the group is on screen. */
export async function fetchGroup(round: SpeedRound, groupNo: number): Promise<boolean> {
  if (!isCurrentSpeedIdentity(round)) return false;
  round.loadError = '';
  round.failedGroupNo = 0;
  // A group that was shown before needs no request; an empty kept group falls through and is
  // loaded again.
  const kept = round.draftGroups[groupNo];
  if (kept?.length) {
    show(round, groupNo, kept);
    return true;
  }

  round.loading = true;
  try {
    const group = await (round.sessionEntryIds.length > 0 ? groupOfSession : groupOfBook)(round, groupNo);
    if (!isCurrentSpeedIdentity(round)) return false;
    round.totalGroups = group.totalGroups;
    showEntries(round, group.groupNo, group.entries);
    clearSubmittedGroupCheckpointIfLoaded(platform.storage, scopeOf(round), group.groupNo);
    return true;
  } catch (failure) {
    if (!isCurrentSpeedIdentity(round)) return false;
    round.failedGroupNo = groupNo;
    round.loadError = speedLoadErrorMessage(failure);
    // During a session load `initSession` shows the message itself, so a toast here would double
    // it.
    if (!round.initializing) toast(round.loadError);
    return false;
  } finally {
    round.loading = false;
  }
}

/** Corrected texts for the words on screen. */
export function takeCorrections(round: SpeedRound, entries: SpeedEntryFields[]): void {
  // Rows and entries are matched by position alone: the caller must pass one entry per row, in the
  // order on screen. `judged` and `expanded` are carried over from the old row.
  round.words = round.words.map(({ judged, expanded }, at) => ({ ...toSpeedWord(entries[at]!), judged, expanded }));
  keepShownGroup(round);
}
