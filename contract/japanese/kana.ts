/** Kana as learners type and read them: one script for comparing, and what counts as kana or kanji. */

const KATAKANA_TO_HIRAGANA = 0x60;

export function toHiragana(text: string): string {
  return text.replace(/[ァ-ヶヽヾ]/g, (kana) => String.fromCharCode(kana.charCodeAt(0) - KATAKANA_TO_HIRAGANA));
}

export function toKatakana(text: string): string {
  return text.replace(/[ぁ-ゖゝゞ]/g, (kana) => String.fromCharCode(kana.charCodeAt(0) + KATAKANA_TO_HIRAGANA));
}

/** The form in which two Japanese texts are compared: width, case and the kind of kana don't matter. */
export function foldJapanese(text: string): string {
  // Most texts are in that form already, and a first start folds every form of every word.
  if (/^[ぁ-ゖー一-鿿]*$/.test(text)) return text;
  return toHiragana(text.normalize('NFKC').trim().toLowerCase());
}

export function isKana(text: string): boolean {
  return /^[ぁ-ゖゝゞァ-ヺー・]+$/.test(text);
}

export function isHiragana(text: string): boolean {
  return /^[ぁ-ゖゝゞー]+$/.test(text);
}

export function isKatakana(text: string): boolean {
  return /^[ァ-ヺー・]+$/.test(text);
}

export function hasKanji(text: string): boolean {
  return /[一-鿿々〆]/.test(text);
}

/** Small kana join the one before; っ, ん and ー are beats of their own. */
export function countMorae(kana: string): number {
  return toHiragana(kana).replace(/[ぁぃぅぇぉゃゅょゎ・]/g, '').length;
}
