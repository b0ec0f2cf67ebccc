import { foldJapanese } from '../../contract/japanese/kana';
import { foldRomaji, isRomaji } from '../../contract/japanese/romaji';

/**
 * Sounds that only loanwords have, and what a learner types instead, who hears so or whose keyboard makes フオ of huo and チ of ti: バージョン, ホーク,
 * ボランチア.
 */
const usualSounds: Record<string, string> = {
  ゔぁ: 'ば',
  ゔぃ: 'び',
  ゔ: 'ぶ',
  ゔぇ: 'べ',
  ゔぉ: 'ぼ',
  ふぁ: 'は',
  ふぃ: 'ひ',
  ふぇ: 'へ',
  ふぉ: 'ほ',
  てぃ: 'ち',
  でぃ: 'じ',
  うぃ: 'うい',
  うぇ: 'うえ',
  うぉ: 'うお',
};
const smallVowels: Record<string, string> = { フア: 'ファ', フイ: 'フィ', フエ: 'フェ', フオ: 'フォ' };

/** The letters of a word in kana or romaji, where one sound has one spelling. */
export const spelledAsHeard = (word: string): string =>
  isRomaji(word)
    ? foldRomaji(word)
    : foldJapanese(word.replace(/フ[アイエオ]/g, (sound) => smallVowels[sound] ?? sound))
        .replace(/[ゔふてでう][ぁぃぇぉ]|ゔ/g, (sound) => usualSounds[sound] ?? sound)
        .replace(/づ/g, 'ず')
        .replace(/ぢ/g, 'じ');

/** Each vowel with the kana that it makes long. */
const longVowels =
  /(?<=[あかさたなはまやらわぁゃ])あ|(?<=[いきしちにひみりぃ])い|(?<=[うくすつぬふむゆるぅゅ])う|(?<=[えけせてねへめれぇ])[えい]|(?<=[おこそとのほもよろぉょ])[おう]/g;

const largeKana: Record<string, string> = { ゃ: 'や', ゅ: 'ゆ', ょ: 'よ' };

/**
 * What learners hear of a word: hardly ever its long vowels and its pauses, nor, in kana, which of its consonants are voiced, and びょういん like
 * びよういん.
 */
export const soundOf = (word: string): string =>
  isRomaji(word)
    ? spelledAsHeard(word)
        .replace(/(?<=o)u|(?<=e)i/g, '')
        .replace(/(.)\1+/g, '$1')
    : spelledAsHeard(word)
        .normalize('NFD')
        .replace(/[ーっ\u3099\u309a]/g, '')
        .replace(longVowels, '')
        .replace(/[ゃゅょ]/g, (small) => largeKana[small] ?? small);

/** Of two words in kana that are the same but for this, one is often said for the other: ありがと, とっても, だいじょぶ. */
export const withoutLength = (kana: string): string =>
  spelledAsHeard(kana)
    .replace(/[ーっ]/g, '')
    .replace(longVowels, '');
