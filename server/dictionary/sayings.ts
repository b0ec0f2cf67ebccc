/*
 * Turns an entry into sayings, longer texts that lead to it: the phrases kept on its parts, and
 * uses read out of its example sentences. Each phrase becomes one saying, while a sense gives at
 * most one, built from the examples that carry its id. Both ways end in keysFor, and the keys
 * carry the same place as their saying.
 */
import {
  type CompiledEntry,
  type CompiledExample,
  type CompiledPart,
  type CompiledPhrase,
  type FuriganaSegment,
  UNREVIEWED,
} from '../../contract/content';
import { foldJapanese } from '../../contract/japanese/kana';
import { foldRomaji, kanaToRomaji } from '../../contract/japanese/romaji';
import { halfInKana, PARTICLES } from './halfInKana';
import { keyKinds, meaningsIn, type Key, type KeyLanguage } from './keys';
import { FIRST_PHRASE, FIRST_SENSE } from './spots';

/** Something said with a word, which leads to it and to what it means there. */
interface Saying {
  part: CompiledPart;
  /** Shown in place of the first meaning. */
  gloss: string;
  /**
   * Counted over all parts of the entry, not within one. Phrases start at 8, senses at 32, and an
   * entry has 64 spots, which leaves room for 24 phrases and 32 senses.
   */
  place: number;
  keys: Key[];
}

const PARTICLE = new RegExp(`^[${PARTICLES}]$`);

export const sayingsOf = (entry: CompiledEntry): Saying[] => [...phrasesOf(entry), ...usesOf(entry)];

/** What a card prints: 道に迷う on that of 道. */
function phrasesOf({ pos_list: parts }: CompiledEntry): Saying[] {
  return parts
    .flatMap((part) => part.phrases.map((phrase) => ({ part, phrase })))
    .map(({ part, phrase }, at) => {
      const place = FIRST_PHRASE + at;
      const gloss = `${phrase.phrase_jp}：${phrase.phrase_zh}`;
      const meanings = meaningsIn(phrase.phrase_zh).map(({ text }) => text);
      const keys = [
        ...keysFor('jp', keyKinds.phrase, place, spellingsOf(phrase)),
        ...keysFor('zh', keyKinds.phraseMeaning, place, meanings),
      ];
      return { part, gloss, place, keys };
    });
}

const spellingsOf = ({ phrase_jp: text, phrase_kana: kana }: CompiledPhrase): string[] => [
  text,
  kana,
  ...halfInKana(text, kana),
  foldRomaji(kanaToRomaji(kana)),
];

/** What the examples of each sense say: 電話をかける is to phone and コートをかける to hang up; 三ページ counts, 次のページ doesn't. */
function usesOf({ headword, pos_list: parts }: CompiledEntry): Saying[] {
  const senses = parts.flatMap((part) => part.senses.map((sense) => ({ part, sense })));
  return senses.flatMap(({ part, sense }, at) => {
    // Senses that give no saying are counted too, so that place minus FIRST_SENSE stays the index
    // of the sense.
    const place = FIRST_SENSE + at;
    const examples = part.examples.filter((example) => example.sense_id === sense.id);
    const isPredicate = /^(动词|形容词)$/.test(part.pos);
    const uses = isPredicate ? examples.flatMap((example) => usesIn(example, headword, part.kana)) : [];
    const counts = !isPredicate && examples.some(countsIn) ? [headword, part.kana] : [];
    const keys = [
      ...keysFor('jp', keyKinds.use, place, uses),
      ...keysFor('counter', keyKinds.countedSo, place, counts),
    ];
    return keys.length > 0 && !sense.tags.includes(UNREVIEWED) ? { part, gloss: sense.zh_gloss, place, keys } : [];
  });
}

const countsIn = ({ furigana_segments: segments }: CompiledExample): boolean =>
  segments.some(
    ({ key }, at) =>
      key && !segments[at - 1]?.key && /[\d一二三四五六七八九十百千万何]$/.test(segments[at - 1]?.base ?? ''),
  );

function usesIn({ furigana_segments: segments }: CompiledExample, word: string, kana: string): string[] {
  return segments.flatMap(({ key }, at) => {
    const particle = segments[at - 1]?.base ?? '';
    // Of a word in several segments only the first counts, and before it must stand a single
    // particle: for 電話をかける, を, with 電話 ending at at - 2.
    if (!key || segments[at - 1]?.key || !PARTICLE.test(particle)) return [];
    const noun = segmentsOfWord(segments, at - 2);
    const written = noun.map(({ base }) => base).join('');
    const read = noun.map(({ base, ruby }) => ruby ?? base).join('');
    // The word goes in as the entry has it, so an inflected example still gives the dictionary
    // form. Where headword and kana are equal, so are the first two texts, and keysFor keeps one.
    return written === ''
      ? []
      : [`${written}${particle}${word}`, `${written}${particle}${kana}`, `${read}${particle}${kana}`];
  });
}

/** 食べ物 is three of them. */
function segmentsOfWord(segments: FuriganaSegment[], last: number): FuriganaSegment[] {
  // Also undefined when the particle opens the sentence and last is -1; usesIn then gets no noun
  // and gives no use.
  const lemma = segments[last]?.lemma;
  if (lemma === undefined) return [];
  let first = last;
  while (segments[first - 1]?.lemma === lemma) first--;
  return segments.slice(first, last + 1);
}

/**
 * Duplicates are dropped after folding, since texts that differ only in what folding removes would
 * give the same key twice.
 */
const keysFor = (language: KeyLanguage, kind: number, part: number, texts: string[]): Key[] =>
  [...new Set(texts.map(foldJapanese))].filter(Boolean).map((text) => ({ language, text, kind, part }));
