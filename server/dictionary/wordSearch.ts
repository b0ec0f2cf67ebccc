import type { DictionaryHitRecord, QueryType } from '../../contract/dictionary';
import { deinflect } from '../../contract/japanese/inflection';
import { foldJapanese, hasKanji, isKana, isKatakana } from '../../contract/japanese/kana';
import { foldRomaji, isRomaji, romajiToKana } from '../../contract/japanese/romaji';
import { withoutStress, writtenOut } from '../../contract/japanese/spoken';
import { READY_RESULTS } from './keyIndex';
import { keyKinds, typedTexts } from './keys';
import type { KeyTable } from './keyTable';
import { joined, matchesOf, nothing, type Matches } from './ranking';
import { soundOf, spelledAsHeard, withoutLength } from './sound';
import { spellingDistance } from './spelling';
import { entryAt, isSaying } from './spots';

/** Forms that everybody uses: して, した, しない, したい. */
const EVERYDAY_FORM = /([てでただ]|[なた]い|[td][ea]|[nt]ai)$/;
/** In levels of familiarity. */
const MUCH_BETTER_KNOWN = 2.5;
/** The words of N4 and N5. */
const BEGINNERS_LEVEL = 4;

/** Finds the words that a typed text is, begins or stands in, the likeliest first. */
export class WordSearch {
  constructor(
    private readonly keys: KeyTable,
    private readonly familiarityAt: (spot: number) => number,
  ) {}

  /** What has the text as it was typed. As many matches as shall be shown, or more. */
  asTyped(language: QueryType, typed: string, shown: number): Matches {
    let within = nothing;
    for (const text of typedTexts(language, typed)) {
      const matches = this.keys.startingWith(language, text, shown);
      if (matches.total === 0) continue;
      if (language === 'zh') {
        // 太贵 stands in a remark on 手が出ない, but who types it wants 贵.
        if (matches.exact > 0)
          return within.total > 0 && matches.total <= READY_RESULTS ? joined([matches, within]) : matches;
        if (this.keys.isBeginning(text, 'zh')) return matches;
        if (within.total === 0) within = matches;
        continue;
      }
      // どこで stands in トイレはどこですか, but is どこ.
      if (matches.exact === 0 && !this.keys.isBeginning(text)) return matches;
      const sorted = isKatakana(typed) ? this.#loanwordsFirst(matches) : this.#verbFirst(text, matches);
      return this.#withHeard(typed, this.#knownWordFirst(text, sorted));
    }
    return within;
  }

  /** どっか → どこか. */
  contracted = (typed: string): Matches => this.#named(writtenOut(saidIn(typed)));

  /** What somebody may have typed as people say it, or changed: すげえ is 凄い, とっても is とても and 食べたくなかった is 食べる. */
  asSaid(typed: string): Matches {
    const said = saidIn(typed);
    if (said.length < 2) return nothing;
    const usual = writtenOut(said);
    const found = joined([this.#named(usual), this.#uninflected([...usual, said])]);
    const plain = withoutStress(said);
    const stressed = this.#named(plain);
    // とっても is とても before it is 取っても, but わりぃ is 悪い before it is 割【わり】.
    if (stressed.total > 0 || found.total > 0) return joined(usual.length > 0 ? [found, stressed] : [stressed, found]);
    const forms = this.#uninflected(plain);
    return forms.total > 0 ? forms : this.#lengthened(said);
  }

  /** The words that are written or read so. Other spellings stand among the inflected forms. */
  #named(texts: string[]): Matches {
    const keys = texts.flatMap((text) => this.keys.whole(text));
    return matchesOf(
      keys.flatMap(({ kind, spot }) =>
        kind <= keyKinds.kana || (kind === keyKinds.inflected && !changes(this.keys.hit(spot))) ? spot : [],
      ),
    );
  }

  /** だいじょぶ → 大丈夫. */
  #lengthened(kana: string): Matches {
    if (!isKana(kana) || kana.length < 3) return nothing;
    const short = withoutLength(kana);
    const words = this.keys.heardAs(soundOf(kana)).filter((spot) => withoutLength(this.keys.hit(spot).kana) === short);
    return matchesOf(words);
  }

  /** 食べたくなかった → 食べる. What the first of the texts that is a form comes from. */
  #uninflected(texts: string[]): Matches {
    for (const text of texts) {
      const spots = deinflect(text).flatMap((word) => {
        const keys = this.keys.whole(word).map(({ spot }) => spot);
        return keys.filter((spot) => isSaying(spot) || canBecome(text, word, this.keys.hit(spot)));
      });
      if (spots.length > 0) return matchesOf(spots);
    }
    return nothing;
  }

  /** Kana are looked up without regard to their kind, but who types ベット wants ベッド and not 別途【べっと】. */
  #loanwordsFirst({ spots, total, exact }: Matches): Matches {
    const isLoanword = (spot: number): boolean => isKatakana(this.keys.hit(spot).headword);
    const whole = [...spots.subarray(0, exact)];
    const others = whole.filter((spot) => !isLoanword(spot));
    const sorted = [...whole.filter(isLoanword), ...others, ...spots.subarray(exact)];
    return { spots: Uint32Array.from(sorted), total, exact };
  }

  /**
   * こうり is 小売 and ざし the beginning of 座敷, but who types them may have heard 氷 and 雑誌: well-known words that come before those which
   * merely have the text within.
   */
  #withHeard(typed: string, found: Matches): Matches {
    // Of a crowd only the first ones are at hand.
    if (found.total > READY_RESULTS || typed.length < 2 || !(isKana(typed) || isRomaji(typed))) return found;
    const heard = this.#heardInstead(typed, found);
    if (heard.length === 0) return found;
    const place = found.exact || Math.max(1, found.spots.findLastIndex((spot) => this.#begins(spot, typed)) + 1);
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
    const least = whole.length > 0 ? this.familiarityAt(Math.min(...whole)) + ahead : 0;
    const slips = (spot: number): number => {
      const { kana, romaji } = this.keys.hit(spot);
      return spellingDistance(spelledAsHeard(isRomaji(typed) ? romaji : kana), spelledAsHeard(typed));
    };
    return this.keys
      .heardAs(soundOf(typed))
      .filter((spot) => fits(spot) && !this.#begins(spot, typed) && slips(spot) <= 1)
      .filter((spot) =>
        exact > 0 ? this.familiarityAt(spot) >= least : this.keys.hit(spot).jlpt_level >= BEGINNERS_LEVEL,
      )
      .sort((one, other) => slips(one) - slips(other));
  }

  /** Whether the word is read as typed, or goes on so. */
  #begins(spot: number, typed: string): boolean {
    const { kana, romaji } = this.keys.hit(spot);
    return isRomaji(typed)
      ? foldRomaji(romaji).startsWith(foldRomaji(typed))
      : foldJapanese(kana).startsWith(foldJapanese(typed));
  }

  /** 歩 alone is 歩く before it is the counter 歩【ほ】. */
  #knownWordFirst(text: string, matches: Matches): Matches {
    const { spots, total, exact } = matches;
    const [first, next] = [spots[0], spots[exact]];
    if (text.length > 1 || !hasKanji(text) || exact === 0 || first === undefined || next === undefined) return matches;
    if (this.keys.hit(first).pos !== '量词') return matches;
    if (this.familiarityAt(next) - this.familiarityAt(first) < MUCH_BETTER_KNOWN) return matches;
    return { spots: Uint32Array.from([next, ...spots.filter((spot) => spot !== next)]), total, exact: exact + 1 };
  }

  /** したい is する before it is 死体, but いたい is 痛い before it is いる. */
  #verbFirst(text: string, matches: Matches): Matches {
    const [first] = matches.spots;
    const [form] = EVERYDAY_FORM.test(text) ? this.keys.under(text, keyKinds.inflected) : [];
    if (matches.exact === 0 || first === undefined || form === undefined) return matches;
    const [word, verb] = [first, form].map((spot) => this.keys.hit(spot)) as [DictionaryHitRecord, DictionaryHitRecord];
    // かえって and みたい are written so.
    const isWrittenSo = !hasKanji(word.headword) && !isKatakana(word.headword);
    if (isWrittenSo || hasKanji(text) || verb.pos !== '动词') return matches;
    const [knownWord, knownVerb] = [first, form].map(this.familiarityAt) as [number, number];
    if (knownVerb - knownWord < MUCH_BETTER_KNOWN) return matches;
    const others = matches.spots.filter((spot) => entryAt(spot) !== entryAt(form));
    return { ...matches, spots: Uint32Array.from([form, ...others]) };
  }
}

/** The text with its romaji in kana; nothing of a loanword, which has no forms. */
function saidIn(typed: string): string {
  const [text = ''] = typedTexts('jp', typed);
  const said = isRomaji(typed) ? romajiToKana(text) : text;
  return !isKatakana(typed) && /[ぁ-ゖ]/.test(said) ? said : '';
}

const changes = ({ pos }: DictionaryHitRecord): boolean => /^(助?动词|形容词)$/.test(pos);

/** しなきゃ comes from しない, and that from する, not from 市内【しない】: a noun keeps its own ending, and なければ, ないと or て never follow it. */
export const canBecome = (text: string, word: string, hit: DictionaryHitRecord): boolean =>
  changes(hit) ||
  hit.pos === '惯用语' ||
  word.endsWith('する') ||
  // なのに has nothing to do with 名【な】.
  (text.startsWith(word) &&
    (word.length > 1 || hasKanji(word)) &&
    !/^([とて]|[さしのわぞぜ]$)/.test(text.slice(word.length)));
