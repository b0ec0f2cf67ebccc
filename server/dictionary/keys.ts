import { type CompiledEntry, type CompiledPart, type CompiledSense, UNREVIEWED } from '../../contract/content';
import type { QueryType } from '../../contract/dictionary';
import { formsOf } from '../../contract/japanese/inflection';
import { foldJapanese, isKana, isKatakana } from '../../contract/japanese/kana';
import { foldRomaji, isRomaji, kanaToRomaji } from '../../contract/japanese/romaji';
import { familiarityOf, MOST_FAMILIAR } from './familiarity';
import { halfInKana } from './halfInKana';
import { soundOf } from './sound';
import { toMainlandWords, toSimplified } from './simplified';

/** Raise it when this module or `sayings.ts` makes other keys than before: every install then fills its dictionary anew. */
export const KEY_RULES = 15;

/** How a text leads to an entry. The lower, the earlier the entry comes. */
export const keyKinds = {
  written: 0,
  writtenInChinese: 1,
  kana: 2,
  romaji: 3,
  romajiWithoutLongVowels: 4,
  /** Another way to write or say the word: 子ども. */
  spelling: 5,
  inflected: 6,
  /** 開けます is 開ける, before it says that one can 開く. */
  inflectedTwice: 7,
  /** Printed on the card of one of its words: 道に迷う on that of 迷う. */
  phrase: 8,
  /** An example of the word has it so: 窓を開ける. */
  use: 9,
  /** A Chinese meaning; from here on by `kindOfMeaning`. */
  meaning: 10,
  /** No meaning of the word, but what people type who want it. */
  soughtBy: 50,
  /** What a phrase on its card means. */
  phraseMeaning: 51,
  counter: 0,
  /** In an example a number stands before it. */
  countedSo: 1,
  suffix: 2,
  /** Found in the middle of the word or of one of its meanings, or in a remark on it. */
  inside: 99,
} as const;

/**
 * Texts are looked up among those of their language; `sound` has what is heard of each word, `pattern` what has a gap, `counter` what follows a number, `measure`
 * the same in Chinese.
 */
export const keyLanguages = ['jp', 'zh', 'sound', 'pattern', 'counter', 'measure'] as const;
export type KeyLanguage = (typeof keyLanguages)[number];

/** 三人 is 人【にん】, not 人【じん】. */
const counterKinds: Record<string, keyof typeof keyKinds> = { 量词: 'counter', 数词: 'counter', 接尾词: 'suffix' };

export interface Key {
  language: KeyLanguage;
  text: string;
  kind: number;
  /** Which part of speech of the entry it leads to, or what is said with it. */
  part: number;
}

/** The forms in which a typed text is looked up, one after the other until one of them leads somewhere. */
export function typedTexts(language: QueryType, typed: string): string[] {
  const bare = withoutMarks(typed.replace(PLACEHOLDER, GAP));
  if (bare === '') return [];
  if (language === 'jp' && isRomaji(bare)) {
    const romaji = foldRomaji(bare);
    // benkyoushimasu is a key of its own, benkyoshimasu is not. VTuber is written in Latin letters, and no romaji.
    return unique([romaji, romaji.replace(FORM_OF_SURU, ''), foldJapanese(bare)]);
  }
  const text = withGaps(foldJapanese(bare));
  const texts = [
    text,
    // も～も is も.
    text.replace(/^(.+)〜\1$/, '$1'),
    // 勉強(する), 経済（けいざい）.
    withoutMarks(text.replace(/(?<=.)[([【「].*/, '')),
    // （～に）対して.
    text.replace(/[()]/g, ''),
    // 日本 語. But や～や is not やや.
    ...(/^[^~〜…～]+$/.test(bare) ? [text.replaceAll(GAP, '')] : []),
  ];
  const inChinese = texts.map(toSimplified);
  const said = inChinese[0]!.replace(SAID_AFTER_IT, '');
  if (language === 'zh') return unique([...inChinese, toMainlandWords(inChinese[0]!), ...withoutHelpers(said)]);
  return unique(texts.flatMap((one, at) => [one, inChinese[at]!]));
}

const unique = (texts: string[]): string[] => [...new Set(texts)].filter(Boolean);

/** The word alone of what was copied with its surroundings: 「食べる」。, or 〜てしまう as textbooks write it. */
export const withoutMarks = (typed: string): string => typed.replace(/^[\p{P}\p{S}\s〇]+|[\p{P}\p{S}\s〇]+$/gu, '');

/** Where a pattern leaves words out: ば～ほど, お…になる, 越……越……. */
export const GAP = '〜';

/** Grammar books write Nのために and おVになる. */
const PLACEHOLDER = /(?<![A-Za-z])[NVA]\d?(?=[ぁ-ゖ〜～])/g;

/** Of a folded text. The space that Chinese printers set beside Latin letters, as in U 盘, is none. */
const withGaps = (text: string): string =>
  text
    .replace(/(?<=[a-z\d])\s+(?=\p{Script=Han})|(?<=\p{Script=Han})\s+(?=[a-z\d])/gu, '')
    .replace(/\s*(?:[~〜○◯〇+]|\.{2,}|・{2,})+\s*|\s+/g, GAP);

/** Who looks for 下雨了, 便宜点 or 打电话给你 wants 下雨, 便宜 and 打电话. */
const SAID_AFTER_IT = /(?:(?<=..)(?:一下|一点|点|给[你我他她])|(?<=.)[你我他她了啊吧吗呢啦呀哦])+$/u;
/** Who looks for 好热, 我饿, 别哭, 没时间 or 我不知道 wants 热, 饿, 哭, 时间 and 知道. */
const SAID_BEFORE_IT = /^(?:[我你他她您咱]们?(?!$)|(?:好|很|太|真|超|别|请|想|去|要|有点|没有?|不)(?!不|$))/u;

/** One word after the other is left out: 很好吃 is 好吃 before it is 吃. */
function withoutHelpers(text: string): string[] {
  const shorter = text.replace(SAID_BEFORE_IT, '');
  return shorter === text ? [text] : [text, ...withoutHelpers(shorter)];
}

const FORM_OF_SURU = /(suru|shi(masu|mashita|masen|mashou|te|ta|nai|tai))$/;

/** What stands around the gaps. */
export const piecesOf = (typed: string): string[] => withGaps(foldJapanese(typed)).split(GAP);

/** A key may come more than once. */
export function keysOf(entry: CompiledEntry): Key[] {
  const keys: Key[] = [];
  entry.pos_list.forEach((part, index) => {
    const add = (language: KeyLanguage, kind: keyof typeof keyKinds | number, texts: string[]): void => {
      const rank = typeof kind === 'number' ? kind : keyKinds[kind];
      for (const text of texts) if (text !== '') keys.push({ language, text, kind: rank, part: index });
    };

    const spellings = index === 0 ? (entry.spellings ?? []) : [];
    const addPattern = (text: string): void => {
      if (text.includes(GAP)) add('pattern', 'written', [text]);
    };

    const written = withGaps(foldJapanese(entry.headword));
    addPattern(written);
    const inChinese = toSimplified(written);
    const kana = foldJapanese(part.kana);
    add('jp', 'spelling', halfInKana(written, kana));
    add('jp', 'written', [written]);
    if (inChinese !== written) add('jp', 'writtenInChinese', [inChinese]);
    add('jp', 'kana', [kana]);
    add('sound', 'kana', [soundOf(part.kana), soundOf(part.romaji)]);
    const counterKind = counterKinds[part.pos];
    if (counterKind !== undefined && !/^[一二三四五六七八九零〇]|ゼロ/.test(written))
      add('counter', counterKind, [written, kana, ...spellings.map(foldJapanese)]);
    // Those who type kana on such a keyboard write konnichiha.
    add('jp', 'romaji', [foldRomaji(part.romaji), foldRomaji(kanaToRomaji(part.kana))]);
    add('jp', 'romajiWithoutLongVowels', [withoutLongVowels(part)]);
    for (const { rule_key: rule, form_text: text, form_kana: reading } of formsOf(entry.headword, part)) {
      const kind = /^(可能|被动|使役)形敬体$/.test(rule) ? 'inflectedTwice' : 'inflected';
      // 勉強する is 勉強 with another ending.
      add('jp', part.inflection === 'ns' && rule === '原形' ? 'spelling' : kind, [
        foldJapanese(text),
        foldJapanese(reading),
        foldRomaji(kanaToRomaji(reading)),
      ]);
    }
    // バック for バッグ: hardly anybody hears the difference.
    if (/っ[ぐどぶず]/.test(kana) && isKatakana(part.kana)) {
      const misheard = kana.replace(/(?<=っ)[ぐどぶず]/g, (voiced) => voiced.normalize('NFD').charAt(0));
      add('jp', 'spelling', [misheard, foldRomaji(kanaToRomaji(misheard))]);
    }
    for (const [at, spelling] of spellings.entries()) {
      const text = withGaps(foldJapanese(spelling));
      add('jp', isPlain(spelling, part, spellings[at + 1]) ? 'spelling' : 'inflected', [
        text,
        ...(isKana(spelling) ? [foldRomaji(kanaToRomaji(spelling))] : []),
      ]);
      addPattern(text);
      // スーパーマーケット is another name of スーパー.
      if (isKatakana(spelling)) add('sound', 'kana', [soundOf(spelling)]);
    }
    add('jp', 'inside', [...endingsOf(written), ...endingsOf(inChinese), ...endingsOf(kana)]);
    add('jp', 'inside', endingsOf(kana).filter(beginsWithSyllable).map(kanaToRomaji).map(foldRomaji));

    for (const sense of reviewedSenses(part)) {
      const isFirstSense = index === 0 && sense.sense_no === 1;
      meaningsIn(sense.zh_gloss).forEach((meaning, at) => {
        const { text, remarks } = meaning;
        const isSame = at === 0 && text === inChinese && !meaning.isNarrower;
        const first = part.pos === '接尾词' ? 'suffixMeaning' : closenessOf(meaning, at);
        const usual = isFirstSense ? first : 'laterSense';
        const closeness = isSame ? (isFirstSense ? 'sameWriting' : 'sameWritingLater') : usual;
        add('zh', kindOfMeaning(closeness, entry), [text]);
        addPattern(text);
        if (part.pos === '量词') add('measure', 'counter', [text]);
        add('zh', 'inside', [...endingsOf(text), ...remarks.flatMap((remark) => [remark, ...endingsOf(remark)])]);
      });
    }
    if (index === 0) add('zh', 'soughtBy', (entry.sought_by ?? []).map(toSimplified).map(foldJapanese));
  });
  return keys;
}

/** Behind each spelling the list has all its forms: 呑まない, 呑んで and so on behind 呑む. Of 論ずる there is only one. */
function isPlain(spelling: string, part: CompiledPart, next = ''): boolean {
  const changed = formsOf(spelling, { ...part, kana: spelling }).find(({ form_text: form }) => form !== spelling);
  return changed === undefined || changed.form_text === next || spelling.endsWith('ずる');
}

/** Tokyo, gakko and okasan for とうきょう, がっこう and おかあさん. The う that ends a verb is no long vowel: 思う isn't omo. */
export function withoutLongVowels({ pos, romaji }: Pick<CompiledPart, 'pos' | 'romaji'>): string {
  const folded = foldRomaji(romaji);
  const short = folded.replace(pos === '动词' ? /(?<=[ou])u(?!$)/g : /(?<=[ou])u/g, '').replace(/a(?=a)|i(?=i.)/g, '');
  return short === folded ? '' : short;
}

/** Sorted together with whole words, 学校 of 小学校 finds what stands within one. */
const endingsOf = (text: string): string[] => {
  const characters = [...text];
  return characters.slice(1).map((_, at) => characters.slice(at + 1).join(''));
};

/** きょう ends in う, not in ょう. */
const beginsWithSyllable = (kana: string): boolean => !/^[ぁぃぅぇぉゃゅょゎっー]/.test(kana);

export const reviewedSenses = (part: CompiledPart): CompiledSense[] =>
  part.senses.filter(({ tags }) => !tags.includes(UNREVIEWED));

interface Meaning {
  text: string;
  /** What stood in brackets. */
  remarks: string[];
  /** Only of certain things, or within a phrase: 开（灯）, …只. */
  isLimited: boolean;

  /** 培養 is 培养, but only that of cells: the remark stands before it. Behind it, as in 学生（多指大学生）, it says little. */
  isNarrower: boolean;
}

/** （电车、地铁）车站 means a station, not a train. */
export const meaningsIn = (gloss: string): Meaning[] =>
  foldJapanese(toSimplified(gloss))
    .split(/[;,、/](?![^(]*\))/)
    .map((meaning) => {
      const text = meaning.replace(/\([^()]*\)/g, '').replace(/^[.\s~〜]+|[.\s~〜]+$/g, '');
      const remarks = [...meaning.matchAll(/\(([^()]*)\)/g)].map(([, remark = '']) => withGaps(remark));
      return {
        text: withGaps(text),
        remarks,
        isLimited: text !== meaning.trim(),
        isNarrower: /^\s*\(/.test(meaning),
      };
    });

/** How far a meaning is from being the Chinese for the word, in levels of familiarity. */
const distances = {
  /** 学生. */
  sameWriting: 1,
  /** 熱, which is a fever first. */
  sameWritingLater: 5,
  /** What the word means before all else, and without a limit to certain things. */
  firstMeaning: 2.5,
  limitedMeaning: 4,
  /** 食べ放題 is 随便吃, but 放題 alone is nothing that one says. */
  suffixMeaning: 5,
  furtherMeaning: 4,
  laterSense: 7,
} as const;

const closenessOf = ({ isLimited }: Meaning, place: number): keyof typeof distances => {
  if (place > 0) return 'furtherMeaning';
  return isLimited ? 'limitedMeaning' : 'firstMeaning';
};

/** 観覧 means 观看 alone, but who looks for 观看 wants 見る, which everybody knows. */
const kindOfMeaning = (closeness: keyof typeof distances, entry: CompiledEntry): number =>
  keyKinds.meaning + 2 * (distances[closeness] + MOST_FAMILIAR - familiarityOf(entry));
