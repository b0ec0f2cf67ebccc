import type { FavoriteFolder } from '../../../../contract/favorite';
import type { TodayPlan } from '../../../../contract/vocabulary/workbook';
import type { Endpoint } from '../../../api/request/endpoints';
import { favoriteFolderApi } from '../../../api/favoriteFolderApi';
import { requireListResponse } from '../../../api/request/loadError';
import { reviewApi } from '../../../api/reviewApi';
import { searchHistoryApi } from '../../../api/searchHistoryApi';
import { workbookApi } from '../../../api/workbookApi';
import { wrongBookApi } from '../../../api/wrongBookApi';
import { type FieldsOf, isRecord, nonNegativeSafeInt, recordOf, recordsOf, textIn } from '../../records/fields';
import { collectReviewQueue } from '../../review/reviewQueue';
import { bookIdIn, type DashboardFields } from '../../wordbook/dashboardBook';
import { isTrainingReviewTask, type ReviewWord } from '../results/reviewRecord';
import { normalizeTrainingRows, toTrainingWord, type TrainingWord } from '../trainingWord';
import { readWholeWorkbook } from './bookPages';

/** Whether anybody still waits for a read. One of several pages asks it before each. */
export type Guard = () => boolean;

const HISTORY_ROWS = 100;

const entriesWhile =
  (isWanted: Guard): Endpoint =>
  (params) =>
    isWanted() ? workbookApi.getEntries(params) : Promise.reject(new Error('training_read_superseded'));

/** Of the book that is named, else of the current one. */
export async function readDashboard(workbookId: string): Promise<DashboardFields> {
  const { data } = await workbookApi.getCurrent({ workbook_id: workbookId || undefined });
  if (!isRecord(data)) throw new Error('invalid_current_response');
  return data;
}

export const bookIdOf = (dashboard: DashboardFields): string => String(bookIdIn(dashboard) || '');

/** Empty for a learner who has chosen no book; an answer that says neither is a failure. */
export function requireBookId(dashboard: DashboardFields): string {
  const id = bookIdOf(dashboard);
  if (!id && dashboard.has_selected !== false && dashboard.workbook !== null)
    throw new Error('invalid_current_workbook');
  return id;
}

/** Those that were learned today are practised, too: a round shall not be of words never seen. */
export async function readTodayWords(dashboard: DashboardFields, isWanted: Guard): Promise<TrainingWord[]> {
  const bookId = requireBookId(dashboard);
  if (!bookId) return [];
  return normalizeTrainingRows(await readWholeWorkbook(entriesWhile(isWanted), bookId, 'today'));
}

/** How many new words were learned today, and how many are planned. */
export function todaysProgress(dashboard: DashboardFields): { learned: number; planned: number } {
  const { new_done: done, new_total: total } = recordOf<TodayPlan>(dashboard.today_plan);
  return { learned: nonNegativeSafeInt(done), planned: nonNegativeSafeInt(total) };
}

export const readBookWords = async (bookId: string, isWanted: Guard): Promise<TrainingWord[]> =>
  bookId ? normalizeTrainingRows(await readWholeWorkbook(entriesWhile(isWanted), bookId)) : [];

type FolderFields = FieldsOf<FavoriteFolder>;

const readFolders = async (): Promise<FolderFields[]> =>
  recordsOf(requireListResponse(await favoriteFolderApi.folders({ tab: 'all' })));

const readFolder = async ({ id }: FolderFields): Promise<TrainingWord[]> =>
  normalizeTrainingRows(requireListResponse(await favoriteFolderApi.folderEntries({ folder_id: id })));

export async function readDefaultFolder(isWanted: Guard): Promise<TrainingWord[]> {
  const folders = await readFolders();
  const folder = folders.find((one) => /收藏|默认|全部/.test(textIn(one, 'name'))) ?? folders[0];
  return folder?.id && isWanted() ? readFolder(folder) : [];
}

export async function readPickedFolder(folderId: string): Promise<TrainingWord[]> {
  const folder = (await readFolders()).find((one) => textIn(one, 'id') === folderId);
  if (!folder) throw new Error('folder_deleted');
  return readFolder(folder);
}

export const readWrongWords = async (): Promise<TrainingWord[]> =>
  normalizeTrainingRows((await wrongBookApi.getAllActiveVocab()).list);

export async function readHistoryWords(): Promise<TrainingWord[]> {
  const rows = recordsOf(requireListResponse(await searchHistoryApi.history({ page: 1, page_size: HISTORY_ROWS })));
  return normalizeTrainingRows(rows.map((row) => ({ entry_id: 0, ...row }))).filter(({ jp }) => jp);
}

/** One row that cannot be answered today fails all: the list would no longer be that of the home page. */
export async function readDueWords(guard: Guard): Promise<ReviewWord[]> {
  const queue = await collectReviewQueue(reviewApi, { count: 'all', windowDays: 0, actionableOnly: true, guard });
  return queue.list.map((row) => {
    const isDue = row['business_date'] === queue.business_date && Number(row['due']) === 1;
    if (!isDue || !isTrainingReviewTask(row)) throw new Error('review_task_invalid');
    const { task_key, business_date, task_kind, engine } = row;
    const word = toTrainingWord(row);
    return { ...word, reviewTask: { entry_id: word.id, task_key, business_date, task_kind, engine } };
  });
}
