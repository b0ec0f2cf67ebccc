/*
 * Works out the first group of a day's task before the task exists, and later checks a group that
 * came with the task. A group built from warm-up data is sent for preparation elsewhere; if the
 * answer names exactly that group, its token is cached under identity and client token, and the
 * task request reads it from there. Once the task has arrived, its own preparation is held against
 * the words and order of the page. Both checks compute the group locally and accept the server's
 * only when the ids agree in order.
 */
import type {
  CandidateGroupRecord,
  ClassicPreparationRecord,
  EntryOrder,
  PreparedWords,
} from '../../../../contract/vocabulary/learning';
import type { KeyValueStore } from '../../../../platform/platform';
import { recordOf, recordsOf, textIn } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { studyDay } from '../../time/studyDay';
import { ExpiringCache, PREPARED_LIFETIME_MS } from '../caches/expiringCache';
import { allAmong, entryIdsOf, isIdList, isSameIdSet, sameIds } from '../entryIds';
import { type LearningIdentity, learningIdentityKey } from '../learningIdentity';
import { currentEntryOrder, orderAsSent } from '../sortPreference';
import type { LearningTask } from '../task/learningTask';
import { type ClassicWord, normalizeWord } from './classicWord';
import { classicGroupSize } from './groupRequest';
import { inStudyOrder, restoreWordOrder } from './wordOrder';

/** The first group of today's task, worked out before the task exists. */
interface PreparedGroup {
  prepare_id: number;
  /** All words of the task. */
  ordered_entry_ids: number[];
  entry_order: EntryOrder;
  entry_ids: number[];
}

type PreparedGroupCandidate = PreparedGroup & { candidate_token: string };

/**
 * Shared by remembering and reading, which must use the same identity and client token to meet.
 */
const preparedGroupCandidates = new ExpiringCache<PreparedGroupCandidate>(4);

const candidateKey = (identity: LearningIdentity, clientToken: string) =>
  `${learningIdentityKey(identity)}|${clientToken}`;

/** From the `prepared_data` of a warm-up; `null` when they are not this learner's, this book's and today's. */
export function buildPreparedGroup(
  preparedData: unknown,
  identity: LearningIdentity,
  order: EntryOrder,
  random?: () => number,
): PreparedGroup | null {
  const data = recordOf<PreparedWords>(preparedData);
  const { prepare_id: prepareId, entry_ids: ids, meaning_pair_entry_ids: pairIds } = data;
  const isOwn =
    textIn(data, 'owner_id') === identity.account &&
    Number(data.workbook_id) === identity.workbookId &&
    data.business_date === identity.businessDate &&
    Number(data.restart_generation) === identity.restartGeneration;
  // The type check comes first because a numeric string is not accepted here, unlike the workbook
  // id above, which is converted.
  if (!isOwn || typeof prepareId !== 'number' || !positiveId(prepareId)) return null;
  if (!isIdList(ids) || !Array.isArray(pairIds) || !allAmong(pairIds, ids)) return null;
  // Gives `null` for an empty list, or when the entries are not exactly the words of `ids`.
  const words = restoreWordOrder(recordsOf(data.entries).map(normalizeWord), ids);
  if (!words) return null;

  // The data takes the place of the task, so a shuffle order sent by the server is used if it
  // names one. Otherwise `random` decides, and the result has to travel with the group because it
  // can't be repeated.
  const ordered = inStudyOrder(words, order, data, null, random);
  const orderedIds = entryIdsOf(ordered);
  const size = classicGroupSize(ordered, 0, pairIds);
  if (size === 0) return null;
  return {
    prepare_id: prepareId,
    ordered_entry_ids: orderedIds,
    entry_order: order,
    entry_ids: orderedIds.slice(0, size),
  };
}

/** Keeps the server's token for the group, if it has prepared just this one, for the task request of that client token. */
export function rememberPreparedCandidate(
  identity: LearningIdentity,
  clientToken: string,
  group: PreparedGroup,
  preparation: unknown,
  now = Date.now(),
): boolean {
  const answer = recordOf<CandidateGroupRecord>(preparation);
  const { candidate_token: token } = answer;
  // Seconds become milliseconds. A missing time turns into NaN, which fails the comparison with
  // `now` below and so is refused.
  const expiresAt = Number(answer.expires_at) * 1000;
  const isThisGroup =
    Number(answer.prepared) === 1 &&
    Number(answer.prepare_id) === group.prepare_id &&
    answer.entry_order === group.entry_order &&
    sameIds(answer.entry_order_ids, group.ordered_entry_ids) &&
    sameIds(answer.entry_ids, group.entry_ids);
  if (!isThisGroup || typeof token !== 'string' || !token || !(expiresAt > now)) return false;
  // Whichever ends first: the server's token or the lifetime of preparations on this device.
  const until = Math.min(expiresAt, now + PREPARED_LIFETIME_MS);
  preparedGroupCandidates.set(candidateKey(identity, clientToken), { ...group, candidate_token: token }, until, now);
  return true;
}

/** The fields with which a task request claims the prepared group. */
export function readPreparedCandidate(
  identity: LearningIdentity,
  clientToken: string,
  storage: KeyValueStore,
  now = Date.now(),
): { candidate_prepare_id?: number; candidate_token?: string } {
  const key = candidateKey(identity, clientToken);
  const candidate = preparedGroupCandidates.get(key, now);
  // The order setting or the study day may have changed since the preparation. A match stays in
  // the cache, so a repeated request with the same client token claims the same group.
  if (candidate?.entry_order === currentEntryOrder(storage) && identity.businessDate === studyDay(now)) {
    return { candidate_prepare_id: candidate.prepare_id, candidate_token: candidate.candidate_token };
  }
  // Dropped for good: switching the order back afterwards does not revive it.
  preparedGroupCandidates.delete(key);
  return {};
}

/** The first group, where the server has prepared it together with the task. */
interface TaskClassicPreparation {
  preparation_token: string;
  entry_order_ids: number[];
  entry_ids: number[];
  /** In the order that it was prepared for. */
  words: ClassicWord[];
}

/** `null` unless it was prepared for these words, in the order in which the page will show them. */
export function matchTaskClassicPreparation(
  task: LearningTask | null,
  words: readonly ClassicWord[],
  pageOrder: string,
  expectedIds?: unknown,
): TaskClassicPreparation | null {
  if (task?.status !== 'ready' || task.mode !== 'classic') return null;
  const prepared = recordOf<ClassicPreparationRecord>(task.classic_preparation);
  const { preparation_token: token, entry_order_ids: orderIds } = prepared;
  // The page says "workbook" where the preparation says "normal"; other names are the same on both
  // sides.
  const order = pageOrder === 'workbook' ? 'normal' : pageOrder;
  if (prepared.entry_order !== order || typeof token !== 'string' || !token) return null;
  if (!isIdList(orderIds) || !isSameIdSet(task.entry_ids, entryIdsOf(words))) return null;
  // Checked only if the caller already holds an order, which must then agree id by id.
  if (expectedIds && !sameIds(expectedIds, orderIds)) return null;

  const ordered = restoreWordOrder(words, orderIds);
  // Any arrangement of the right words passes for a shuffle, as it can't be recomputed. The other
  // orders are derived again from the words and must give the same ids.
  const fitsOrder = order === 'shuffle' || sameIds(entryIdsOf(inStudyOrder(words, orderAsSent(order), task)), orderIds);
  if (!ordered || !fitsOrder) return null;
  // The group is cut here by the local size rule, and the server's ids must equal it, so a
  // preparation of a longer or shorter group is refused.
  const groupIds = orderIds.slice(0, classicGroupSize(ordered, 0, task.meaning_pair_entry_ids));
  if (!sameIds(prepared.entry_ids, groupIds)) return null;
  return { preparation_token: token, entry_order_ids: orderIds, entry_ids: groupIds, words: ordered };
}
