import { hasKanji, toHiragana } from '../../contract/japanese/kana';
import { kanaToRomaji } from '../../contract/japanese/romaji';
import type { ListenWord, PosType } from '../../contract/listening';
import type { Token } from '../content/analyser';
import type { Lexicon } from '../content/lexicon';
import type { MarkedText, SourceEntry, WordClass } from '../content/notation';
import { type KnownWord, lacksEntry, readWords, spokenText } from '../content/sentence';
import type { SourceLine } from './notation';

/** The dictionary, as lines are read with it. */
export interface Vocabulary {
  lexicon: Lexicon;
  idOf(entry: SourceEntry): number;
}

interface ReadLine {
  words: ListenWord[];
  kana: string;
  romaji: string;
  spoken: string;
  /** Content words without an entry. */
  unknown: string[];
}

const typeOfPos: Readonly<Record<string, PosType>> = {
  名詞: 'noun',
  動詞: 'verb',
  助動詞: 'verb',
  助詞: 'particle',
  接続詞: 'conjunction',
  形容詞: 'adjective',
  副詞: 'adverb',
};

/** Where the dictionary knows better than the analysis, which takes 静か for a noun and 少なくとも for three words. */
const typeOfClass: Partial<Record<WordClass, PosType>> = {
  na: 'adjective',
  adv: 'adverb',
  conj: 'conjunction',
  int: 'other',
  expr: 'other',
};

const particleSounds: Readonly<Record<string, string>> = { は: 'wa', へ: 'e' };
/** Words that end in the particle は, and sound so. */
const ENDS_IN_PARTICLE = /^(では|それでは|または|実は|こんにちは|こんばんは)$/;

/** Cuts a line into the words that a learner taps; or says why it can't. */
export function readLine(
  marked: MarkedText & Pick<SourceLine, 'meanings'>,
  analysis: Token[],
  { lexicon, idOf }: Vocabulary,
): ReadLine | string {
  const read = readWords(marked, analysis, lexicon);
  if (typeof read === 'string') return read;
  const found = joinPhrases(
    read.map((word) => ({ ...word, entry: findEntry(word, lexicon) })),
    marked.meanings,
    lexicon,
  );
  const known = settleMeanings(found, marked.meanings, lexicon);
  if (typeof known === 'string') return known;
  const words = joinInseparable(known).map((word): ListenWord => {
    const entry = word.entry ?? smallWordEntry(word, lexicon);
    return {
      text: word.text,
      furi: hasKanji(word.text) ? toHiragana(word.kana) : '',
      roma: romajiOf(word),
      type: (word.entry && typeOfClass[word.entry.parts[0]!.wordClass]) ?? typeOfPos[word.pos] ?? 'other',
      entry_id: entry ? idOf(entry) : 0,
    };
  });
  const spelt = words.map(({ text }) => text).join('');
  if (spelt !== marked.text) return `its words spell "${spelt}"`;
  return {
    words,
    kana: read.map(({ kana }) => kana).join(''),
    romaji: words.flatMap(({ roma }) => roma || []).join(' '),
    spoken: spokenText(read),
    unknown: known.filter(lacksEntry).map(({ lemma }) => lemma),
  };
}

const isFixed = ({ parts }: SourceEntry): boolean => /^(expr|int|adv)$/.test(parts[0]!.wordClass);

/** 思わず is a word of its own and no form of 思う; the humble お送り is one of 送る. */
function findEntry({ text, kana, entry, content, pos }: KnownWord, lexicon: Lexicon): SourceEntry | null {
  if (!content) return entry;
  const fixed = lexicon.reads(text, kana) ? lexicon.named(text).find(isFixed) : undefined;
  // A verb within a sentence is no exclamation: しまった.
  if (fixed && !(pos === '動詞' && fixed.parts[0]!.wordClass === 'int' && entry)) return fixed;
  if (entry || !text.startsWith('お')) return entry;
  return lexicon.named(`${text.slice(1)}る`)[0] ?? lexicon.lookUp(text.slice(1), kana.slice(1));
}

/** In kana alone ついて is as much 付く as 着く. Nothing here can tell which, so the author must. */
function settleMeanings(words: KnownWord[], meanings: SourceLine['meanings'], lexicon: Lexicon): KnownWord[] | string {
  const named = new Map(Object.entries(meanings).map(([text, name]) => [text, lexicon.named(name)]));
  for (const [text, entries] of named) {
    if (!words.some((word) => word.text === text)) return `${text} is no word of this line`;
    if (entries.length !== 1) return `${meanings[text]} names ${entries.length} entries`;
  }
  for (const { text, lemmaKana, entry } of words) {
    if (!entry || named.has(text) || hasKanji(text) || !hasKanji(entry.headword)) continue;
    const alike = lexicon.soundingLike(lemmaKana).map(({ headword }) => headword);
    if (alike.length > 1) return `${text} may be ${alike.join(' or ')}: say which with "= ${text} ${entry.headword}"`;
  }
  return words.map((word) => ({ ...word, entry: named.get(word.text)?.[0] ?? word.entry }));
}

const LONGEST_PHRASE = 4;

/**
 * Set phrases that the analysis takes apart, and those that the author names. Within a clause words stand side by side by chance, as the
 * そう + です of hearsay.
 */
function joinPhrases(words: KnownWord[], meanings: SourceLine['meanings'], lexicon: Lexicon): KnownWord[] {
  const joined = [...words];
  for (let at = 0; at < joined.length; at += 1) {
    const beginsClause = at === 0 || joined[at - 1]!.pos === '記号';
    for (let size = Math.min(LONGEST_PHRASE, joined.length - at); size > 1; size -= 1) {
      const parts = joined.slice(at, at + size);
      const text = parts.map((part) => part.text).join('');
      const meant = Object.hasOwn(meanings, text) ? lexicon.named(meanings[text]!)[0] : undefined;
      const entry = meant ?? lexicon.named(text).find(isFixed);
      if (!entry || !(meant || beginsClause || hasKanji(text) || parts.some(lacksEntry))) continue;
      joined.splice(at, size, { ...parts[0]!, text, kana: parts.map((part) => part.kana).join(''), entry });
      break;
    }
  }
  return joined;
}

/** でし + た are one word, and so are いっ + かい: half of them could neither be said nor spelt in romaji. */
function joinInseparable(words: KnownWord[]): KnownWord[] {
  const joined: KnownWord[] = [];
  for (const word of words) {
    const before = joined.at(-1);
    const isEnding = before?.pos === '助動詞' && word.pos === '助動詞' && /^(た|たら|う)$/.test(word.text);
    if (!before || !(isEnding || (before.kana.endsWith('っ') && word.pos !== '記号'))) joined.push(word);
    else {
      const main = isEnding ? before : word;
      joined[joined.length - 1] = { ...main, text: before.text + word.text, kana: before.kana + word.kana };
    }
  }
  return joined;
}

/** Words that are written in kana where they only help, by how the analysis names them. */
const helperEntries = new Map(
  Object.entries({
    くる: '来る',
    いく: '行く',
    みる: '見る',
    おく: '置く',
    あり: 'ある',
    ない: '無い',
    なく: '無い',
    ござい: 'ございます',
    よい: 'いい',
    ほう: '方【ほう】',
    もの: '物',
    ところ: '所',
    うち: '内【うち】',
    わけ: '訳【わけ】',
  }),
);

/** Particles, auxiliaries and helping verbs go by their spelling alone: は is never 歯. */
function smallWordEntry({ pos, text, lemma, content }: KnownWord, lexicon: Lexicon): SourceEntry | undefined {
  if (content) return undefined;
  const copula = /^で[すし]/.test(text) ? 'です' : /^(だ.*|で|な|なら)$/.test(text) ? 'だ' : lemma;
  const name = pos === '助動詞' ? copula : lemma;
  return lexicon.named(name)[0] ?? lexicon.named(helperEntries.get(name) ?? '')[0];
}

function romajiOf({ text, kana, pos }: KnownWord): string {
  if (pos === '助詞' && Object.hasOwn(particleSounds, text)) return particleSounds[text]!;
  return kanaToRomaji(ENDS_IN_PARTICLE.test(text) ? kana.replace(/は$/, 'わ') : kana);
}
