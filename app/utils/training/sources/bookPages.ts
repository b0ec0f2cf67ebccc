/*
 * Reads a book page by page and checks each page against the first, so that rows lost or added
 * between two requests cause an error instead of a gap. The first page fixes the total and the
 * page size; the rest come in small batches.
 */
import type { WorkbookEntries } from '../../../../contract/vocabulary/workbook';
import type { Endpoint } from '../../../api/request/endpoints';
import { countOf } from '../../records/numbers';
import { type FieldsOf, recordOf } from '../../records/fields';

const PAGE_SIZE = 50;
const PAGES_AT_ONCE = 4;

/** Every row of a book, or of its words of today, or a failure: a round on a part of them would pass for the whole. */
export async function readWholeWorkbook(
  getEntries: Endpoint,
  workbookId: string,
  filter: 'all' | 'today' = 'all',
): Promise<unknown[]> {
  async function ask(page: number) {
    const answer = await getEntries({ workbook_id: workbookId, page, page_size: PAGE_SIZE, filter });
    const data: FieldsOf<WorkbookEntries, 'page_size'> = recordOf(answer.data);
    const total = countOf(data.total);
    if (!Array.isArray(data.list) || total === null) throw new Error('training_workbook_invalid_page');
    return { list: data.list as unknown[], total, size: Number(data.page_size) || PAGE_SIZE };
  }

  const { list, total, size } = await ask(1);
  // An empty book passes, as 0 rows are expected of it, and then no further page is asked for.
  if (size < 1 || size > PAGE_SIZE || list.length !== Math.min(size, total))
    throw new Error('training_workbook_incomplete_page');
  const rows = [...list];
  const pageCount = Math.ceil(total / size);
  for (let first = 2; first <= pageCount; first += PAGES_AT_ONCE) {
    // For 301 rows there are 7 pages: 2 to 5 go out together, then 6 and 7.
    const batch = Array.from({ length: Math.min(PAGES_AT_ONCE, pageCount - first + 1) }, (_, at) => ask(first + at));
    for (const page of await Promise.all(batch)) {
      // Promise.all keeps the order of the pages, so rows.length tells how many must still come: 1
      // on the last page of 301.
      if (page.total !== total || page.list.length !== Math.min(size, total - rows.length))
        throw new Error('training_workbook_changed');
      rows.push(...page.list);
    }
  }
  return rows;
}
