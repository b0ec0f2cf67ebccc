import type { DictionaryHitRecord } from '../../../contract/dictionary';
import { foldJapanese } from '../../../contract/japanese/kana';
import type { Dictionary } from '../../dictionary/dictionary';

type WordMatch =
  | { is: 'found'; entry: DictionaryHitRecord }
  | { is: 'unknown' }
  /** Nothing says which entry is meant; `reason` tells the learner why. */
  | { is: 'unclear'; reason: string };

/** The form in which words from a file are compared and kept. */
export const plainWord = (text: string): string => text.normalize('NFKC').trim();

const READINGS_NAMED = 3;

/** The entry that is written so, else the only one that is read so. `kana` decides between entries that are written alike. */
export function matchWord(dictionary: Dictionary, word: string, kana = ''): WordMatch {
  const written = firstThatFits(dictionary, writtenAs(dictionary, word), kana);
  if (written.is !== 'unknown') return written;

  const readAlike: DictionaryHitRecord[] = [];
  for (const hit of dictionary.keyed('kana', word)) {
    if (plainWord(hit.kana) === word && readAlike.push(hit) === READINGS_NAMED) break;
  }
  if (readAlike.length < 2) return firstThatFits(dictionary, readAlike, kana);
  const examples = readAlike.map(({ headword }) => headword).join('、');
  return { is: 'unclear', reason: `该读音对应多个单词（${examples}），请填写汉字写法` };
}

function firstThatFits(dictionary: Dictionary, candidates: Iterable<DictionaryHitRecord>, kana: string): WordMatch {
  let first: DictionaryHitRecord | undefined;
  for (const entry of candidates) {
    if (kana === '' || isReadAs(dictionary, entry, kana)) return { is: 'found', entry };
    first ??= entry;
  }
  return first ? { is: 'unclear', reason: `假名与词库不符，词库中读作 ${first.kana}` } : { is: 'unknown' };
}

function isReadAs(dictionary: Dictionary, hit: DictionaryHitRecord, kana: string): boolean {
  const fits = (reading: string): boolean => foldJapanese(reading) === foldJapanese(kana);
  if (fits(hit.kana)) return true;
  const { spellings = [], pos_list: parts } = dictionary.entry(hit.id)!;
  return parts.some((part) => fits(part.kana)) || spellings.some(fits);
}

/** Entries that have the text as their headword, then those that list it as another way to write them. */
function* writtenAs(dictionary: Dictionary, text: string): Generator<DictionaryHitRecord> {
  for (const hit of dictionary.keyed('written', text)) if (plainWord(hit.headword) === text) yield hit;
  for (const hit of dictionary.keyed('inflected', text)) {
    // The list also holds the inflected forms of each spelling; only the plain form ends as the headword does.
    const isInflected = (hit.pos === '动词' || hit.pos === '形容词') && text.at(-1) !== hit.headword.at(-1);
    if (!isInflected && dictionary.entry(hit.id)!.spellings?.some((spelling) => plainWord(spelling) === text))
      yield hit;
  }
}
