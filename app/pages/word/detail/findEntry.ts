import type { DictionaryHitRecord, LookupAnswer } from '../../../../contract/dictionary';
import { dictionaryApi } from '../../../api/dictionaryApi';
import { recordOf, recordsOf } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';

/** From Japanese to Chinese, back, or whichever knows the word. */
export type DetailMode = 'jp2cn' | 'cn2jp' | 'auto';

interface FoundEntry {
  id: number;
  entryPosId: number;
  mode: 'jp2cn' | 'cn2jp';
}

const directions = {
  jp2cn: ['jp'],
  cn2jp: ['zh'],
  auto: ['jp', 'zh'],
} as const satisfies Record<DetailMode, readonly ('jp' | 'zh')[]>;

/** From a page's address. */
export const readMode = (mode: string | undefined): DetailMode =>
  mode === 'cn2jp' || mode === 'auto' ? mode : 'jp2cn';

/** Who taps あめ in a sentence about sweets finds it behind 雨, which more people want. */
const HITS_TO_SEARCH = 10;

/** The entry that is exactly this word, or nothing. Stops asking when the answer is no longer wanted. */
export async function findExactEntry(
  word: string,
  mode: DetailMode,
  isCurrent: () => boolean,
): Promise<FoundEntry | undefined> {
  if (!word) return undefined;
  for (const queryType of directions[mode]) {
    const page = { keyword: word, query_type: queryType, page: 1, page_size: HITS_TO_SEARCH };
    const data = recordOf<LookupAnswer>((await dictionaryApi.getEntries(page)).data);
    if (!isCurrent()) return undefined;
    const hits = recordsOf<DictionaryHitRecord>(data.list);
    const writtenSo = queryType === 'jp' ? hits.find(({ headword }) => headword === word) : undefined;
    const hit = writtenSo ?? (data.has_exact_match === true ? hits[0] : undefined);
    const id = positiveId(hit?.id);
    if (id) {
      return {
        id,
        entryPosId: positiveId(hit?.matched_entry_pos_id),
        mode: queryType === 'zh' ? 'cn2jp' : 'jp2cn',
      };
    }
  }
  return undefined;
}
