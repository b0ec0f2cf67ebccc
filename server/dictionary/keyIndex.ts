import type { Db } from '../database/database';
import { type Key, type KeyLanguage, keyLanguages } from './keys';
import { crowdsIn, type KeyRow } from './ranking';
import { entryAt, spotOf } from './spots';

/** A text that leads to more keys has its first results laid ready; so many are ranked within a millisecond. */
const CROWD = 1000;
export const READY_RESULTS = 200;

/** A call for each key would take most of a first start. */
const KEYS_A_STATEMENT = 100;

/** The keys whose texts begin with one character. In columns: an object for each of so many would keep the garbage collector busy. */
interface Drawer {
  texts: string[];
  kinds: number[];
  entryNos: number[];
  parts: number[];
}

/** Gathers the keys of all entries, and writes them in their order, which is many times faster than as they come. */
export class KeyIndex {
  readonly #drawers: Record<KeyLanguage, Map<number, Drawer>> = {
    jp: new Map(),
    zh: new Map(),
    sound: new Map(),
    pattern: new Map(),
    counter: new Map(),
    measure: new Map(),
  };

  add(keys: Key[], entryNo: number): void {
    for (const { language, text, kind, part } of keys) {
      const drawers = this.#drawers[language];
      const first = text.codePointAt(0)!;
      let drawer = drawers.get(first);
      if (!drawer) drawers.set(first, (drawer = { texts: [], kinds: [], entryNos: [], parts: [] }));
      drawer.texts.push(text);
      drawer.kinds.push(kind);
      drawer.entryNos.push(entryNo);
      drawer.parts.push(part);
    }
  }

  /** Into empty tables. `places` has the place of each entry at its number. */
  write(db: Db, places: Uint32Array): void {
    const addCrowd = db.prepare(
      'INSERT INTO dictionary_crowd (language, text, total, exact, spots) VALUES (?, ?, ?, ?, ?)',
    );
    for (const language of keyLanguages) {
      const writer = keyWriter(db, language);
      // A sound is looked up whole, and patterns are few.
      const hasCrowds = language === 'jp' || language === 'zh';
      for (const [, drawer] of [...this.#drawers[language]].sort(([one], [other]) => one - other)) {
        const keys = rowsOf(drawer, places);
        keys.forEach(writer.add);
        for (const { text, total, exact, spots } of hasCrowds && keys.length > CROWD ? crowdsIn(keys, CROWD) : [])
          addCrowd.run(language, text, total, exact, Buffer.from(spots.slice(0, READY_RESULTS).buffer));
      }
      writer.end();
    }
  }
}

/** Sorted, and each key of an entry once: it leads to the first part of speech that has it. */
function rowsOf({ texts, kinds, entryNos, parts }: Drawer, places: Uint32Array): KeyRow[] {
  return texts
    .map((text, at) => ({ text, kind: kinds[at]!, spot: spotOf(places[entryNos[at]!]!, parts[at]!) }))
    .sort(inTableOrder)
    .filter((key, at, keys) => at === 0 || !isRepeat(key, keys[at - 1]!));
}

function inTableOrder(one: KeyRow, other: KeyRow): number {
  if (one.text !== other.text) return one.text < other.text ? -1 : 1;
  return one.kind - other.kind || one.spot - other.spot;
}

const isRepeat = (key: KeyRow, before: KeyRow): boolean =>
  key.kind === before.kind && entryAt(key.spot) === entryAt(before.spot) && key.text === before.text;

function keyWriter(db: Db, language: KeyLanguage) {
  const statementFor = (count: number) =>
    db.prepare(
      `INSERT INTO dictionary_key (language, text, kind, spot) VALUES ${Array(count).fill('(:language, ?, ?, ?)')}`,
    );
  const full = statementFor(KEYS_A_STATEMENT);
  const values: (string | number)[] = [];
  return {
    add({ text, kind, spot }: KeyRow): void {
      if (values.push(text, kind, spot) === 3 * KEYS_A_STATEMENT) full.run({ language }, ...values.splice(0));
    },
    end(): void {
      if (values.length > 0) statementFor(values.length / 3).run({ language }, ...values);
    },
  };
}
