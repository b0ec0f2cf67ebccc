/** How verbs and adjectives change. */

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
export const godanRows = {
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
/** They keep their う: 問うて, 問うた. */
const ASK = /[問請乞恋]う$/;
/** Nobody wills, wants or commands what they say. */
const WITHOUT_WILL = /^(ある|有る|できる|出来る|要る|見える|聞こえる|足りる|[関対適反面値属]する)$/;
/** They say themselves what one can do: there is no 分かれる for it. */
const WITHOUT_POTENTIAL = /^(分かる|わかる)$/;
/** One kanji and する make a verb that cannot be parted: there is no 接できる, and what is said instead follows no rule. */
const BOUND_SURU = /^(?!愛)[一-鿿]する$/;
/** 愛さない, 愛そう: but for 愛すれば they have the forms of 愛す. */
const AS_IN_SU = /^(愛|あい|属|ぞく|適|てき)する$/;

function godanStems(word: string, headword: string): VerbStems {
  const root = word.slice(0, -1);
  const ending = word.slice(-1);
  const [a, i, e, o, ...usual] = godanRows[isGodanEnding(ending) ? ending : 'る'];
  const [te, ta] = GO.test(headword) ? ['って', 'った'] : ASK.test(headword) ? ['うて', 'うた'] : usual;
  const honorific = HONORIFIC.test(word);
  return {
    negative: root + a,
    polite: root + (honorific ? 'い' : i),
    te: root + te,
    past: root + ta,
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
  if (AS_IN_SU.test(word)) return { ...godanStems(`${root}す`, word), conditional: `${root}すれ` };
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
  // ある is the one verb whose negative is another word.
  const negative = word === 'ある' || word === '有る' ? '' : stems.negative;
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
  if (WITHOUT_WILL.test(word)) return forms;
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

function textsOf(word: string, wordClass: InflectedClass, headword: string): Partial<Record<FormRule, string>> {
  switch (wordClass) {
    case 'v5':
      return verbForms(word, godanStems(word, headword));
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
  const written = textsOf(headword, wordClass, headword);
  const spoken = textsOf(kana, wordClass, headword);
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
