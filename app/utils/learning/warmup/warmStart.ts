/*
 * Sends the request for the daily classic task ahead of the page and hands the pending answer to
 * that page once. Starting checks the identity, the selected workbook and the entry order, stores
 * a preparation reference, sends the request and keeps both in one module-level record. Taking
 * compares the page's own body and reference with that record. One freshness check guards each
 * stage, so a change of account, workbook, order or stored reference in between makes the record
 * useless.
 */
import type { ApiEnvelope } from '../../../../contract/envelope';
import type { EntryOrder } from '../../../../contract/vocabulary/learning';
import type { KeyValueStore } from '../../../../platform/platform';
import type { Parameters } from '../../../api/request/request';
import type { WorkbookApi } from '../../../api/workbookApi';
import { positiveId } from '../../records/positiveId';
import { newDailyClientToken } from '../clientToken';
import { readPreparedCandidate } from '../groups/preparedGroup';
import {
  getLearningIdentity,
  isLearningIdentityCurrent,
  type LearningIdentity,
  PAGE_CHANGED,
} from '../learningIdentity';
import { resetLearningPrewarm } from '../prewarm';
import { currentEntryOrder, readSyncedEntryOrder } from '../sortPreference';
import { learningKeys, readRecord, writeRecord } from '../storageKeys';
import { fetchLearningTaskState, readActiveClassicTaskId } from '../task/activeTask';
import { CLASSIC_QUESTION_VERSION } from '../task/learningTask';
import { PREPARATION_REQUEST } from '../task/preparationRunner';
import {
  type DailyPreparationReference,
  dailyTaskRequestKey,
  newPreparationReference,
  resumableToken,
} from '../task/requestReference';
import { isSelectedWorkbook } from './conditions';
import { takeWarmDailyClientToken } from './dailyWarmup';

/**
 * The age runs from just before the request is sent and must stay below this, so an answer that
 * arrives 15,000 ms later or more is refused as well.
 */
const LIFETIME_MS = 15_000;

interface WarmStart {
  identity: LearningIdentity;
  reference: DailyPreparationReference;
  order: EntryOrder;
  createdAt: number;
}

/**
 * A single slot: a new start replaces the old one, and taking it or finding it stale on taking
 * empties it. The promise in it may still be pending.
 */
let classicWarmStartRecord: (WarmStart & { response: Promise<ApiEnvelope> }) | null = null;

const storageKeyOf = ({ account, workbookId }: LearningIdentity) => learningKeys.preparation(account, workbookId);

/**
 * All five conditions must hold. The last ties the start to storage: once the stored reference is
 * gone or carries another token, the start no longer counts, however young it is.
 */
function isClassicWarmStartFresh(start: WarmStart, storage: KeyValueStore, current?: LearningIdentity): boolean {
  const { identity, reference } = start;
  return (
    Date.now() - start.createdAt < LIFETIME_MS &&
    start.order === currentEntryOrder(storage, current) &&
    isLearningIdentityCurrent(identity, storage, current) &&
    isSelectedWorkbook(storage, identity.workbookId) &&
    resumableToken(readRecord(storage, storageKeyOf(identity)), reference.key, identity) === reference.clientToken
  );
}

/**
 * Called just before classic study is opened: asks for the task while the page is still sliding in. Answers whether that request is on its
 * way; where it isn't, the page asks by itself.
 */
export function startClassicWarmStart(api: WorkbookApi, storage: KeyValueStore, workbookId: string | number): boolean {
  try {
    const identity = getLearningIdentity(storage, positiveId(workbookId));
    if (!identity.account || !identity.auth || !identity.workbookId) return false;
    if (!isSelectedWorkbook(storage, identity.workbookId)) return false;

    // A task that is already active needs no preparation. Its state is fetched instead, a failure
    // of that is ignored, and the answer is false because no preparation request is on its way.
    const activeTaskId = readActiveClassicTaskId(storage, identity);
    if (activeTaskId) {
      resetLearningPrewarm({ preserveActivePreparation: true });
      fetchLearningTaskState(api, storage, activeTaskId, identity.workbookId).catch(() => {});
      return false;
    }

    // The order is part of both the request key and the body, so without a synced one nothing can
    // be asked.
    const order = readSyncedEntryOrder(storage, identity);
    if (!order) return false;
    // This has to come before the look at the stored reference. A running warm start has written
    // one itself, so a second call would otherwise answer false while the request is under way.
    if (classicWarmStartRecord && isClassicWarmStartFresh(classicWarmStartRecord, storage, identity)) return true;
    // The page goes on with a preparation that an earlier visit has left.
    return !readRecord(storage, storageKeyOf(identity)) && askForTask(api, storage, identity, order);
  } catch {
    // Only what is thrown before the request is on its way ends here; a request that fails later
    // rejects the kept promise instead.
    return false;
  }
}

function askForTask(api: WorkbookApi, storage: KeyValueStore, identity: LearningIdentity, order: EntryOrder): boolean {
  const { workbookId } = identity;
  // The same token goes into the stored reference and the body, and the page must present it in
  // both to get the answer.
  const token = takeWarmDailyClientToken(storage, workbookId, Date.now(), identity, order) || newDailyClientToken();
  const key = dailyTaskRequestKey(workbookId, 'daily', 0, order);
  const reference = newPreparationReference({ key, token, extraCount: 0 }, identity);
  const start = { identity, reference, order, createdAt: Date.now() };
  // Written before the check, which reads it back: if the write did not take hold, the tokens
  // differ and no request is sent.
  writeRecord(storage, storageKeyOf(identity), reference);
  if (!isClassicWarmStartFresh(start, storage)) return false;

  const body = {
    workbook_id: workbookId,
    mode: 'classic',
    task_type: 'daily',
    classic_question_version: CLASSIC_QUESTION_VERSION,
    client_token: token,
    include_initial_data: 1,
    entry_order: order,
    ...readPreparedCandidate(identity, token, storage),
  };
  const response = api.learningTaskPrepare(body, PREPARATION_REQUEST).then((answer) => {
    // Checked again on arrival, so an answer that belongs to a former account, workbook or order
    // rejects instead of reaching the page.
    if (!isClassicWarmStartFresh(start, storage)) throw new Error(PAGE_CHANGED);
    return answer;
  });
  // The page may never come to hear it.
  response.catch(() => {});
  classicWarmStartRecord = { ...start, response };
  return true;
}

/** The answer to the warm start, for the page that was about to send the very same request. Works once. */
export function takeClassicWarmStart(
  storage: KeyValueStore,
  body: Parameters,
  reference: DailyPreparationReference,
  identity?: LearningIdentity,
): Promise<ApiEnvelope> | null {
  if (classicWarmStartRecord && !isClassicWarmStartFresh(classicWarmStartRecord, storage, identity)) {
    classicWarmStartRecord = null;
  }
  const record = classicWarmStartRecord;
  // The key names the wordbook, the kind of task and the order.
  const isSameRequest =
    reference.key === record?.reference.key &&
    [body['client_token'], reference.clientToken].every((token) => token === record.reference.clientToken);
  // A reference with a prepareId or a retryAttempt is past its first request and gets null. The
  // record stays in its slot then, as it does when the key or a token differs.
  if (!isSameRequest || reference.prepareId || reference.retryAttempt) return null;
  classicWarmStartRecord = null;
  return record.response;
}
