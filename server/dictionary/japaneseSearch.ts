import type { Source } from '../../contract/japanese/deinflection';
import { foldJapanese, hasKanji, isKana, isKatakana } from '../../contract/japanese/kana';
import { foldRomaji, isRomaji, romajiToKana } from '../../contract/japanese/romaji';
import { withoutStress, writtenOut } from '../../contract/japanese/spoken';
import { READY_RESULTS } from './keyIndex';
import { keyKinds, typedTexts, withoutMarks } from './keys';
import type { KeyTable, WholeKey } from './keyTable';
import { PhraseSearch } from './phraseSearch';
import { nothing, type Matches } from './ranking';
import { soundOf, spelledAsHeard, withoutLength } from './sound';
import { spellingDistance } from './spelling';
import { entryAt, familiarityAt, isSaying } from './spots';
import { wordsBehind, type WordBehind } from './wordsBehind';

/** A word that a text may mean. */
interface Meaning {
  spot: number;
  /** How much speaks against it, in levels of familiarity: a word that is so much better known is as likely. */
  doubt: number;
}

/**
 * A whole word comes before all that was taken apart; only an everyday form of a much better known word comes before one that merely sounds so. したい is する
 * before it is 死体, but きたい is 期待.
 */
const doubts = {
  written: 0,
  writtenInChinese: 2,
  /** あめ is 雨 before it is あめ, a sweet: who types kana says nothing of the kanji. */
  writtenInKana: 1.6,
  read: 3,
  readWithoutLongVowels: 3.5,
  /** biru is ビル before it is ビール. But natto is 納豆 before it is ナット, which few know. */
  spelledLonger: 5.6,
  otherSpelling: 5,
  everydayForm: 5.5,
  phrase: 8,
  /** だいじょぶ, おかさん. */
  lengthened: 7,
  use: 9,
  /** Also what particles follow: 先生は. */
  otherForm: 10,
  /** かいだんです is 階段 before it is 回. */
  letterLeft: 1.6,
  /** 絵を is sure, but えを may be the end of any word, and かな is no か. */
  tooShort: 4,
  /** 話さん for 話さない, which may be anybody's name. */
  asName: 5.2,
  /** Of what was typed as 〜やすい. */
  standsAlone: 3,
  /** どっか, そーゆう. */
  spoken: 4.6,
  /** とっても. */
  stressed: 8.5,
  /** くも is 雲 before it is クモ. */
  katakanaForHiragana: 3,
  /** Who types デモ or ベット doesn't want でも or 別途【べっと】. */
  hiraganaForKatakana: 5,
  kanjiForKatakana: 7,
  /** Of which only the beginning was typed. */
  begun: 12,
  /** 歩 alone is the beginning of 歩く before it is the counter 歩【ほ】. */
  counterAlone: 9.6,
} as const;

const doubtOfKind: Partial<Record<number, number>> = {
  [keyKinds.written]: doubts.written,
  [keyKinds.writtenInChinese]: doubts.writtenInChinese,
  [keyKinds.kana]: doubts.read,
  [keyKinds.romaji]: doubts.read,
  [keyKinds.romajiWithoutLongVowels]: doubts.readWithoutLongVowels,
  [keyKinds.spelling]: doubts.otherSpelling,
  [keyKinds.phrase]: doubts.phrase,
  [keyKinds.use]: doubts.use,
};

/** The same where more stands behind it, which makes it surer. */
const doubtOfChangedKind: Partial<Record<number, number>> = {
  ...doubtOfKind,
  [keyKinds.writtenInChinese]: 0.3,
  // あった is ある before it is 会った.
  [keyKinds.kana]: 0.3,
  [keyKinds.spelling]: 3.2,
};

/** What is more doubtful is only guessed. */
const SURE = 15.4;
const FAR_FETCHED = 21;

/** Forms that everybody uses: して, した, しない, したい, しよう. So short a word may sound like one. */
const EVERYDAY_FORM = /^.{1,4}[てでただ]$|^.{1,3}(?:[なた]い|[おこごとのぼもよろ]う)$/;
/** 会える, which is 会う before it is 和える. */
const WHAT_ONE_CAN = /^.{1,3}[えけげせねべめ]る$/;

/** In levels of familiarity. */
const MUCH_BETTER_KNOWN = 2.5;
/** The words of N3, and the common ones of N2. */
const KNOWN = 3;
/** The words of N4 and N5. */
const BEGINNERS_LEVEL = 4;

/** Finds what somebody may mean who types a Japanese text, in kanji, kana or romaji: the likeliest first, then what only begins so or has it within. */
export class JapaneseSearch {
  readonly #phrases;

  constructor(private readonly keys: KeyTable) {
    this.#phrases = new PhraseSearch(keys);
  }

  /** As many matches as shall be shown, or more. */
  find(typed: string, shown: number): Matches {
    for (const text of typedTexts('jp', typed)) {
      const begun = this.keys.startingWith('jp', text, shown);
      const words = ranked(this.#words(text, typed));
      const isClear = words.some(({ doubt }) => doubt <= SURE);
      const meanings = isClear ? words : ranked([...words, ...this.#otherMeanings(text, typed, words.length === 0)]);
      if (begun.total > 0 || meanings.length > 0) return this.#withHeard(typed, this.#joined(text, meanings, begun));
    }
    return nothing;
  }

  /** Words alone, in any form: who lists 三本 or 窓を開ける in a book of words doesn't mean 本 or 開ける. */
  words(typed: string): number[] {
    for (const text of typedTexts('jp', typed)) {
      const words = ranked(this.#words(text, typed));
      if (words.length > 0 || this.keys.startingWith('jp', text, 1).total > 0)
        return words.flatMap(({ spot, doubt }) => (doubt > SURE || isSaying(spot) ? [] : spot));
    }
    return [];
  }

  /** What begins so may be better known than what the text may be by itself: にほ is 日本 before it is 二歩. */
  #joined(text: string, meanings: Meaning[], begun: Matches): Matches {
    const whole = new Set(begun.spots.subarray(0, begun.exact));
    // Of a crowd only the first ones are at hand.
    const meant = begun.total > READY_RESULTS ? meanings.filter(({ spot }) => whole.has(spot)) : meanings;
    const entries = new Set(meant.map(({ spot }) => entryAt(spot)));
    const longer = begun.spots.subarray(begun.exact);
    const isOneKanji = text.length === 1 && hasKanji(text);
    const isLikelier = (spot: number | undefined, than: Meaning): boolean => {
      if (spot === undefined || !this.#begins(spot, text)) return false;
      const isCounter = isOneKanji && this.keys.hit(than.spot).pos === '量词';
      return familiarityAt(spot) - doubts.begun > likelihood(than) - (isCounter ? doubts.counterAlone : 0);
    };
    // たべ may be a form of 食べる, but rather its beginning.
    const isOnItsWay = !hasKanji(text) && meant[0] !== undefined && isLikelier(longer[0], meant[0]);

    const others = [...longer].filter((spot) => !entries.has(entryAt(spot)));
    const spots: number[] = [];
    let exact = 0;
    let next = 0;
    for (const meaning of meant) {
      const isBegun = meaning.doubt > doubts.begun && this.#begins(meaning.spot, text);
      const likeliest = isBegun ? { ...meaning, doubt: doubts.begun } : meaning;
      while (isLikelier(others[next], likeliest)) spots.push(others[next++]!);
      if (exact === spots.length && !isOnItsWay && meaning.doubt <= SURE) exact++;
      spots.push(meaning.spot);
    }
    return {
      spots: Uint32Array.from([...spots, ...others.slice(next)]),
      total: begun.total - begun.spots.length + spots.length + others.length - next,
      exact,
    };
  }

  /** The words that the text is, or is a form of. */
  #words(text: string, typed: string): Meaning[] {
    const raw = withoutMarks(typed);
    const said = isRomaji(raw) ? romajiToKana(text) : text;
    const whole = this.#whole(text, raw).map(({ spot, doubt }) => {
      // 〜やすい stands behind a verb.
      const isAlone = /^[~〜～]/.test(typed) && !/助|接|量/.test(this.keys.hit(spot).pos);
      return { spot, doubt: isAlone ? doubt + doubts.standsAlone : doubt };
    });
    // A loanword has no forms.
    if (isKatakana(raw) || !/[ぁ-ゖ]/.test(said)) return whole;
    const usual = (text: string, doubt: number): Meaning[] => [
      ...this.#whole(text, raw).map((word) => ({ ...word, doubt: word.doubt + doubt })),
      ...this.#changed(text, raw).map((word) => ({ ...word, doubt: word.doubt + doubt / 2 })),
    ];
    const changed = this.#changed(said, raw);
    return [
      ...whole,
      ...changed,
      ...this.#withoutTail(said, raw, changed),
      ...writtenOut(said).flatMap((text) => usual(text, doubts.spoken)),
      // キッチンと is no きちんと.
      ...(/^[ァ-ヺ]{2}/.test(raw) ? [] : withoutStress(said)).flatMap((text) => usual(text, doubts.stressed)),
    ];
  }

  /** おもいでが is 思い出 before it is 重い, and かいたいです 買う before it is 解体: as without their last particle or です. */
  #withoutTail(said: string, raw: string, changed: Meaning[]): Meaning[] {
    const text = said.replace(/(?<=..)(?:[をがにとへはもの]|(?<![いんま]|たの)で|(?<!ん)です)$/, '');
    if (text === said) return [];
    const [likeliest] = ranked(changed);
    const [meant] = ranked([...this.#whole(text, raw), ...this.#changed(text, raw)]);
    const isNoun = ({ spot }: Meaning): boolean => this.keys.hit(spot).pos === '名词';
    if (!likeliest || !meant || !(isNoun(meant) || /^[ぁ-ゖー]+いです$/.test(said))) return [];
    // ひとでは is 人 before it is 人手.
    if (/[での]$/.test(text) && isNoun(likeliest)) return [];
    return [{ spot: meant.spot, doubt: familiarityAt(meant.spot) - likelihood(likeliest) - 0.01 }];
  }

  #whole(text: string, raw: string): Meaning[] {
    const keys = this.keys.whole(text);
    const isSpelledSo = keys.some(({ kind, spot }) => kind === keyKinds.romaji && familiarityAt(spot) >= KNOWN);
    return keys.flatMap((key) => {
      const isLonger = isSpelledSo && key.kind === keyKinds.romajiWithoutLongVowels;
      const doubt = isLonger ? doubts.spelledLonger : doubtOfKind[key.kind];
      // Changed words are led back.
      if (doubt === undefined) return [];
      const isKanaWord =
        key.kind === keyKinds.written && /^[ぁ-ゖー]+$/.test(raw) && !isKatakana(this.keys.hit(key.spot).headword);
      return {
        spot: key.spot,
        doubt: (isKanaWord ? doubts.writtenInKana : doubt) + this.#doubtOfScript(key, raw),
      };
    });
  }

  #changed(text: string, raw: string): Meaning[] {
    const words = wordsBehind(this.keys, text);
    const least = Math.min(...words.map((word) => lettersLeft(text, word)));
    return words.map((word) => {
      const { kind, spot, source } = word;
      return {
        spot,
        doubt:
          doubtOfForm(text, source) +
          (lettersLeft(text, word) - least) * doubts.letterLeft +
          // 勉強する is no other spelling of 勉強.
          (source.form === 'vs' && kind === keyKinds.spelling ? 0 : doubtOfChangedKind[kind]!) +
          this.#doubtOfScript(word, raw) +
          this.#doubtOfSmallWord(word),
      };
    });
  }

  #doubtOfSmallWord({ spot, source }: WordBehind): number {
    if (source.text.length > 2 || !isKana(source.text)) return 0;
    const { pos } = this.keys.hit(spot);
    // Particles follow no お.
    if (pos === '接头词') return Infinity;
    const isHelper = /助|接|感叹/.test(pos);
    return source.text.length === 1 || isHelper ? doubts.tooShort : 0;
  }

  /** Kana are looked up without regard to their kind. */
  #doubtOfScript({ spot }: WholeKey, raw: string): number {
    const { headword } = this.keys.hit(spot);
    const isLoanword = /^[ァ-ヺ]/.test(headword);
    if (!/^[ァ-ヺ]/.test(raw)) return isLoanword && isKana(raw) ? doubts.katakanaForHiragana : 0;
    // パンだ is no panda.
    if (isLoanword) return isKatakana(headword) && !raw.startsWith(headword) ? doubts.katakanaForHiragana : 0;
    return isKana(headword) ? doubts.hiraganaForKatakana : doubts.kanjiForKatakana;
  }

  /** What a text may mean that is no form of a word: 三本, お仕事, 傘を差して. */
  #otherMeanings(text: string, typed: string, isUnknown: boolean): Meaning[] {
    if (isKatakana(withoutMarks(typed))) return [];
    // Only を is typed so.
    const said = isRomaji(typed) ? typed.split(/wo/i).map(romajiToKana).join('を') : text;
    const counted = this.#phrases.counted(said);
    if (counted.total > 0) return inOrder(counted);
    // Somebody may still be typing it.
    if (this.keys.isBeginning(text)) return this.#clearlyCounted(said);
    // お仕事, ご住所. But お待ちになる says more than 待つ.
    const plain = /^[おご御]../.test(said) ? said.slice(1) : '';
    const words = ranked(this.#words(plain, plain));
    const isNoun = words[0] && /^(名词|代词|副词|形容动?词)$/.test(this.keys.hit(words[0].spot).pos);
    const polite = isNoun ? words : [];
    const sure = polite.filter(({ doubt }) => doubt <= SURE);
    const likely = ranked([...(sure[0] === polite[0] ? sure : []), ...this.#lengthened(said)]);
    if (likely.length > 0) return likely;
    const heard = this.#phrases.perhapsCounted(said);
    if (heard.total > 0) return inOrder(heard);
    // たなかさん is 田中 and no 棚貸さん.
    const together = this.#phrases.together(said);
    if (together.total === 0) return polite;
    return isUnknown || together.exact > 0 ? inOrder(together) : [];
  }

  /** さんにん is 三人 although a saying begins so, but さんこ is 参考 before it is 三個. */
  #clearlyCounted(said: string): Meaning[] {
    const counted = this.#phrases.perhapsCounted(said, true);
    const [spot] = counted.spots;
    if (spot === undefined || familiarityAt(spot) < BEGINNERS_LEVEL || this.keys.hit(spot).kana.length < 2) return [];
    return inOrder(counted);
  }

  /** だいじょぶ → 大丈夫. */
  #lengthened(said: string): Meaning[] {
    if (!isKana(said) || said.length < 3) return [];
    const short = withoutLength(said);
    const words = this.keys.heardAs(soundOf(said)).filter((spot) => withoutLength(this.keys.hit(spot).kana) === short);
    return words.map((spot) => ({ spot, doubt: doubts.lengthened }));
  }

  /**
   * こうり is 小売 and ざし the beginning of 座敷, but who types them may have heard 氷 and 雑誌: well-known words that come before those which
   * merely have the text within.
   */
  #withHeard(typed: string, found: Matches): Matches {
    // Of a crowd only the first ones are at hand.
    if (found.total > READY_RESULTS || typed.length < 2 || !(isKana(typed) || isRomaji(typed))) return found;
    const place = found.exact || Math.max(1, found.spots.findLastIndex((spot) => this.#begins(spot, typed)) + 1);
    const before = new Set([...found.spots.subarray(0, place)].map(entryAt));
    const heard = this.#heardInstead(typed, found).filter((spot) => !before.has(entryAt(spot)));
    if (heard.length === 0) return found;
    const entries = new Set(heard.map(entryAt));
    const others = (spots: Uint32Array): Uint32Array => spots.filter((spot) => !entries.has(entryAt(spot)));
    const spots = [...found.spots.subarray(0, place), ...heard, ...others(found.spots.subarray(place))];
    return { spots: Uint32Array.from(spots), total: spots.length, exact: found.exact };
  }

  /** Only one slip lies between them and what was typed. */
  #heardInstead(typed: string, { spots, exact }: Matches): number[] {
    const isLoanword = isKatakana(typed);
    const fits = (spot: number): boolean => !isLoanword || isKatakana(this.keys.hit(spot).kana);
    const whole = spots.subarray(0, exact).filter(fits);
    // Spots are in the order of familiarity. In romaji long vowels are left out as often as not.
    const ahead = isRomaji(typed) ? 0 : MUCH_BETTER_KNOWN;
    const least = whole.length > 0 ? familiarityAt(Math.min(...whole)) + ahead : 0;
    const slips = (spot: number): number => {
      const { kana, romaji } = this.keys.hit(spot);
      return spellingDistance(spelledAsHeard(isRomaji(typed) ? romaji : kana), spelledAsHeard(typed));
    };
    return this.keys
      .heardAs(soundOf(typed))
      .filter((spot) => fits(spot) && !this.#begins(spot, typed) && slips(spot) <= 1)
      .filter((spot) => (exact > 0 ? familiarityAt(spot) >= least : this.keys.hit(spot).jlpt_level >= BEGINNERS_LEVEL))
      .sort((one, other) => slips(one) - slips(other));
  }

  /** Whether the word is written or read as typed, or goes on so. */
  #begins(spot: number, typed: string): boolean {
    const { headword, kana, romaji } = this.keys.hit(spot);
    return isRomaji(typed)
      ? foldRomaji(romaji).startsWith(foldRomaji(typed))
      : [headword, kana].some((word) => foldJapanese(word).startsWith(foldJapanese(typed)));
  }
}

function doubtOfForm(text: string, { isFollowed, doubt }: Source): number {
  // おかさん is hardly a form of 犯す.
  if (text.endsWith('さん')) return doubts.otherForm + Math.max(doubt, doubts.asName);
  if (isFollowed || doubt >= 3) return doubts.otherForm + doubt;
  if (WHAT_ONE_CAN.test(text)) return doubts.everydayForm + doubt / 2;
  return (EVERYDAY_FORM.test(text) ? doubts.everydayForm : doubts.otherForm) + doubt;
}

const likelihood = ({ spot, doubt }: Meaning): number => familiarityAt(spot) - doubt;

/** One for each entry, the likeliest first. */
function ranked(meanings: Meaning[]): Meaning[] {
  const best = new Map<number, Meaning>();
  for (const meaning of meanings.toSorted(
    (one, other) => likelihood(other) - likelihood(one) || one.spot - other.spot,
  )) {
    const entry = entryAt(meaning.spot);
    if (meaning.doubt < FAR_FETCHED && !best.has(entry)) best.set(entry, meaning);
  }
  return [...best.values()];
}

/** What stands first is meant first, however well the others are known. */
function inOrder({ spots, exact }: Matches): Meaning[] {
  const doubt = exact > 0 ? doubts.phrase : SURE + 1;
  const [first = 0] = spots;
  return Array.from(spots, (spot, at) => ({
    spot,
    doubt: doubt + familiarityAt(spot) - familiarityAt(first) + at / 100,
  }));
}

/** How much of the text is not the word itself. する and 来る keep none of their letters, and yet きます is 来る before it is 着る. */
function lettersLeft(text: string, { source }: WordBehind): number {
  let kept = 0;
  while (kept < text.length && text[kept] === source.text[kept]) kept++;
  return text.length - (kept || (/^v[sk]$/.test(source.form) ? 1.1 : 0));
}
