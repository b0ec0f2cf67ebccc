import type { WorkbookList } from '../../../../contract/vocabulary/workbook';
import { requireListResponse } from '../../../api/request/loadError';
import type { Parameters } from '../../../api/request/request';
import { workbookApi } from '../../../api/workbookApi';
import { countOf } from '../../../utils/records/numbers';
import { recordOf, recordsOf } from '../../../utils/records/fields';
import type { BookFields } from '../../../utils/wordbook/dashboardBook';
import { isCategory, type TabKey } from './tabs';

const PAGE_SIZE = 50;

/** How far a list has been read. */
export interface Paging {
  /** The last page that is here; 0 before the first. */
  page: number;
  total: number;
  failed: boolean;
}

interface BookPages {
  items: BookFields[];
  page: number;
  total: number;
}

export const hasMorePages = ({ page, total }: Paging): boolean => PAGE_SIZE * page < total;

function ask(tab: TabKey, query: Parameters) {
  if (tab === 'learned') return workbookApi.my(query);
  if (tab === 'favorite') return workbookApi.collections(query, { silent: true });
  if (tab === 'mine') return workbookApi.getList({ ...query, owned_only: 1 });
  return workbookApi.getList({ ...query, ...(isCategory(tab) && { primary_category: tab }) });
}

export async function fetchPage(tab: TabKey, page: number, keyword = ''): Promise<BookPages> {
  const answer = await ask(tab, { page, page_size: PAGE_SIZE, keyword });
  const items = recordsOf(requireListResponse(answer));
  return { items, page, total: countOf(recordOf<WorkbookList>(answer.data).total) || items.length };
}

/** The first pages of a list as one. The first of them tells how many there still are; the others come side by side. */
export async function fetchFirstPages(tab: TabKey, wanted: number, keyword = ''): Promise<BookPages> {
  const first = await fetchPage(tab, 1, keyword);
  const count = Math.max(1, Math.min(wanted, Math.ceil(first.total / PAGE_SIZE)));
  const others = await Promise.all(Array.from({ length: count - 1 }, (_, at) => fetchPage(tab, at + 2, keyword)));
  return { items: [first, ...others].flatMap(({ items }) => items), page: count, total: first.total };
}
