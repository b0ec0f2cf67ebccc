import type { Token } from './analyser';
import { comparable } from './sentence/sound';

interface Correction {
  surface: string;
  reading: string;
  lemma?: string;
  /** Only where one of these words stands shortly before. */
  after?: readonly string[];
}

/** Where the analyser regularly takes the wrong one of two readings, or of two words. Single sentences are put right in the content. */
const corrections: readonly Correction[] = [
  { surface: '日本', reading: 'ニホン' },
  { surface: '角', reading: 'カド' },
  { surface: '十日', reading: 'トオカ' },
  { surface: '李', reading: 'リ' },
  { surface: '明後日', reading: 'アサッテ' },
  { surface: '日本人', reading: 'ニホンジン' },
  { surface: 'いい', reading: 'イイ', lemma: 'いい' },
  { surface: '降り', reading: 'フリ', lemma: '降る', after: ['雨', '雪'] },
];

const REACH = 3;

export function correctTokens(tokens: Token[]): Token[] {
  return tokens.map((token, index) => {
    const before = tokens.slice(Math.max(0, index - REACH), index).map((earlier) => earlier.surface);
    const correction = corrections.find(
      ({ surface, reading, lemma = token.lemma, after }) =>
        surface === token.surface &&
        (reading !== token.reading || lemma !== token.lemma) &&
        (after === undefined || after.some((word) => before.includes(word))),
    );
    if (correction === undefined) return token;
    const { reading, lemma = token.lemma } = correction;
    // トウカ for 十日 is wrong in writing only: a speaker may be given the kanji.
    if (comparable(reading) === comparable(token.reading)) return { ...token, reading, lemma };
    return { ...token, reading, sound: reading, lemma, corrected: true };
  });
}
