/*
 * Works out which words a learner practises next in a task, and matches that group with one
 * prepared earlier. A plan puts the remaining words in study order, starts after the last
 * practised word, cuts off one group and sums up its inputs in a fingerprint. The fingerprint, the
 * order and a token are kept in a shared expiring cache under identity and task. A later take
 * plans again with the kept order and hands out the token only if the fingerprints agree.
 */
import type { EntryOrder } from '../../../../contract/vocabulary/learning';
import type { KeyValueStore } from '../../../../platform/platform';
import { ExpiringCache, PREPARED_LIFETIME_MS } from '../caches/expiringCache';
import { allAmong, entryIdsOf, isIdList, isSameIdSet } from '../entryIds';
import { type LearningIdentity, learningIdentityKey } from '../learningIdentity';
import { readRecord } from '../storageKeys';
import { emptyWordStore, seedClassicInitialData } from '../task/initialData';
import { CLASSIC_QUESTION_VERSION, isReadyClassicTask, type LearningTask } from '../task/learningTask';
import { type ClassicWord, normalizeWord } from './classicWord';
import { type ClassicGroupRequest, classicGroupRequest, classicGroupSize } from './groupRequest';
import { classicProgressKey, type PlaceFields, type PracticedPlace } from './progressKey';
import { effectiveTaskEntryOrder, inStudyOrder, resolveTaskEntryOrder } from './wordOrder';
import { studyDay } from '../../time/studyDay';

/** The next group of a task. The warm-up and the page work it out alike, and know by the fingerprint that they mean the same. */
export interface ClassicInterleavePlan {
  request: ClassicGroupRequest;
  fingerprint: string;
  /** All that remain, in study order. */
  words: ClassicWord[];
  entry_order: EntryOrder;
  entry_order_ids: number[];
  /** Of the group in `words`. */
  start: number;
}

type PreparedInterleave = ClassicInterleavePlan & { identity: LearningIdentity; preparation_token: string };

/** Next groups that the warm-up has had prepared. */
const interleavePreparations = new ExpiringCache<{
  fingerprint: string;
  entry_order_ids: number[];
  preparation_token: string;
}>(4);

/**
 * One key per identity and task, so preparing a later group of the same task replaces the earlier
 * entry.
 */
export const identityTaskKey = (identity: LearningIdentity, task: LearningTask): string =>
  `${learningIdentityKey(identity)}|${task.task_id}`;

/**
 * Beyond the checks it narrows `remaining_entry_ids` to a list for the callers. The identity must
 * still be of the current study day, so a task left open past the change of day gets no plan.
 */
function isInterleavableTask(
  identity: LearningIdentity,
  task: LearningTask,
): task is LearningTask & { remaining_entry_ids: number[] } {
  return (
    Boolean(identity.account && identity.auth) &&
    identity.businessDate === studyDay() &&
    isReadyClassicTask(task, identity.workbookId) &&
    Number(task.classic_question_version) === CLASSIC_QUESTION_VERSION &&
    task.business_date === identity.businessDate &&
    task.restart_generation === identity.restartGeneration &&
    isIdList(task.entry_ids) &&
    isIdList(task.remaining_entry_ids) &&
    allAmong(task.remaining_entry_ids, task.entry_ids)
  );
}

/** `null` for whatever does not fit together: the group is then prepared when its turn comes. */
export function planClassicInterleave(
  identity: LearningIdentity,
  task: LearningTask,
  words: readonly ClassicWord[],
  order: EntryOrder,
  progress: PlaceFields | null = null,
  savedIds: unknown = null,
): ClassicInterleavePlan | null {
  if (!isInterleavableTask(identity, task) || !isSameIdSet(entryIdsOf(words), task.remaining_entry_ids)) return null;
  // A task that names no order falls back to `order` and passes; one made for another order fails.
  if (resolveTaskEntryOrder(task, order) !== order) return null;
  if (progress && Number(progress.restartGeneration ?? 0) !== identity.restartGeneration) return null;
  // A shuffle can't be worked out again from the words alone, so a place in it means something
  // only with the order it was counted in.
  if (progress && order === 'shuffle' && !canReplayShuffle(progress, task.remaining_entry_ids)) return null;

  // The order in the progress goes before the one handed in. Only a shuffle uses either; without
  // them or a server order it would be drawn anew, and the fingerprint would differ each time.
  const ordered = inStudyOrder(words, order, task, progress?.entryOrderIds ?? savedIds);
  const ids = entryIdsOf(ordered);
  // With ids 5, 9, 2 and 9 practised last, the position is 1 and the group starts at 2. Without
  // progress, -1 gives 0.
  const start = practicedPosition(progress, ids) + 1;
  const size = classicGroupSize(ordered, start, task.meaning_pair_entry_ids);
  if (size === 0) return null;

  const request = classicGroupRequest({
    workbook_id: identity.workbookId,
    entry_ids: ids.slice(start, start + size),
    task_id: task.task_id,
    restart_generation: identity.restartGeneration,
  });
  // All three lists go into the fingerprint, so a word that passes after the preparation makes the
  // prepared group count as another one.
  const taskWords = [task.entry_ids, task.remaining_entry_ids, task.meaning_pair_entry_ids];
  const fingerprint = JSON.stringify([
    identityTaskKey(identity, task),
    taskWords,
    order,
    ids,
    start,
    request.entry_ids,
  ]);
  return { request, fingerprint, words: ordered, entry_order: order, entry_order_ids: ids, start };
}

function canReplayShuffle({ entryOrderIds, practicedThrough }: PlaceFields, remainingIds: number[]): boolean {
  // Without a saved order, only a round with nothing practised will do: a missing place or -1
  // passes, while 0 means that a first word was practised in an unknown order.
  return isIdList(entryOrderIds) ? allAmong(remainingIds, entryOrderIds) : !(Number(practicedThrough) >= 0);
}

/** Of the last word that was practised; -1 for none. Its id counts before its place, since passed words leave a task's list. */
export function practicedPosition(progress: PlaceFields | null, ids: readonly number[]): number {
  const { practicedThrough, practicedEntryId } = progress ?? {};
  // An id of 0 says that nothing was practised. An id no longer in the list gives -1 as well,
  // which starts at the first remaining word.
  if (practicedEntryId !== undefined) return practicedEntryId ? ids.indexOf(Number(practicedEntryId)) : -1;
  // Kept within the list: with 4 ids, a place of 9 becomes 3, so that the next start is 4, just
  // past the end.
  return Number.isInteger(practicedThrough) ? Math.max(-1, Math.min(Number(practicedThrough), ids.length - 1)) : -1;
}

/** From the words that came with the task, and the progress on this device. */
export function planInterleaveFromTask(
  identity: LearningIdentity,
  task: LearningTask,
  storage: KeyValueStore,
  savedIds: number[] | null = null,
): ClassicInterleavePlan | null {
  if (!isInterleavableTask(identity, task)) return null;
  const store = emptyWordStore();
  if (!seedClassicInitialData(task, task.remaining_entry_ids, store, undefined, identity.account)) return null;
  const words = [...store.chunks.values()].flat().map(normalizeWord);
  const order = effectiveTaskEntryOrder(task, storage);
  const progress = readRecord<PracticedPlace>(storage, classicProgressKey(identity, task, order));
  // Reusing the order of an earlier preparation keeps a shuffle the same from one plan to the
  // next.
  const orderIds = savedIds ?? interleavePreparations.get(identityTaskKey(identity, task))?.entry_order_ids;
  return planClassicInterleave(identity, task, words, order, progress, orderIds);
}

export function rememberPreparedInterleave(
  identity: LearningIdentity,
  task: LearningTask,
  { fingerprint, entry_order_ids }: ClassicInterleavePlan,
  preparationToken: string,
): void {
  // The words are left out, since taking the group plans it again from the words of the page.
  const prepared = { fingerprint, entry_order_ids, preparation_token: preparationToken };
  interleavePreparations.set(identityTaskKey(identity, task), prepared, Date.now() + PREPARED_LIFETIME_MS);
}

/** The next group with its token, where the warm-up has had just that one prepared. Asking again gives the same. */
export function takePreparedInterleave(
  identity: LearningIdentity,
  task: LearningTask,
  words: readonly ClassicWord[],
  order: EntryOrder,
  progress: PlaceFields | null = null,
  now = Date.now(),
): PreparedInterleave | null {
  const prepared = interleavePreparations.get(identityTaskKey(identity, task), now);
  if (!prepared) return null;
  // The prepared order stands in where the progress has none, so that a shuffle comes out as it
  // was prepared.
  const plan = planClassicInterleave(identity, task, words, order, progress, prepared.entry_order_ids);
  // Also covers a plan of `null`, whose missing fingerprint never equals a stored one.
  if (plan?.fingerprint !== prepared.fingerprint) return null;
  return { ...plan, identity: { ...identity }, preparation_token: prepared.preparation_token };
}
