import type { ApiEnvelope, Listed } from '../../../contract/envelope';
import { type Fields, type FieldsOf, isRecord, recordOf } from '../../utils/records/fields';

interface AllPages<Row = Fields> {
  /** The rows of all pages in the server's order, each once. */
  list: FieldsOf<Row>[];
  total: number;
  /** The `data` of the first page. */
  first: object;
}

const PAGE_SIZE = 50;

/**
 * Asks for one page after the other until a page is not full or `total` rows are there. `keyOf` tells rows apart by what they are and where
 * they stand in their page; a row without a key is left out.
 */
export async function readAllPages<Row = Fields>(
  ask: (paging: { page: number; page_size: number }) => Promise<ApiEnvelope>,
  keyOf: (row: FieldsOf<Row>, position: number) => string | number,
): Promise<AllPages<Row>> {
  const rows = new Map<string | number, FieldsOf<Row>>();
  let first: FieldsOf<Listed<unknown>> | undefined;
  for (let page = 1; ; page += 1) {
    const { data } = await ask({ page, page_size: PAGE_SIZE });
    const answer = recordOf<Listed<unknown>>(data);
    first ??= answer;
    const total = Math.max(0, Number(first.total) || 0);
    const list: unknown[] = Array.isArray(answer.list) ? answer.list : [];

    const before = rows.size;
    for (const [position, row] of list.entries()) {
      const key = isRecord<Row>(row) ? keyOf(row, position) : '';
      if (isRecord<Row>(row) && key && !rows.has(key)) rows.set(key, row);
    }
    // A full page without anything new would be followed by others like it.
    if (list.length < PAGE_SIZE || rows.size >= total || rows.size === before)
      return { list: [...rows.values()], total, first };
  }
}
