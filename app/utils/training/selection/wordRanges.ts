/*
 * Reads the words of each range from its own API and gives them back as plain rows, not yet as
 * training words. readRangeRows picks the reader by the name of the range, for a caller that wants
 * just one; WordSelection calls the single readers itself, so that it can load all ranges side by
 * side and keep their totals. The custom count is asked for here too.
 */
import type { Listed } from '../../../../contract/envelope';
import type { WordRangeKey } from '../../../../contract/vocabulary/training';
import type { WrongWordList } from '../../../../contract/vocabulary/workbook';
import { dictionaryApi } from '../../../api/dictionaryApi';
import { requireListResponse } from '../../../api/request/loadError';
import { reviewApi } from '../../../api/reviewApi';
import { workbookApi } from '../../../api/workbookApi';
import { wrongBookApi } from '../../../api/wrongBookApi';
import type { ConfirmDialogHost } from '../../../mixins/confirmDialogMixin';
import { haptics } from '../../haptics';
import { nonNegativeSafeInt, recordOf, recordsOf } from '../../records/fields';
import { idInAddress } from '../../records/positiveId';
import { collectReviewQueue } from '../../review/reviewQueue';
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
  // A total_entries of 0 or none at all falls through to total.
  return nonNegativeSafeInt(book.total_entries || book.total);
}

export async function readWrongRows(pageSize: number): Promise<{ rows: WordFields[]; total: number }> {
  const answer = await wrongBookApi.getList({ page: 1, page_size: pageSize, status: 'active' });
  const rows = recordsOf(requireListResponse(answer));
  // Only the first page is read, so the total can exceed the rows; without a usable total the rows
  // themselves are counted.
  return { rows, total: nonNegativeSafeInt(recordOf<WrongWordList>(answer.data).total) || rows.length };
}

export async function readBookRows(
  workbookId: string,
  pageSize: number,
  filter: 'all' | 'today',
): Promise<WordFields[]> {
  // Without a book there is nothing to ask for, and the caller gets an empty range instead of an
  // error.
  if (!workbookId) return [];
  const page = { workbook_id: workbookId, page: 1, page_size: pageSize, filter };
  return recordsOf(requireListResponse(await workbookApi.getEntries(page)));
}

/** What waits for its review today. */
export const readDueRows = async (most: number): Promise<WordFields[]> =>
  (await collectReviewQueue(reviewApi, { count: most, actionableOnly: true })).list;

/** The server gives no more of them at once. */
const SAVED_WORDS_A_PAGE = 100;

export async function readSavedRows(most: number): Promise<{ rows: WordFields[]; total: number }> {
  const rows: WordFields[] = [];
  // Pages are read one after another, since only the length of a page tells whether another is
  // worth asking for.
  for (let page = 1; ; page += 1) {
    const answer = await dictionaryApi.getMyFavorites({ page, page_size: SAVED_WORDS_A_PAGE });
    const list = recordsOf(requireListResponse(answer));
    rows.push(...list);
    // For 250 wanted words this stops after three full pages and cuts 300 rows to 250. A page of
    // 40 ends the loop early, and with exactly 200 saved words an empty third page does.
    if (rows.length >= most || list.length < SAVED_WORDS_A_PAGE) {
      const total = nonNegativeSafeInt(recordOf<Listed<unknown>>(answer.data).total) || rows.length;
      return { rows: rows.slice(0, most), total };
    }
  }
}

/** At most `pageSize` words of a range, with the book to which they belong, if to one: by default the current one. */
export async function readRangeRows(
  range: string,
  askedBookId: string,
  pageSize: number,
): Promise<{ rows: WordFields[]; workbookId: string }> {
  // These three ranges do not depend on a book, so the asked id is handed back as it came, even if
  // empty.
  if (range === 'review') return { rows: await readDueRows(pageSize), workbookId: askedBookId };
  if (range === 'newwords') return { rows: (await readSavedRows(pageSize)).rows, workbookId: askedBookId };
  if (range === 'wrong') return { rows: (await readWrongRows(pageSize)).rows, workbookId: askedBookId };
  // The dashboard is read only when no book was named, which saves a request otherwise.
  const workbookId = askedBookId || bookIdOf(await readDashboard(''));
  // Any range name other than the ones above and "today" reads the whole book.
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
  // A number above the limit is refused, not lowered: with 500 as the most, 501 gives 0.
  return count <= most ? count : 0;
}
