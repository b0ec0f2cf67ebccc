import type { DictionaryHitRecord } from '../../../contract/dictionary';
import type { Dictionary } from '../../dictionary/dictionary';

export type WordMatch =
  | { is: 'found'; entry: DictionaryHitRecord }
  | { is: 'unknown' }
  /** Nothing says which entry is meant; `reason` tells the learner why. */
  | { is: 'unclear'; reason: string };

/** The form in which words from a file are compared and kept. */
export const plainWord = (text: string): string => text.normalize('NFKC').trim();

/** The entry that is written so, else the only one that is read so. `kana` decides between entries that are written alike. */
export function matchWord(dictionary: Dictionary, word: string, kana = ''): WordMatch {
  const written = [
    ...dictionary.keyed('written', word).filter(({ headword }) => plainWord(headword) === word),
    ...spelled(dictionary, word),
  ];
  const candidates =
    written.length > 0 ? written : dictionary.keyed('kana', word).filter((hit) => plainWord(hit.kana) === word);
  if (candidates.length === 0) return { is: 'unknown' };
  if (written.length === 0 && candidates.length > 1) {
    const examples = candidates.slice(0, 3).map(({ headword }) => headword);
    return { is: 'unclear', reason: `该读音对应多个单词（${examples.join('、')}），请填写汉字写法` };
  }
  if (kana === '') return { is: 'found', entry: candidates[0]! };

  const readSo = new Set([...dictionary.keyed('kana', kana), ...spelled(dictionary, kana)].map(({ id }) => id));
  const entry = candidates.find(({ id }) => readSo.has(id));
  return entry
    ? { is: 'found', entry }
    : { is: 'unclear', reason: `假名与词库不符，词库中读作 ${candidates[0]!.kana}` };
}

/** Entries that list the text as another way to write or say them. */
function spelled(dictionary: Dictionary, text: string): DictionaryHitRecord[] {
  return dictionary.keyed('inflected', text).filter(({ id, headword }) => {
    const { spellings = [], pos_list: parts } = dictionary.entry(id)!;
    // The list also holds the inflected forms of each spelling; only the plain form ends as the headword does.
    const inflects = parts[0]!.pos === '动词' || parts[0]!.pos === '形容词';
    return spellings.some((spelling) => plainWord(spelling) === text) && (!inflects || text.at(-1) === headword.at(-1));
  });
}
