/*
 * Gets classic study ready in the background, from a dashboard that it reads itself or is handed.
 * `refreshLearningDashboard` joins a recent refresh of the same identity or starts one, and the
 * answer goes on to `warmUpFromDashboard`, which chooses between the open task's next group and
 * the daily task. The steps share `prewarm.revision` and `dashboardRefresh.record`. Whatever makes
 * running work out of date raises the revision, and work that resumes after an await compares it
 * with the one it began with before it goes on.
 */
import type { LearningDashboard, WorkbookRow } from '../../../contract/vocabulary/workbook';
import type { KeyValueStore } from '../../../platform/platform';
import type { WorkbookApi } from '../../api/workbookApi';
import { countOf } from '../records/numbers';
import { recordOf } from '../records/fields';
import { bookIdIn, bookIn, type DashboardFields, planIn, type PlanFields } from '../wordbook/dashboardBook';
import {
  getLearningIdentity,
  isLearningIdentityCurrent,
  type LearningIdentity,
  learningIdentityKey,
  readSelectedWorkbookId,
} from './learningIdentity';
import {
  currentEntryOrder,
  readSyncedEntryOrder,
  snapshotSortPreference,
  type SortPreferenceSnapshot,
  storeClassicSortPreference,
} from './sortPreference';
import { learningKeys } from './storageKeys';
import {
  activeClassicTaskKey,
  fetchLearningTaskState,
  isEndedTaskFailure,
  readActiveClassicTaskId,
  removeActiveTask,
} from './task/activeTask';
import { type LearningTask, normalizeLearningTask } from './task/learningTask';
import { isClassicLearningPageOpen, mayWarmUp, mayWarmUpFor, prewarm } from './warmup/conditions';
import { dailyWarmupIdentity, dropDailyWarmup, pauseDailyWarmup, warmUpDailyTask } from './warmup/dailyWarmup';
import {
  cancelDashboardRequests,
  dashboardRefresh,
  type DashboardRefreshRecord,
  fetchLearningDashboard,
} from './warmup/dashboard';
import { dropNextGroupWarmup, warmUpNextGroup } from './warmup/nextGroupWarmup';

/*
 * Has the next round of classic study prepared before the learner asks for it. Nothing here fails, and nothing depends on it: each step
 * answers whether it got something ready, and the pages load by themselves what it didn't.
 */

const REFRESH_INTERVAL_MS = 30_000;

/** After a change of learner or wordbook. `preserveActivePreparation` leaves a running request for the page that is about to open. */
export function resetLearningPrewarm({ preserveActivePreparation = false } = {}): void {
  // Raised first, so that a step still waiting for an answer finds itself out of date when it
  // resumes.
  prewarm.revision += 1;
  cancelDashboardRequests();
  dropNextGroupWarmup(preserveActivePreparation);
  dropDailyWarmup();
}

export function setLearningPrewarmForeground(foreground: boolean): void {
  prewarm.foreground = foreground;
  // Coming to the foreground only sets the flag; the refresh is a separate call. Going to the
  // background ends what is running, but the daily warm-up is paused and not dropped, so it can go
  // on later.
  if (foreground) return;
  prewarm.revision += 1;
  cancelDashboardRequests();
  dropNextGroupWarmup();
  pauseDailyWarmup();
}

/** Reads the dashboard and warms up from it, once in a while for one learner, book and day. */
export async function refreshLearningDashboard(
  api: WorkbookApi,
  storage: KeyValueStore,
  now = Date.now(),
): Promise<boolean> {
  try {
    if (!mayWarmUp(storage)) return false;
    const { account, auth } = getLearningIdentity(storage);
    // With the record gone, the next call can't join a refresh from before. The daily warm-up is
    // dropped only when nobody is logged in; an open study page leaves it standing.
    if (!account || !auth || isClassicLearningPageOpen()) {
      prewarm.revision += 1;
      dashboardRefresh.record = null;
      if (!account || !auth) dropDailyWarmup();
      return false;
    }

    const last = dashboardRefresh.record;
    const warmed = dailyWarmupIdentity() ?? last?.identity;
    // Without a chosen book, the one warmed up last stands in, but only for the same account and
    // token. After a change of learner it is 0.
    const lastBook = warmed?.account === account && warmed.auth === auth ? warmed.workbookId : 0;
    const identity = getLearningIdentity(storage, readSelectedWorkbookId(storage) || lastBook);
    // A refresh under way counts as recent however long it takes. A finished one counts for 30
    // seconds from its start: a call after 29,999 ms gets the old result, one after 30,000 ms
    // reads anew.
    const isRecent = last && (last.pending || now - last.startedAt < REFRESH_INTERVAL_MS);
    if (isRecent && learningIdentityKey(last.identity) === learningIdentityKey(identity)) return await last.warmed;
    return await startRefresh(api, storage, identity, now);
  } catch {
    return false;
  }
}

function startRefresh(api: WorkbookApi, storage: KeyValueStore, identity: LearningIdentity, now: number) {
  const { revision } = prewarm;
  // The sort order and the chosen book are noted before the request, so that a change made while
  // it runs can be told from what the answer says.
  const sortSnapshot = snapshotSortPreference(storage);
  const selected = readSelectedWorkbookId(storage);
  // Uses `record`, which is declared further down. That works because `refresh` runs from a
  // `then`, after `record` has been assigned and stored; calling it directly would fail.
  const isCurrent = () =>
    prewarm.foreground &&
    prewarm.revision === revision &&
    dashboardRefresh.record === record &&
    isLearningIdentityCurrent(identity, storage) &&
    readSelectedWorkbookId(storage) === selected &&
    !isClassicLearningPageOpen();

  const refresh = async (): Promise<boolean> => {
    if (!isCurrent()) return false;
    const { data } = await fetchLearningDashboard(api, storage, {}, { silent: true, timeout: 10_000 });
    const workbook = bookIn(data);
    const workbookId = bookIdIn(data);
    // A missing generation counts as 0, an unreadable one as -1, which is below what any device
    // knows. With a marker of 2 on this device, an answer with 1 is refused.
    const generation = countOf(recordOf<WorkbookRow['user_state']>(workbook.user_state).restart_generation ?? 0) ?? -1;
    // An answer of before a restart that this device knows of is no ground to prepare on.
    if (!isCurrent() || !workbookId || generation < getLearningIdentity(storage, workbookId).restartGeneration)
      return false;
    // Written after the last `isCurrent()`, which compares the stored book with `selected` and
    // would fail from here on.
    if (workbookId !== selected) storage.set(learningKeys.currentWorkbook, workbookId);
    return warmUpFromDashboard(api, storage, data, now, sortSnapshot);
  };
  // `warmed` never rejects, so all callers that join it get a plain answer. `pending` ends with
  // success and failure alike; left standing, it would keep every later call on this result.
  const record: DashboardRefreshRecord = {
    identity,
    startedAt: now,
    pending: true,
    warmed: Promise.resolve()
      .then(refresh)
      .catch(() => false)
      .finally(() => (record.pending = false)),
  };
  dashboardRefresh.record = record;
  return record.warmed;
}

/** Prepares the next group of the task that the learner has begun, else today's task. `sortSnapshot` was taken before the dashboard was read. */
export async function warmUpFromDashboard(
  api: WorkbookApi,
  storage: KeyValueStore,
  data: unknown,
  now = Date.now(),
  sortSnapshot?: SortPreferenceSnapshot,
): Promise<boolean> {
  try {
    if (!mayWarmUp(storage)) return false;
    // Makes this run the newest and any earlier one out of date, the refresh that called it
    // included; that one has no checks left to pass.
    const revision = ++prewarm.revision;
    const dashboard = recordOf<LearningDashboard>(data);
    const identity = getLearningIdentity(storage, bookIdIn(dashboard));
    // `false` and 0 both say that no book is chosen. A dashboard without the field passes.
    const hasBook = identity.workbookId > 0 && dashboard.has_selected !== false && dashboard.has_selected !== 0;
    const activeTaskId = readActiveClassicTaskId(storage, identity);
    if (!identity.account || !identity.auth || !hasBook) {
      dropDailyWarmup();
      return false;
    }

    if (activeTaskId) {
      dropDailyWarmup();
      const task = await readOpenTask(api, storage, identity, activeTaskId);
      // The learner, the book or the page may have changed during the request, and a later run may
      // have taken over.
      if (prewarm.revision !== revision || !mayWarmUpFor(storage, identity)) return false;
      // An open task rules out the daily one even when it can't be warmed up: with the status
      // `classic_content_unavailable` the answer is `false` and the task stays remembered.
      if (task) return task.status === 'ready' && (await warmUpNextGroup(api, storage, identity, task));
      // Reached only when the task is over. Once its entry is removed, the run goes on to the
      // daily task.
      if (!removeActiveTask(storage, activeClassicTaskKey(identity), activeTaskId)) return false;
    }

    storeClassicSortPreference(storage, dashboard.study_setting, sortSnapshot?.identity, {
      expectedRevision: sortSnapshot?.revision,
    });
    if (!readSyncedEntryOrder(storage)) return false;
    return await warmUpDailyTask(api, storage, identity, warmupInput(storage, identity, dashboard), now);
  } catch {
    return false;
  }
}

/** `null` when the task is over. Throws when the answer is of another one. */
async function readOpenTask(
  api: WorkbookApi,
  storage: KeyValueStore,
  identity: LearningIdentity,
  taskId: number,
): Promise<LearningTask | null> {
  // A failure that says the task has ended becomes an empty answer and so `null`. Others are
  // thrown on to the caller, which then keeps the task, since a lost connection proves nothing
  // about it.
  const answer = await fetchLearningTaskState(api, storage, taskId, identity.workbookId).catch((failure: unknown) => {
    if (!isEndedTaskFailure(failure)) throw failure;
  });
  if (!answer) return null;
  const task = normalizeLearningTask(answer.data);
  // Throws rather than giving `null`, because `null` would have the caller forget a task that may
  // still be open.
  const isAsked =
    task.task_id === taskId &&
    task.mode === 'classic' &&
    Number(task.workbook_id) === identity.workbookId &&
    task.restart_generation === identity.restartGeneration;
  if (!isAsked) throw new Error('learning_task_changed');
  return task.status === 'ready' || task.status === 'classic_content_unavailable' ? task : null;
}

/**
 * Two equal strings mean that nothing the daily task depends on has changed. `JSON.stringify`
 * writes a missing value in an array as `null`, so each value keeps its place. The identity
 * includes the login token: don't log or store the result.
 */
function warmupInput(storage: KeyValueStore, identity: LearningIdentity, dashboard: DashboardFields): string {
  const workbook = bookIn(dashboard);
  const plan: PlanFields = recordOf(planIn(dashboard));
  return JSON.stringify([
    identity,
    plan.new_total ?? plan.new_learn_goal ?? plan.new_count,
    plan.new_done ?? plan.new_learn,
    recordOf<WorkbookRow['user_state']>(workbook.user_state).progress,
    workbook.item_total,
    workbook.updatetime,
    currentEntryOrder(storage),
  ]);
}
