import type { FuriganaSegment } from '../../contract/content';
import { hasKanji, toHiragana } from '../../contract/japanese/kana';
import type { Token } from './analyser';
import type { Lexicon } from './lexicon';
import type { MarkedText, SourceEntry } from './notation';
import { appendSegments, type Span } from './sentence/furigana';
import { particleSound } from './sentence/sound';
import { applyReadings, readLikeEntry } from './sentence/readings';
import { alignWords, type Word } from './sentence/words';

export interface ReadSentence {
  segments: FuriganaSegment[];
  kana: string;
  /** As it should sound. */
  sound: string;
  /** What a speaker is given: the text, with kana where its own reading would be wrong. */
  spoken: string;
  /** Entries of the words used. */
  entries: SourceEntry[];
  /** Words without an entry. */
  unknown: string[];
  /** Words read otherwise than their entry says. */
  doubtful: string[];
  hasKey: boolean;
}

export interface KnownWord extends Word {
  entry: SourceEntry | null;
}

/** Cuts a text into words, adds the readings and finds the entry of each content word; or says why it can't. */
export function readWords(
  marked: MarkedText,
  tokens: Token[],
  lexicon: Lexicon,
  own: SourceEntry | null = null,
): KnownWord[] | string {
  const aligned = alignWords(marked.text, tokens);
  if (typeof aligned === 'string') return aligned;
  const read = applyReadings(aligned, marked);
  if (typeof read === 'string') return read;
  const grouped = groupWords(read, lexicon, own);
  if (own !== null) for (const word of grouped) readLikeEntry(word, own);
  return grouped.map((word): KnownWord => ({
    ...word,
    entry: word.content ? lexicon.lookUp(word.lemma, word.lemmaKana) : null,
  }));
}

/** What a speaker is given: the text, with kana where its own reading would be wrong. */
export const spokenText = (words: Word[]): string =>
  words.map((word) => (word.respelled ? word.kana : word.text)).join('');

/** A content word that a learner would look up in vain. */
export const lacksEntry = (word: KnownWord): boolean =>
  word.entry === null && word.content && !word.proper && isLookedUp(word.lemma);

/** Reads an example, and marks the word it is for. */
export function readSentence(
  marked: MarkedText,
  tokens: Token[],
  lexicon: Lexicon,
  own: SourceEntry | null,
): ReadSentence | string {
  const words = readWords(marked, tokens, lexicon, own);
  if (typeof words === 'string') return words;
  const found = marked.keys.length > 0 || own === null ? null : findKey(marked.text, words, own);
  const keys = found ? [found] : marked.keys;
  const result: ReadSentence = {
    segments: [],
    kana: words.map((word) => word.kana).join(''),
    sound: words.map((word) => particleSound(word.pos, word.kana)).join(''),
    spoken: spokenText(words),
    entries: [],
    unknown: [],
    doubtful: [],
    hasKey: keys.length > 0,
  };
  for (const word of words) {
    // 降りました may come from 降る or 降りる: the word that the example is for decides.
    const isKey = keys.some((key) => key.start <= word.start && word.start + word.text.length <= key.end);
    const entry = isKey && own !== null ? own : word.entry;
    if (entry !== null) {
      result.entries.push(entry);
      if (isDoubtful(word, entry)) result.doubtful.push(`${word.text} (${word.kana})`);
    } else if (lacksEntry(word)) {
      result.unknown.push(word.lemma);
    }
    const alone = needsLemma(word.text) ? word.lemma : undefined;
    const lemma = entry ? lexicon.lookUpText(entry) : alone;
    appendSegments(result.segments, word, lemma, keys);
  }
  return result;
}

function isDoubtful(word: Word, entry: SourceEntry): boolean {
  if (word.bound || word.respelled || !hasKanji(word.text) || !hasKanji(entry.headword)) return false;
  if (word.lemma !== entry.headword) return false;
  return !entry.parts.some((part) => toHiragana(part.kana) === toHiragana(word.lemmaKana));
}

/** Numbers in digits, Latin letters and marks are no words to look up, nor are politeness and pauses. */
function isLookedUp(text: string): boolean {
  return (
    /[ぁ-ゖァ-ヺ一-鿿]/.test(text) &&
    !/^(ござい|ございます|ございました|ござる|しれる|まして|なさい|さ|あ|えっ)$/.test(text)
  );
}

function needsLemma(text: string): boolean {
  return hasKanji(text) || /[ァ-ヺ]/.test(text);
}

const LONGEST_COMPOUND = 7;

/** Joins words that together are one entry (お + 茶, 気 + を + つける), and cuts compounds that have none. */
function groupWords(words: Word[], lexicon: Lexicon, own: SourceEntry | null): Word[] {
  const grouped: Word[] = [];
  for (let index = 0; index < words.length; index += 1) {
    let joined: Word | null = null;
    for (let size = Math.min(LONGEST_COMPOUND, words.length - index); size > 1 && joined === null; size -= 1) {
      joined = joinWords(words.slice(index, index + size), lexicon, own);
      if (joined !== null) index += size - 1;
    }
    const word = joined ?? words[index];
    if (word === undefined) break;
    // 青森 is a place, not 青 and 森.
    const known =
      joined !== null || !word.content || word.proper || lexicon.lookUp(word.lemma, word.lemmaKana) !== null;
    const parts = known ? null : lexicon.cut(word.text, word.kana);
    if (parts === null) {
      grouped.push(word);
      continue;
    }
    let start = word.start;
    for (const { surface, kana, entry } of parts) {
      grouped.push({ ...word, start, text: surface, kana, lemma: entry.headword, lemmaKana: kana, bound: true });
      start += surface.length;
    }
  }
  return grouped;
}

function joinWords(words: Word[], lexicon: Lexicon, own: SourceEntry | null): Word | null {
  const [first] = words;
  const last = words.at(-1);
  if (first === undefined || last === undefined) return null;
  const lead = words.slice(0, -1);
  const leadText = lead.map((word) => word.text).join('');
  const lemma = leadText + last.lemma;
  const lemmaKana = lead.map((word) => word.kana).join('') + last.lemmaKana;
  // 十 + 分 in 二十分 is no じゅうぶん.
  if (!lexicon.reads(lemma, lemmaKana) && own?.headword !== lemma) return null;
  // Kana alone joins by chance (で + も): only when the sentence is for that very word.
  if (!needsLemma(lemma) && own?.headword !== lemma) return null;
  return {
    start: first.start,
    text: leadText + last.text,
    kana: words.map((word) => word.kana).join(''),
    lemma,
    lemmaKana,
    pos: last.pos,
    content: true,
    proper: false,
    bound: false,
    respelled: words.some((word) => word.respelled),
  };
}

function findKey(text: string, words: KnownWord[], own: SourceEntry): Span | null {
  const kana = own.parts.map((part) => toHiragana(part.kana));
  const word =
    words.find((candidate) => candidate.lemma === own.headword) ??
    words.find((candidate) => candidate.entry === own) ??
    words.find((candidate) => candidate.content && kana.includes(toHiragana(candidate.lemmaKana)));
  if (word !== undefined) return { start: word.start, end: word.start + word.text.length };
  const inflects = /[うくぐすつぬぶむるい]$/.test(own.headword);
  for (const writing of [own.headword, own.kana]) {
    const whole = text.indexOf(writing);
    if (whole !== -1) return { start: whole, end: whole + writing.length };
    const stem = writing.slice(0, -1);
    const at = inflects && (stem.length > 1 || hasKanji(stem)) ? text.indexOf(stem) : -1;
    if (at === -1) continue;
    const last = words.find((candidate) => candidate.start + candidate.text.length >= at + stem.length);
    return { start: at, end: last === undefined ? at + stem.length : last.start + last.text.length };
  }
  return null;
}
