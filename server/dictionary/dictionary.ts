import { randomUUID } from 'node:crypto';
import type { CompiledEntry } from '../../contract/content';
import type { DictionaryHitRecord, LookupAnswer, QueryType } from '../../contract/dictionary';
import { deinflect } from '../../contract/japanese/deinflection';
import { foldJapanese } from '../../contract/japanese/kana';
import { inBulk, type Db } from '../database/database';
import type { Slice } from '../http/paging';
import { withAnsweringSense } from './answeringSense';
import { ChineseSearch } from './chineseSearch';
import { digestOf, fillTables } from './fillTables';
import { JapaneseSearch } from './japaneseSearch';
import { READY_RESULTS } from './keyIndex';
import { GAP, KEY_RULES, keyKinds, withoutMarks } from './keys';
import { KeyTable } from './keyTable';
import { joined } from './ranking';
import { toSimplified } from './simplified';
import { soundOf } from './sound';
import { isSaying } from './spots';
import { wordsBehind } from './wordsBehind';

/** Longer than any saying. */
const LONGEST_TEXT = 200;

/** SQL: whether there is an entry with the id in this column. Its parts tell by their index; to find it among the entries, much more would be read. */
export const isEntry = (column: string): string =>
  `EXISTS (SELECT 1 FROM dictionary_part p WHERE p.entry_id = ${column})`;

const CHINESE_CHARACTERS = /^\p{Script=Han}+$/u;

/** The entries, and all the ways that lead to them. */
export class Dictionary {
  readonly #keys;
  readonly #searches;
  readonly #firstHit;
  readonly #record;
  readonly #digest;
  readonly #listeners: (() => void)[] = [];

  constructor(private readonly db: Db) {
    this.#keys = new KeyTable(db);
    this.#searches = { jp: new JapaneseSearch(this.#keys), zh: new ChineseSearch(this.#keys) };
    this.#firstHit = db
      .prepare<[number], string>('SELECT hit FROM dictionary_part WHERE entry_id = ? ORDER BY spot LIMIT 1')
      .pluck();
    this.#record = db.prepare<[number], string>('SELECT record FROM dictionary_entry WHERE id = ?').pluck();
    this.#digest = db.prepare<[number], string>('SELECT digest FROM dictionary_entry WHERE id = ?').pluck();
  }

  /** The listener runs in the transaction that has put other entries in place. */
  onReplaced(listener: () => void): void {
    this.#listeners.push(listener);
  }

  /** The entries that have this whole text as a key of one kind, the commonest first. Each is read only when it is asked for. */
  *keyed(kind: 'written' | 'kana' | 'spelling', text: string): Generator<DictionaryHitRecord> {
    for (const spot of this.#keys.under(foldJapanese(text), keyKinds[kind])) yield this.#keys.hit(spot);
  }

  /** The entries that a text is a form of, written or read so, the nearest first. */
  behind = (kind: 'written' | 'kana', text: string): DictionaryHitRecord[] =>
    wordsBehind(this.#keys, foldJapanese(text)).flatMap((word) =>
      word.kind === keyKinds[kind] ? this.#keys.hit(word.spot) : [],
    );

  /** The entries that a learner may hear as this kana text, the commonest first. */
  soundingLike(kana: string): DictionaryHitRecord[] {
    return this.#keys.heardAs(soundOf(kana)).map(this.#keys.hit);
  }

  /** The patterns whose gaps are filled in this text: ば〜ほど in 読めば読むほど, 越〜越 in 越早越好. The longest come first. */
  patternsIn(typed: string): DictionaryHitRecord[] {
    const text = foldJapanese(typed);
    const sources = deinflect(text).filter(({ doubt }) => doubt === 0);
    const texts = [text, toSimplified(text), ...sources.map((source) => source.text)];
    const all = texts.join('\n');
    const found = this.#keys.patterns().filter(({ text: pattern }) => {
      if (!pattern.split(GAP).every((piece) => all.includes(piece))) return false;
      const filling = fillingOf(pattern);
      return texts.some((one) => filling.test(one));
    });
    return found.map(({ spot }) => this.#keys.hit(spot));
  }

  /** Whether more letters may make a word of it. */
  isBeginning = (typed: string): boolean => this.#keys.isBeginning(foldJapanese(typed));

  lookUp(languages: QueryType[], text: string, { limit, offset }: Slice): LookupAnswer {
    // Whoever pastes a whole page finds nothing, and others shall not wait while it is taken apart.
    const typed = text.slice(0, LONGEST_TEXT);
    const shown = languages.length === 1 ? offset + limit : Infinity;
    const isChinese = languages.includes('jp') && this.#isRatherChinese(typed);
    const found = languages.map((language) => this.#searches[language].find(typed, shown));
    const { spots, total, exact } = found.length === 1 ? found[0]! : joined(isChinese ? found.reverse() : found);
    const list = [...spots.subarray(offset, offset + limit)].map((spot) => this.#keys.hit(spot));
    return {
      list: languages.includes('zh')
        ? list.map((hit, at) => (offset + at < exact ? withAnsweringSense(hit, typed, (id) => this.entry(id)) : hit))
        : list,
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
    const meant = this.#keys.bestMeant(inChinese);
    if (meant === undefined) return false;
    const [written] = this.#keys.under(text, keyKinds.written);
    // 携帯 is another spelling of 携帯電話.
    if (text !== inChinese) return written === undefined && this.#keys.under(text, keyKinds.spelling).length === 0;
    return written === undefined || this.#keys.hit(meant).jlpt_level > this.#keys.hit(written).jlpt_level;
  }

  /** All entries that stand for a text, the likeliest first. */
  allExactly(language: QueryType, typed: string): DictionaryHitRecord[] {
    return this.#searches[language].words(typed).map(this.#keys.hit);
  }

  /** The entry that stands for a text, or nothing. */
  exactly(language: QueryType, typed: string): DictionaryHitRecord | undefined {
    const [word] = this.#searches[language].words(typed);
    return word === undefined ? undefined : this.#keys.hit(word);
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

  /** The same of many, without those that are gone. To ask for each would take twice the time. */
  hitsOf(entryIds: readonly number[]): DictionaryHitRecord[] {
    const hits = this.db
      .prepare<[string], string | null>(
        'SELECT (SELECT hit FROM dictionary_part WHERE entry_id = value ORDER BY spot LIMIT 1) FROM json_each(?)',
      )
      .pluck()
      .all(JSON.stringify(entryIds));
    return hits.flatMap((hit) => (hit === null ? [] : (JSON.parse(hit) as DictionaryHitRecord)));
  }

  /** Every part of speech of every entry; the first part of an entry comes before its others. */
  allHits(): DictionaryHitRecord[] {
    const parts = this.db.prepare<[], { spot: number; hit: string }>(
      'SELECT spot, hit FROM dictionary_part ORDER BY spot',
    );
    return parts.all().flatMap(({ spot, hit }) => (isSaying(spot) ? [] : (JSON.parse(hit) as DictionaryHitRecord)));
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

/** Matches texts with a few words in each gap, or none. お and ご stand before a word, never within one. */
const fillingOf = (pattern: string): RegExp =>
  new RegExp(`${/^[おご]〜/.test(pattern) ? '^' : ''}${pattern.replaceAll(GAP, '[^\\p{P}\\s]{0,8}')}`, 'u');
