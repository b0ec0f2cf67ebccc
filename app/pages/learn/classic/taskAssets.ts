/*
 * Loads the rows of a daily task's words and the details of their cards, and keeps both in one
 * store on the page. A load picks its ids, keeps the store if its key still fits or puts an empty
 * one in its place, fetches the slices that are missing and returns the words in task order.
 * Details go through a table of running requests, so that a card and a prefetch share one answer.
 * After a wait, each path checks that its load is still current before it stores what came; an
 * overtaken load ends with PAGE_CHANGED.
 */
import { markRaw } from 'vue';
import type { WorkbookEntries } from '../../../../contract/vocabulary/workbook';
import { dictionaryApi } from '../../../api/dictionaryApi';
import { workbookApi } from '../../../api/workbookApi';
import type { DetailFields } from '../../../utils/dictionary/wordCard';
import { allAmong, parseEntryIds } from '../../../utils/learning/entryIds';
import { type ClassicWord, normalizeWord } from '../../../utils/learning/groups/classicWord';
import { isTooFewForPair } from '../../../utils/learning/groups/groupRequest';
import { PAGE_CHANGED } from '../../../utils/learning/learningIdentity';
import { orderAsSent } from '../../../utils/learning/sortPreference';
import {
  emptyWordStore,
  entryIdOfDetail,
  rowsInOrder,
  seedClassicInitialData,
  slicesOf,
  type TaskWordStore,
} from '../../../utils/learning/task/initialData';
import { type LearningTask, TASK_ENDED } from '../../../utils/learning/task/learningTask';
import { recordOf } from '../../../utils/records/fields';
import { readLocalProgress } from './progress';
import { type ClassicLoadIdentity, type ClassicRound, isCurrentClassicLoad } from './round';

/**
 * Workers that draw from one list of slices, and so the most row requests that one load has under
 * way.
 */
const PARALLEL_SLICES = 2;

interface PendingDetail {
  /**
   * The load that sent the request. A load with another sequence does not join it, but sends its
   * own and takes over the entry.
   */
  sequence: number;
  /** As long as only a prefetch waits for it. */
  isCurrentPrefetch: (() => boolean) | undefined;
  /**
   * Settles after the checks in `keep`, so whoever joins gets the same checked detail or the same
   * error.
   */
  detail: Promise<DetailFields>;
}

/** The rows and details of one task's words. They outlive a reload of the same words. */
interface ClassicTaskAssets extends TaskWordStore {
  key: string;
  pendingDetails: Map<number, PendingDetail>;
}

export const taskAssetsState = () => ({ taskAssets: null as ClassicTaskAssets | null });

export type RoundWithAssets = ClassicRound & ReturnType<typeof taskAssetsState>;

type TaskPage = RoundWithAssets & { dailyTaskReplanRequired: boolean; dailyGateVisible: boolean };

export const requestEntryDetail = async (
  round: ClassicRound,
  entryId: number,
  { silent = true } = {},
): Promise<DetailFields> =>
  recordOf((await dictionaryApi.getEntryDetail(entryId, { workbook_id: round.workbookId || null }, { silent })).data);

/** None where what remains of the task cannot be practised: the gate then offers to plan it anew. */
export async function fetchDailyTaskWords(
  page: TaskPage,
  task: LearningTask,
  identity: ClassicLoadIdentity,
): Promise<ClassicWord[]> {
  // A task that the route names is continued with its remaining words; otherwise the whole task is
  // loaded.
  const isContinued = page.routeLearningTaskId > 0;
  const ids = isContinued ? parseEntryIds(task.remaining_entry_ids) : task.entry_ids;
  if (ids.length === 0 || !allAmong(ids, task.entry_ids)) throw new Error(TASK_ENDED);
  if (isContinued && isTooFewForPair(ids, task.meaning_pair_entry_ids)) {
    page.dailyTaskReplanRequired = true;
    page.dailyGateVisible = true;
    return [];
  }

  // Compares the task by reference: a task object that was fetched anew ends this load, even with
  // equal content.
  const assertCurrent = (): void => {
    if (!isCurrentClassicLoad(page, identity) || page.dailyTask !== task) throw new Error(PAGE_CHANGED);
  };
  const key = JSON.stringify([
    identity.account,
    identity.token,
    identity.workbook,
    task.task_id,
    task.restart_generation,
    ids,
  ]);
  // Left raw, the store stays the same object when it is read back from the page, which the
  // identity check in `keep` relies on.
  if (page.taskAssets?.key !== key) page.taskAssets = markRaw({ ...emptyWordStore(), key, pendingDetails: new Map() });
  const assets = page.taskAssets;
  seedClassicInitialData(task, ids, assets, assertCurrent, identity.account);

  // In the book's own order the first card is known before the rows are.
  if (orderAsSent(page.entryOrder) === 'normal') {
    // With practicedThrough 4 the next card is at index 5; without progress it is -1 + 1 = 0. Past
    // the end, the last word is taken.
    const start = Number(readLocalProgress(page)?.practicedThrough ?? -1) + 1;
    // Not awaited, and a failure is dropped: the pending entry is gone by then, so the card's own
    // call asks again.
    fetchClassicTaskDetail(page, ids[start] ?? ids.at(-1)!, assets, identity).catch(() => {});
  }

  const slices = slicesOf(ids);
  const missing = slices.filter((slice) => !assets.chunks.has(slice.join()));
  const work = async (): Promise<void> => {
    try {
      // Taking a slice is synchronous, so the two workers cannot get the same one.
      for (let slice = missing.shift(); slice; slice = missing.shift()) {
        assets.chunks.set(slice.join(), await fetchSlice(page, task, slice, assertCurrent));
      }
    } finally {
      // The first failure stops the other worker, too.
      missing.length = 0;
    }
  };
  // Rejects at the first failure. A slice that the other worker is still waiting for may yet be
  // stored, and a retry under the same key reuses it.
  await Promise.all(Array.from({ length: PARALLEL_SLICES }, work));
  assertCurrent();
  return slices.flatMap((slice) => assets.chunks.get(slice.join()) ?? []).map(normalizeWord);
}

async function fetchSlice(round: ClassicRound, task: LearningTask, ids: number[], assertCurrent: () => void) {
  const { data } = await workbookApi.getEntries(
    {
      workbook_id: round.workbookId,
      page: 1,
      page_size: ids.length,
      entry_ids: ids.join(),
      source: 'workbook',
      order: 'provided',
    },
    { silent: true },
  );
  // Comes before the answer is read, so a page that has moved on reports that and not a changed
  // book.
  assertCurrent();
  const { list, restart_generation: generation } = recordOf<WorkbookEntries>(data);
  // An answer without a generation counts as unchanged.
  if (Number(generation ?? task.restart_generation) !== task.restart_generation) {
    throw new Error('词本已重新开始，请返回重新进入');
  }
  const rows = rowsInOrder(list, ids);
  if (!rows) throw new Error('今日任务中的词条已变化，请返回重新进入');
  return rows;
}

/** One request for a word, whether the card or the prefetch asks first. */
export async function fetchClassicTaskDetail(
  round: RoundWithAssets,
  entryId: number,
  assets: ClassicTaskAssets,
  identity: ClassicLoadIdentity,
  isCurrentPrefetch?: () => boolean,
): Promise<DetailFields> {
  const known = assets.details.get(entryId);
  if (known) return known;
  const running = assets.pendingDetails.get(entryId);
  if (running?.sequence === identity.sequence) {
    // A card that waits for the answer gets it, whatever has become of the prefetch.
    if (!isCurrentPrefetch) running.isCurrentPrefetch = undefined;
    return running.detail;
  }

  // Reads `pending` before its declaration in the text, but runs only once the request has
  // settled, when it is assigned.
  const isThisFetch = () => assets.pendingDetails.get(entryId) === pending;
  const keep = (detail: DetailFields): DetailFields => {
    // Without a guard the call gives undefined, which counts as wanted; only a guard that returns
    // false drops the answer.
    const isWanted = round.taskAssets === assets && isThisFetch() && pending.isCurrentPrefetch?.() !== false;
    if (!isWanted || !isCurrentClassicLoad(round, identity)) throw new Error(PAGE_CHANGED);
    if (entryIdOfDetail(detail) !== entryId) throw new Error('词条详情已变化，请重新加载');
    assets.details.set(entryId, detail);
    assets.bundledDetailIds.delete(entryId);
    return detail;
  };
  const pending: PendingDetail = {
    sequence: identity.sequence,
    isCurrentPrefetch,
    detail: requestEntryDetail(round, entryId)
      .then(keep)
      .finally(() => isThisFetch() && assets.pendingDetails.delete(entryId)),
  };
  // Replaces the entry of an earlier load. That one then fails `isThisFetch`, so it neither stores
  // its detail nor deletes this entry.
  assets.pendingDetails.set(entryId, pending);
  return pending.detail;
}
