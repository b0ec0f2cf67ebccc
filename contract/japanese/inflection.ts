/** How verbs and adjectives change, and how a changed word is led back to the one in the dictionary. */

export type InflectedClass = 'v5' | 'v1' | 'vk' | 'vs' | 'i' | 'na';

/** The labels by which the word card sorts forms into its tables. */
export type FormRule =
  | '原形'
  | '否定形'
  | '过去形'
  | '过去否定形'
  | 'て形'
  | '意志形'
  | '可能形'
  | '被动形'
  | '使役形'
  | 'たい形'
  | '命令形'
  | 'ば形'
  | 'ます形'
  | 'ません形'
  | 'ました形'
  | 'ませんでした形'
  | '意志形敬体'
  | '可能形敬体'
  | '被动形敬体'
  | '使役形敬体'
  | '原形敬体'
  | '原形否定敬体'
  | '过去敬体'
  | '过去否定敬体';

export interface InflectedForm {
  rule_key: FormRule;
  form_text: string;
  form_kana: string;
}

/** What every form of a verb is built on. */
interface VerbStems {
  /** 書か(ない) */ negative: string;
  /** 書き(ます) */ polite: string;
  /** 書いて */ te: string;
  /** 書いた */ past: string;
  /** 書け(ば) */ conditional: string;
  volitional: string;
  potential: string;
  passive: string;
  causative: string;
  imperative: string;
}

/** The five rows a godan verb moves through: ending, then its あ, い, え and お sounds, then the joined て and た. */
const godanRows = {
  う: ['わ', 'い', 'え', 'お', 'って', 'った'],
  く: ['か', 'き', 'け', 'こ', 'いて', 'いた'],
  ぐ: ['が', 'ぎ', 'げ', 'ご', 'いで', 'いだ'],
  す: ['さ', 'し', 'せ', 'そ', 'して', 'した'],
  つ: ['た', 'ち', 'て', 'と', 'って', 'った'],
  ぬ: ['な', 'に', 'ね', 'の', 'んで', 'んだ'],
  ぶ: ['ば', 'び', 'べ', 'ぼ', 'んで', 'んだ'],
  む: ['ま', 'み', 'め', 'も', 'んで', 'んだ'],
  る: ['ら', 'り', 'れ', 'ろ', 'って', 'った'],
} as const satisfies Record<string, readonly [a: string, i: string, e: string, o: string, te: string, ta: string]>;

function isGodanEnding(ending: string): ending is keyof typeof godanRows {
  return ending in godanRows;
}

const HONORIFIC = /(くださる|下さる|なさる|いらっしゃる|おっしゃる|仰る|ござる)$/;
const GO = /(行く|いく|ゆく)$/;
/** They say themselves what one can do or perceive: there is no できられる. */
const WITHOUT_POTENTIAL = /^(できる|出来る|分かる|わかる|要る|見える|聞こえる)$/;
/** One kanji and する make a verb that cannot be parted: there is no 愛できる, and what is said instead follows no rule. */
const BOUND_SURU = /^[一-鿿]する$/;

function godanStems(word: string, isGo: boolean): VerbStems {
  const root = word.slice(0, -1);
  const ending = word.slice(-1);
  const [a, i, e, o, te, ta] = godanRows[isGodanEnding(ending) ? ending : 'る'];
  const honorific = HONORIFIC.test(word);
  return {
    negative: root + a,
    polite: root + (honorific ? 'い' : i),
    te: root + (isGo ? 'って' : te),
    past: root + (isGo ? 'った' : ta),
    conditional: root + e,
    volitional: `${root}${o}う`,
    potential: `${root}${e}る`,
    passive: `${root}${a}れる`,
    causative: `${root}${a}せる`,
    imperative: root + (honorific ? 'い' : e),
  };
}

function ichidanStems(word: string): VerbStems {
  const root = word.slice(0, -1);
  return {
    negative: root,
    polite: root,
    te: `${root}て`,
    past: `${root}た`,
    conditional: `${root}れ`,
    volitional: `${root}よう`,
    potential: `${root}られる`,
    passive: `${root}られる`,
    causative: `${root}させる`,
    // くれる asks with くれ, never くれろ.
    imperative: /(^|て)(くれる|呉れる)$/.test(word) ? root : `${root}ろ`,
  };
}

function kuruStems(word: string): VerbStems {
  const written = word.endsWith('来る');
  const root = word.slice(0, -2);
  const ko = root + (written ? '来' : 'こ');
  const ki = root + (written ? '来' : 'き');
  const ku = root + (written ? '来' : 'く');
  return {
    negative: ko,
    polite: ki,
    te: `${ki}て`,
    past: `${ki}た`,
    conditional: `${ku}れ`,
    volitional: `${ko}よう`,
    potential: `${ko}られる`,
    passive: `${ko}られる`,
    causative: `${ko}させる`,
    imperative: `${ko}い`,
  };
}

function suruStems(word: string): VerbStems {
  const root = word.slice(0, -2);
  return {
    negative: `${root}し`,
    polite: `${root}し`,
    te: `${root}して`,
    past: `${root}した`,
    conditional: `${root}すれ`,
    volitional: `${root}しよう`,
    potential: `${root}できる`,
    passive: `${root}される`,
    causative: `${root}させる`,
    imperative: `${root}しろ`,
  };
}

function verbForms(word: string, stems: VerbStems): Partial<Record<FormRule, string>> {
  // ある is the one verb whose negative is another word; it has no will to express.
  const isAru = word === 'ある' || word === '有る';
  const negative = isAru ? '' : stems.negative;
  const forms: Partial<Record<FormRule, string>> = {
    原形: word,
    否定形: `${negative}ない`,
    过去形: stems.past,
    过去否定形: `${negative}なかった`,
    て形: stems.te,
    ば形: `${stems.conditional}ば`,
    ます形: `${stems.polite}ます`,
    ません形: `${stems.polite}ません`,
    ました形: `${stems.polite}ました`,
    ませんでした形: `${stems.polite}ませんでした`,
  };
  if (isAru) return forms;
  const hasPotential = !WITHOUT_POTENTIAL.test(word) && !BOUND_SURU.test(word);
  return {
    ...forms,
    意志形: stems.volitional,
    ...(hasPotential && { 可能形: stems.potential }),
    被动形: stems.passive,
    使役形: stems.causative,
    たい形: `${stems.polite}たい`,
    命令形: stems.imperative,
    意志形敬体: `${stems.polite}ましょう`,
    ...(hasPotential && { 可能形敬体: `${stems.potential.slice(0, -1)}ます` }),
    被动形敬体: `${stems.passive.slice(0, -1)}ます`,
    使役形敬体: `${stems.causative.slice(0, -1)}ます`,
  };
}

function adjectiveForms(word: string): Partial<Record<FormRule, string>> {
  // いい and its compounds take their forms from よい; かわいい only looks like one.
  const root = /いい$/.test(word) && !/[わ愛]いい$/.test(word) ? `${word.slice(0, -2)}よ` : word.slice(0, -1);
  return {
    原形: word,
    否定形: `${root}くない`,
    过去形: `${root}かった`,
    过去否定形: `${root}くなかった`,
    て形: `${root}くて`,
    原形敬体: `${word}です`,
    原形否定敬体: `${root}くないです`,
    过去敬体: `${root}かったです`,
    过去否定敬体: `${root}くなかったです`,
  };
}

function naAdjectiveForms(word: string): Partial<Record<FormRule, string>> {
  return {
    原形: `${word}だ`,
    否定形: `${word}ではない`,
    过去形: `${word}だった`,
    过去否定形: `${word}ではなかった`,
    て形: `${word}で`,
    原形敬体: `${word}です`,
    原形否定敬体: `${word}ではありません`,
    过去敬体: `${word}でした`,
    过去否定敬体: `${word}ではありませんでした`,
  };
}

function textsOf(word: string, wordClass: InflectedClass, isGo: boolean): Partial<Record<FormRule, string>> {
  switch (wordClass) {
    case 'v5':
      return verbForms(word, godanStems(word, isGo));
    case 'v1':
      return verbForms(word, ichidanStems(word));
    case 'vk':
      return verbForms(word, kuruStems(word));
    case 'vs':
      return verbForms(word, suruStems(word));
    case 'i':
      return adjectiveForms(word);
    case 'na':
      return naAdjectiveForms(word);
  }
}

/** All forms of a word, in writing and in kana, in the order of the word card's tables. */
export function inflect(headword: string, kana: string, wordClass: InflectedClass): InflectedForm[] {
  const isGo = GO.test(headword);
  const written = textsOf(headword, wordClass, isGo);
  const spoken = textsOf(kana, wordClass, isGo);
  return (Object.keys(written) as FormRule[]).map((rule) => ({
    rule_key: rule,
    form_text: written[rule] ?? '',
    form_kana: spoken[rule] ?? '',
  }));
}

/** The class of a word, or `ns` for a noun that takes する. */
export type Inflection = InflectedClass | 'ns';

/** The forms of a word as its part of speech makes them: those of 勉強 are those of 勉強する. */
export function formsOf(headword: string, part: { kana: string; inflection: Inflection | '' }): InflectedForm[] {
  const { kana, inflection } = part;
  if (inflection === '') return [];
  return inflection === 'ns' ? inflect(`${headword}する`, `${kana}する`, 'vs') : inflect(headword, kana, inflection);
}

/** What may follow each sound of a verb, and for the い-adjective the endings in place of い. */
const afterPolite = [
  'ます',
  'ません',
  'ました',
  'ませんでした',
  'ましょう',
  'まして',
  'たい',
  'たがる',
  'ながら',
  'なさい',
  'そう',
  'すぎ',
  'すぎる',
  '過ぎ',
  '過ぎる',
  'そうもない',
  'そうにない',
  'やすい',
  'にくい',
  'づらい',
  '始める',
  '続ける',
  '終わる',
  '直す',
  '出す',
  '方',
  'がち',
  'っぱなし',
  'っこない',
  // 早く食べな.
  'な',
  'やがる',
  '',
];
/** The last three are 知らん, 知らんかった and, in Osaka, 知らへん. */
const afterNegative = ['ない', 'ず', 'ずに', 'ん', 'んかった', 'へん'];
/** What one has to do, need not do or shall not do, in place of ない. A learner finds these in the book as they stand. */
const forNai = [
  ...['なければ', 'なくては', 'なけりゃ', 'なきゃ', 'なくちゃ', 'ないと'].flatMap((condition) =>
    ['', 'ならない', 'なりません', 'いけない', 'いけません', 'だめ'].map((result) => condition + result),
  ),
  // 知らねえ.
  'ねえ',
  'なくてもいい',
  'なくてもいいです',
  'なくていい',
  'なくて',
  'ないで',
  'ないでください',
  'ないように',
  'なさそう',
];
const afterTe = [
  '',
  'いる',
  'る',
  // 何してんの.
  'んの',
  'んだ',
  'ある',
  'おく',
  'しまう',
  'みる',
  'くる',
  'いく',
  // 持ってく.
  'く',
  'ください',
  'ほしい',
  'くれる',
  'もらう',
  'いただく',
  'あげる',
  'も',
  'もいい',
  'もよろしい',
  'は',
  'から',
];
/** What て and で become together with the word after them: 飲んじゃう is 飲んでしまう, 飲んどく 飲んでおく and 飲んだげる 飲んであげる. */
const joinedToTe = ['ちゃう', 'ちゃ', 'ちゃだめ', 'ちゃいけない', 'ちまう', 'とく', 'とる', 'たげる'].map(
  (tail) => [tail, tail.replace(/^./, (first) => ({ ち: 'じ', と: 'ど', た: 'だ' })[first]!)] as const,
);
/** 食べようとする, 食べようと思う. */
const afterVolitional = ['う', 'うとする', 'うと思う', '', 'っか', 'っと'];
/** 飲めばよかった. */
const afterConditional = ['', 'いい', 'いいのに', 'よかった'];
const afterPast = ['', 'ら', 'らいい', 'り', 'ことがある', 'ことがあります', 'ほうがいい', 'ほうがいいです'];
const afterAdjective = [
  'く',
  'くない',
  'くて',
  'かった',
  'かったら',
  'ければ',
  'けりゃ',
  'きゃ',
  'さ',
  'そう',
  'すぎる',
  'くなる',
  'いです',
];
const afterNoun = [
  'する',
  'な',
  'に',
  'だ',
  'で',
  'です',
  'だった',
  'でした',
  'では',
  'ではない',
  'じゃない',
  'ではありません',
  'になる',
  'にする',
];

/** What people end with what they say: 行きますか, 行こうよ, 行くんだけど. */
const endingParticles =
  'か ね よ な ぞ ぜ わ さ の し よね よな かな かも って けど から のに ので んだ んです だろう だろ でしょう でしょ じゃん もん っけ っす っきゃない'.split(
    ' ',
  );

/** The い-adjectives as men say them among themselves, by their rows of kana: たけえ and すげえ for たかい and すごい. */
const roughRows = 'かけこ がげご させそ ざぜぞ たてと だでど なねの ばべぼ まめも られろ わえよ やえい'.split(' ');

/** Changed endings, each with the endings of the words that it may have come from. */
const returns = new Map<string, string[]>();
const add = (from: string, ...to: string[]): void => {
  const known = returns.get(from);
  if (known) known.push(...to);
  else returns.set(from, to);
};

for (const [ending, [a, i, e, o, te, ta]] of Object.entries(godanRows)) {
  for (const tail of afterPolite) add(i + tail, ending);
  for (const tail of afterNegative) add(a + tail, ending);
  for (const tail of afterTe) add(te + tail, ending);
  for (const [afterTeSound, afterDe] of joinedToTe)
    add(te.endsWith('て') ? te.slice(0, -1) + afterTeSound : te.slice(0, -1) + afterDe, ending);
  for (const tail of afterPast) add(ta + tail, ending);
  for (const tail of afterVolitional) add(o + tail, ending);
  for (const tail of ['る', '', ...afterConditional.map((wish) => `ば${wish}`)]) add(e + tail, ending);
  // 行きゃ, as people say 行けば.
  add(`${i}ゃ`, ending);
  add(`${a}れる`, ending);
  add(`${a}せる`, ending);
  // 飲まされる, the short form of 飲ませられる. Verbs in す have none.
  if (ending !== 'す') add(`${a}される`, ending);
}
const volitional = afterVolitional.map((tail) => `よ${tail}`);
for (const tail of [
  ...afterPolite,
  ...afterNegative,
  ...volitional,
  'ろ',
  'られる',
  'させる',
  'れば',
  'りゃ',
  'れる',
]) {
  if (tail !== '') add(tail, 'る');
  add(`し${tail}`, 'する');
  if (tail !== '') {
    add(`来${tail}`, '来る');
    for (const sound of 'きこ') add(sound + tail, 'くる');
  }
}
const afterTeForms = [...afterTe.map((tail) => `て${tail}`), ...joinedToTe.map(([tail]) => tail)];
for (const tail of [...afterTeForms, ...afterPast.map((tail) => `た${tail}`)]) {
  add(tail, 'る');
  add(`し${tail}`, 'する');
  add(`行っ${tail}`, '行く');
  add(`いっ${tail}`, 'いく');
  add(`き${tail}`, 'くる');
}
for (const tail of forNai) add(tail, 'ない');
for (const tail of afterAdjective) add(tail, 'い');
for (const tail of [...afterNoun, ...endingParticles]) add(tail, '');
for (const [a, e, o] of roughRows.map((row) => [...row])) {
  add(`${e}え`, `${a}い`, `${o}い`);
  add(`${e}い`, `${a}い`, `${o}い`);
}
// わりい, さみい, あちい.
for (const [i, u] of ['りる', 'みむ', 'ちつ']) add(`${i}い`, `${u}い`);
// かっけえ.
add('けえ', 'こいい');
// さむっ.
add('っ', 'い');
// わかんない and 見てらんない, for わからない and 見ていられない.
add('んない', 'らない', 'る', 'れない');
add('すれば', 'する');
add('される', 'する');
add('させる', 'する');
add('できる', 'する');
// 添付いたします.
for (const humble of ['いたす', '致す']) add(humble, 'する');
for (const tail of ['く', 'かった', 'くない']) add(`よ${tail}`, 'いい');
// Many take it for an adjective.
for (const tail of ['くて', 'くない', 'かった']) {
  add(`違${tail}`, '違う');
  add(`ちが${tail}`, 'ちがう');
}

const LONGEST_ENDING = Math.max(...[...returns.keys()].map((ending) => ending.length));

const DEEPEST_CHAIN = 4;

/**
 * Words that a changed form may come from, nearest first: 食べたくなかった → 食べたくない, 食べたい, 食べる.
 * Rules know no words, so most answers don't exist: the caller keeps those that its dictionary has.
 */
export function deinflect(text: string): string[] {
  const found = new Set([text]);
  const adjectives = new Set<string>();
  let level = [text];
  for (let depth = 0; depth < DEEPEST_CHAIN && level.length > 0; depth += 1) {
    const next: string[] = [];
    for (const word of level) {
      // The more an ending says, the surer it is: 行ってる comes from 行く, not from 行う.
      for (let length = Math.min(LONGEST_ENDING, word.length); length > 0; length--) {
        const from = word.slice(-length);
        // ひこく may be ひこい, but that is no form of ひこう.
        if (adjectives.has(word) && from === 'い') continue;
        for (const to of returns.get(from) ?? []) {
          // しました is する as a whole, but ました alone is no word.
          if (word.length === length && to.length < 2) continue;
          const source = word.slice(0, -length) + to;
          if (found.has(source)) continue;
          found.add(source);
          if (to.endsWith('い')) adjectives.add(source);
          next.push(source);
        }
      }
    }
    level = next;
  }
  found.delete(text);
  // さっむ and たっか are said for さむい and たかい.
  const exclaimed = /^(.)っ([^っ]{1,2})$/.exec(text);
  if (exclaimed) found.add(`${exclaimed[1]}${exclaimed[2]}い`);
  return [...found];
}
