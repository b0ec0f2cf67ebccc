import { hasChineseSigns, hasJapaneseSigns } from './hanSigns';

/** A quote, or words up to the next sign of punctuation or the next word with which Chinese speaks of Japanese, as in 接ます形. */
const WORDS = /(「[^「」]*」|(?:(?![的是不在和用接要有由之后跟靠向也很])[\p{Script=Han}ぁ-ゖァ-ヺー～〜])+)/u;
const KANA_WORDS = /([ぁ-ゖァ-ヺ][ぁ-ゖァ-ヺー]+)/;

type Part = { text: string; lang?: 'ja' };

/** Every second part, as `split` leaves what a group has matched. */
const alternating = (parts: string[], matched: (words: string) => Part[]): Part[] =>
  parts.flatMap((text, at) => (at % 2 ? matched(text) : { text }));

function readWords(text: string): Part[] {
  if (hasChineseSigns(text)) return alternating(text.split(KANA_WORDS), (kana) => [{ text: kana, lang: 'ja' }]);
  // Simplified Chinese has quotation marks of its own.
  const isJapanese = /[「ぁ-ゖァ-ヺ]/.test(text) || hasJapaneseSigns(text);
  return [isJapanese ? { text, lang: 'ja' } : { text }];
}

/** The parts of a Chinese text, those in Japanese with their `lang`. */
export const splitQuotes = (text: string): Part[] =>
  alternating(text.split(WORDS), readWords).filter((part) => part.text);
