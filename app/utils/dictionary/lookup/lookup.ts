import type { LookupAnswer, SuggestionAnswer } from '../../../../contract/dictionary';
import type { dictionaryApi } from '../../../api/dictionaryApi';
import type { RequestOptions } from '../../../api/request/request';
import { sleep } from '../../async/sleep';
import { type FieldsOf, recordOf } from '../../records/fields';
import { currentLookupIdentity } from './aiPreviewCache';
import { type DictionaryHit, type LookupDirection, readDictionaryHits } from './lookupHit';
import { mergeDictionaryHits } from './mergeHits';

/** "auto" asks in both directions, "zh" from Chinese to Japanese, "jp" from Japanese to Chinese. */
export type LookupQueryType = 'auto' | 'jp' | 'zh';

interface DictionaryLookupRequest {
  q?: string;
  queryType?: LookupQueryType;
  /** The same for each direction, as is the size. */
  page?: number;
  pageSize?: number;
  /** Who looks up: the AI is told. */
  source?: string;
  /** Hears every state of this search. */
  onResults?(snapshot: DictionaryLookupSnapshot): void;
}

/** For an empty text, `list` and `total` only. */
export interface DictionaryLookupSnapshot {
  /** What the dictionary knows, then what the AI adds. */
  list: DictionaryHit[];
  total: number;
  /** The AI is being asked, or will be in a moment. */
  aiLoading?: boolean;
  /** The AI could not be asked, or the dictionary itself. */
  aiError?: boolean;
  /** No word is just this text: the list is of words that it may have to do with. Told when nothing more will come. */
  isGuess?: boolean;
}

interface DictionaryLookup {
  /** Gives the last state; nothing when the search was dropped, had no text, or the dictionary could not be asked. */
  search(request: DictionaryLookupRequest): Promise<DictionaryLookupSnapshot | undefined>;
  cancel(): void;
}

export type LookupApi = Pick<typeof dictionaryApi, 'getSuggest' | 'getEntries' | 'aiSuggest'>;

interface Search {
  key: string;
  onResults: DictionaryLookupRequest['onResults'];
  snapshot?: DictionaryLookupSnapshot;
  result: Promise<DictionaryLookupSnapshot | undefined>;
}

/** A learner who is still typing needs no AI. */
const AI_DELAY_MS = 600;

const directions = {
  auto: ['jp2cn', 'cn2jp'],
  jp: ['jp2cn'],
  zh: ['cn2jp'],
} as const satisfies Record<LookupQueryType, readonly LookupDirection[]>;

/** One page of what the dictionary knows of a text in one direction. */
export const askDictionary = (
  api: LookupApi,
  direction: LookupDirection,
  page: { keyword: string; page: number; page_size: number },
  options?: RequestOptions,
) => (direction === 'cn2jp' ? api.getEntries({ ...page, query_type: 'zh' }, options) : api.getSuggest(page, options));

/**
 * Looks texts up, the newest one only: whatever a search finds after another one began, after `cancel` or under another login is dropped.
 * What no direction knows exactly goes to the AI after `delay` milliseconds.
 */
export function createDictionaryLookup(api: LookupApi, { delay = AI_DELAY_MS } = {}): DictionaryLookup {
  let current: Search | null = null;
  let endWait = () => {};

  const cancel = (): void => {
    current = null;
    endWait();
  };

  async function run(
    search: Search,
    identity: string,
    { text, queryType, page, pageSize, source }: ReturnType<typeof readRequest>,
  ): Promise<DictionaryLookupSnapshot | undefined> {
    const isCurrent = () => current === search && currentLookupIdentity() === identity;
    const report = (snapshot: DictionaryLookupSnapshot): DictionaryLookupSnapshot => {
      search.snapshot = snapshot;
      search.onResults?.(snapshot);
      return snapshot;
    };
    if (!text) {
      report({ list: [], total: 0 });
      return undefined;
    }

    let answers: DirectionAnswer[];
    try {
      answers = await Promise.all(
        directions[queryType].map(async (direction) => {
          const answer = await askDictionary(api, direction, { keyword: text, page, page_size: pageSize });
          return { direction, data: recordOf<LookupAnswer>(answer.data) };
        }),
      );
    } catch {
      if (isCurrent()) report({ list: [], total: 0, aiLoading: false, aiError: true });
      return undefined;
    }
    if (!isCurrent()) return undefined;
    if (answers.some(({ data }) => data.chinese_first === true)) answers.reverse();

    const hits = answers.flatMap(({ direction, data }) => readDictionaryHits(data.list, direction, identity));
    const known = {
      list: mergeDictionaryHits(hits, []),
      total: answers.reduce((sum, { data }) => sum + totalOf(data), 0),
      aiLoading: page === 1 && answers.every(({ data }) => data.has_exact_match === false),
      aiError: false,
    };
    report(known);
    if (!known.aiLoading) return known;

    // More may be typed.
    await sleep(delay, (wake) => (endWait = wake));
    if (!isCurrent()) return undefined;
    try {
      const answer = await api.aiSuggest({ q: text, query_type: queryType, source });
      if (!isCurrent()) return undefined;
      const proposed = readDictionaryHits(recordOf<SuggestionAnswer>(answer.data).list, 'ai', identity);
      const list = mergeDictionaryHits(known.list, proposed);
      const total = known.total + list.length - known.list.length;
      return report({ ...known, list, total, aiLoading: false, isGuess: true });
    } catch {
      return isCurrent() ? report({ ...known, aiLoading: false, aiError: true, isGuess: true }) : undefined;
    }
  }

  return {
    search(request) {
      const asked = readRequest(request);
      const { text, queryType, page, source } = asked;
      const identity = currentLookupIdentity();
      const key = [identity, queryType, source, text, page].join(':');
      if (current?.key === key && !current.snapshot?.aiError) {
        current.onResults = request.onResults;
        if (current.snapshot) request.onResults?.(current.snapshot);
        return current.result;
      }
      cancel();
      const search: Search = { key, onResults: request.onResults, result: Promise.resolve(undefined) };
      current = search;
      search.result = run(search, identity, asked);
      return search.result;
    },
    cancel,
  };
}

interface DirectionAnswer {
  direction: LookupDirection;
  data: FieldsOf<LookupAnswer>;
}

const readRequest = ({ q, queryType, page, pageSize, source }: DictionaryLookupRequest) => ({
  text: (q ?? '').trim(),
  queryType: queryType ?? 'auto',
  page: page ?? 1,
  pageSize: pageSize ?? 10,
  source: source ?? 'search',
});

/** A server that doesn't count has sent everything. */
const totalOf = ({ total, list }: FieldsOf<LookupAnswer>): number =>
  Number(total) || (Array.isArray(list) ? list.length : 0);
