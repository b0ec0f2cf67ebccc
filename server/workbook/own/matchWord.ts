import type { DictionaryHitRecord } from '../../../contract/dictionary';
import { foldJapanese, isHiragana } from '../../../contract/japanese/kana';
import { withNumbersInKanji } from '../../../contract/japanese/kanjiNumber';
import type { Dictionary } from '../../dictionary/dictionary';

type WordMatch =
  | { is: 'found'; entry: DictionaryHitRecord }
  | { is: 'unknown' }
  /** Nothing says which entry is meant; `reason` tells the learner why. */
  | { is: 'unclear'; reason: string };

/** The form in which words from a file are compared and kept. */
export const plainWord = (text: string): string => text.normalize('NFKC').trim();

const READINGS_NAMED = 3;

const LONG_IN_KANA = 4;

/**
 * The entry that is written so, else the only one that is read so, else the one that a search finds: textbooks list 起きます and 勉強します.
 * `kana` decides between entries that are written alike.
 */
export function matchWord(dictionary: Dictionary, word: string, kana = ''): WordMatch {
  const [words, readings] = [word, kana].map(formsInTextbook) as [string[], string[]];
  for (const match of [matchPlain, matchSearched, matchUsuallyInKana]) {
    for (const text of words) {
      const found = match(dictionary, text, readings);
      if (found.is !== 'unknown') return found;
    }
  }
  return { is: 'unknown' };
}

/** With all that lists write around a word. */
const LONGEST_TEXT = 100;

/** The text, and what it may stand for in a textbook: きれい[な] and [お]茶, ～人, はじめまして。, 行きます［東京へ］, 起きます② and 2人. */
function formsInTextbook(text: string): string[] {
  if (text.length > LONGEST_TEXT) return [];
  const bare = text.replace(/[~〜…。]|(?<=[ぁ-ヺ一-鿿])\d+$/g, '');
  const whole = bare.replace(/[[\]()]/g, '');
  const cut = bare.replace(/\[[^\]]*\]|\([^)]*\)/g, '');
  return [...new Set([text, whole, cut, withNumbersInKanji(whole)].map((one) => one.trim()).filter(Boolean))];
}

function matchPlain(dictionary: Dictionary, word: string, readings: string[]): WordMatch {
  const written = firstThatFits(dictionary, writtenAs(dictionary, word), readings);
  if (written.is !== 'unknown') return written;

  const readAlike: DictionaryHitRecord[] = [];
  for (const hit of dictionary.keyed('kana', word)) {
    if (plainWord(hit.kana) === word && readAlike.push(hit) === READINGS_NAMED) break;
  }
  if (readAlike.length < 2) return firstThatFits(dictionary, readAlike, readings);
  const examples = readAlike.map(({ headword }) => headword).join('、');
  return { is: 'unclear', reason: `该读音对应多个单词（${examples}），请填写汉字写法` };
}

/** 開きます is a form of two words: the reading あきます leads to only one of them. */
function matchSearched(dictionary: Dictionary, word: string, readings: string[]): WordMatch {
  if (!JAPANESE.test(word)) return { is: 'unknown' };
  const readSo = new Set(readings.flatMap((reading) => dictionary.allExactly('jp', reading).map(({ id }) => id)));
  const found = dictionary.allExactly('jp', word).filter((hit) => isListedAs(word, hit));
  const entry = found.find(({ id }) => readSo.has(id));
  return entry ? { is: 'found', entry } : firstThatFits(dictionary, found, readings);
}

/** 勉強します and 元気な are in lists of words; 雨に is none, though a search for it finds 雨. */
const isListedAs = (text: string, { pos, headword, kana }: DictionaryHitRecord): boolean =>
  /动词|形容词/.test(pos) ||
  [headword, kana].every((noun) => !text.startsWith(noun) || /^(を?(する|します)|な)?$/.test(text.slice(noun.length)));

/** Latin letters may be a Japanese word, but as often an English one. */
const JAPANESE = /[ぁ-ヺ一-鿿々]/;

function firstThatFits(
  dictionary: Dictionary,
  candidates: Iterable<DictionaryHitRecord>,
  readings: string[],
): WordMatch {
  let first: DictionaryHitRecord | undefined;
  for (const entry of candidates) {
    if (readings.length === 0 || readings.some((kana) => isReadAs(dictionary, entry, kana)))
      return { is: 'found', entry };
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
  for (const hit of dictionary.keyed('spelling', text))
    if (dictionary.entry(hit.id)!.spellings?.some((spelling) => plainWord(spelling) === text)) yield hit;
}

/** 今日は, 左様なら: what is written in kana nowadays. So long a word hardly ever sounds like another. */
function matchUsuallyInKana(dictionary: Dictionary, _word: string, readings: string[]): WordMatch {
  const [entry] = readings
    .filter((kana) => isHiragana(kana) && kana.length >= LONG_IN_KANA)
    .flatMap((kana) => [...dictionary.keyed('written', kana)]);
  return entry ? { is: 'found', entry } : { is: 'unknown' };
}
