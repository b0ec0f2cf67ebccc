import { randomUUID } from 'node:crypto';
import type { CompiledEntry } from '../../contract/content';
import type { DictionaryHitRecord, LookupAnswer, QueryType } from '../../contract/dictionary';
import { deinflect } from '../../contract/japanese/inflection';
import { foldJapanese, hasKanji, isKana, isKatakana } from '../../contract/japanese/kana';
import { foldRomaji, isRomaji } from '../../contract/japanese/romaji';
import { inBulk, type Db } from '../database/database';
import type { Slice } from '../http/paging';
import { familiarityOf } from './familiarity';
import { digestOf, fillTables } from './fillTables';
import { READY_RESULTS } from './keyIndex';
import { GAP, KEY_RULES, keyKinds, typedTexts, withoutMarks } from './keys';
import { entryAt, joined, nothing, ranked, type KeyRow, type Matches } from './ranking';
import { toSimplified } from './simplified';
import { soundOf, spelledAsHeard } from './sound';
import { spellingDistance } from './spelling';

const LAST_CHARACTER = '\u{10ffff}';
/** Forms that everybody uses: して, した, しない, したい. */
const EVERYDAY_FORM = /([てでただ]|[なた]い|[td][ea]|[nt]ai)$/;
/** In levels of familiarity. */
const MUCH_BETTER_KNOWN = 2.5;
/** The words of N4 and N5. */
const BEGINNERS_LEVEL = 4;
const CHINESE_CHARACTERS = /^\p{Script=Han}+$/u;

/** The entries, and all the ways that lead to them. */
export class Dictionary {
  readonly #keysFrom;
  readonly #crowd;
  readonly #hitAt;
  readonly #firstHit;
  readonly #record;
  readonly #digest;
  readonly #spotsUnder;
  readonly #spotsHeardAs;
  readonly #patterns;
  readonly #beginning;
  readonly #bestMeant;
  readonly #listeners: (() => void)[] = [];

  constructor(private readonly db: Db) {
    this.#keysFrom = db.prepare<[QueryType, string, string], KeyRow>(
      'SELECT text, kind, spot FROM dictionary_key WHERE language = ? AND text >= ? AND text < ?',
    );
    this.#crowd = db.prepare<[QueryType, string], { total: number; exact: number; spots: Buffer }>(
      'SELECT total, exact, spots FROM dictionary_crowd WHERE language = ? AND text = ?',
    );
    this.#hitAt = db.prepare<[number], string>('SELECT hit FROM dictionary_part WHERE spot = ?').pluck();
    this.#firstHit = db
      .prepare<[number], string>('SELECT hit FROM dictionary_part WHERE entry_id = ? ORDER BY spot LIMIT 1')
      .pluck();
    this.#record = db.prepare<[number], string>('SELECT record FROM dictionary_entry WHERE id = ?').pluck();
    this.#digest = db.prepare<[number], string>('SELECT digest FROM dictionary_entry WHERE id = ?').pluck();
    this.#spotsUnder = db
      .prepare<[string, number], number>(
        `SELECT spot FROM dictionary_key WHERE language = 'jp' AND text = ? AND kind = ? ORDER BY spot`,
      )
      .pluck();
    this.#spotsHeardAs = db
      .prepare<[string], number>("SELECT spot FROM dictionary_key WHERE language = 'sound' AND text = ? ORDER BY spot")
      .pluck();
    this.#patterns = db.prepare<[], Pick<KeyRow, 'text' | 'spot'>>(
      "SELECT text, min(spot) AS spot FROM dictionary_key WHERE language = 'pattern' GROUP BY text ORDER BY length(text) DESC",
    );
    this.#beginning = db
      .prepare<[string, string], number>(
        `SELECT spot FROM dictionary_key WHERE language = 'jp' AND text >= ? AND text < ? AND kind < ${keyKinds.inside} LIMIT 1`,
      )
      .pluck();
    this.#bestMeant = db
      .prepare<[string], number>(
        `SELECT spot FROM dictionary_key WHERE language = 'zh' AND text = ? AND kind < ${keyKinds.inside} ORDER BY kind, spot LIMIT 1`,
      )
      .pluck();
  }

  /** The listener runs in the transaction that has put other entries in place. */
  onReplaced(listener: () => void): void {
    this.#listeners.push(listener);
  }

  /** The entries that have this whole text as a key of one kind, the commonest first. Each is read only when it is asked for. */
  *keyed(kind: 'written' | 'kana' | 'inflected', text: string): Generator<DictionaryHitRecord> {
    for (const spot of this.#spotsUnder.all(foldJapanese(text), keyKinds[kind])) yield this.#hit(spot);
  }

  /** The entries that a learner may hear as this kana text, the commonest first. */
  soundingLike(kana: string): DictionaryHitRecord[] {
    return this.#spotsHeardAs.all(soundOf(kana)).map((spot) => this.#hit(spot));
  }

  /** The patterns whose gaps are filled in this text: ば〜ほど in 読めば読むほど, 越〜越 in 越早越好. The longest come first. */
  patternsIn(typed: string): DictionaryHitRecord[] {
    const text = foldJapanese(typed);
    const texts = [text, toSimplified(text), ...deinflect(text)];
    const all = texts.join('\n');
    const found = this.#patterns.all().filter(({ text: pattern }) => {
      if (!pattern.split(GAP).every((piece) => all.includes(piece))) return false;
      const filling = fillingOf(pattern);
      return texts.some((one) => filling.test(one));
    });
    return found.map(({ spot }) => this.#hit(spot));
  }

  /** Whether more letters may make a word of it. */
  isBeginning(typed: string): boolean {
    const text = foldJapanese(typed);
    return this.#beginning.get(text, text + LAST_CHARACTER) !== undefined;
  }

  lookUp(languages: QueryType[], typed: string, { limit, offset }: Slice): LookupAnswer {
    const shown = languages.length === 1 ? offset + limit : Infinity;
    const isChinese = languages.includes('jp') && this.#isRatherChinese(typed);
    const found = languages.map((language) => this.#find(language, typed, shown));
    const { spots, total, exact } = found.length === 1 ? found[0]! : joined(isChinese ? found.reverse() : found);
    return {
      list: [...spots.subarray(offset, offset + limit)].map((spot) => this.#hit(spot)),
      total,
      has_exact_match: exact > 0,
      chinese_first: isChinese,
    };
  }

  /**
   * 写 is a Chinese word and only the beginning of Japanese ones. 便宜 is one in both languages: who types it means the better known of 安い
   * and 便宜【べんぎ】. But 汽車 is written as no Chinese keyboard writes it.
   */
  #isRatherChinese(typed: string): boolean {
    const text = foldJapanese(withoutMarks(typed));
    if (!CHINESE_CHARACTERS.test(text)) return false;
    const inChinese = toSimplified(text);
    const meant = this.#bestMeant.get(inChinese);
    if (meant === undefined) return false;
    const [written] = this.#spotsUnder.all(text, keyKinds.written);
    // 携帯 is another spelling of 携帯電話.
    if (text !== inChinese) return written === undefined && this.#spotsUnder.all(text, keyKinds.inflected).length === 0;
    return written === undefined || this.#hit(meant).jlpt_level > this.#hit(written).jlpt_level;
  }

  /** All entries that stand for a text, the likeliest first. */
  allExactly(language: QueryType, typed: string): DictionaryHitRecord[] {
    const { exact, spots } = this.#find(language, typed, READY_RESULTS);
    return [...spots.subarray(0, exact)].map((spot) => this.#hit(spot));
  }

  /** The entry that stands for a text, or nothing. */
  exactly(language: QueryType, typed: string): DictionaryHitRecord | undefined {
    const { exact, spots } = this.#find(language, typed, 1);
    return exact > 0 ? this.#hit(spots[0]!) : undefined;
  }

  /** The entry that stands for a text in the language that it rather is. */
  meantBy(languages: QueryType[], typed: string): DictionaryHitRecord | undefined {
    const isChinese = languages.includes('jp') && this.#isRatherChinese(typed);
    for (const language of isChinese ? languages.toReversed() : languages) {
      const word = this.exactly(language, typed);
      if (word) return word;
    }
    return undefined;
  }

  /** One of several entries that are written alike. */
  named(headword: string, kana: string): DictionaryHitRecord | undefined {
    const alike = this.lookUp(['jp'], headword, { limit: READY_RESULTS, offset: 0 }).list;
    return alike.find((hit) => hit.headword === headword && hit.kana === kana);
  }

  /** An entry as a list shows it. */
  hitOf(entryId: number): DictionaryHitRecord | undefined {
    const hit = this.#firstHit.get(entryId);
    return hit === undefined ? undefined : (JSON.parse(hit) as DictionaryHitRecord);
  }

  /** Every part of speech of every entry; the first part of an entry comes before its others. */
  allHits(): DictionaryHitRecord[] {
    const hits = this.db.prepare<[], string>('SELECT hit FROM dictionary_part ORDER BY spot').pluck().all();
    return hits.map((hit) => JSON.parse(hit) as DictionaryHitRecord);
  }

  entry(id: number): CompiledEntry | undefined {
    const record = this.#record.get(id);
    return record === undefined ? undefined : (JSON.parse(record) as CompiledEntry);
  }

  /** A text that changes only when the entry does. */
  revisionOf(id: number): string | undefined {
    return this.#digest.get(id);
  }

  /** As `revisionOf`, for all entries together. */
  revision(): string {
    return this.db.prepare<[], string>('SELECT digest FROM dictionary_file').pluck().get() ?? '';
  }

  #hit = (spot: number): DictionaryHitRecord => JSON.parse(this.#hitAt.get(spot)!) as DictionaryHitRecord;

  /** As many matches as shall be shown, or more. */
  #find(language: QueryType, typed: string, shown: number): Matches {
    const texts = typedTexts(language, typed);
    let within = nothing;
    for (const text of texts) {
      const matches = this.#startingWith(language, text, shown);
      if (matches.total === 0) continue;
      // どこで stands in トイレはどこですか, but is どこ.
      if (matches.exact === 0 && language === 'jp' && !this.isBeginning(text)) {
        within = matches;
        break;
      }
      const sorted = isKatakana(typed) ? this.#loanwordsFirst(matches) : this.#verbFirst(text, matches);
      return language === 'jp' ? this.#withHeard(typed, sorted) : sorted;
    }
    const [first = ''] = texts;
    const forms = language === 'jp' && !isKatakana(typed) ? this.#uninflected(first) : nothing;
    return forms.total > 0 ? joined([forms, within]) : within;
  }

  /** Kana are looked up without regard to their kind, but who types ベット wants ベッド and not 別途【べっと】. */
  #loanwordsFirst({ spots, total, exact }: Matches): Matches {
    const isLoanword = (spot: number): boolean => isKatakana(this.#hit(spot).headword);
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
    const fits = (spot: number): boolean => !isLoanword || isKatakana(this.#hit(spot).kana);
    const whole = spots.subarray(0, exact).filter(fits);
    // Spots are in the order of familiarity. In romaji long vowels are left out as often as not.
    const ahead = isRomaji(typed) ? 0 : MUCH_BETTER_KNOWN;
    const least = whole.length > 0 ? this.#familiarityAt(Math.min(...whole)) + ahead : 0;
    const slips = (spot: number): number => {
      const { kana, romaji } = this.#hit(spot);
      return spellingDistance(spelledAsHeard(isRomaji(typed) ? romaji : kana), spelledAsHeard(typed));
    };
    return this.#spotsHeardAs
      .all(soundOf(typed))
      .filter((spot) => fits(spot) && !this.#begins(spot, typed) && slips(spot) <= 1)
      .filter((spot) =>
        exact > 0 ? this.#familiarityAt(spot) >= least : this.#hit(spot).jlpt_level >= BEGINNERS_LEVEL,
      )
      .sort((one, other) => slips(one) - slips(other));
  }

  /** Whether the word is read as typed, or goes on so. */
  #begins(spot: number, typed: string): boolean {
    const { kana, romaji } = this.#hit(spot);
    return isRomaji(typed)
      ? foldRomaji(romaji).startsWith(foldRomaji(typed))
      : foldJapanese(kana).startsWith(foldJapanese(typed));
  }

  #familiarityAt = (spot: number): number => familiarityOf(this.entry(this.#hit(spot).id)!);

  /** したい is する before it is 死体, but いたい is 痛い before it is いる. */
  #verbFirst(text: string, matches: Matches): Matches {
    const [first] = matches.spots;
    const [form] = EVERYDAY_FORM.test(text) ? this.#spotsUnder.all(text, keyKinds.inflected) : [];
    if (matches.exact === 0 || first === undefined || form === undefined) return matches;
    const [word, verb] = [first, form].map((spot) => this.#hit(spot)) as [DictionaryHitRecord, DictionaryHitRecord];
    // かえって and みたい are written so.
    const isWrittenSo = !hasKanji(word.headword) && !isKatakana(word.headword);
    if (isWrittenSo || hasKanji(text) || verb.pos !== '动词') return matches;
    const [knownWord, knownVerb] = [first, form].map(this.#familiarityAt) as [number, number];
    if (knownVerb - knownWord < MUCH_BETTER_KNOWN) return matches;
    const others = matches.spots.filter((spot) => entryAt(spot) !== entryAt(form));
    return { ...matches, spots: Uint32Array.from([form, ...others]) };
  }

  #startingWith(language: QueryType, text: string, shown: number): Matches {
    if (text === '') return nothing;
    return (
      this.#ready(language, text, shown) ?? ranked(this.#keysFrom.all(language, text, text + LAST_CHARACTER), text)
    );
  }

  /** 食べたくなかった → 食べる: forms that stand in no table. */
  #uninflected(text: string): Matches {
    const whole = deinflect(text).map((word) => {
      const { spots, exact } = this.#startingWith('jp', word, READY_RESULTS);
      const fitting = spots.subarray(0, exact).filter((spot) => canBecome(text, word, this.#hit(spot)));
      return { spots: fitting, total: fitting.length, exact: fitting.length };
    });
    return joined(whole);
  }

  #ready(language: QueryType, text: string, shown: number): Matches | undefined {
    const crowd = this.#crowd.get(language, text);
    if (!crowd || shown > READY_RESULTS) return undefined;
    // Copied, for numbers of four bytes must begin at a multiple of four.
    return { ...crowd, spots: new Uint32Array(new Uint8Array(crowd.spots).buffer) };
  }

  /**
   * Takes in the compiled dictionary, unless this version of it is here: it is too large to be read at every start. Nor is it taken in when only its
   * date has changed, for no other request is answered meanwhile.
   */
  update(fileVersion: string, read: () => Buffer[]): void {
    const version = `${KEY_RULES} ${fileVersion}`;
    if (version === this.db.prepare('SELECT version FROM dictionary_file').pluck().get()) return;
    const records = read();
    const digest = digestOf(Buffer.concat([Buffer.from(`${KEY_RULES}`), ...records]));
    if (digest !== this.revision()) this.#takeIn(records, digest);
    this.db.prepare('UPDATE dictionary_file SET version = ?').run(version);
  }

  /** Puts these entries in place of all that were here. */
  replace(entries: CompiledEntry[]): void {
    this.#takeIn(
      entries.map((entry) => Buffer.from(JSON.stringify(entry))),
      randomUUID(),
    );
  }

  #takeIn(records: Buffer[], digest: string): void {
    inBulk(this.db, () => {
      fillTables(this.db, records, digest);
      for (const listener of this.#listeners) listener();
    });
  }
}

/** しなきゃ comes from しない, and that from する, not from 市内【しない】: a noun keeps its own ending, and なければ, ないと or て never follow it. */
export const canBecome = (text: string, word: string, { pos }: DictionaryHitRecord): boolean =>
  /动词|形容词|惯用语/.test(pos) ||
  word.endsWith('する') ||
  (text.startsWith(word) && !/^[とて]/.test(text.slice(word.length)));

/** Matches texts with a few words in each gap, or none. お and ご stand before a word, never within one. */
const fillingOf = (pattern: string): RegExp =>
  new RegExp(`${/^[おご]〜/.test(pattern) ? '^' : ''}${pattern.replaceAll(GAP, '[^\\p{P}\\s]{0,8}')}`, 'u');
