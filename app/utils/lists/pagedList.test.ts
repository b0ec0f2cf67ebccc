/*
 * Checks that a paged list neither skips nor repeats rows when some are removed between two loads
 * or during one. The fake server and the list lose a row together, so the server's later rows move
 * up as `loadPage` expects.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { usePlatform } from '../../../platform/current';
import { createFakePhone } from '../../../platform/fake/fakePlatform';
import { type ListSource, loadPage, pagedList, removeRow } from './pagedList';

beforeEach(() => usePlatform(createFakePhone().platform));

/** Ten rows on the server, three a page; an answer is cut when it is awaited. */
function tenRows() {
  const kept = new Set([1, 2, 3, 4, 5, 6, 7, 8, 9, 10]);
  const list = pagedList<{ id: number }>();
  const source: ListSource<{ id: number }> = {
    async ask({ page, page_size: size }) {
      // Yields before cutting, so that a removal made right after the call is already missing from
      // the answer.
      await Promise.resolve();
      const rows = [...kept].slice((page - 1) * size, page * size).map((id) => ({ id }));
      return { code: 1, msg: '', data: { list: rows, total: kept.size } };
    },
    readRow: (record) => ({ id: Number(record['id']) }),
    pageSize: 3,
  };
  return {
    load: (which: 'first' | 'next') => loadPage(list, which, source),
    listed: () => list.rows.map(({ id }) => id),
    remove(id: number) {
      kept.delete(id);
      removeRow(list, id);
    },
  };
}

describe('reading on after a removal', () => {
  // In the last case four removals after page 2 give page 3 - ceil(4 / 3) = 1. It brings 4, 6, 7,
  // of which only 7 is new, so `loadPage` goes on to page 2 for 8, 9, 10.
  it.each([
    { pages: 1, removed: [2], listed: [1, 3, 4, 5, 6, 7] },
    { pages: 1, removed: [1, 2, 3], listed: [4, 5, 6, 7, 8, 9] },
    { pages: 2, removed: [1, 2, 3, 5], listed: [4, 6, 7, 8, 9, 10] },
  ])('skips no row when $removed left $pages pages', async ({ pages, removed, listed }) => {
    const rows = tenRows();
    for (let page = 0; page < pages; page += 1) await rows.load('next');
    removed.forEach(rows.remove);
    await rows.load('next');
    expect(rows.listed()).toEqual(listed);
  });

  it('does not list a page that was on its way meanwhile', async () => {
    const rows = tenRows();
    await rows.load('first');
    // This answer is cut without row 1 and holds 5, 6, 7; listing it would lose row 4.
    const second = rows.load('next');
    rows.remove(1);
    await second;
    await rows.load('next');
    expect(rows.listed()).toEqual([2, 3, 4, 5, 6, 7]);
  });
});
