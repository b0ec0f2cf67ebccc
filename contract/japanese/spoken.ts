/** How people write down what they say, and how it is usually spelt. Takes hiragana, with or without kanji. */

const contractions: readonly (readonly [RegExp, string])[] = [
  // そんだけ, そんで, そんなら.
  [/^([こそあど])ん(?=だけ|で|なら)/, '$1れ'],
  // どっか, そっから.
  [/^([こそど])っか/, '$1こか'],
  // もっかい, もっぺん.
  [/^もっ(?=かい|ぺん|ぱい|こ$|回)/, 'もういっ'],
  // そうゆう.
  [/ゆう/, 'いう'],
];

const vowelsAfter = {
  あ: 'あかがさざただなはばぱまやらわゃぁ',
  い: 'いきぎしじちぢにひびぴみりぃ',
  う: 'うくぐすずつづぬふぶぷむゆるゅぅおこごそぞとどのほぼぽもよろょぉ',
  え: 'えけげせぜてでねへべぺめれぇ',
} as const;
const vowelAfter = new Map(
  Object.entries(vowelsAfter).flatMap(([vowel, kana]) => [...kana].map((one) => [one, vowel])),
);

const smallVowels: Record<string, string> = { ぁ: 'あ', ぃ: 'い', ぅ: 'う', ぇ: 'え', ぉ: 'お' };

/** The text with its contractions and long vowels written out: どっか → どこか, どーも → どうも, わりぃ → わりい. */
export function writtenOut(text: string): string[] {
  const long = text
    .replace(/[ぁぃぅぇぉ]/g, (small) => smallVowels[small]!)
    .replace(/(.)ー+/g, (_, kana: string) => kana + (vowelAfter.get(kana) ?? ''));
  const full = contractions.flatMap(([spoken, usual]) => (spoken.test(long) ? long.replace(spoken, usual) : []));
  return [...full, long].filter((one) => one !== text);
}

/** The text without the stress that people lay on it: とっても → とても, すごーい → すごい. */
export function withoutStress(text: string): string[] {
  const short = text.replace(/(?<=.)[ーぁぃぅぇぉ]+/g, '');
  // せんたっき and すいぞっかん stand for せんたくき and すいぞくかん.
  // 育ってる is no 育てる.
  const found = [short, short.replace(/(?<=[ぁ-ゖ])っ(?=.)/g, ''), short.replace(/(?<=.)っ(?=[か-こ])/, 'く')];
  return [...new Set(found)].filter((one) => one !== text);
}
