/*
 * Has the next group of a classic task prepared in the background and fetches its preview. A
 * single module-level record holds the current attempt, and the fingerprint of its plan decides
 * whether a later call joins it or starts another. A confirmed preparation is remembered with its
 * token, under which the preview is fetched too. A page that opens while the request is on its way
 * can claim it instead of sending its own. A changed revision, login, order or progress stops the
 * attempt between its steps.
 */
import type { ApiEnvelope } from '../../../../contract/envelope';
import type { KeyValueStore } from '../../../../platform/platform';
import type { WorkbookApi } from '../../../api/workbookApi';
import { prefetchClassicPreview } from '../caches/previewPrefetch';
import { newPreparationToken } from '../clientToken';
import {
  type ClassicInterleavePlan,
  identityTaskKey,
  planInterleaveFromTask,
  rememberPreparedInterleave,
  takePreparedInterleave,
} from '../groups/interleavePlan';
import { classicPrepareRegistry, isGroupPrepared, sendGroupPreparation } from '../groups/prepareRegistry';
import { classicProgressKey } from '../groups/progressKey';
import { effectiveTaskEntryOrder } from '../groups/wordOrder';
import { isLearningIdentityCurrent, type LearningIdentity } from '../learningIdentity';
import { readRecord } from '../storageKeys';
import { readActiveClassicTaskId } from '../task/activeTask';
import type { LearningTask } from '../task/learningTask';
import { isLearningPrewarmForeground, isSelectedWorkbook, mayWarmUpFor, prewarm, RETRY_AFTER_MS } from './conditions';

/** A request to prepare a group that is on its way. */
export interface RunningGroupPreparation {
  token: string;
  response: Promise<ApiEnvelope>;
  startedAt: number;
}

/** The next group of a task that the learner has begun and left. */
interface InterleavePreparation {
  identity: LearningIdentity;
  activeKey: string;
  plan: ClassicInterleavePlan;
  revision: number;
  warmed: Promise<boolean>;
  running: RunningGroupPreparation | null;
  /** The page has taken the running request over. */
  claimed: boolean;
  /**
   * Null until the attempt has failed.
   */
  failedAt: number | null;
}

let classicInterleavePreparation: InterleavePreparation | null = null;

/** `keepRunning` leaves a request that is on its way for the page to claim. */
export function dropNextGroupWarmup(keepRunning = false): void {
  // The request itself is not called back; without its record the attempt is no longer current and
  // ignores the answer.
  if (!keepRunning || !classicInterleavePreparation?.running) classicInterleavePreparation = null;
}

/** Has the next group of the task prepared, and fetches its preview. Answers whether it is prepared. */
export async function warmUpNextGroup(
  api: WorkbookApi,
  storage: KeyValueStore,
  identity: LearningIdentity,
  task: LearningTask,
): Promise<boolean> {
  const { revision } = prewarm;
  const activeKey = identityTaskKey(identity, task);
  const known = classicInterleavePreparation?.activeKey === activeKey ? classicInterleavePreparation : null;
  const plan = planInterleaveFromTask(identity, task, storage, known?.plan.entry_order_ids);
  if (!plan) return false;

  const readProgress = () => readRecord(storage, classicProgressKey(identity, task, plan.entry_order));
  // The progress at the start. It is compared as JSON text, because two reads may give different
  // objects with equal content; any change means that this may no longer be the next group.
  const progress = readProgress();
  const isStillNext = () =>
    mayWarmUpFor(storage, identity) &&
    readActiveClassicTaskId(storage, identity) === task.task_id &&
    effectiveTaskEntryOrder(task, storage) === plan.entry_order &&
    JSON.stringify(readProgress()) === JSON.stringify(progress);
  const fetchPreview = (token: string, isCurrent: () => boolean) =>
    prefetchClassicPreview(api, storage, plan.request, token, isCurrent, isLearningPrewarmForeground);

  // A group prepared earlier needs no second request, only its preview.
  const prepared = takePreparedInterleave(identity, task, plan.words, plan.entry_order, progress);
  if (prepared) {
    await fetchPreview(prepared.preparation_token, () => prewarm.revision === revision && isStillNext());
    return true;
  }
  // While an attempt runs, `failedAt` is null and the difference is minus infinity, so the call
  // joins it. A failure 10 s ago is joined too and answers `false`; after 30 s a new attempt
  // starts.
  if (known?.plan.fingerprint === plan.fingerprint && Date.now() - (known.failedAt ?? Infinity) < RETRY_AFTER_MS) {
    // The joined attempt compares its revision with the present one and would stop if it kept the
    // older number.
    known.revision = revision;
    return known.warmed;
  }

  const isCurrent = () =>
    classicInterleavePreparation === record && record.revision === prewarm.revision && isStillNext();
  const prepare = async (): Promise<boolean> => {
    if (!isCurrent()) return false;
    const token = newPreparationToken();
    const response = sendGroupPreparation(api, plan.request, token);
    // Set in the same step as the sending, so a page that opens from now on can claim the request.
    record.running = { token, response, startedAt: Date.now() };
    classicPrepareRegistry.register(token, { account: identity.account, token: identity.auth }, plan.request, response);
    // Cleared after a failure too: a request that is over can no longer be claimed.
    const answer = await response.finally(() => (record.running = null));
    if (!isCurrent() || !isGroupPrepared(answer, token)) return false;
    // Comes before the preview, so that a preview which fails does not lose the prepared group.
    rememberPreparedInterleave(identity, task, plan, token);
    await fetchPreview(token, isCurrent);
    return true;
  };
  const settle = (isWarm: boolean): boolean => {
    // A newer record may have taken the place of this one and must not be cleared or marked as
    // failed.
    if (classicInterleavePreparation !== record) return isWarm;
    // Only an unclaimed failure under the same login is kept, to hold back the next attempt for 30
    // s.
    if (isWarm || record.claimed || !isLearningIdentityCurrent(identity, storage)) classicInterleavePreparation = null;
    else record.failedAt = Date.now();
    return isWarm;
  };
  // The functions above name `record` before it exists. That works because `prepare` starts in a
  // later microtask, when the record is complete and stored.
  const record: InterleavePreparation = {
    identity,
    activeKey,
    plan,
    revision,
    warmed: Promise.resolve()
      .then(prepare)
      .catch(() => false)
      .then(settle),
    running: null,
    claimed: false,
    failedAt: null,
  };
  classicInterleavePreparation = record;
  return record.warmed;
}

/** A page that opens while the warm-up's request is on its way takes that over, if it is for the group which the page `wants`. */
export function claimInterleavePreparation(
  storage: KeyValueStore,
  task: LearningTask,
  wants: (plan: ClassicInterleavePlan) => boolean,
): RunningGroupPreparation | null {
  const record = classicInterleavePreparation;
  if (!prewarm.foreground || !record?.running || record.claimed) return null;
  const { identity } = record;
  const isOfTask =
    isLearningIdentityCurrent(identity, storage) &&
    readActiveClassicTaskId(storage, identity) === task.task_id &&
    isSelectedWorkbook(storage, identity.workbookId);
  // The plan is made anew from the page's task, which may have moved on since the request was
  // sent. When the task does not fit, the plan is null and its fingerprint matches nothing.
  const plan = isOfTask ? planInterleaveFromTask(identity, task, storage, record.plan.entry_order_ids) : null;
  if (plan?.fingerprint !== record.plan.fingerprint || !wants(plan)) return null;
  // Refuses a second claim, and makes `settle` drop the record even after a failure. The warm-up
  // goes on reading the same answer as the page.
  record.claimed = true;
  return record.running;
}
