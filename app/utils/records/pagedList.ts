import type { ApiEnvelope } from '../../../contract/envelope';
import { platform } from '../../../platform/current';
import { describeLoadError } from '../../api/request/loadError';
import { readToken } from '../login/storedLogin';
import { type Fields, recordOf, recordsOf } from './fields';

/** Rows that arrive page by page, as somebody reads on. */
export interface PagedList<Row> {
  rows: Row[];
  /** As the server counts them: also those that are not here yet. */
  total: number;
  /** The last page that arrived; 0 before the first. */
  page: number;
  hasMore: boolean;
  loading: boolean;
  /** What the learner is told about the last page that could not be had; empty while all is well. */
  failure: string;
  /** The page that was asked for last: after a failure, the one to ask for again. */
  asked: 'first' | 'next';
  /** Answers to an older number are dropped. */
  requestId: number;
}

/** What a list can tell from the page that has just arrived. */
export interface ArrivedPage {
  answer: Fields;
  /** Rows of this page, and of all pages on the server. */
  count: number;
  total: number;
  /** Rows that are listed now. */
  held: number;
}

export interface ListSource<Row> {
  ask(paging: { page: number; page_size: number }): Promise<ApiEnvelope>;
  /** `at` is its place on its page. */
  readRow(record: Fields, at: number): Row;
  /** Whether another page follows. */
  hasMore(page: ArrivedPage): boolean;
}

export const PAGE_SIZE = 20;

export const pagedList = <Row>(rows: Row[] = [], total = 0): PagedList<Row> => ({
  rows,
  total,
  page: 0,
  hasMore: true,
  loading: false,
  failure: '',
  asked: 'first',
  requestId: 0,
});

/** Whatever is on its way will not be listed. */
export function dropRequests(list: PagedList<unknown>): void {
  list.requestId += 1;
  list.loading = false;
  list.failure = '';
}

/** For other rows than those that are listed: these go at once. */
export function emptyList(list: PagedList<unknown>): void {
  dropRequests(list);
  Object.assign(list, { rows: [], total: 0, page: 0, hasMore: true });
}

/**
 * Asks for the first page, whose rows take the place of those listed, or for the next one, if there is one and none is on its way. Rejects
 * when the page could not be had; an answer that came too late, or for another login, is dropped. Gives the answer that was listed.
 */
export async function loadPage<Row extends { id: number }>(
  list: PagedList<Row>,
  which: 'first' | 'next',
  { ask, readRow, hasMore }: ListSource<Row>,
): Promise<Fields | undefined> {
  if (which === 'next' && (list.loading || !list.hasMore)) return;
  dropRequests(list);
  const { requestId } = list;
  const token = readToken(platform.storage);
  const page = which === 'first' ? 1 : list.page + 1;
  list.loading = true;
  list.asked = which;
  try {
    const { data } = await ask({ page, page_size: PAGE_SIZE });
    if (requestId !== list.requestId || readToken(platform.storage) !== token) return;

    const answer = recordOf(data);
    const rows = recordsOf(answer['list']).map(readRow);
    const total = Math.max(0, Number(answer['total']) || 0);
    const listed = page === 1 ? [] : list.rows;
    // Somebody who wrote meanwhile has moved rows from one page to the next.
    const known = new Set(listed.map(({ id }) => id));
    list.rows = [...listed, ...rows.filter(({ id }) => !known.has(id))];
    list.total = total;
    list.page = page;
    list.hasMore = hasMore({ answer, count: rows.length, total, held: list.rows.length });
    return answer;
  } catch (error) {
    if (requestId !== list.requestId) return;
    list.failure = describeLoadError(error);
    throw error;
  } finally {
    if (requestId === list.requestId) list.loading = false;
  }
}
