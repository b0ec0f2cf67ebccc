import type { WordRangeKey } from '../../../../contract/vocabulary/training';
import type { WrongWordList } from '../../../../contract/vocabulary/workbook';
import { requireListResponse } from '../../../api/request/loadError';
import { workbookApi } from '../../../api/workbookApi';
import { wrongBookApi } from '../../../api/wrongBookApi';
import type { ConfirmDialogHost } from '../../../mixins/confirmDialogMixin';
import { haptics } from '../../haptics';
import { nonNegativeSafeInt, recordOf, recordsOf } from '../../records/fields';
import { idInAddress } from '../../records/positiveId';
import { bookIn, type DashboardFields } from '../../wordbook/dashboardBook';
import { bookIdOf, readDashboard } from '../sources/readers';
import type { WordFields } from '../trainingWord';

export const wordRangeLabels = {
  today: '今日学习',
  review: '今日复习',
  newwords: '生词本',
  wrong: '错题集',
  all: '全部词汇',
} as const satisfies Record<WordRangeKey, string>;

export type RangeCounts = Partial<Record<WordRangeKey, number>>;

export function bookSizeOf(dashboard: DashboardFields): number {
  const book = bookIn(dashboard);
  return nonNegativeSafeInt(book.total_entries || book.total);
}

export async function readWrongRows(pageSize: number): Promise<{ rows: WordFields[]; total: number }> {
  const answer = await wrongBookApi.getList({ page: 1, page_size: pageSize, status: 'active' });
  const rows = recordsOf(requireListResponse(answer));
  return { rows, total: nonNegativeSafeInt(recordOf<WrongWordList>(answer.data).total) || rows.length };
}

export async function readBookRows(
  workbookId: string,
  pageSize: number,
  filter: 'all' | 'today',
): Promise<WordFields[]> {
  if (!workbookId) return [];
  const page = { workbook_id: workbookId, page: 1, page_size: pageSize, filter };
  return recordsOf(requireListResponse(await workbookApi.getEntries(page)));
}

/**
 * Only today's words and the error book are words of their own here: every other range stands for the beginning of the book, by default the
 * current one.
 */
export async function readRangeRows(
  range: string,
  askedBookId: string,
  pageSize: number,
): Promise<{ rows: WordFields[]; workbookId: string }> {
  if (range === 'wrong') return { rows: (await readWrongRows(pageSize)).rows, workbookId: askedBookId };
  const workbookId = askedBookId || bookIdOf(await readDashboard(''));
  return { rows: await readBookRows(workbookId, pageSize, range === 'today' ? 'today' : 'all'), workbookId };
}

/** 0 when the learner gave no number from 1 to `most`. */
export async function askCustomCount(
  dialogs: Pick<ConfirmDialogHost, 'confirmDlgOpen'>,
  placeholderText: string,
  most: number,
): Promise<number> {
  haptics.light();
  const answer = await dialogs.confirmDlgOpen({ title: '自定义数量', editable: true, placeholderText });
  const count = answer.confirm ? idInAddress(answer.content) : 0;
  return count <= most ? count : 0;
}
