import type { Fields } from '../records/fields';
import { emptyList, type ListSource, loadPage, PAGE_SIZE, type PagedList } from '../records/pagedList';

export type WhichPage = 'first' | 'next';

interface ShopSource<Row> extends Omit<ListSource<Row>, 'hasMore'>, Partial<Pick<ListSource<Row>, 'hasMore'>> {
  /** What the log says of a failure. */
  tag: string;
}

/** The first page empties the list at once; a full page means that another may follow. The list itself tells of a failure. */
export async function loadShopPage<Row extends { id: number }>(
  list: PagedList<Row>,
  which: WhichPage,
  { tag, ...source }: ShopSource<Row>,
): Promise<void> {
  if (which === 'first') emptyList(list);
  await loadPage(list, which, { hasMore: ({ count }) => count >= PAGE_SIZE, ...source }).catch((error: unknown) =>
    console.error(tag, error),
  );
}

/** For a list that comes in one answer: its rows stay until the new ones are there. Gives that answer, if it was taken. */
export function loadWholeList<Row extends { id: number }>(
  list: PagedList<Row>,
  { tag, ...source }: ShopSource<Row>,
): Promise<Fields | undefined> {
  return loadPage(list, 'first', { ...source, hasMore: () => false }).catch((error: unknown) => {
    console.error(tag, error);
    return undefined;
  });
}
