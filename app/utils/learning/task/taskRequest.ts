/*
 * Turns a learner's wish to study into a checked task on the page, by one of two paths. Classic
 * study settles on a client token, follows a preparation on the server through a runner, and
 * stores its reference so that a later visit can go on with it; the other mode sends a create
 * request and repeats it after transient errors. Both start in `begin`, which snapshots identity,
 * order and a sequence number; its `assertCurrent` stops work whose page has moved on. The token
 * links page memory, storage and server: an unchanged request key keeps it, another key gets a
 * different one.
 */
import { markRaw } from 'vue';
import { MAX_TASK_WORDS, type EntryOrder, type PreparationRecord } from '../../../../contract/vocabulary/learning';
import type { KeyValueStore } from '../../../../platform/platform';
import { isTransientRequestError, type Parameters } from '../../../api/request/request';
import type { WorkbookApi } from '../../../api/workbookApi';
import { sleep } from '../../async/sleep';
import { isSameRequestIdentity } from '../../login/identity';
import { recordOf } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { studyDay } from '../../time/studyDay';
import { newDailyClientToken } from '../clientToken';
import { readPreparedCandidate } from '../groups/preparedGroup';
import {
  DAY_OR_BOOK_CHANGED,
  getLearningIdentity,
  type LearningIdentity,
  PAGE_CHANGED,
  readRestartGeneration,
} from '../learningIdentity';
import { orderAsSent } from '../sortPreference';
import { learningKeys, type LearningMode, readRecord, removeRecord, writeRecord } from '../storageKeys';
import { takeWarmDailyClientToken } from '../warmup/dailyWarmup';
import { takeClassicWarmStart } from '../warmup/warmStart';
import {
  CLASSIC_QUESTION_VERSION,
  type LearningTask,
  normalizeLearningTask,
  opensDailyGate,
  TASK_CHANGED,
  TASK_ENDED,
  validateExtraLearningCount,
} from './learningTask';
import { PreparationRunner } from './preparationRunner';
import { canRetryPreparation, type PreparationState, PreparationStateError } from './preparationState';
import {
  type DailyPreparationReference,
  type DailyTaskRequest,
  dailyTaskRequestKey,
  newPreparationReference,
  requestReference,
  resumablePreparation,
  resumableToken,
  speedTaskRequestKey,
  taskTypeOf,
} from './requestReference';

/** What a request for a task reads and writes of its page. */
export interface TaskRequestPage {
  readonly storageAccountId: string;
  readonly workbookId: string | number;
  readonly dailyLearningMode: LearningMode | '';
  readonly entryOrder?: string;
  readonly dailyTaskDisposed: boolean;
  readonly dailyPreparationPaused: boolean;
  restartGeneration: number;
  dailyTask: LearningTask | null;
  dailyGateVisible: boolean;
  dailyTaskRequest: DailyTaskRequest | null;
  dailyPreparation: PreparationState | null;
  dailyPreparationActive: boolean;
  /**
   * Number of the newest request. Each `begin` and each confirmed cancel raises it, which makes
   * `assertCurrent` throw in whatever was under way before.
   */
  dailyPreparationSequence: number;
  dailyPreparationReference: DailyPreparationReference | null;
  /**
   * Set while `followPreparation` is waiting for its runner, and null again once that runner has
   * ended.
   */
  dailyPreparationRunner: Pick<PreparationRunner, 'pause' | 'resume' | 'dispose'> | null;
}

export interface TaskRequestOptions {
  /** Makes a failed attempt of the preparation again. */
  retryFailed?: boolean;
  /** Of speed study, whose task is made by one request. */
  maxTransientRetries?: number;
  /**
   * Multiplied by the number of the retry: 600 waits 600 ms before the first and 1200 ms before
   * the second. With 0 the retry follows at once.
   */
  transientRetryDelayMs?: number;
}

interface TaskServices {
  api: WorkbookApi;
  storage: KeyValueStore;
}

/** One request, with all that it was begun for. */
interface Asking extends TaskServices {
  page: TaskRequestPage;
  identity: LearningIdentity;
  order: EntryOrder;
  options: TaskRequestOptions;
  /**
   * Throws when the page, login, book or mode is no longer the one of this request; to be called
   * after an await, before the answer is used.
   */
  assertCurrent(): void;
}

const SPEED_CREATE = { silent: true, timeout: 45_000 } as const;

const preparationKey = (page: TaskRequestPage) => learningKeys.preparation(page.storageAccountId, page.workbookId);
const speedRequestKey = (page: TaskRequestPage) => learningKeys.speedRequest(page.storageAccountId, page.workbookId);

/**
 * Gets the daily task, or with `count` an extra one of that many words. `true`: the page's `dailyTask` is ready to be studied; `false`: the
 * daily gate shows instead. Throws what the learner is told.
 */
export async function performDailyLearningTaskRequest(
  page: TaskRequestPage,
  services: TaskServices,
  count = 0,
  options: TaskRequestOptions = {},
): Promise<boolean> {
  const asking = begin(page, services, options);
  const task =
    page.dailyLearningMode === 'classic' ? await prepareClassic(asking, count) : await createSpeed(asking, count);
  // The page's task and gate change only here, after all checks of the chosen path, so a request
  // that throws leaves the earlier task in place.
  page.dailyTask = markRaw(task);
  page.restartGeneration = task.restart_generation;
  page.dailyGateVisible = opensDailyGate(task.status);
  return !page.dailyGateVisible;
}

function begin(page: TaskRequestPage, services: TaskServices, options: TaskRequestOptions): Asking {
  const { storage } = services;
  // Copied now, because the page object may change during the awaits and `assertCurrent` compares
  // it with these values.
  const { storageAccountId: account, workbookId, dailyLearningMode: mode } = page;
  const identity = getLearningIdentity(storage, workbookId);
  const order = orderAsSent(page.entryOrder);
  // Taking a new number outdates any earlier request of this page that is still waiting.
  const sequence = ++page.dailyPreparationSequence;

  const assertCurrent = (): void => {
    const isSamePage =
      !page.dailyTaskDisposed &&
      page.dailyPreparationSequence === sequence &&
      isSameRequestIdentity({ account, token: identity.auth }, storage) &&
      String(page.workbookId) === String(workbookId) &&
      page.dailyLearningMode === mode;
    if (!isSamePage) throw new Error(PAGE_CHANGED);
    // Order, restarts and the day bind classic study alone; the other mode is done after the
    // checks above.
    if (mode !== 'classic') return;
    if (orderAsSent(page.entryOrder) !== order) throw new Error(PAGE_CHANGED);
    // Only a higher stored generation is a restart: begun at 2, a stored 3 throws, while a stored
    // 2 goes on.
    const isRestarted = readRestartGeneration(storage, account, workbookId) > identity.restartGeneration;
    if (isRestarted || studyDay() !== identity.businessDate) throw new Error(DAY_OR_BOOK_CHANGED);
  };
  // Checked once at the start too, so that a disposed page fails before anything is sent or
  // stored.
  assertCurrent();
  return { ...services, page, identity, order, options, assertCurrent };
}

/**
 * 0 stands for the daily task and passes unchecked; a positive count is validated against the
 * unlearned words of the task that the page holds.
 */
const checkedCount = ({ dailyTask }: TaskRequestPage, count: number): number =>
  count > 0 ? validateExtraLearningCount(count, dailyTask?.unlearned_count) : 0;

const bodyOf = ({ page }: Asking, { token, extraCount }: DailyTaskRequest): Parameters => ({
  workbook_id: Number(page.workbookId),
  mode: page.dailyLearningMode,
  task_type: taskTypeOf(extraCount),
  classic_question_version: CLASSIC_QUESTION_VERSION,
  ...(extraCount > 0 && { extra_count: extraCount }),
  client_token: token,
});

/**
 * The book ids are compared as text, so that 12 and "12" agree.
 */
const isAsAsked = (task: LearningTask, body: Parameters): boolean =>
  String(task.workbook_id) === String(body['workbook_id']) &&
  task.mode === body['mode'] &&
  task.task_type === body['task_type'];

const isEnded = ({ status }: LearningTask): boolean => status !== 'ready' && !opensDailyGate(status);

// --- Classic study: the server prepares, the page follows -------------------------------------------------------------

async function prepareClassic(asking: Asking, count: number): Promise<LearningTask> {
  const { page, storage, identity, order } = asking;
  const { request, reference, isResumed } = settleClassicRequest(asking, count);
  // Forgets the request in memory as well as in storage, so that the next call cannot go on with
  // its token.
  const forget = () => clearDailyPreparationReference(page, storage, request.token, true);
  // Spreading `false` adds nothing: a request for extra words carries neither `extra_count: 0` nor
  // a prepared candidate, which belongs to the daily task alone.
  const body = {
    ...bodyOf(asking, request),
    entry_order: order,
    ...(request.extraCount === 0 && readPreparedCandidate(identity, request.token, storage)),
  };

  let answer: unknown;
  try {
    answer = await followPreparation(asking, body, reference);
  } catch (failure) {
    // After a failure that can be retried, or an error of another kind such as a lost connection,
    // the reference is kept, and the next call goes on under the same token.
    if (!(failure instanceof PreparationStateError) || canRetryPreparation(failure.preparationState)) throw failure;
    forget();
    // Only a reference that came from storage with a prepare id may lead to a quiet new start. One
    // that was begun in this visit, or whose state is "failed", is reported to the caller.
    if (!isResumed || failure.preparationState.state === 'failed') throw failure;
    // What an earlier visit left behind is over. Nothing is stored now, so this happens once at most.
    asking.assertCurrent();
    // The settled number is passed on, not `count`: that may be 0 while the stored request was for
    // 20 extra words, and its record has just been removed.
    return prepareClassic(asking, request.extraCount);
  }

  const task = normalizeLearningTask(answer);
  if (!isAsAsked(task, body)) throw new Error(TASK_CHANGED);
  // A newer generation than the known one is accepted: with 2 known, a task of 1 is outdated, one
  // of 2 or 3 is not.
  const isOutdated =
    task.business_date !== identity.businessDate || task.restart_generation < identity.restartGeneration;
  if (isOutdated || isEnded(task)) {
    forget();
    throw new Error(isOutdated ? DAY_OR_BOOK_CHANGED : TASK_ENDED);
  }
  // The request stays in memory: the gate may have to make it again.
  clearDailyPreparationReference(page, storage, request.token);
  return task;
}

/** Goes on with the request in memory, else with the stored one, else makes a new one. */
function settleClassicRequest(asking: Asking, count: number) {
  const { page, storage, identity, order, options } = asking;
  const held = page.dailyPreparationReference;
  // Has to come before the key is worked out. The key is built without day or generation, so
  // yesterday's request would match it and its old token would be sent again.
  if (held && (held.businessDate !== identity.businessDate || held.restartGeneration !== identity.restartGeneration)) {
    clearDailyPreparationReference(page, storage, held.clientToken, true);
  }

  // An explicit count wins. With 0, extra words under way are looked for first, and only without
  // them is the daily task meant.
  const extraCount = checkedCount(page, count || extraCountUnderWay(asking));
  const key = dailyTaskRequestKey(page.workbookId, taskTypeOf(extraCount), extraCount, order);
  let resumed: DailyPreparationReference | null = null;
  // Storage is asked only when memory holds no request, and a record that does not fit the key or
  // the identity is removed at once.
  if (!page.dailyTaskRequest) {
    resumed = resumablePreparation(readRecord(storage, preparationKey(page)), key, extraCount, identity);
    if (resumed) page.dailyTaskRequest = { key, token: resumed.clientToken, extraCount };
    else removeRecord(storage, preparationKey(page));
  }
  // Another key means another count, order or book, so the token, progress and reference of the
  // held request must not be carried over.
  if (page.dailyTaskRequest?.key !== key) {
    // Only the daily task can inherit the token of the background warm-up; `false` or an empty
    // text leads to a new token.
    const warmed =
      extraCount === 0 && takeWarmDailyClientToken(storage, identity.workbookId, Date.now(), identity, order);
    page.dailyTaskRequest = { key, token: warmed || newDailyClientToken(), extraCount };
    page.dailyPreparation = null;
    page.dailyPreparationReference = null;
  }

  const request = page.dailyTaskRequest;
  // A reference in memory counts only under the token of this request.
  const inMemory =
    page.dailyPreparationReference?.clientToken === request.token ? page.dailyPreparationReference : null;
  // A copy, so that setting `retryAttempt` leaves the held object as it was. The stored reference
  // goes first, then the one in memory, then a new one.
  const reference = { ...(resumed ?? inMemory ?? newPreparationReference(request, identity)) };
  // Names the attempt to be made again: at `attemptNo` 2, `retryAttempt` becomes 2.
  if (options.retryFailed || canRetryPreparation(page.dailyPreparation)) reference.retryAttempt = reference.attemptNo;
  return { request, reference, isResumed: Boolean(resumed?.prepareId) };
}

/** A learner who asked for extra words, and whose page was closed or failed meanwhile, still gets them. */
function extraCountUnderWay({ page, storage, identity, order }: Asking): number {
  const keyOf = (count: number) => dailyTaskRequestKey(page.workbookId, 'extra', count, order);
  const request = page.dailyTaskRequest;
  // A request in memory decides alone. Its key is rebuilt with the present book and order, so a
  // change of either gives 0, as does a daily request.
  if (request) return request.key === keyOf(request.extraCount) ? request.extraCount : 0;
  const stored = readRecord<DailyPreparationReference>(storage, preparationKey(page));
  const count = positiveId(stored?.extraCount);
  // The stored count must keep to the limit, and its token must fit the rebuilt key and the
  // identity; otherwise the caller falls back to the daily task.
  return count <= MAX_TASK_WORDS && resumableToken(stored, keyOf(count), identity) ? count : 0;
}

async function followPreparation(
  { page, api, storage, identity, assertCurrent }: Asking,
  body: Parameters,
  reference: DailyPreparationReference,
): Promise<unknown> {
  // Memory and storage are written together, here and whenever the runner reports a changed
  // reference, so that both name the same attempt.
  const save = (saved: DailyPreparationReference): void => {
    page.dailyPreparationReference = saved;
    writeRecord(storage, preparationKey(page), saved);
  };
  // Saved before the first request: if the page is closed while that is on its way, the token is
  // already there for the next visit.
  save(reference);
  const runner = new PreparationRunner({
    api,
    assertCurrent,
    firstResponse: takeClassicWarmStart(storage, body, reference, identity),
    paused: page.dailyPreparationPaused,
    onReference: save,
    onProgress: (state) => (page.dailyPreparation = markRaw(state)),
  });
  page.dailyPreparationRunner = markRaw(runner);
  page.dailyPreparationActive = true;
  try {
    const task = await runner.run(body, reference);
    // The page may have moved on since the runner's own last check.
    assertCurrent();
    return task;
  } finally {
    // A newer request may have put its own runner here meanwhile; the end of an older one must not
    // reset it.
    if (page.dailyPreparationRunner === runner) {
      page.dailyPreparationRunner = null;
      page.dailyPreparationActive = false;
    }
    runner.dispose();
  }
}

/** Removes the stored reference of this token, and with `resetMemory` what the page holds of it. */
function clearDailyPreparationReference(
  page: TaskRequestPage,
  storage: KeyValueStore,
  clientToken: string,
  resetMemory = false,
): void {
  if (resetMemory) {
    // An empty token matches whatever is held. Otherwise a reference or request under another
    // token stays, while the progress is reset in both cases.
    if (!clientToken || page.dailyPreparationReference?.clientToken === clientToken)
      page.dailyPreparationReference = null;
    if (!clientToken || page.dailyTaskRequest?.token === clientToken) page.dailyTaskRequest = null;
    page.dailyPreparation = null;
  }
  const key = preparationKey(page);
  // A record under another token belongs to another request and stays.
  if (readRecord<DailyPreparationReference>(storage, key)?.clientToken === clientToken) removeRecord(storage, key);
}

/** Whether the server has called the running preparation off. */
export async function cancelDailyPreparation(page: TaskRequestPage, { api, storage }: TaskServices): Promise<boolean> {
  // Taken before the await, since the page may hold another reference when the answer comes.
  const { dailyPreparationReference: reference, workbookId } = page;
  const login = { account: page.storageAccountId, token: getLearningIdentity(storage).auth };
  // Without a prepare id there is nothing to name to the server, so no request is sent.
  if (!reference?.prepareId || !isSameRequestIdentity(login, storage)) return false;

  const attempt = { prepare_id: reference.prepareId, attempt_no: reference.attemptNo };
  const { data } = await api.learningTaskPreparationCancel(attempt, { silent: true });
  const isSamePage = !page.dailyTaskDisposed && page.workbookId === workbookId && isSameRequestIdentity(login, storage);
  // For any other state the local preparation runs on untouched.
  if (!isSamePage || recordOf<PreparationRecord>(data).state !== 'cancelled') return false;

  // Makes the cancelled request fail its next `assertCurrent`; otherwise a late answer could still
  // become the page's task.
  page.dailyPreparationSequence += 1;
  page.dailyPreparationRunner?.dispose();
  clearDailyPreparationReference(page, storage, reference.clientToken, true);
  return true;
}

// --- Speed study: one request makes the task --------------------------------------------------------------------------

async function createSpeed(asking: Asking, count: number): Promise<LearningTask> {
  const { page, storage, identity } = asking;
  const extraCount = checkedCount(page, count);
  const key = speedTaskRequestKey(page.workbookId, taskTypeOf(extraCount), extraCount);
  // With an equal key the held token is sent again. Storage is asked only when memory is empty, so
  // a switch from one held request to another gets a new token.
  if (page.dailyTaskRequest?.key !== key) {
    const stored = page.dailyTaskRequest ? null : readRecord(storage, speedRequestKey(page));
    page.dailyTaskRequest = { key, token: resumableToken(stored, key, identity) || newDailyClientToken(), extraCount };
  }
  const request = page.dailyTaskRequest;
  // Written before sending: when the answer is lost or the page closed, the next visit can ask
  // again under the same token.
  writeRecord(storage, speedRequestKey(page), requestReference(request, identity));

  const body = bodyOf(asking, request);
  const task = normalizeLearningTask(await sendUntilAnswered(asking, body));
  // Comes before the two checks, so a refused task leaves no stored record either. The request in
  // memory stays.
  clearDailySpeedRequestReference(page, storage, request.token);
  if (!isAsAsked(task, body)) throw new Error(TASK_CHANGED);
  if (isEnded(task)) throw new Error(TASK_ENDED);
  return task;
}

async function sendUntilAnswered({ api, options, assertCurrent }: Asking, body: Parameters): Promise<unknown> {
  const { maxTransientRetries = 1, transientRetryDelayMs = 600 } = options;
  // The default of 1 allows two requests: the first failure has `retry` 1 and is repeated, the
  // second has 2 and is thrown. Each sends the same body, and so the same token.
  for (let retry = 1; ; retry += 1) {
    try {
      const { data } = await api.learningTaskCreate(body, SPEED_CREATE);
      assertCurrent();
      return data;
    } catch (failure) {
      // A page that has moved on is reported as such, not with the request's own error. This also
      // ends the loop when the check inside `try` was what threw.
      assertCurrent();
      if (retry > maxTransientRetries || !isTransientRequestError(failure)) throw failure;
    }
    if (transientRetryDelayMs > 0) await sleep(transientRetryDelayMs * retry);
    // The wait was another chance for the page to change; without this check an outdated request
    // would be sent.
    assertCurrent();
  }
}

/** Without a token, whichever is stored. */
export function clearDailySpeedRequestReference(page: TaskRequestPage, storage: KeyValueStore, clientToken = ''): void {
  const key = speedRequestKey(page);
  if (!clientToken || readRecord<DailyPreparationReference>(storage, key)?.clientToken === clientToken)
    removeRecord(storage, key);
}
