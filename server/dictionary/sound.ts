import { foldJapanese } from '../../contract/japanese/kana';

/** Sounds that only loanwords have, and what a learner hears and types instead: バージョン, ホーク, パーテー. */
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
  てぃ: 'て',
  でぃ: 'で',
};

/** Each vowel with the kana that it makes long. */
const longVowels =
  /(?<=[あかさたなはまやらわぁゃ])あ|(?<=[いきしちにひみりぃ])い|(?<=[うくすつぬふむゆるぅゅ])う|(?<=[えけせてねへめれぇ])[えい]|(?<=[おこそとのほもよろぉょ])[おう]/g;

/** The kana of a word where one sound has one spelling. */
export const spelledAsHeard = (kana: string): string =>
  foldJapanese(kana)
    .replace(/[ゔふてで][ぁぃぇぉ]|ゔ/g, (sound) => usualSounds[sound] ?? sound)
    .replace(/づ/g, 'ず')
    .replace(/ぢ/g, 'じ');

const largeKana: Record<string, string> = { ゃ: 'や', ゅ: 'ゆ', ょ: 'よ' };

/** What learners hear of a word: hardly ever its long vowels, its pauses, and which of its consonants are voiced. Nor びょういん from びよういん. */
export const soundOf = (kana: string): string =>
  spelledAsHeard(kana)
    .normalize('NFD')
    .replace(/[ーっ\u3099\u309a]/g, '')
    .replace(longVowels, '')
    .replace(/[ゃゅょ]/g, (small) => largeKana[small] ?? small);
