import type { CompiledEntry, CompiledExample, RelationType } from '../../contract/content';
import type { DictionaryHitRecord } from '../../contract/dictionary';
import { formsOf, type InflectedForm } from '../../contract/japanese/inflection';
import { hasKanji, toHiragana } from '../../contract/japanese/kana';
import type { Dictionary } from '../dictionary/dictionary';
import { reviewedSenses } from '../dictionary/keys';
import { meaningOf, namesIn, type Meaning } from './meanings';

/** An entry as questions see it: by its first part of speech, which is the one that its card shows. */
export interface Word {
  id: number;
  headword: string;
  kana: string;
  pitch: string;
  pos: string;
  /** The part of speech as far as it decides where a word can stand: a verb with an object, a noun that takes する. */
  usage: string;
  level: number;
  gloss: string;
  /** Of all its senses and parts of speech. */
  meaning: Meaning;
  /** All ways to write and to say it, with hiragana for katakana. */
  spellings: ReadonlySet<string>;
  relations: ReadonlyMap<number, RelationType | 'apart'>;
  forms: InflectedForm[];
  examples: CompiledExample[];
}

interface Shelves {
  revision: string;
  hits: Map<number, DictionaryHitRecord>;
  all: number[];
  byPos: Map<string, number[]>;
  byPosAndLevel: Map<string, number[]>;
  byReading: Map<string, number[]>;
  /** By the number of its kana. */
  byLength: Map<number, number[]>;
  byKanji: Map<string, number[]>;
  /** By a Chinese name the others that some word has beside it. */
  synonyms: Map<string, Set<string>>;
  words: Map<number, Word>;
}

export const kanjiOf = (text: string): string[] => [...text].filter(hasKanji);

/** The dictionary, sorted for those who make questions. A whole entry is read only when a question comes to look at it. */
export class WordBank {
  #shelves: Shelves | undefined;

  constructor(private readonly dictionary: Dictionary) {}

  /** To be called before a batch of questions: notices a dictionary that has changed. */
  keepUp(): void {
    if (this.#shelves?.revision !== this.dictionary.revision()) this.#shelves = undefined;
  }

  get #sorted(): Shelves {
    return (this.#shelves ??= shelve(this.dictionary));
  }

  word(id: number): Word | undefined {
    const { words } = this.#sorted;
    if (!words.has(id)) {
      const entry = this.dictionary.entry(id);
      if (entry) words.set(id, wordOf(entry));
    }
    return words.get(id);
  }

  posOf(id: number): string | undefined {
    return this.#sorted.hits.get(id)?.pos;
  }

  /** Ids of the words of a part of speech, of one level or of all; words outside the levels are asked for as level 0 only. */
  ofPos(pos: string, level?: number): readonly number[] {
    const { byPos, byPosAndLevel } = this.#sorted;
    return (level === undefined ? byPos.get(pos) : byPosAndLevel.get(`${pos}${level}`)) ?? [];
  }

  /** All that are of a level. */
  all(): readonly number[] {
    return this.#sorted.all;
  }

  hasLevel(id: number): boolean {
    return this.#sorted.hits.get(id)!.jlpt_level > 0;
  }

  writtenWith(kanji: string): readonly number[] {
    return this.#sorted.byKanji.get(kanji) ?? [];
  }

  /** Whether the dictionary has a word that is called what the one is called, and what the other is: 简单；容易. */
  areSynonyms(one: Meaning, other: Meaning): boolean {
    const { synonyms } = this.#sorted;
    return one.names.some((name) => other.names.some((another) => synonyms.get(name)?.has(another)));
  }

  /** Words that have this many kana, with their readings. */
  *ofLength(length: number): Generator<readonly [id: number, kana: string]> {
    const { byLength, hits } = this.#sorted;
    for (const id of byLength.get(length) ?? []) yield [id, hits.get(id)!.kana];
  }

  /** The word and all that sound like it. */
  homophones(word: Word): Word[] {
    return (this.#sorted.byReading.get(toHiragana(word.kana)) ?? [word.id]).flatMap((id) => this.word(id) ?? []);
  }
}

function shelve(dictionary: Dictionary): Shelves {
  const shelves: Shelves = {
    revision: dictionary.revision(),
    hits: new Map(),
    all: [],
    byPos: new Map(),
    byPosAndLevel: new Map(),
    byReading: new Map(),
    byLength: new Map(),
    byKanji: new Map(),
    synonyms: new Map(),
    words: new Map(),
  };
  const put = <Key>(shelf: Map<Key, number[]>, key: Key, id: number): void => {
    if (!shelf.get(key)?.push(id)) shelf.set(key, [id]);
  };
  for (const hit of dictionary.allHits()) {
    put(shelves.byReading, toHiragana(hit.kana), hit.id);
    if (shelves.hits.has(hit.id)) continue;
    shelves.hits.set(hit.id, hit);
    if (hit.jlpt_level > 0) {
      shelves.all.push(hit.id);
      put(shelves.byPos, hit.pos, hit.id);
    }
    put(shelves.byLength, hit.kana.length, hit.id);
    put(shelves.byPosAndLevel, `${hit.pos}${hit.jlpt_level}`, hit.id);
    for (const kanji of new Set(kanjiOf(hit.headword))) put(shelves.byKanji, kanji, hit.id);
    const names = namesIn(hit.primary_gloss);
    for (const name of names.length > 1 ? names : [])
      shelves.synonyms.set(name, new Set([...(shelves.synonyms.get(name) ?? []), ...names]));
  }
  return shelves;
}

function wordOf({ id, headword, pos_list: parts, spellings = [], related, apart_from = [] }: CompiledEntry): Word {
  const part = parts[0]!;
  const senses = reviewedSenses(part);
  return {
    id,
    headword,
    kana: part.kana,
    pitch: part.pitch,
    pos: part.pos,
    usage: part.learning_pos.replace(/｜[一二三]类动词|(?<=する)｜.*/, ''),
    level: part.jlpt_level,
    gloss: senses[0]?.zh_gloss ?? '',
    meaning: meaningOf(parts.flatMap((one) => one.senses.map((sense) => sense.zh_gloss))),
    spellings: new Set([headword, ...parts.map(({ kana }) => kana), ...spellings].map(toHiragana)),
    relations: new Map([
      ...apart_from.map((other) => [other, 'apart'] as const),
      ...related.map((relation) => [relation.related_entry_id, relation.relation_type] as const),
    ]),
    forms: formsOf(headword, part),
    examples: part.examples.filter((example) => senses.some((sense) => sense.id === example.sense_id)),
  };
}
