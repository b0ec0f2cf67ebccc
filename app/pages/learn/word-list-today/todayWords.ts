/*
 * Turns the rows of today's workbook into card words and marks the learned ones by position, since
 * the dashboard gives just their number. The marks are right only while the server sends learned
 * words first.
 */
import { workbookApi } from '../../../api/workbookApi';
import { recordsOf } from '../../../utils/records/fields';
import { readWholeWorkbook } from '../../../utils/training/sources/bookPages';
import { todaysProgress } from '../../../utils/training/sources/readers';
import { type CardWord, toCardWord } from '../../../utils/training/trainingWord';
import type { DashboardFields } from '../../../utils/wordbook/dashboardBook';

export interface TodayListWord extends CardWord {
  /**
   * With 3 learned, rows 0 to 2 are true.
   */
  learned: boolean;
}

/** All words of today: those that were learned come first. */
export async function readTodayList(workbookId: string, dashboard: DashboardFields): Promise<TodayListWord[]> {
  // Without a workbook nothing is requested.
  if (!workbookId) return [];
  const { learned } = todaysProgress(dashboard);
  const rows = await readWholeWorkbook(workbookApi.getEntries, workbookId, 'today');
  return recordsOf(rows).map((row, at) => ({ ...toCardWord(row), learned: at < learned }));
}
