import { deinflect } from '../../contract/japanese/deinflection';
import { foldJapanese, hasKanji, isKana } from '../../contract/japanese/kana';
import { withNumbersInKanji } from '../../contract/japanese/kanjiNumber';
import { countersIn } from './counted';
import { PARTICLES } from './halfInKana';
import { keyKinds } from './keys';
import type { KeyTable, WholeKey } from './keyTable';
import { joined, matchesOf, nothing, type Matches } from './ranking';
import { familiarityAt } from './spots';
import { wordsBehind } from './wordsBehind';

/** They say little themselves: who types 都合が悪い asks for 都合. */
const SAYS_LITTLE = /^(する|なる|ある|ない|いる|いい|悪い|できる|やる|くださる)$/;

/** Who types 乗り換えはどこですか asks for 乗り換え; どこ is no form of どく. */
const ASKS_ABOUT_IT = /^[はが](?:どこ|どちら|いつ|いくら|だれ|誰|なに|何)(?![もか])/;

/** ビール二本, 大さじ一杯. */
const THING_AND_NUMBER =
  /^(?<thing>[ぁ-ゖー一-鿿]+?)(?<![第約毎\d一二三四五六七八九十百千数何])(?<number>[\d一二三四五六七八九十百千数何]+[^\d]+)$/;

/** Nobody looks up a sentence, and each of its letters costs time. */
const MAX_LENGTH = 20;

/** Finds what is no word but made of words: 三本, 傘を差して. Takes folded texts in kana and kanji. */
export class PhraseSearch {
  constructor(private readonly keys: KeyTable) {}

  /** The counter of a written number, in the sense that it has there, and that of いっこ, whose number is heard from its っ. */
  counted(typed: string): Matches {
    if (typed.length > MAX_LENGTH) return nothing;
    if (isKana(typed)) return typed.includes('っ') ? this.#countedAloud(typed, true) : nothing;
    // 10日 is 十日【とおか】.
    const text = withNumbersInKanji(typed);
    const { thing = '', number = '' } = THING_AND_NUMBER.exec(text)?.groups ?? {};
    const things = thing === '' ? [] : this.#words(thing);
    return things.length > 0 ? joined([matchesOf(things), this.#countedAs(number)]) : this.#countedAs(text);
  }

  /** さんぼん may be any word, but if it is none it is 三本. */
  perhapsCounted = (typed: string, isWhole = false): Matches =>
    typed.length <= MAX_LENGTH && isKana(typed) ? this.#countedAloud(typed, isWhole) : nothing;

  #countedAs(text: string): Matches {
    let counterAlone = nothing;
    for (const { counter, rest } of countersIn(text)) {
      // 二人 is a word, 五人 is not.
      const number = text.slice(0, text.length - rest.length);
      const word = this.keys.whole(number).filter((key) => key.kind === keyKinds.written && !isPredicate(key));
      // 何しに is no 何氏.
      const isOneKana = /^[ぁ-ゖ]$/.test(counter);
      const counters = this.keys.counters(counter).filter(({ kind }) => !isOneKana || kind < keyKinds.suffix);
      const counted = spotsOf(word.length > 0 ? word : counters);
      if (rest === '') {
        // 五連勝.
        const others = counted.length > 0 ? counted : this.#words(counter, true);
        if (others.length > 0) return matchesOf(others);
        continue;
      }
      if (counted.length === 0) continue;
      const suffixes = this.#counters(rest);
      // 三本です.
      if (suffixes.length === 0 && deinflect(text).some((source) => source.text === number)) return matchesOf(counted);
      const words = suffixes.length > 0 ? suffixes : this.#words(rest, isKana(rest));
      // 二時間三十分.
      const others = words.length > 0 || isKana(rest) ? words : [...this.#countedAs(rest).spots];
      // 五人乗り.
      if (hasKanji(counter) && /[ぁ-ゖ]$/.test(rest) && counterAlone.total === 0)
        counterAlone = { ...matchesOf(counted), exact: 0 };
      if (others.length === 0) continue;
      // Of 二人とも one asks what とも means, of 四時半 what 時 does.
      return matchesOf(isKana(rest) && rest.length > 1 ? [...others, ...counted] : [...counted, ...others]);
    }
    return counterAlone;
  }

  /** In kana a short suffix may be anything: さんかい is 三回, not 三界. */
  #countedAloud(text: string, isWhole = false): Matches {
    for (const { counter, rest } of countersIn(text)) {
      if (isWhole && rest !== '') continue;
      const counters = this.keys.counters(counter).filter(({ kind }) => kind < keyKinds.suffix || counter.length > 2);
      const others = rest === '' ? [] : this.#words(rest);
      if (counters.length === 0 || (rest !== '' && others.length === 0)) continue;
      return matchesOf([...spotsOf(counters), ...others]);
    }
    return nothing;
  }

  #counters = (text: string): number[] => spotsOf(this.keys.counters(text));

  /** A noun and what is said of it: the verb in the sense that it has there, else both. */
  together(text: string): Matches {
    if (text.length > MAX_LENGTH || !/[ぁ-ゖ]/.test(text)) return nothing;
    for (let end = text.length - 2; end > 0; end--) {
      const noun = text.slice(0, end);
      const [named] = isKana(noun) && noun.length < 2 ? [] : this.#words(noun);
      if (named === undefined) continue;
      const behind = text.slice(end);
      if (ASKS_ABOUT_IT.test(behind)) return { ...matchesOf([named]), exact: 0 };
      const isMarked = PARTICLES.includes(behind.charAt(0));
      const said = isMarked ? this.#predicates(behind.slice(1)) : [];
      // 電話かけて, ちゃんと食べて: in speech the particle is left out as often as not. ゆっくりはなして is 話す before it is 成す.
      const bare = behind.length < 3 ? [] : this.#predicates(behind);
      const isBare = bare.length > 0 && (said.length === 0 || familiarityAt(bare[0]!) > familiarityAt(said[0]!));
      const spots = isBare ? bare : said;
      if (spots.length === 0) continue;
      const particles = isBare ? ['が', 'を', 'に'] : [behind.charAt(0)];
      const known = spots.flatMap((spot) =>
        particles.flatMap((particle) =>
          spotsOf(this.keys.whole(`${noun}${particle}${foldJapanese(this.keys.hit(spot).kana)}`)),
        ),
      );
      if (known.length > 0) return matchesOf(known);
      const predicates = matchesOf(spots);
      // Of 嘘をつく only 嘘 is sure: it is neither 着く nor 就く.
      const isUnclear = predicates.total > 1 && isKana(behind);
      const nounFirst = isUnclear || SAYS_LITTLE.test(this.keys.hit(spots[0]!).headword);
      return { ...matchesOf(nounFirst ? [named, ...spots] : [...spots, named]), exact: 0 };
    }
    return nothing;
  }

  /** Nouns and the like that are written so, or, unless it must be, read so. */
  #words = (text: string, isWrittenSo = false): number[] =>
    spotsOf(
      this.keys
        .whole(text)
        .filter((key) =>
          isWrittenSo
            ? key.kind === keyKinds.written || key.kind === keyKinds.spelling
            : key.kind <= keyKinds.kana || (key.kind === keyKinds.spelling && !isPredicate(key)),
        ),
    );

  /** The verb or adjective that a text is or comes from, and all that sound like it. */
  #predicates(text: string): number[] {
    if (text.length < 2) return [];
    const changed = wordsBehind(this.keys, text);
    const words = [
      ...this.keys.whole(text),
      ...changed.sort(
        (one, other) => one.source.doubt - other.source.doubt || familiarityAt(other.spot) - familiarityAt(one.spot),
      ),
    ];
    const spots = spotsOf(
      // 勉強 itself is none, but 勉強する is.
      words.filter(
        (key) =>
          key.kind < keyKinds.inflected &&
          (isPredicate(key) || (key.inflection === 'ns' && key.kind === keyKinds.spelling)),
      ),
    );
    const kanaAt = (spot: number): string => this.keys.hit(spot).kana;
    return spots.filter((spot) => kanaAt(spot) === kanaAt(spots[0]!));
  }
}

const spotsOf = (keys: { spot: number }[]): number[] => keys.map(({ spot }) => spot);

const isPredicate = ({ inflection }: WholeKey): boolean => /^(v|i$|na)/.test(inflection);
