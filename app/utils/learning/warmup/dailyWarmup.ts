/*
 * Has the server prepare today's classic task and its first group before the learner asks, and
 * hands the client token of that work to the task request. A single module-level record holds the
 * warm-up: `warmUpDailyTask` starts, joins or resumes it, `runDailyWarmup` numbers the attempts,
 * and `followWarmup` polls until the group can be remembered under the token. An attempt keeps
 * asking whether it is still current, so dropping or pausing the record is enough to stop it.
 */
import type { EntryOrder, PreparedWords, WarmupRecord } from '../../../../contract/vocabulary/learning';
import type { KeyValueStore } from '../../../../platform/platform';
import type { WorkbookApi } from '../../../api/workbookApi';
import { sleep } from '../../async/sleep';
import { type FieldsOf, recordOf } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { PREPARED_LIFETIME_MS } from '../caches/expiringCache';
import { newDailyClientToken } from '../clientToken';
import { buildPreparedGroup, rememberPreparedCandidate } from '../groups/preparedGroup';
import { isLearningIdentityCurrent, type LearningIdentity } from '../learningIdentity';
import { currentEntryOrder } from '../sortPreference';
import { CLASSIC_QUESTION_VERSION } from '../task/learningTask';
import { PREPARATION_REQUEST } from '../task/preparationRunner';
import { pollDelayMs } from '../task/preparationState';
import { mayWarmUpFor, prewarm, RETRY_AFTER_MS } from './conditions';

/**
 * Bounds the polling loop, not a single request that is on its way.
 */
const LONGEST_POLLING_MS = 60_000;

/** Today's task as the server prepares it before the learner has asked for it. The task request claims it by the client token. */
interface DailyWarmupRecord {
  identity: LearningIdentity;
  /** All that the choice of words depends on. */
  input: string;
  order: EntryOrder;
  createdAt: number;
  clientToken: string;
  /** A newer attempt stops the older one. */
  attempt: number;
  state: 'running' | 'paused' | 'completed' | 'failed';
  /**
   * Set when an attempt starts, not when it fails; the pause before a retry counts from here.
   */
  lastAttemptAt: number;
  warmed: Promise<boolean>;
  /** Ends the wait between two polls. */
  wake(): void;
}

let dailyWarmupRecord: DailyWarmupRecord | null = null;

export const dailyWarmupIdentity = (): LearningIdentity | undefined => dailyWarmupRecord?.identity;

export function dropDailyWarmup(): void {
  // Cuts the wait short. The old attempt continues only after this function has finished, finds
  // its record gone and ends.
  dailyWarmupRecord?.wake();
  dailyWarmupRecord = null;
}

/** The next warm-up for the same input goes on under the same token. */
export function pauseDailyWarmup(): void {
  const record = dailyWarmupRecord;
  if (!record) return;
  // Raised so that the stopped attempt, when it ends, cannot turn "paused" into "failed".
  record.attempt += 1;
  if (record.state !== 'completed') record.state = 'paused';
  record.wake();
}

/** One warm-up for one input. Answers whether today's first group is prepared, or there was nothing to prepare. */
export function warmUpDailyTask(
  api: WorkbookApi,
  storage: KeyValueStore,
  identity: LearningIdentity,
  input: string,
  now: number,
): Promise<boolean> {
  const known = dailyWarmupRecord;
  if (known?.input === input && now - known.createdAt < PREPARED_LIFETIME_MS) {
    // A paused warm-up goes on at once, a failed one 30 s after its start: begun at 0 s and failed
    // at 10 s, it is due at 30 s. In all other cases the caller shares the latest attempt's
    // promise.
    const isDue = known.state === 'paused' || (known.state === 'failed' && now - known.lastAttemptAt >= RETRY_AFTER_MS);
    return isDue ? runDailyWarmup(api, storage, known, now) : known.warmed;
  }
  dropDailyWarmup();
  dailyWarmupRecord = {
    identity,
    input,
    order: currentEntryOrder(storage),
    createdAt: now,
    clientToken: newDailyClientToken(),
    attempt: 0,
    state: 'running',
    lastAttemptAt: now,
    warmed: Promise.resolve(false),
    wake: () => {},
  };
  return runDailyWarmup(api, storage, dailyWarmupRecord, now);
}

function runDailyWarmup(api: WorkbookApi, storage: KeyValueStore, record: DailyWarmupRecord, now: number) {
  const attempt = ++record.attempt;
  record.state = 'running';
  record.lastAttemptAt = now;
  // `attempt` is fixed for this run while `record.attempt` moves on, so two runs on one record are
  // never both current.
  const isCurrent = () =>
    dailyWarmupRecord === record &&
    record.attempt === attempt &&
    record.order === currentEntryOrder(storage) &&
    mayWarmUpFor(storage, record.identity);

  // Starting inside a promise chain turns a synchronous throw into a rejection too, so `warmed`
  // answers `false` and does not reject.
  record.warmed = Promise.resolve()
    .then(() => isCurrent() && followWarmup(api, record, isCurrent))
    .catch(() => false)
    .then((isWarm) => {
      // An outdated attempt still answers its own callers, but leaves the state to the newer one.
      if (record.attempt === attempt) record.state = isWarm ? 'completed' : 'failed';
      return isWarm;
    });
  return record.warmed;
}

/** A warm-up has states of its own: "queued", "preparing", "prepared". Ours is prepared at once. */
async function followWarmup(api: WorkbookApi, record: DailyWarmupRecord, isCurrent: () => boolean): Promise<boolean> {
  const request = {
    workbook_id: record.identity.workbookId,
    mode: 'classic',
    task_type: 'daily',
    classic_question_version: CLASSIC_QUESTION_VERSION,
    client_token: record.clientToken,
    entry_order: record.order,
  };
  let answer: FieldsOf<WarmupRecord, 'retry_after_ms'> = recordOf(
    (await api.learningTaskWarmup(request, PREPARATION_REQUEST)).data,
  );
  const prepareId = positiveId(answer.prepare_id);
  // No id means that there is nothing to prepare. This counts as success, so the same input does
  // not ask again while the record lasts.
  if (!prepareId) return true;

  const deadline = Date.now() + LONGEST_POLLING_MS;
  // An attempt that polls for the full 60 s ends as failed. Its 30 s pause, counted from the
  // start, is over by then, so the next call may go on at once under the same token.
  while (Date.now() < deadline && isCurrent()) {
    const { state } = answer;
    if (state === 'prepared' && answer.prepared_data) {
      return prepareFirstGroup(api, record, prepareId, recordOf<PreparedWords>(answer.prepared_data), isCurrent);
    }
    // "prepared" without data skips the wait, because the poll below asks for the data; if that
    // brings none either, the warm-up fails.
    if (state === 'queued' || state === 'preparing')
      await sleep(pollDelayMs(answer.retry_after_ms), (wake) => (record.wake = wake));
    else if (state !== 'prepared') return false;
    if (!isCurrent()) return false;

    const poll = { prepare_id: prepareId, include_prepared_data: 1 };
    answer = recordOf<WarmupRecord>((await api.learningTaskPreparationState(poll, PREPARATION_REQUEST)).data);
    // The state of another preparation must not be taken for the one of this token.
    if (positiveId(answer.prepare_id) !== prepareId) return false;
    if (answer.state === 'prepared' && !answer.prepared_data) return false;
  }
  return false;
}

async function prepareFirstGroup(
  api: WorkbookApi,
  { identity, clientToken, order }: DailyWarmupRecord,
  prepareId: number,
  preparedData: FieldsOf<PreparedWords, 'classic_preparation'>,
  isCurrent: () => boolean,
): Promise<boolean> {
  const group = buildPreparedGroup(preparedData, identity, order);
  // Also refuses a missing group, whose id is then `undefined`.
  if (group?.prepare_id !== prepareId) return false;
  // When the data already brings a usable preparation of the group, the request below is saved.
  if (rememberPreparedCandidate(identity, clientToken, group, preparedData.classic_preparation)) return true;

  const { data } = await api.learningTaskPrepareClassicGroup(
    { prepare_id: prepareId, ordered_entry_ids: group.ordered_entry_ids, entry_order: order },
    { silent: true, timeout: 30_000 },
  );
  // The learner may have changed book, order or login during the request; then the answer is not
  // remembered.
  return isCurrent() && rememberPreparedCandidate(identity, clientToken, group, data);
}

/** Ends the warm-up and hands its token to the request for the task; an empty text when it was for something else. */
export function takeWarmDailyClientToken(
  storage: KeyValueStore,
  workbookId: number,
  now = Date.now(),
  identity?: LearningIdentity,
  order = currentEntryOrder(storage),
): string {
  // Raised even when there is no daily warm-up, since background steps begun under the older
  // revision have to give way to the learner's request.
  prewarm.revision += 1;
  const record = dailyWarmupRecord;
  if (!record) return '';
  const isUsable =
    now - record.createdAt < PREPARED_LIFETIME_MS &&
    isLearningIdentityCurrent(record.identity, storage, identity) &&
    record.order === order;
  // A usable warm-up for another book is left running. In all other cases the record is dropped,
  // so its token is handed out once at most.
  if (isUsable && record.identity.workbookId !== workbookId) return '';
  dropDailyWarmup();
  return isUsable ? record.clientToken : '';
}
