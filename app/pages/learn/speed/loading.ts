/*
 * Opens a round: settles the book and, where one is used, the daily task, obtains a session, shows
 * a group and then takes back what was stored on the device. The steps under `load` throw to stop
 * it, and `initSession` turns the failure into `loadError`. Session answers are kept by scope, so
 * a retry can go on without creating another session. A restart asked for during a load runs the
 * whole load once more after the first has ended.
 */
import { markRaw } from 'vue';
import type { SpeedSessionAnswer } from '../../../../contract/vocabulary/speed';
import { platform } from '../../../../platform/current';
import { workbookApi } from '../../../api/workbookApi';
import { allAmong, parseEntryIds } from '../../../utils/learning/entryIds';
import { GROUP_SIZE, groupCountOf, groupOf } from '../../../utils/learning/judging/judging';
import { LOGIN_NEEDED } from '../../../utils/learning/sortPreference';
import { endedSpeedTaskReason, speedLoadErrorMessage } from './speedAnswers';
import { inOrderOf } from './speedWords';
import { learningKeys } from '../../../utils/learning/storageKeys';
import type { LearningTask } from '../../../utils/learning/task/learningTask';
import { goTo } from '../../../utils/navigation/goTo';
import { replacePage } from '../../../utils/navigation/replacePage';
import { recordOf, textIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { safeSetStorage } from '../../../utils/storage/safeStorage';
import { toast } from '../../../utils/toast';
import { bookIdIn } from '../../../utils/wordbook/dashboardBook';
import { BOOK_PICKER, NO_BOOK } from '../../../utils/wordbook/openStudy';
import { knownRecovery } from './batch';
import { prepareDailySpeedTask, retireTask } from './dailyTask';
import { entriesIn, fetchEntries, fetchGroup, NO_CONTENT, showEntries } from './groups';
import { takeBackLocalState } from './resuming';
import { isCurrentSpeedIdentity, markedGeneration, type SessionFields, type SpeedRound, taskIdOf } from './round';
import { applyConfirmedRecovery } from './submission';

const MAX_CHOSEN_WORDS = 50;

/**
 * A task answered with one of these is retired and the load is run again.
 */
const completedStatuses = ['task_completed', 'daily_goal_completed', 'workbook_completed'];

/** Ends a load whose page is no longer current. Nobody is told. */
function requireCurrent(round: SpeedRound): void {
  // The text stays unseen, since `initSession` reports a failure only while the page is current.
  if (!isCurrentSpeedIdentity(round)) throw new Error('speed_page_changed');
}

/**
 * The generation only moves up here: a mark of 4 lifts a round at 3 to 4, while a mark of 2 leaves
 * it at 3.
 */
export function chooseWorkbook(round: SpeedRound, workbookId: string): void {
  round.workbookId = workbookId;
  round.restartGeneration = Math.max(round.restartGeneration, markedGeneration(round));
}

/** One load at a time. It never fails: what went wrong stands in `loadError`. */
export async function initSession(round: SpeedRound): Promise<void> {
  if (round.initializing) return;
  round.loginRequired = !round.storageAccountId || !round.authToken;
  if (round.loginRequired || !isCurrentSpeedIdentity(round)) {
    round.loadError = round.loginRequired ? LOGIN_NEEDED : '账号或学习任务已变化，请返回重新进入';
    round.words = [];
    return;
  }
  // All set before the first wait, so a second call returns at the `initializing` check.
  Object.assign(round, {
    initializing: true,
    sessionInitialized: false,
    loading: true,
    loadError: '',
    failedGroupNo: 0,
  });
  try {
    await load(round);
  } catch (failure) {
    if (isCurrentSpeedIdentity(round)) {
      // Makes the next load prepare a task again, even though the round still has a task id.
      if (round.dailyTask && endedSpeedTaskReason(failure)) round.endedTaskRecoveryRequired = true;
      round.loadError = speedLoadErrorMessage(failure);
      // It would lie over the way to the books.
      if (round.loadError !== NO_BOOK) toast(round.loadError);
    }
  }
  // Both flags are cleared before the restart below, because `initSession` returns at once while
  // `initializing` is set.
  round.loading = false;
  round.initializing = false;
  if (!round.restartInitialization) return;
  // Cleared before the new load, which would otherwise find the old request and start over again.
  round.restartInitialization = false;
  if (isCurrentSpeedIdentity(round)) await initSession(round);
}

async function load(round: SpeedRound): Promise<void> {
  if (!round.workbookId) await findCurrentWorkbook(round);
  if (round.useDailyTask) {
    const needsTask = !taskIdOf(round) || round.endedTaskRecoveryRequired;
    // A false answer ends the load without an error of its own; `sessionInitialized` stays false.
    if (needsTask && !(await prepareDailySpeedTask(round))) return;
    requireCurrent(round);
    // The task reference must be stored before a session is opened; if it cannot be, the load
    // stops here.
    if (!round.persistDailyTaskReference()) throw new Error('本机任务暂无法保存，请释放空间后重试');
  }
  const session = await (round.dailyTask ? sessionOfTask(round, round.dailyTask) : sessionOfChosenWords(round));
  if (!session) return;
  await showSession(round, session);
  requireCurrent(round);

  await takeBackLocalState(round);
  requireCurrent(round);
  if (round.restartInitialization) return;
  // `fetchGroup` reports failure through `loadError` and does not throw. Throwing here keeps such
  // a failure from passing as an initialized session.
  if (round.loadError) throw new Error(round.loadError);
  round.sessionInitialized = true;
  if (round.words.length === 0) toast('该词本暂无词条');
}

async function findCurrentWorkbook(round: SpeedRound): Promise<void> {
  const id = bookIdIn((await workbookApi.getCurrent()).data);
  // Checked before the id is stored, so a page that is no longer current does not change the
  // device's current book.
  requireCurrent(round);
  if (!id) throw new Error(NO_BOOK);
  safeSetStorage(platform.storage, learningKeys.currentWorkbook, id);
  chooseWorkbook(round, String(id));
}

/**
 * Names what a session was opened for: book 12 with task 31 and no chosen words gives `12:31:`. A
 * change in any part makes the kept answer unusable.
 */
const sessionScopeOf = (round: SpeedRound): string =>
  [round.workbookId, taskIdOf(round), round.selectedEntryIds.join(',')].join(':');

function keptSession(round: SpeedRound): SessionFields | undefined {
  const kept = round.initialSessionResponse;
  return kept?.scope === sessionScopeOf(round) ? kept.answer : undefined;
}

function keepSession(round: SpeedRound, answer: SessionFields): void {
  // An answer without a word list is not kept, and it leaves `sessionCreateUncertain` as it was.
  // `markRaw` spares Vue from making the whole answer reactive.
  if (!entriesIn(answer)) return;
  round.initialSessionResponse = markRaw({ scope: sessionScopeOf(round), answer });
  round.sessionCreateUncertain = false;
}

async function createSession(round: SpeedRound): Promise<SessionFields> {
  const request = { workbook_id: round.workbookId, group_size: GROUP_SIZE, task_id: round.dailyTask?.task_id };
  const answer: SessionFields = recordOf((await workbookApi.speedSessionCreate(request)).data);
  requireCurrent(round);
  // The answer itself is thrown, so that `endedSpeedTaskReason` and `speedLoadErrorMessage`
  // receive its fields.
  if (answer.error) throw answer;
  return answer;
}

/** `null` when the task turns out to be done, and the load is run again for a new one. */
async function sessionOfTask(round: SpeedRound, task: LearningTask): Promise<SessionFields | null> {
  // Its last batch may have completed the task, for which the server would open no session.
  if (round.recoveringDailyPending) {
    // The session is put together from the task without asking the server. Its empty `entries` do
    // not match the group's ids, so `showSession` has `fetchGroup` bring the words.
    const { restart_generation, entry_ids: session_entry_ids, task_count: entry_total } = task;
    return { restart_generation, session_entry_ids, entry_total, group_no: round.currentGroup, entries: [] };
  }
  const answer = keptSession(round) ?? (await createSession(round));
  const ofTask = recordOf<SpeedSessionAnswer['task']>(answer.task);
  const taskId = positiveId(answer.task_id) || positiveId(ofTask.task_id);
  // An answer that names no task id is accepted; only a different id is refused.
  if (taskId && taskId !== task.task_id) throw new Error('今日学习任务已切换，请返回重新进入');
  const status = textIn(ofTask, 'status');
  if (completedStatuses.includes(status)) {
    retireTask(round, `learning_task_${status}`);
    round.restartSpeedSession();
    return null;
  }
  const ids = parseEntryIds(answer.session_entry_ids);
  // Every id must belong to the task and the total must match: an `entry_total` of 40 with 39 ids
  // is refused.
  if (!allAmong(ids, task.entry_ids) || Number(answer.entry_total) !== ids.length)
    throw new Error('今日任务范围已变化，请返回重新进入');
  // Kept only after the checks above, so a refused answer is not reused by a retry.
  keepSession(round, answer);
  return answer;
}

/** They form one group. */
async function sessionOfChosenWords(round: SpeedRound): Promise<SessionFields> {
  const ids = round.selectedEntryIds;
  let answer = keptSession(round);
  if (!answer) {
    if (round.sessionCreateUncertain) throw new Error('上次进入结果尚未确认，请返回重新进入');
    // Set before the request and cleared only by `keepSession`. If the request fails, a session
    // may still have been created, so a further attempt is refused instead of risking a second
    // one.
    round.sessionCreateUncertain = true;
    answer = await createSession(round);
    keepSession(round, answer);
  }
  if (ids.length > MAX_CHOSEN_WORDS) throw new Error(`本轮最多学习 ${MAX_CHOSEN_WORDS} 个单词`);
  const entries = await fetchEntries(round, ids);
  requireCurrent(round);
  if (!entries) throw new Error('所选单词已发生变化，请返回重新选择');
  // These fields override the server's: the chosen words, in the learner's order, are the whole
  // round and its only group.
  return { ...answer, entries, session_entry_ids: ids, entry_total: ids.length, group_total: 1, group_no: 1 };
}

async function showSession(round: SpeedRound, session: SessionFields): Promise<void> {
  const entries = entriesIn(session);
  if (!entries) throw new Error(NO_CONTENT);
  round.restartGeneration = positiveId(session.restart_generation);
  round.sessionEntryIds = parseEntryIds(session.session_entry_ids);
  round.totalCount = positiveId(session.entry_total || session.total_count || session.total);
  // Without a group total the number is worked out from the word count, and a round without words
  // still has one group.
  round.totalGroups = positiveId(session.group_total) || groupCountOf(round.totalCount) || 1;
  const groupNo = positiveId(session.group_no) || 1;
  if (!round.dailyTask || round.sessionEntryIds.length === 0) return showEntries(round, groupNo, entries);

  const ids = groupOf(round.sessionEntryIds, groupNo);
  // For ids 4, 8 the entries 8, 4 are put in order and shown. If only 8 came, the group is fetched
  // by its ids instead.
  const ordered = ids.length > 0 && ids.length === entries.length && inOrderOf(ids, entries);
  if (ordered) showEntries(round, groupNo, ordered);
  else if (!(await fetchGroup(round, groupNo))) throw new Error(round.loadError || '本轮词条加载失败，请重试');
}

/** Loads again what has failed: one group, or the whole session. */
export async function retryLoad(round: SpeedRound): Promise<unknown> {
  // The order of the tests matters: a missing login or book cannot be cured by loading again, so
  // those lead to another page first.
  if (round.loginRequired) return goTo('/pages/login/index');
  if (round.loadError === NO_BOOK) return replacePage(BOOK_PICKER);
  if (round.loading || round.initializing || round.submitting || round.sessionCreateUncertain) return undefined;
  // `failedGroupNo` is 0 when no single group failed; then the whole session is loaded.
  if (!round.sessionInitialized || !round.failedGroupNo) return initSession(round);
  const record = knownRecovery(round);
  // A confirmed batch with the action `advance` is applied through its record, so the retry
  // finishes that step instead of merely showing the group.
  const leadsOn = record?.state === 'confirmed' && record.action === 'advance';
  return leadsOn ? applyConfirmedRecovery(round, record) : fetchGroup(round, round.failedGroupNo);
}
