/*
 * Turns an unchecked answer into at most ten tags that can be shown, leaving out rows without a
 * usable id or keyword instead of failing on them.
 */
import type { HotSearchRow } from '../../../../contract/dictionary';
import { requireListResponse } from '../../../api/request/loadError';
import { recordsOf, wordIn } from '../../../utils/records/fields';

export interface HotSearchTag {
  entryId: number;
  keyword: string;
}

const MAX_TAGS = 10;

/** Each entry once, in the server's order. Fails on an answer without a list. */
export function readHotSearchTags(answer: unknown): HotSearchTag[] {
  const tags = new Map<number, HotSearchTag>();
  for (const row of recordsOf<HotSearchRow>(requireListResponse(answer))) {
    const { entry_id: entryId } = row;
    const keyword = wordIn(row, 'keyword');
    const isEntry = typeof entryId === 'number' && Number.isSafeInteger(entryId) && entryId > 0;
    // The first usable row of an entry wins; one without a keyword leaves its id free for a later
    // row.
    if (isEntry && keyword && !tags.has(entryId)) tags.set(entryId, { entryId, keyword });
  }
  return [...tags.values()].slice(0, MAX_TAGS);
}
