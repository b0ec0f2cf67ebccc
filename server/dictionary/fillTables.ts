import type { CompiledEntry, CompiledPart } from '../../contract/content';
import type { DictionaryHitRecord } from '../../contract/dictionary';
import type { Db } from '../database/database';
import { sha256 } from '../sha256';
import { familiarityOf } from './familiarity';
import { KeyIndex } from './keyIndex';
import { keysOf, reviewedSenses } from './keys';
import type { WholeKey } from './keyTable';
import { sayingsOf } from './sayings';
import { firstPlaceOf, spotOf } from './spots';

/** What is kept of an entry until all are read: to hold them whole would take much memory, and with it time. */
interface Listed extends Pick<CompiledEntry, 'id' | 'headword' | 'kana'> {
  /** Among the records. */
  no: number;
  familiarity: number;
  /** By their place among the spots of the entry. */
  hits: (readonly [place: number, inflection: string, hit: string])[];
}

export const digestOf = (content: string | Buffer): string => sha256(content).slice(0, 16);

/** Fills the dictionary's tables anew. Each record is an entry in JSON, and is stored as it comes. */
export function fillTables(db: Db, records: Buffer[], digest: string): void {
  for (const table of ['file', 'entry', 'key', 'crowd']) db.exec(`DELETE FROM dictionary_${table}`);
  db.prepare('INSERT INTO dictionary_file (digest) VALUES (?)').run(digest);

  const addEntry = db.prepare('INSERT INTO dictionary_entry (id, record, digest) VALUES (?, CAST(? AS TEXT), ?)');
  const index = new KeyIndex();
  const entries = records.map((record, no): Listed => {
    const entry = JSON.parse(record.toString()) as CompiledEntry;
    const { id, headword, kana, pos_list: parts } = entry;
    addEntry.run(id, record, digestOf(record));
    const sayings = sayingsOf(entry);
    index.add(keysOf(entry), no);
    for (const { keys } of sayings) index.add(keys, no);
    const hits: Listed['hits'] = [
      ...parts.map((part, at) => [at, inflectionOf(part), JSON.stringify(hitRecord(entry, part))] as const),
      ...sayings.map(
        ({ part, gloss, place }) =>
          [place, 'some', JSON.stringify({ ...hitRecord(entry, part), primary_gloss: gloss })] as const,
      ),
    ];
    return { no, id, headword, kana, familiarity: familiarityOf(entry), hits };
  });

  const addPart = db.prepare('INSERT INTO dictionary_part (spot, entry_id, inflection, hit) VALUES (?, ?, ?, ?)');
  const places = new Uint32Array(entries.length);
  let place = 0;
  for (const { no, id, familiarity, hits } of entries.sort(byUse)) {
    place = Math.max(place + 1, firstPlaceOf(familiarity));
    places[no] = place;
    for (const [at, inflection, hit] of hits) addPart.run(spotOf(place, at), id, inflection, hit);
  }
  index.write(db, places);
}

/** 気をつける ends in a verb. */
const inflectionOf = ({ pos, inflection }: CompiledPart): WholeKey['inflection'] =>
  inflection || (/^(惯用语|助?动词|形容词)$/.test(pos) ? 'some' : '');

/** Better known words first, then shorter ones. */
const byUse = (one: Listed, other: Listed): number =>
  other.familiarity - one.familiarity ||
  one.headword.length - other.headword.length ||
  one.kana.length - other.kana.length ||
  one.id - other.id;

const hitRecord = ({ id, headword }: CompiledEntry, part: CompiledPart): DictionaryHitRecord => ({
  id,
  matched_entry_pos_id: part.id,
  headword,
  kana: part.kana,
  romaji: part.romaji,
  pos: part.pos,
  primary_gloss: reviewedSenses(part)[0]?.zh_gloss ?? '',
  jlpt_level: part.jlpt_level,
  audio_url: '',
  audio_version: 0,
});
