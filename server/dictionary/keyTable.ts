import type { DictionaryHitRecord, QueryType } from '../../contract/dictionary';
import type { Inflection } from '../../contract/japanese/inflection';
import type { Db } from '../database/database';
import { READY_RESULTS } from './keyIndex';
import { keyKinds } from './keys';
import { ranked, type KeyRow, type Matches } from './ranking';

/** Of all that is written or read alike. Each costs a moment, and nobody reads further. */
const MOST_ALIKE = 100;

const LAST_CHARACTER = '\u{10ffff}';

export interface WholeKey extends Pick<KeyRow, 'kind' | 'spot'> {
  /** How the word changes that it leads to; `some`: like the last of its words, which may be a verb. */
  inflection: Inflection | 'some' | '';
}

/** Reads what `fillTables` has written: the texts that lead to entries, and the entries as results show them. */
export class KeyTable {
  readonly #from;
  readonly #crowd;
  readonly #hitAt;
  readonly #whole;
  readonly #beginning;
  readonly #heardAs;
  readonly #counters;
  readonly #patterns;
  readonly #bestMeant;

  constructor(db: Db) {
    this.#from = db.prepare<[QueryType, string, string], KeyRow>(
      'SELECT text, kind, spot FROM dictionary_key WHERE language = ? AND text >= ? AND text < ?',
    );
    this.#crowd = db.prepare<[QueryType, string], { total: number; exact: number; spots: Buffer }>(
      'SELECT total, exact, spots FROM dictionary_crowd WHERE language = ? AND text = ?',
    );
    this.#hitAt = db.prepare<[number], string>('SELECT hit FROM dictionary_part WHERE spot = ?').pluck();
    this.#whole = db.prepare<[string], WholeKey>(
      `SELECT kind, spot, inflection FROM dictionary_key JOIN dictionary_part USING (spot)
       WHERE language = 'jp' AND text = ? AND kind < ${keyKinds.inside} ORDER BY kind, spot
       LIMIT ${MOST_ALIKE}`,
    );
    this.#beginning = db
      .prepare<[QueryType, string, string], number>(
        `SELECT spot FROM dictionary_key WHERE language = ? AND text >= ? AND text < ? AND kind < ${keyKinds.inside} LIMIT 1`,
      )
      .pluck();
    this.#heardAs = db
      .prepare<[string], number>("SELECT spot FROM dictionary_key WHERE language = 'sound' AND text = ? ORDER BY spot")
      .pluck();
    this.#counters = db.prepare<['counter' | 'measure', string], Pick<KeyRow, 'kind' | 'spot'>>(
      'SELECT kind, spot FROM dictionary_key WHERE language = ? AND text = ? ORDER BY kind, spot',
    );
    this.#patterns = db.prepare<[], Pick<KeyRow, 'text' | 'spot'>>(
      "SELECT text, min(spot) AS spot FROM dictionary_key WHERE language = 'pattern' GROUP BY text ORDER BY length(text) DESC",
    );
    this.#bestMeant = db
      .prepare<[string], number>(
        `SELECT spot FROM dictionary_key WHERE language = 'zh' AND text = ? AND kind < ${keyKinds.phraseMeaning} ORDER BY kind, spot LIMIT 1`,
      )
      .pluck();
  }

  hit = (spot: number): DictionaryHitRecord => JSON.parse(this.#hitAt.get(spot)!) as DictionaryHitRecord;

  /** All that has this text at its beginning or within; of a crowd the first ones, where no more are shown. */
  startingWith(language: QueryType, text: string, shown: number): Matches {
    const crowd = this.#crowd.get(language, text);
    if (!crowd || shown > READY_RESULTS) return ranked(this.#from.all(language, text, text + LAST_CHARACTER), text);
    // Copied, for numbers of four bytes must begin at a multiple of four.
    return { ...crowd, spots: new Uint32Array(new Uint8Array(crowd.spots).buffer) };
  }

  /** What has this whole Japanese text as a key, the surest first. An entry may come more than once. */
  whole = (text: string): WholeKey[] => this.#whole.all(text);

  under = (text: string, kind: number): number[] =>
    this.#whole.all(text).flatMap((key) => (key.kind === kind ? key.spot : []));

  /** Whether more letters may make a word of it. */
  isBeginning = (text: string, language: QueryType = 'jp'): boolean =>
    this.#beginning.get(language, text, text + LAST_CHARACTER) !== undefined;

  heardAs = (sound: string): number[] => this.#heardAs.all(sound);

  /** What a number may stand before, the surest first. */
  counters = (text: string): Pick<KeyRow, 'kind' | 'spot'>[] => this.#counters.all('counter', text);

  /** What counts as the Chinese word does: 個 and 人【にん】 for 个 and 个人. */
  measures = (text: string): number[] => this.#counters.all('measure', text).map(({ spot }) => spot);

  /** The longest first. */
  patterns = (): Pick<KeyRow, 'text' | 'spot'>[] => this.#patterns.all();

  /** The word that a Chinese text rather means. */
  bestMeant = (text: string): number | undefined => this.#bestMeant.get(text);
}
