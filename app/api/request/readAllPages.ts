import type { ApiEnvelope } from '../../../contract/envelope';
import { isRecord, recordOf } from '../../utils/records/fields';

type Row = Record<string, unknown>;

export interface AllPages {
  /** The rows of all pages in the server's order, each once. */
  list: Row[];
  total: number;
  /** The `data` of the first page. */
  first: Row;
}

const PAGE_SIZE = 50;

/**
 * Asks for one page after the other until a page is not full or `total` rows are there. `keyOf` tells rows apart by what they are and where
 * they stand in their page; a row without a key is left out.
 */
export async function readAllPages(
  ask: (paging: { page: number; page_size: number }) => Promise<ApiEnvelope>,
  keyOf: (row: Row, position: number) => string | number,
): Promise<AllPages> {
  const rows = new Map<string | number, Row>();
  let first: Row | undefined;
  for (let page = 1; ; page += 1) {
    const { data } = await ask({ page, page_size: PAGE_SIZE });
    const answer = recordOf(data);
    first ??= answer;
    const total = Math.max(0, Number(first['total']) || 0);
    const list: unknown[] = Array.isArray(answer['list']) ? answer['list'] : [];

    const before = rows.size;
    for (const [position, row] of list.entries()) {
      const key = isRecord(row) ? keyOf(row, position) : '';
      if (isRecord(row) && key && !rows.has(key)) rows.set(key, row);
    }
    // A full page without anything new would be followed by others like it.
    if (list.length < PAGE_SIZE || rows.size >= total || rows.size === before)
      return { list: [...rows.values()], total, first };
  }
}
