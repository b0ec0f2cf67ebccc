import { deinflect } from '../../contract/japanese/inflection';
import { foldJapanese, hasKanji, isKana } from '../../contract/japanese/kana';
import { withNumbersInKanji } from '../../contract/japanese/kanjiNumber';
import { isRomaji, romajiToKana } from '../../contract/japanese/romaji';
import { countersIn } from './counted';
import { PARTICLES } from './halfInKana';
import { keyKinds, typedTexts } from './keys';
import type { KeyTable } from './keyTable';
import { joined, matchesOf, nothing, type Matches } from './ranking';

/** They say little themselves: who types 都合が悪い asks for 都合. */
const SAYS_LITTLE = /^(する|なる|ある|ない|いる|いい|悪い|できる|やる|くださる)$/;

/** Who types 乗り換えはどこですか asks for 乗り換え; どこ is no form of どく. */
const ASKS_ABOUT_IT = /^[はが](?:どこ|どちら|いつ|いくら|だれ|誰|なに|何)(?![もか])/;

/** ビール二本, 大さじ一杯. */
const THING_AND_NUMBER =
  /^(?<thing>[ぁ-ゖー一-鿿]+?)(?<![第約毎\d一二三四五六七八九十百千数何])(?<number>[\d一二三四五六七八九十百千数何]+[^\d]+)$/;

/** Nobody looks up a sentence, and each of its letters costs time. */
const MAX_LENGTH = 20;

const textOf = (typed: string): string => {
  const [text = ''] = typedTexts('jp', typed);
  return isRomaji(typed) ? romajiToKana(text) : text;
};

/** Finds what is no word but made of words: 三本, 傘を差して. */
export class PhraseSearch {
  constructor(private readonly keys: KeyTable) {}

  /** The counter of a number, in the sense that it has there. */
  counted(typed: string): Matches {
    // 10日 is 十日【とおか】.
    const text = withNumbersInKanji(textOf(typed));
    if (text.length > MAX_LENGTH) return nothing;
    const { thing = '', number = '' } = THING_AND_NUMBER.exec(text)?.groups ?? {};
    const things = thing === '' ? [] : this.#words(thing);
    if (things.length > 0) return joined([matchesOf(things), this.#countedAs(number)]);
    return isKana(text) ? this.#countedAloud(text) : this.#countedAs(text);
  }

  /** The counter for a Chinese number: 階 for 五楼, 人【にん】 for 三个人. */
  measured(typed: string): Matches {
    const [text = ''] = typedTexts('zh', typed);
    const measures = countersIn(text.replace(/^两/, '二').replace(/^几/, '何')).filter(
      ({ rest }) => rest === '' || this.keys.bestMeant(rest) !== undefined,
    );
    for (const { counter } of measures) {
      const spots = this.keys.measures(counter);
      if (spots.length > 0) return matchesOf(spots);
    }
    return nothing;
  }

  /** Whether いっこ is 一個 is heard from its number. */
  countedSurely(typed: string): Matches {
    const text = textOf(typed);
    return text.includes('っ') && isKana(text) ? this.#countedAloud(text, true) : nothing;
  }

  #countedAs(text: string): Matches {
    let counterAlone = nothing;
    for (const { counter, rest } of countersIn(text)) {
      // 二人 is a word, 五人 is not.
      const word = this.keys
        .under(text.slice(0, text.length - rest.length), keyKinds.written)
        .filter((spot) => !this.#isPredicate(spot));
      const counted = word.length > 0 ? word : this.#counters(counter);
      if (rest === '') {
        // 五連勝.
        const others = counted.length > 0 ? counted : this.#words(counter, true);
        if (others.length > 0) return matchesOf(others);
        continue;
      }
      if (counted.length === 0) continue;
      const suffixes = this.#counters(rest);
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
      const counters = this.keys.counters(counter).filter(({ kind }) => kind < keyKinds.suffix || counter.length > 2);
      const others = rest === '' || isWhole ? [] : this.#words(rest);
      if (counters.length === 0 || (rest !== '' && others.length === 0)) continue;
      return matchesOf([...counters.map(({ spot }) => spot), ...others]);
    }
    return nothing;
  }

  #counters = (text: string): number[] => this.keys.counters(text).map(({ spot }) => spot);

  /** A noun and what is said of it: the verb in the sense that it has there, else both. */
  together(typed: string): Matches {
    const text = textOf(typed);
    if (text.length > MAX_LENGTH || !/[ぁ-ゖ]/.test(text)) return nothing;
    for (let end = text.length - 2; end > 0; end--) {
      const noun = text.slice(0, end);
      const [named] = isKana(noun) && noun.length < 2 ? [] : this.#words(noun);
      if (named === undefined) continue;
      const behind = text.slice(end);
      if (ASKS_ABOUT_IT.test(behind)) return { ...matchesOf([named]), exact: 0 };
      const isMarked = PARTICLES.includes(behind.charAt(0));
      const said = isMarked ? this.#predicates(behind.slice(1)) : [];
      // 電話かけて, ちゃんと食べて: in speech the particle is left out as often as not.
      const isParted = !isKana(noun) || hasKanji(behind.charAt(0));
      const spots = said.length > 0 || !isParted || behind.length < 3 ? said : this.#predicates(behind);
      if (spots.length === 0) continue;
      const particles = said.length > 0 ? [behind.charAt(0)] : ['が', 'を', 'に'];
      const known = spots.flatMap((spot) =>
        particles.flatMap((particle) =>
          this.keys.whole(`${noun}${particle}${foldJapanese(this.keys.hit(spot).kana)}`).map((key) => key.spot),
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
  #words(text: string, isWrittenSo = false): number[] {
    const keys = this.keys
      .whole(text)
      .filter(({ kind }) => !isWrittenSo || kind === keyKinds.written || kind === keyKinds.inflected);
    // Other spellings stand among the inflected forms.
    return keys.flatMap(({ kind, spot }) =>
      kind <= keyKinds.kana || (kind === keyKinds.inflected && !this.#isPredicate(spot)) ? spot : [],
    );
  }

  #isPredicate = (spot: number): boolean => /动词|形容/.test(this.keys.hit(spot).pos);

  /** The verb or adjective that a text is or comes from, and all that sound like it. */
  #predicates(text: string): number[] {
    if (text.length < 2) return [];
    const spots = [text, ...deinflect(text)].flatMap((word) =>
      this.keys.whole(word).flatMap(({ kind, spot }) => {
        const isWord = kind < keyKinds.phrase && (this.#isPredicate(spot) || word.endsWith('する'));
        return isWord ? spot : [];
      }),
    );
    const kanaAt = (spot: number): string => this.keys.hit(spot).kana;
    return spots.filter((spot) => kanaAt(spot) === kanaAt(spots[0]!));
  }
}
