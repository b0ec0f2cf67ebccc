import type { ContentRevision, LookupAnswer } from '../../../../contract/dictionary';
import { dictionaryApi } from '../../../api/dictionaryApi';
import { recordOf, wordIn } from '../../records/fields';
import { askDictionary } from './lookup';
import { type DictionaryHit, type LookupDirection, readDictionaryHits } from './lookupHit';

/** What pages of results need to keep up with a dictionary that is corrected while they are open. All of it is silent. */

export async function readDictionaryRevision(): Promise<string> {
  const { data } = await dictionaryApi.contentRevision({}, { silent: true });
  return wordIn(recordOf<ContentRevision>(data), 'content_revision');
}

/** The first page in one direction, without the AI; `null` for an answer without a list. */
export async function readFirstHits(
  direction: LookupDirection,
  keyword: string,
  pageSize: number,
): Promise<{ list: DictionaryHit[]; total: number } | null> {
  const page = { keyword, page: 1, page_size: pageSize };
  const { data } = await askDictionary(dictionaryApi, direction, page, { silent: true });
  const answer = recordOf<LookupAnswer>(data);
  if (!Array.isArray(answer.list)) return null;
  const list = readDictionaryHits(answer.list, direction);
  return { list, total: Number(answer.total) || list.length };
}
