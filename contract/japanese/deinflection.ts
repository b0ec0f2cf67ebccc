import { godanRows, type InflectedClass } from './inflection';

/**
 * What a text is: a word of a class as the dictionary has it, a form that only goes on, or a whole that other words follow: as a `noun` (先生, 食べた人の), or
 * as a `sentence` (食べます).
 */
type WordForm =
  | Exclude<InflectedClass, 'na'>
  | 'te'
  | 'past'
  | 'polite'
  | 'negative'
  | 'conditional'
  | 'volitional'
  | 'noun'
  | 'sentence'
  /** A noun with what nothing can follow: 先生は. */
  | 'last';

/** What a text may have come from. */
export interface Source {
  text: string;
  form: WordForm;
  /** How much speaks against it: 0 for what everybody says so. */
  doubt: number;
  /** Another word stands behind it: 先生 in 先生は, 食べる in 食べるから. */
  isFollowed: boolean;
}

interface Rule {
  /** What the changed text is. */
  as: WordForm;
  /** Stands in place of the ending. */
  to: string;
  form: WordForm;
  doubt: number;
}

/** By the endings that they take away. */
const rules = new Map<string, Rule[]>();

function add(ending: string, as: WordForm, to: string, form: WordForm, doubt = 0): void {
  const known = rules.get(ending);
  const rule = { as, to, form, doubt };
  if (known) known.push(rule);
  else rules.set(ending, [rule]);
}

/** What may follow a form, and what the whole is then. */
const followers: readonly (readonly [form: WordForm, as: WordForm, endings: string, doubt?: number])[] = [
  // 先生は, ホテルから, 食べるまで.
  ['noun', 'noun', 'の に で から まで より だけ しか など とか な みたい への'],
  ['noun', 'sentence', 'なんだ なんです', 1],
  ['noun', 'last', 'は が を も や へ へは と とは とも'],
  // ほんとの is 本当 before it is 本.
  ['noun', 'noun', 'との', 2],
  ['noun', 'sentence', 'だ です でした なら ではありません ではありませんでした じゃありません'],
  ['noun', 'past', 'だった'],
  ['noun', 'i', 'ではない じゃない らしい'],
  ['noun', 'v5', 'になる', 2],
  ['noun', 'vs', 'にする', 2],
  ['noun', 'noun', 'そう すぎ', 4],
  ['noun', 'v1', 'すぎる', 4],
  ['noun', 'vs', 'する をする', 4],
  // 田中さん, 猫ちゃん, 水ください. In kana the end of many a word looks so.
  ['noun', 'noun', 'さん ちゃん くん さま 様', 5.2],
  ['noun', 'sentence', 'ください 下さい ちょうだい をください を下さい', 5.2],
  // 時間ない. But 心ない means something else.
  ['noun', 'i', 'ない', 5.6],
  ['noun', 'v5', 'ある', 5.6],
  // 行きますか, 行くんだけど.
  [
    'sentence',
    'sentence',
    'か ね よ よね かな かも って けど のに ので だろう だろ でしょう でしょ じゃん もん っけ っす',
  ],
  ['sentence', 'sentence', 'な ぞ ぜ わ さ し っきゃない', 3],
  ['sentence', 'last', 'が から と', 2],
  ['sentence', 'i', 'かもしれない かも知れない'],
  ['sentence', 'sentence', 'かもしれません かも知れません'],
  // 食べなければならない, 食べちゃだめ.
  ['conditional', 'i', 'ならない いけない いい'],
  ['conditional', 'sentence', 'だめ なりません いけません'],

  ['polite', 'sentence', 'ます ません ました ませんでした ましょう まして ましたら ながら なさい'],
  ['polite', 'noun', 'すぎ 過ぎ がち っぱなし そう'],
  ['polite', 'noun', '方 かた', 2],
  ['polite', 'sentence', 'な', 2],
  // お掛けください.
  ['polite', 'sentence', 'ください 下さい', 5.2],
  ['polite', 'i', 'たい やすい にくい づらい っこない そうもない そうにない'],
  ['polite', 'v1', 'すぎる 過ぎる'],
  // 会いに行く, 食べに来た.
  ['polite', 'v5', 'に行く にいく', 3],
  ['polite', 'vk', 'に来る にくる', 3],
  ['polite', 'v5', 'たがる やがる'],
  // お待ちになる.
  ['polite', 'v5', 'になる', 1],
  ['polite', 'v1', '始める はじめる 続ける つづける', 2],
  ['polite', 'v5', '終わる おわる 直す なおす 出す だす', 2],
  ['negative', 'i', 'ない'],
  // 知らん, and in Osaka 知らへん.
  ['negative', 'sentence', 'ず ずに ん んかった へん'],
  // 持ってる, 持ってく, 何してん(の).
  ['te', 'v1', 'いる る みる くれる あげる'],
  ['te', 'v5', 'ある おく しまう いく く もらう いただく やる'],
  ['te', 'vk', 'くる'],
  ['te', 'i', 'ほしい 欲しい いい もいい'],
  ['te', 'sentence', 'ください 下さい ちょうだい も から もよろしい んだ んです'],
  ['te', 'noun', 'ん'],
  ['te', 'conditional', 'は'],
  ['past', 'sentence', 'ら り'],
  ['past', 'vs', 'りする'],
  ['past', 'i', 'らいい ほうがいい 方がいい'],
  ['conditional', 'sentence', 'いいのに'],
  ['volitional', 'sentence', 'う っか っと'],
  ['volitional', 'vs', 'うとする'],
  ['volitional', 'v5', 'うと思う うとおもう'],
];
for (const [form, as, endings, doubt] of followers)
  for (const ending of endings.split(' ')) add(ending, as, '', form, doubt);
// 祭りに行く and うちに来る, where the noun ends as a verb does that one goes to do. Of 学校に行く both words are found without a rule.
for (const kana of 'いきぎしちにびみりえけげせてねべめれ') {
  for (const go of ['に行く', 'にいく']) add(kana + go, 'v5', kana, 'noun', 5.6);
  for (const come of ['に来る', 'にくる']) add(kana + come, 'vk', kana, 'noun', 5.6);
}
/** 食べるとき, 食べたあとで, 食べないように, 先生のように, 暇なとき. */
const nounsBehind = 'とき 時 まえ 前 あと 後 あいだ 間 つもり はず ため まま ばかり ところ よう こと'.split(' ');
const linkedNouns = new Set(nounsBehind.flatMap((noun) => [`の${noun}`, `な${noun}`]));
for (const ending of linkedNouns) add(ending, 'noun', '', 'noun');
/** What is left of この and そんな. */
const POINTING = /^[こそあど]ん?$/;
// 行くんです, and of a noun なんです.
for (const form of ['v1', 'v5', 'vk', 'vs', 'i', 'past'] as const) {
  // Not 下【した】 in したことがある.
  for (const ending of ['ことがある', 'ことある']) add(ending, 'v5', '', form);
  for (const ending of ['ことがない', 'ことない']) add(ending, 'i', '', form);
  add('ことができる', 'v1', '', form);
  for (const noun of nounsBehind) add(noun, 'noun', '', form);
  add('んだ', 'sentence', '', form);
  add('んです', 'sentence', '', form);
  add('んじゃない', 'i', '', form, 1);
}

for (const [ending, [a, i, e, o, te, past]] of Object.entries(godanRows)) {
  add(a, 'negative', ending, 'v5');
  add(i, 'polite', ending, 'v5');
  add(`${e}ば`, 'conditional', ending, 'v5');
  add(o, 'volitional', ending, 'v5');
  add(te, 'te', ending, 'v5');
  add(past, 'past', ending, 'v5');
  add(e, 'sentence', ending, 'v5', 2);
  // 立てない comes from 立てる before it comes from 立つ, but あえない from 会う, which is so much commoner than 和える.
  add(`${e}る`, 'v1', ending, 'v5', 2);
  for (const tail of [`${a}れる`, `${a}せる`]) add(tail, 'v1', ending, 'v5', 1);
  // 飲まされる, the short form of 飲ませられる. Verbs in す have none.
  if (ending !== 'す') add(`${a}される`, 'v1', ending, 'v5', 1);
  // 行きゃ, as people say 行けば.
  add(`${i}ゃ`, 'conditional', ending, 'v5', 1);
}

/** The other classes: [what it becomes, its ending, its class]. */
const changes: readonly (readonly [ending: string, as: WordForm, to: string, form: WordForm, doubt?: number])[] = [
  ['', 'polite', 'る', 'v1'],
  ['', 'negative', 'る', 'v1'],
  ['て', 'te', 'る', 'v1'],
  ['た', 'past', 'る', 'v1'],
  ['れば', 'conditional', 'る', 'v1'],
  ['りゃ', 'conditional', 'る', 'v1'],
  ['よ', 'volitional', 'る', 'v1'],
  ['ろ', 'sentence', 'る', 'v1'],
  ['られる', 'v1', 'る', 'v1', 1],
  ['させる', 'v1', 'る', 'v1', 1],
  ['れる', 'v1', 'る', 'v1', 2],

  ['し', 'polite', 'する', 'vs'],
  ['し', 'negative', 'する', 'vs'],
  ['せず', 'sentence', 'する', 'vs'],
  ['せずに', 'sentence', 'する', 'vs'],
  ['して', 'te', 'する', 'vs'],
  ['した', 'past', 'する', 'vs'],
  ['すれば', 'conditional', 'する', 'vs'],
  ['すりゃ', 'conditional', 'する', 'vs'],
  ['しよ', 'volitional', 'する', 'vs'],
  ['しろ', 'sentence', 'する', 'vs'],
  ['せよ', 'sentence', 'する', 'vs'],
  ['できる', 'v1', 'する', 'vs'],
  ['される', 'v1', 'する', 'vs'],
  ['させる', 'v1', 'する', 'vs'],
  // 添付いたします.
  ['いたす', 'v5', 'する', 'vs', 3],
  ['致す', 'v5', 'する', 'vs', 3],
  ...(
    [
      ['く', 'き', 'こ'],
      ['来', '来', '来'],
    ] as const
  ).flatMap(([ku, ki, ko]) =>
    (
      [
        [ki, 'polite'],
        [ko, 'negative'],
        [`${ki}て`, 'te'],
        [`${ki}た`, 'past'],
        [`${ku}れば`, 'conditional'],
        [`${ku}りゃ`, 'conditional'],
        [`${ko}よ`, 'volitional'],
        [`${ko}い`, 'sentence'],
        [`${ko}られる`, 'v1'],
        [`${ko}れる`, 'v1'],
        [`${ko}させる`, 'v1'],
      ] as const
    ).map(([ending, as]) => [ending, as, `${ku}る`, 'vk'] as const),
  ),

  ['行って', 'te', '行く', 'v5'],
  ['行った', 'past', '行く', 'v5'],
  ['いって', 'te', 'いく', 'v5'],
  ['いった', 'past', 'いく', 'v5'],
  // 持ってった, 飛んでった.
  ['てって', 'te', 'てく', 'v5'],
  ['てった', 'past', 'てく', 'v5'],
  ['でって', 'te', 'でく', 'v5'],
  ['でった', 'past', 'でく', 'v5'],
  // くださいます, いらっしゃいます, ございます.
  ['さい', 'polite', 'さる', 'v5'],
  ['ゃい', 'polite', 'ゃる', 'v5'],
  ['ざい', 'polite', 'ざる', 'v5'],

  ['く', 'sentence', 'い', 'i'],
  // 良き日.
  ['き', 'noun', 'い', 'i', 4],
  ['くて', 'te', 'い', 'i'],
  ['かった', 'past', 'い', 'i'],
  ['くない', 'i', 'い', 'i'],
  ['ければ', 'conditional', 'い', 'i'],
  ['けりゃ', 'conditional', 'い', 'i'],
  ['きゃ', 'conditional', 'い', 'i'],
  ['くちゃ', 'conditional', 'い', 'i'],
  ['いと', 'conditional', 'い', 'i'],
  ['さ', 'noun', 'い', 'i', 2],
  ['そう', 'noun', 'い', 'i'],
  ['さそう', 'noun', 'い', 'i'],
  ['すぎ', 'noun', 'い', 'i'],
  ['すぎる', 'v1', 'い', 'i'],
  ['くなる', 'v5', 'い', 'i'],
  ['くする', 'vs', 'い', 'i', 2],
  // 食べないで.
  ['ないで', 'te', 'ない', 'i'],
  ['よい', 'i', 'いい', 'i'],
  // さむっ.
  ['っ', 'sentence', 'い', 'i', 1],
  // Many take it for an adjective.
  ['違い', 'i', '違う', 'v5', 2],
  ['ちがい', 'i', 'ちがう', 'v5', 2],

  // 飲んじゃう is 飲んでしまう, 飲んどく 飲んでおく, and 飲んだげる 飲んであげる.
  ...(
    [
      ['て', 'ち', 'と', 'た'],
      ['で', 'じ', 'ど', 'だ'],
    ] as const
  ).flatMap(([te, chi, to, ta]) =>
    (
      [
        [`${chi}ゃう`, 'v5'],
        [`${chi}まう`, 'v5'],
        [`${to}く`, 'v5'],
        [`${to}る`, 'v5'],
        [`${ta}げる`, 'v1'],
        [`${chi}ゃ`, 'conditional'],
      ] as const
    ).map(([ending, as]) => [ending, as, te, 'te'] as const),
  ),
  // わかんない, 見てらんない and なめんな, for わからない, 見ていられない and なめるな.
  ['んない', 'i', 'らない', 'i', 3],
  ['んない', 'i', 'れない', 'i', 3],
  ['んな', 'sentence', 'る', 'sentence', 1],
];
for (const change of changes) add(...change);

/** The い-adjectives as men say them among themselves, by their rows of kana: たけえ and すげえ for たかい and すごい. */
const roughRows = 'かけこ がげご させそ ざぜぞ たてと だでど なねの ばべぼ まめも られろ わえよ やえい'.split(' ');
for (const [a, e, o] of roughRows.map((row) => [...row])) {
  for (const rough of [`${e}え`, `${e}い`]) {
    add(rough, 'i', `${a}い`, 'i', 1);
    add(rough, 'i', `${o}い`, 'i', 1);
  }
}
// わりい, さみい, あちい; かっけえ.
for (const [i, u] of ['りる', 'みむ', 'ちつ']) add(`${i}い`, 'i', `${u}い`, 'i', 1);
add('けえ', 'i', 'こいい', 'i', 1);

const dictionaryForms: ReadonlySet<WordForm> = new Set(['v1', 'v5', 'vk', 'vs', 'i', 'noun', 'sentence']);

/** Whether the dictionary may have a text of this form. */
export const isDictionaryForm = (form: WordForm): boolean => dictionaryForms.has(form);

/** What speaks against a text that was typed as such a form: 食べ. */
const doubtAlone: Partial<Record<WordForm, number>> = { polite: 3, volitional: 4, negative: Infinity };

/** What goes on as a form may be one that was built as another. */
function doubtOf(as: WordForm, form: WordForm | undefined): number {
  if (form === undefined) return doubtAlone[as] ?? 0;
  const isFinite = as === 'past' || dictionaryForms.has(as);
  const fits = as === form || (form === 'sentence' && isFinite) || (form === 'noun' && isFinite && as !== 'sentence');
  return fits ? 0 : Infinity;
}

const LONGEST_ENDING = Math.max(...[...rules.keys()].map((ending) => ending.length));
/** A word has no more letters, whatever follows it; nor do people say more at once. */
const LONGEST_TEXT = 40;
const MOST_STEPS = 8;

/**
 * Words that a changed form may come from, nearest first: 食べたくなかった → 食べたい, 食べる. Rules know no words, so most answers don't exist: the
 * caller keeps those that its dictionary has.
 */
export function deinflect(text: string): Source[] {
  if (text.length > LONGEST_TEXT) return [];
  const found = new Map<string, Source>();
  let level: (Omit<Source, 'form'> & { form?: WordForm })[] = [{ text, doubt: 0, isFollowed: false }];
  for (let step = 0; step < MOST_STEPS && level.length > 0; step++) {
    const next: Source[] = [];
    for (const changed of level) {
      for (let length = Math.min(LONGEST_ENDING, changed.text.length); length >= 0; length--) {
        const root = changed.text.slice(0, changed.text.length - length);
        const ending = changed.text.slice(root.length);
        for (const { as, to, form, doubt } of rules.get(ending) ?? []) {
          // しました is する as a whole, but ました alone is no word.
          if (root === '' && to.length < 2) continue;
          // この前 and そんなこと have no noun こ or そん in them.
          if (linkedNouns.has(ending) && POINTING.test(root)) continue;
          const source = {
            text: root + to,
            form,
            doubt: changed.doubt + doubt + doubtOf(as, changed.form),
            isFollowed: changed.isFollowed || as === 'noun' || form === 'noun' || form === 'sentence',
          };
          const key = `${form} ${source.text}`;
          if (source.doubt === Infinity || source.text === text) continue;
          if ((found.get(key)?.doubt ?? Infinity) <= source.doubt) continue;
          found.set(key, source);
          next.push(source);
        }
      }
    }
    level = next;
  }
  // さっむ and たっか are said for さむい and たかい.
  const exclaimed = /^(.)っ([^っ]{1,2})$/.exec(text);
  if (exclaimed) found.set('', { text: `${exclaimed[1]}${exclaimed[2]}い`, form: 'i', doubt: 2, isFollowed: false });
  return [...found.values()];
}
