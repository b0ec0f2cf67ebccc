/*
 * Checks writing kana as romaji, folding learners' spellings into one form, and reading romaji
 * back as kana. The fold is tested from both sides: spellings of one word must meet, while
 * different words such as とる and とおる must stay apart.
 */
import { describe, expect, it } from 'vitest';
import { foldRomaji, kanaToRomaji, romajiToKana } from './romaji';

describe('kanaToRomaji', () => {
  it.each([
    ['たべる', 'taberu'],
    ['がっこう', 'gakkou'],
    ['きっちり', 'kicchiri'],
    ['しゃしん', 'shashin'],
    ['りょこう', 'ryokou'],
    ['コンピューター', 'konpyuutaa'],
    ['パーティー', 'paatii'],
    ['ヴァイオリン', 'vaiorin'],
    ['しんいち', "shin'ichi"],
    ['こんにちは', 'konnichiha'],
  ])('writes %s as %s', (kana, romaji) => {
    expect(kanaToRomaji(kana)).toBe(romaji);
  });
});

describe('foldRomaji', () => {
  it.each([
    ['とうきょう', ['toukyou', 'Tōkyō', 'TOUKYOU', 'tookyoo', ' tou-kyou ']],
    ['しつもん', ['shitsumon', 'situmon']],
    ['しゃしん', ['shashin', 'syasin']],
    ['ちゃいろ', ['chairo', 'tyairo', 'cyairo']],
    ['じゅぎょう', ['jugyou', 'zyugyou', 'jyugyō']],
    ['ふゆ', ['fuyu', 'huyu']],
    ['しんぶん', ['shinbun', 'shimbun', 'sinnbunn']],
    ['ざっし', ['zasshi', 'zassi']],
    ['マッチ', ['macchi', 'matchi', 'matti']],
    ['せんせい', ['sensei', 'sensee']],
    ['ほんや', ["hon'ya", 'honya']],
    ['しゅみ', ['syumi', 'shyumi']],
  ])('takes the spellings of %s for one', (kana, spellings) => {
    // The kana side is folded too, since folds are compared and not Hepburn itself: matti becomes
    // matchi, then macchi, just as マッチ gives.
    const folded = foldRomaji(kanaToRomaji(kana));
    expect(spellings.map(foldRomaji)).toEqual(spellings.map(() => folded));
  });

  it.each([
    ['とる', 'とおる'],
    ['きて', 'きって'],
    ['おばさん', 'おばあさん'],
    ['あな', 'あんな'],
    ['ちゅう', 'つう'],
  ])('keeps %s and %s apart', (one, other) => {
    expect(foldRomaji(kanaToRomaji(one))).not.toBe(foldRomaji(kanaToRomaji(other)));
  });
});

// Spaces are dropped first, so onnanohito is read, and the first n of its nn becomes ん. For xqzvv
// the answer is empty because x begins no syllable and isn't doubled.
it.each([
  ['tabetakunakatta', 'たべたくなかった'],
  ['nijuppun', 'にじゅっぷん'],
  ['matcha', 'まっちゃ'],
  ['Tōkyō', 'とうきょう'],
  ['onna no hito', 'おんなのひと'],
  ['xqzvv', ''],
])('reads %s as %s', (romaji, kana) => {
  expect(romajiToKana(romaji)).toBe(kana);
});
