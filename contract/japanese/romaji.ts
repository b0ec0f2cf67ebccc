import { toHiragana } from './kana';

const syllables: Record<string, string> = {
  あ: 'a',
  い: 'i',
  う: 'u',
  え: 'e',
  お: 'o',
  か: 'ka',
  き: 'ki',
  く: 'ku',
  け: 'ke',
  こ: 'ko',
  が: 'ga',
  ぎ: 'gi',
  ぐ: 'gu',
  げ: 'ge',
  ご: 'go',
  さ: 'sa',
  し: 'shi',
  す: 'su',
  せ: 'se',
  そ: 'so',
  ざ: 'za',
  じ: 'ji',
  ず: 'zu',
  ぜ: 'ze',
  ぞ: 'zo',
  た: 'ta',
  ち: 'chi',
  つ: 'tsu',
  て: 'te',
  と: 'to',
  だ: 'da',
  ぢ: 'ji',
  づ: 'zu',
  で: 'de',
  ど: 'do',
  な: 'na',
  に: 'ni',
  ぬ: 'nu',
  ね: 'ne',
  の: 'no',
  は: 'ha',
  ひ: 'hi',
  ふ: 'fu',
  へ: 'he',
  ほ: 'ho',
  ば: 'ba',
  び: 'bi',
  ぶ: 'bu',
  べ: 'be',
  ぼ: 'bo',
  ぱ: 'pa',
  ぴ: 'pi',
  ぷ: 'pu',
  ぺ: 'pe',
  ぽ: 'po',
  ま: 'ma',
  み: 'mi',
  む: 'mu',
  め: 'me',
  も: 'mo',
  や: 'ya',
  ゆ: 'yu',
  よ: 'yo',
  ら: 'ra',
  り: 'ri',
  る: 'ru',
  れ: 're',
  ろ: 'ro',
  わ: 'wa',
  ゐ: 'i',
  ゑ: 'e',
  を: 'o',
  ん: 'n',
  ゔ: 'vu',
  ぁ: 'a',
  ぃ: 'i',
  ぅ: 'u',
  ぇ: 'e',
  ぉ: 'o',
  ゃ: 'ya',
  ゅ: 'yu',
  ょ: 'yo',
  ゎ: 'wa',
  しぇ: 'she',
  じぇ: 'je',
  ちぇ: 'che',
  てぃ: 'ti',
  でぃ: 'di',
  とぅ: 'tu',
  どぅ: 'du',
  でゅ: 'dyu',
  ふぁ: 'fa',
  ふぃ: 'fi',
  ふぇ: 'fe',
  ふぉ: 'fo',
  うぃ: 'wi',
  うぇ: 'we',
  うぉ: 'wo',
  ゔぁ: 'va',
  ゔぃ: 'vi',
  ゔぇ: 've',
  ゔぉ: 'vo',
  つぁ: 'tsa',
  いぇ: 'ye',
};
for (const kana of 'きぎにひびぴみり') {
  for (const [small, vowel] of [
    ['ゃ', 'a'],
    ['ゅ', 'u'],
    ['ょ', 'o'],
  ] as const) {
    syllables[kana + small] = `${(syllables[kana] ?? '').slice(0, -1)}y${vowel}`;
  }
}
for (const [kana, consonant] of [
  ['し', 'sh'],
  ['じ', 'j'],
  ['ぢ', 'j'],
  ['ち', 'ch'],
] as const) {
  for (const [small, vowel] of [
    ['ゃ', 'a'],
    ['ゅ', 'u'],
    ['ょ', 'o'],
  ] as const)
    syllables[kana + small] = consonant + vowel;
}

/** The second of two kana that make one syllable. */
const SMALL_KANA = new Set('ぁぃぅぇぉゃゅょ');

/** Hepburn romaji with long vowels written out, as learners type them: がっこう → gakkou, コーヒー → koohii. */
export function kanaToRomaji(kana: string): string {
  const text = toHiragana(kana);
  let romaji = '';
  let doubled = false;
  for (let index = 0; index < text.length; index += 1) {
    const sign = text.charAt(index);
    const pair = SMALL_KANA.has(text.charAt(index + 1)) ? syllables[text.slice(index, index + 2)] : undefined;
    const isPair = pair !== undefined;
    if (sign === 'っ') {
      doubled = true;
      continue;
    }
    let syllable = isPair ? pair : (syllables[sign] ?? '');
    if (sign === 'ー') syllable = romaji.at(-1) ?? '';
    if (doubled) syllable = syllable.charAt(0) + syllable;
    // Without the mark, しんいち would read shinichi like しにち.
    if (text[index - 1] === 'ん' && /^[aiueoy]/.test(syllable)) romaji += "'";
    romaji += syllable;
    doubled = false;
    if (isPair) index += 1;
  }
  return romaji;
}

/**
 * Spellings that learners mix, each turned into one form. The order matters. A text may end where its last syllable has only begun:
 * sy is on its way to sya.
 */
const spellings: readonly (readonly [RegExp, string])[] = [
  [/[\s\-'’]/g, ''],
  [/[āâ]/g, 'aa'],
  [/[īî]/g, 'ii'],
  [/[ūû]/g, 'uu'],
  [/[ēê]/g, 'ei'],
  [/[ōô]/g, 'ou'],
  [/(?<=[sc]h)y(?=[auo])/g, ''],
  [/sy(?=[auo]|$)/g, 'sh'],
  [/[tc]y(?=[auo]|$)/g, 'ch'],
  [/[zjd]y(?=[auo]|$)/g, 'j'],
  [/si/g, 'shi'],
  [/ti/g, 'chi'],
  [/[zd]i/g, 'ji'],
  [/tu/g, 'tsu'],
  [/du/g, 'zu'],
  [/(?<![sc])hu/g, 'fu'],
  [/tc(?=h|$)/g, 'cc'],
  [/m(?=[bmp])/g, 'n'],
  [/nn(?![aiueoy])/g, 'n'],
  // を.
  [/wo/g, 'o'],
  [/oo/g, 'ou'],
  [/ee/g, 'ei'],
];

const anySpelling = new RegExp(spellings.map(([{ source }]) => source).join('|'));

/** The form in which romaji is compared: si = shi, tu = tsu, toukyou = tōkyō, shimbun = shinbun. */
export function foldRomaji(text: string): string {
  const plain = text.normalize('NFKC').trim().toLowerCase();
  // Most texts have none of them, and a first start folds every form of every word.
  if (!anySpelling.test(plain)) return plain;
  return spellings.reduce((folded, [spelling, usual]) => folded.replace(spelling, usual), plain);
}

export const isRomaji = (text: string): boolean => /^[a-zāâīîūûēêōô\s'’-]+$/i.test(text.normalize('NFKC'));

/** The usual kana of each syllable: ji is じ, not ぢ, and ju じゅ, not でゅ. */
const kanaOf = new Map<string, string>();
for (const [kana, romaji] of Object.entries(syllables)) {
  const isUsual = foldRomaji(romaji) === romaji && !/^[ゐゑをぁぃぅぇぉゃゅょゎ]/.test(kana);
  if (isUsual && !kanaOf.has(romaji)) kanaOf.set(romaji, kana);
}

/** わかんない for wakannai; empty for what is no Japanese. */
export function romajiToKana(text: string): string {
  const romaji = foldRomaji(text);
  let kana = '';
  for (let at = 0; at < romaji.length;) {
    const letter = romaji.charAt(at);
    const syllable = [3, 2, 1].map((length) => romaji.slice(at, at + length)).find((one) => kanaOf.has(one));
    if (syllable !== undefined && !(syllable === 'n' && romaji[at + 1] === 'n')) {
      kana += kanaOf.get(syllable);
      at += syllable.length;
    } else if (letter === romaji[at + 1]) {
      kana += letter === 'n' ? 'ん' : 'っ';
      at++;
    } else return '';
  }
  return kana;
}
