import { toKatakana } from '../../../contract/japanese/kana';
import type { Token } from '../analyser';

/** Numbers and their counters change in sound (ろっぽん) where the reading keeps the plain one (ロクホン). */
export function spokenReading(token: Token, before: Token | undefined): string {
  const counted = token.detail === '数' || (token.detail === '接尾' && before?.detail === '数');
  if (!counted || withLongVowels(token.reading) === token.sound) return token.reading;
  return token.sound.replace(/([エケセテネヘメレゲゼデベペ])ー/g, '$1イ').replaceAll('ー', 'ウ');
}

function withLongVowels(reading: string): string {
  return reading
    .replace(/([オコソトノホモヨロゴゾドボポョウクスツヌフムユルグズブプュ])ウ/g, '$1ー')
    .replace(/([オコソトノホモヨロゴゾドボポョ])オ/g, '$1ー')
    .replace(/([エケセテネヘメレゲゼデベペ])イ/g, '$1ー');
}

/** How a speaker that follows the analysis reads a text, for comparing: pauses and long vowels don't count. */
export function soundOfTokens(tokens: Token[]): string {
  return comparable(
    tokens.map((token, index) => particleSound(token.pos, spokenReading(token, tokens[index - 1]))).join(''),
  );
}

/** は and へ sound otherwise as particles. */
export function particleSound(pos: string, kana: string): string {
  return pos === '助詞' ? toKatakana(kana).replace(/ハ$/, 'ワ').replace(/^ヘ/, 'エ') : kana;
}

export function comparable(kana: string): string {
  return withLongVowels(toKatakana(kana).replace(/[^ァ-ヺー]/g, ''));
}
