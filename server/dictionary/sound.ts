import { foldJapanese } from '../../contract/japanese/kana';

/** ヴァージョン is バージョン. */
const usualSounds: Record<string, string> = { ゔぁ: 'ば', ゔぃ: 'び', ゔ: 'ぶ', ゔぇ: 'べ', ゔぉ: 'ぼ' };

/** Each vowel with the kana that it makes long. */
const longVowels =
  /(?<=[あかさたなはまやらわぁゃ])あ|(?<=[いきしちにひみりぃ])い|(?<=[うくすつぬふむゆるぅゅ])う|(?<=[えけせてねへめれぇ])[えい]|(?<=[おこそとのほもよろぉょ])[おう]/g;

/** What learners hear of a word: hardly ever its long vowels, its pauses, and which of its consonants are voiced. */
export const soundOf = (kana: string): string =>
  foldJapanese(kana)
    .replace(/ゔ[ぁぃぇぉ]?/g, (sound) => usualSounds[sound] ?? sound)
    .replace(/づ/g, 'ず')
    .replace(/ぢ/g, 'じ')
    .normalize('NFD')
    .replace(/[ーっ\u3099\u309a]/g, '')
    .replace(longVowels, '');
