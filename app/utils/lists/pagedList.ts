import type { ApiEnvelope, Listed } from '../../../contract/envelope';
import { describeLoadError } from '../../api/request/loadError';
import { Latest, sameLogin } from '../async/latest';
import type { LoadOutcome } from '../async/load';
import { type Fields, type FieldsOf, nonNegativeSafeInt, recordOf, recordsOf } from '../records/fields';

export type WhichPage = 'first' | 'next';

/** Rows that arrive page by page, as somebody reads on. */
export interface PagedList<Row> {
  rows: Row[];
  /** As the server counts them: also those that are not here yet. */
  total: number;
  /** The last page that arrived; 0 before the first. */
  page: number;
  /** Rows that were removed since then: the server's later rows have moved up by as many places. */
  removed: number;
  hasMore: boolean;
  loading: boolean;
  /** What the learner is told about the last page that could not be had; empty while all is well. */
  failure: string;
  /** The page that was asked for last: after a failure, the one to ask for again. */
  asked: WhichPage;
  requests: Latest;
}

/** What every list answers with; only some say `has_more`. */
type ListFields = FieldsOf<Listed<unknown> & { has_more: boolean }>;

/** What a list can tell from the page that has just arrived. */
interface ArrivedPage {
  answer: ListFields;
  isFull: boolean;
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
  /** Takes what else the answer holds. */
  readAnswer?(answer: Fields): void;
  /** Whether another page follows. Without a rule, one may follow every full page. */
  hasMore?(page: ArrivedPage): boolean;
  pageSize?: number;
  /** Failures are logged under it. */
  logAs?: string;
}

export const PAGE_SIZE = 20;

/** An empty page ends a list whose total counts what was deleted meanwhile. */
export const untilTotal = ({ count, held, total }: ArrivedPage): boolean => count > 0 && held < total;

export const asServerSays = ({ answer }: ArrivedPage): boolean => Boolean(answer.has_more);

export const onePageOnly = (): boolean => false;

export const pagedList = <Row>(rows: Row[] = [], total = 0): PagedList<Row> => ({
  rows,
  total,
  page: 0,
  removed: 0,
  hasMore: true,
  loading: false,
  failure: '',
  asked: 'first',
  requests: new Latest({ anyLogin: true }),
});

/** Whatever is on its way will not be listed. */
export function dropRequests(list: PagedList<unknown>): void {
  list.requests.drop();
  list.loading = false;
  list.failure = '';
}

/** For other rows than those that are listed: these go at once. */
export function emptyList(list: PagedList<unknown>): void {
  dropRequests(list);
  Object.assign(list, { rows: [], total: 0, page: 0, removed: 0, hasMore: true });
}

/** Takes out a row that the server no longer has. */
export function removeRow(list: PagedList<{ id: number }>, id: number): void {
  if (!list.rows.some((row) => row.id === id)) return;
  // Nobody knows whether the page that is on its way was cut before the row left or after.
  if (list.loading && list.asked === 'next') dropRequests(list);
  list.rows = list.rows.filter((row) => row.id !== id);
  list.total = Math.max(0, list.total - 1);
  list.removed += 1;
}

/**
 * Asks for the first page, whose rows take the place of those listed, or for the next one, if there is one and none is on its way. The list
 * itself tells of a failure; an answer that came too late, or for another login, is dropped.
 */
export async function loadPage<Row extends { id: number }>(
  list: PagedList<Row>,
  which: WhichPage,
  source: ListSource<Row>,
): Promise<LoadOutcome> {
  if (which === 'next' && (list.loading || !list.hasMore)) return 'stale';
  const { ask, readRow, readAnswer, hasMore, pageSize = PAGE_SIZE, logAs } = source;
  const isNewest = list.requests.begin();
  const isSameLogin = sameLogin();
  const lastPage = which === 'first' ? 0 : list.page;
  // The page with the first row that is not here.
  const page = Math.max(1, lastPage + 1 - Math.ceil(list.removed / pageSize));
  Object.assign(list, { loading: true, failure: '', asked: which });
  try {
    const answer: ListFields = recordOf((await ask({ page, page_size: pageSize })).data);
    if (!isNewest() || !isSameLogin()) return 'stale';

    const arrived = recordsOf(answer.list).map(readRow);
    const listed = lastPage === 0 ? [] : list.rows;
    // Somebody who wrote meanwhile has moved rows from one page to the next.
    const known = new Set(listed.map(({ id }) => id));
    const rows = [...listed, ...arrived.filter(({ id }) => !known.has(id))];
    const total = nonNegativeSafeInt(answer.total);
    const isFull = arrived.length >= pageSize;
    Object.assign(list, { rows, total, page, removed: 0 });
    list.hasMore = hasMore?.({ answer, isFull, count: arrived.length, total, held: rows.length }) ?? isFull;
    readAnswer?.(answer);
  } catch (error) {
    if (!isNewest()) return 'stale';
    if (logAs) console.error(logAs, error);
    list.failure = describeLoadError(error);
    return 'failed';
  } finally {
    if (isNewest()) list.loading = false;
  }
  // A page that is read a second time may bring a single row: too little to scroll on.
  return page <= lastPage && list.hasMore ? loadPage(list, 'next', source) : 'loaded';
}

/** As `loadPage`, for a list whose rows go as soon as its first page is asked for. */
export const loadPageAfresh: typeof loadPage = (list, which, source) => {
  if (which === 'first') emptyList(list);
  return loadPage(list, which, source);
};

/** For a list that comes in one answer. */
export const loadWholeList = <Row extends { id: number }>(list: PagedList<Row>, source: ListSource<Row>) =>
  loadPage(list, 'first', { ...source, hasMore: onePageOnly });
