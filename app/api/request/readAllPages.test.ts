/*
 * Runs `readAllPages` against a small paged server, and checks the rows gathered, the total told
 * and the pages asked for.
 */
import { expect, it } from 'vitest';
import { readAllPages } from './readAllPages';

/** A server that has these ids and tells `total`. */
function serve(ids: readonly number[], total: unknown) {
  const asked: number[] = [];
  const read = readAllPages(
    async ({ page, page_size }) => {
      asked.push(page);
      // Pages count from 1: with 50 rows to a page, page 2 is the slice from 50 up to 100.
      const list = ids.slice((page - 1) * page_size, page * page_size).map((id) => ({ id }));
      return { code: 1, msg: '', data: { list, total } };
    },
    ({ id }) => Number(id),
  );
  return read.then(({ list, total: told }) => ({ ids: list.map(({ id }) => id), total: told, asked }));
}

const upTo = (count: number) => Array.from({ length: count }, (_, at) => at + 1);

it('gathers the rows of all pages', async () => {
  expect(await serve(upTo(120), '120')).toEqual({ ids: upTo(120), total: 120, asked: [1, 2, 3] });
});

it('keeps a row once that moved to the next page meanwhile, and leaves out rows without an id', async () => {
  // Page 2 holds 50, 0 and 51: the first is there already, the second counts as no id, so only 51
  // is added.
  expect(await serve([...upTo(50), 50, 0, 51], 60)).toMatchObject({ ids: upTo(51), asked: [1, 2] });
});

it('ends after the first page where no total is told, and where pages bring nothing new', async () => {
  // Another 50 rows would be there, but without a total nobody asks for them.
  expect((await serve(upTo(100), undefined)).asked).toEqual([1]);
  expect((await serve([...upTo(50), ...upTo(50), ...upTo(50)], 500)).asked).toEqual([1, 2]);
});
