import { markRaw } from 'vue';
import type { WorkbookEntries } from '../../../../contract/vocabulary/workbook';
import { platform } from '../../../../platform/current';
import { studySettingApi } from '../../../api/studySettingApi';
import { workbookApi } from '../../../api/workbookApi';
import { type ClassicWord, normalizeWord } from '../../../utils/learning/groups/classicWord';
import { orderOnPage } from '../../../utils/learning/groups/progressKey';
import { resolveTaskEntryOrder } from '../../../utils/learning/groups/wordOrder';
import { PAGE_CHANGED } from '../../../utils/learning/learningIdentity';
import { loadSyncedEntryOrder } from '../../../utils/learning/sortPreference';
import {
  fetchFreshTaskState,
  fetchLearningTaskState,
  isEndedTaskFailure,
  readActiveTaskId,
  removeActiveTask,
} from '../../../utils/learning/task/activeTask';
import {
  isReadyClassicTask,
  type LearningTask,
  normalizeLearningTask,
  TASK_CHANGED,
} from '../../../utils/learning/task/learningTask';
import { recordOf, recordsOf, wordIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { bookIn } from '../../../utils/wordbook/dashboardBook';
import { NO_BOOK } from '../../../utils/wordbook/openStudy';
import { studyDay } from '../../../utils/time/studyDay';
import type { WordSource } from './progress';
import { canPersistCurrentGeneration, type ClassicLoadIdentity, isCurrentClassicLoad, MAX_LIST_WORDS } from './round';
import { fetchDailyTaskWords, type RoundWithAssets } from './taskAssets';

export const loadingState = () => ({
  /** Set while the page reads its task anew: the answer must be of the same day and generation. */
  partialTaskScope: null as { generation: number; businessDate: unknown } | null,
  /** The page found the task as the one that the learner had left. */
  isTaskResumed: false,
});

type LoadingPage = RoundWithAssets &
  ReturnType<typeof loadingState> & {
    dailyTaskReplanRequired: boolean;
    dailyGateVisible: boolean;
    dailyTaskResumeKey(): string;
    persistDailyTaskReference(): boolean;
    requestDailyLearningTask(): Promise<boolean>;
  };

type LoadedWords = WordSource & { words: ClassicWord[] };

/** Waits for a step of the load, and throws if the load is no longer current by then. */
type Step = <Result>(work: Promise<Result>) => Promise<Result>;

/** The words of the round; none while the daily gate shows. Throws what the learner is told. */
export async function loadRoundWords(page: LoadingPage, identity: ClassicLoadIdentity): Promise<LoadedWords> {
  const step: Step = async (work) => {
    const result = await work;
    if (!isCurrentClassicLoad(page, identity)) throw new Error(PAGE_CHANGED);
    return result;
  };
  if (!page.workbookId) {
    const { data } = await step(workbookApi.getCurrent({}, { silent: true }));
    page.workbookId = identity.workbook = wordIn(bookIn(data), 'id');
    if (!positiveId(page.workbookId)) throw new Error(NO_BOOK);
  }
  if (!page.useDailyTask) return loadList(page, step);

  const task = await obtainTask(page, step);
  if (!task) return { words: [], orderSource: null, continuesTask: false };
  page.entryOrder = orderOnPage(resolveTaskEntryOrder(task, page.entryOrder));
  if (!page.persistDailyTaskReference()) throw new Error('本机任务暂无法保存，请释放空间后重试');
  const words = await step(fetchDailyTaskWords(page, task, identity));
  return { words, orderSource: task, continuesTask: page.isTaskResumed || page.partialTaskScope !== null };
}

/** The task that the page holds, else the one that it is told to go on with, else the one that was left, else a new one. */
async function obtainTask(page: LoadingPage, step: Step): Promise<LearningTask | null> {
  if (page.dailyTask && (page.dailyTask.business_date !== studyDay() || !canPersistCurrentGeneration(page))) {
    // The day has ended, or the book was restarted, under the open page.
    page.dailyTask = null;
    page.routeLearningTaskId = 0;
    page.partialTaskScope = null;
  }
  if (page.dailyTask?.task_id) return page.dailyTask;
  if (page.routeLearningTaskId) return adopt(page, await readNamedTask(page, step));

  const left = await readActiveClassicTask(page, step);
  if (left) {
    page.routeLearningTaskId = left.task_id;
    page.isTaskResumed = true;
    return adopt(page, left);
  }
  if (!page.hasExplicitOrder) {
    const getSetting = () => studySettingApi.get({ silent: true });
    page.entryOrder = orderOnPage(await step(loadSyncedEntryOrder(getSetting, platform.storage)));
  }
  return (await step(page.requestDailyLearningTask())) ? page.dailyTask : null;
}

function adopt(page: LoadingPage, task: LearningTask): LearningTask {
  page.dailyTask = markRaw(task);
  page.restartGeneration = task.restart_generation;
  return task;
}

async function readNamedTask(page: LoadingPage, step: Step): Promise<LearningTask> {
  const { routeLearningTaskId: taskId, partialTaskScope: scope } = page;
  // After an exercise, an answer that was already on its way would still hold the words that have just passed.
  const { data } = await step(
    scope
      ? fetchFreshTaskState(workbookApi, taskId)
      : fetchLearningTaskState(workbookApi, platform.storage, taskId, page.workbookId),
  );
  const task = normalizeLearningTask(data);
  const isOfScope =
    !scope || (task.restart_generation === scope.generation && task.business_date === scope.businessDate);
  if (page.routeLearningTaskId !== taskId || task.task_id !== taskId || !isOfScope) throw new Error(TASK_CHANGED);
  if (!isReadyClassicTask(task, page.workbookId)) throw new Error('上次任务已结束，请返回重新进入');
  return task;
}

/** `null` when none was left, or it has ended since: it is then forgotten. */
async function readActiveClassicTask(page: LoadingPage, step: Step): Promise<LearningTask | null> {
  const key = page.dailyTaskResumeKey();
  const taskId = readActiveTaskId(platform.storage, key);
  if (!taskId) return null;
  const answer = await step(
    fetchLearningTaskState(workbookApi, platform.storage, taskId, page.workbookId).catch((failure: unknown) => {
      if (!isEndedTaskFailure(failure)) throw failure;
    }),
  );
  const task = answer && normalizeLearningTask(answer.data);
  if (task && task.task_id === taskId && isReadyClassicTask(task, page.workbookId)) return task;
  removeActiveTask(platform.storage, key, taskId);
  return null;
}

/** A selection, a chapter, or the next words of the book for a team. */
async function loadList(page: LoadingPage, step: Step): Promise<LoadedWords> {
  const { selectedEntryIds: selected } = page;
  if (selected.length > MAX_LIST_WORDS) throw new Error(`本轮最多学习 ${MAX_LIST_WORDS} 个单词`);
  const request = {
    workbook_id: page.workbookId,
    page: 1,
    page_size: Math.max(page.batchSize, selected.length),
    source: page.learnSource,
    order: page.entryOrder,
    entry_ids: selected.join() || null,
    chapter: page.chapter || null,
    chapter_id: page.chapterId || null,
    stage_no: page.stageNo || null,
  };
  const { data } = await step(workbookApi.getEntries(request, { silent: true }));
  const answer = recordOf<WorkbookEntries>(data);
  page.restartGeneration = positiveId(answer.restart_generation);

  const listed = recordsOf(answer.list).map(normalizeWord);
  const words = selected.length > 0 ? selected.flatMap((id) => listed.find((word) => word.id === id) ?? []) : listed;
  const lost = selected.length - words.length;
  if (lost > 0 && !positiveId(page.chapterId)) throw new Error(`所选单词中有 ${lost} 个已失效，请返回重新选择`);
  return { words, orderSource: answer, continuesTask: false };
}
