/*
 * Turns parsed dictionary entries into their compiled form and gathers findings on the way instead
 * of stopping at a fault. Doubles are dropped first; then the lexicon is built, numbers are given
 * and relations are resolved, and only after that is each entry compiled, because its sentences
 * and relations lean on the other entries. The record of ids is changed in place, so a caller who
 * wants numbers to last must keep it and hand it in again.
 */
import type {
  CompiledEntry,
  CompiledExample,
  CompiledMemoryTip,
  CompiledPart,
  CompiledRelation,
  CompiledSense,
} from '../../contract/content';
import { formsOf, type InflectedForm, type Inflection } from '../../contract/japanese/inflection';
import { hasKanji } from '../../contract/japanese/kana';
import { toSimplified } from '../../server/dictionary/simplified';
import type { Analyse } from './analyser';
import { headwordPitch, headwordRomaji } from './headword';
import { Lexicon } from './lexicon';
import {
  entryName,
  type Finding,
  type RelationKind,
  type SourceEntry,
  type SourceExample,
  type SourcePart,
  type WordClass,
} from './notation';
import { readSentence, type ReadSentence } from './sentence';

interface CompileInput {
  /**
   * Doubles may be among them; the first of each headword and reading is compiled.
   */
  entries: SourceEntry[];
  /**
   * Has to answer at once, not with a promise. textsToAnalyse names beforehand what it will be
   * asked.
   */
  analyse: Analyse;
  /** Known numbers of entries; new ones are added to it. */
  ids: Record<string, number>;
  /** Chinese meaning of each character. */
  kanji: Map<string, string>;
  /** Entries that sentences and relations may use, where these are not the ones compiled. */
  vocabulary?: SourceEntry[];
}

/**
 * Entries come back even when there are faults, without the examples that could not be read. Only
 * the findings tell whether the result is fit for use.
 */
export interface CompileResult {
  entries: CompiledEntry[];
  findings: Finding[];
  /** Words used in examples that have no entry, with the places where they stand. */
  unknownWords: Map<string, string[]>;
  /** Texts that would be misread as they are written: what to say instead, and how it should sound. */
  respelled: Respelling[];
}

/**
 * There is one for each example, so a sentence that stands under two entries comes twice, each
 * time with its own place.
 */
interface Respelling {
  text: string;
  spoken: string;
  sound: string;
  place: { file: string; line: number };
}

/** The texts whose analysis the compiler will ask for. */
export function textsToAnalyse(entries: SourceEntry[]): string[] {
  // Headwords are analysed for romaji and pitch, examples and phrases for their readings. Texts
  // may repeat, as doubles are not dropped here.
  return entries.flatMap((entry) => [
    entry.headword,
    ...entry.parts.flatMap((part) =>
      [...part.senses.flatMap((sense) => sense.examples), ...part.phrases].map((example) => example.text),
    ),
  ]);
}

/**
 * The pos doubles as the display label, and learning is the middle piece of learning_pos. Since
 * this is a Record, a new word class without a row here does not pass the type check.
 */
const partsOfSpeech: Record<WordClass, { pos: string; learning: string }> = {
  v5: { pos: '动词', learning: '一类动词' },
  v1: { pos: '动词', learning: '二类动词' },
  vk: { pos: '动词', learning: '三类动词' },
  vs: { pos: '动词', learning: '三类动词' },
  ns: { pos: '名词', learning: '可接する' },
  n: { pos: '名词', learning: '' },
  name: { pos: '人名', learning: '' },
  i: { pos: '形容词', learning: '一类形容词' },
  na: { pos: '形容动词', learning: '二类形容词' },
  adv: { pos: '副词', learning: '' },
  adn: { pos: '连体词', learning: '' },
  pron: { pos: '代词', learning: '' },
  conj: { pos: '接续词', learning: '' },
  int: { pos: '感叹词', learning: '' },
  num: { pos: '数词', learning: '' },
  ctr: { pos: '量词', learning: '' },
  pre: { pos: '接头词', learning: '' },
  suf: { pos: '接尾词', learning: '' },
  part: { pos: '助词', learning: '' },
  aux: { pos: '助动词', learning: '' },
  expr: { pos: '惯用语', learning: '' },
};

/**
 * All steps write to the same findings, which therefore list doubles first, then relations, then
 * what the single entries bring up, in source order.
 */
export function compileDictionary({ entries, analyse, ids, kanji, vocabulary }: CompileInput): CompileResult {
  const findings: Finding[] = [];
  const unknownWords = new Map<string, string[]>();
  const respelled: Respelling[] = [];
  const unique = dropDoubles(entries, findings);
  // With a vocabulary given, words are sought there alone, so the entries being compiled are found
  // only if they are in it too.
  const lexicon = new Lexicon(vocabulary ?? unique);
  // A number that is already there stays, and nextId is called only for a missing one. With an
  // empty record the first entry gets 101, the second 102.
  for (const entry of unique) ids[entryName(entry.headword, entry.kana)] ??= nextId(ids);
  // An entry of a separate vocabulary may have no number in ids; for that one the answer is 0.
  const idOf = (entry: SourceEntry): number => ids[entryName(entry.headword, entry.kana)] ?? 0;
  // This needs all entries at once, because a relation written in a late entry also shows in an
  // earlier one.
  const relations = relate(unique, lexicon, findings);

  const compiled = unique.map((entry): CompiledEntry => {
    const report = (severity: Finding['severity'], line: number, message: string): void => {
      findings.push({ severity, file: entry.file, line, message: `${entry.headword}: ${message}` });
    };
    // Reads one sentence and books all that is odd about it. A string from readSentence is the
    // reason why it failed: it becomes a fault, and null tells the caller to go on without the
    // sentence. With own set to null, as for phrases, the headword need not occur.
    const read = (example: SourceExample, own: SourceEntry | null): ReadSentence | null => {
      const sentence = readSentence(example, analyse(example.text), lexicon, own);
      if (typeof sentence === 'string') {
        report('fault', example.line, sentence);
        return null;
      }
      // The two differ, for example, where the analyser takes 降りました for a form of 降りる: the text to
      // speak is then 雨がふりました。
      if (sentence.spoken !== example.text) {
        const place = { file: entry.file, line: example.line };
        respelled.push({ text: example.text, spoken: sentence.spoken, sound: sentence.sound, place });
      }
      for (const word of sentence.unknown) {
        const places = unknownWords.get(word) ?? [];
        places.push(`${entry.file}:${example.line}`);
        unknownWords.set(word, places);
      }
      for (const word of sentence.doubtful) {
        report('warning', example.line, `${word} is read otherwise in its entry: "${example.text}"`);
      }
      // Unlike an unreadable sentence, one that lacks its word is reported and still returned, so
      // it stays among the examples.
      if (own !== null && !sentence.hasKey)
        report('fault', example.line, `the example does not use the word: "${example.text}"`);
      return sentence;
    };
    const id = idOf(entry);
    const parts = entry.parts.map((part, index) => compilePart(part, index, entry, id, analyse, read, report));
    // Spreading false adds nothing, so spellings and sought_by are missing altogether when empty,
    // not empty lists. Romaji comes from the first part of speech, while one common part is enough
    // to make the entire entry common.
    return {
      id,
      headword: entry.headword,
      kana: entry.kana,
      romaji: parts[0]?.romaji ?? '',
      common: entry.parts.some((part) => part.common),
      ...(entry.spellings.length > 0 && { spellings: spellingsOf(entry) }),
      ...(entry.soughtBy.length > 0 && { sought_by: entry.soughtBy }),
      pos_list: parts,
      memory_tip: compileTip(entry, kanji, report),
      ...relatedWords(relations.get(entry) ?? [], idOf),
    };
  });
  return { entries: compiled, findings, unknownWords, respelled };
}

/**
 * Gaps are not filled: with 101 and 105 in use the next number is 106. The 100 keeps Math.max from
 * giving -Infinity for an empty record.
 */
function nextId(ids: Record<string, number>): number {
  return Math.max(100, ...Object.values(ids)) + 1;
}

/**
 * The first entry wins, and the finding stands at the later one and points back to it. A Map keeps
 * the order of insertion, so the order of the source survives, and with it the order in which new
 * numbers are given.
 */
function dropDoubles(entries: SourceEntry[], findings: Finding[]): SourceEntry[] {
  const first = new Map<string, SourceEntry>();
  for (const entry of entries) {
    const name = entryName(entry.headword, entry.kana);
    const known = first.get(name);
    if (known === undefined) first.set(name, entry);
    else {
      findings.push({
        severity: 'fault',
        file: entry.file,
        line: entry.line,
        message: `${name} is already an entry: ${known.file}:${known.line}`,
      });
    }
  }
  return [...first.values()];
}

/**
 * A link as seen from one entry, which is the key in Relations; the same pair seen from the other
 * side is a second Relation with its own gloss.
 */
interface Relation {
  kind: RelationKind;
  other: SourceEntry;
  /** Of the sense that is meant. */
  gloss: string;
}
/**
 * Keyed by the entry object, not by its name: an equal entry that was parsed a second time is not
 * found here.
 */
type Relations = Map<SourceEntry, Relation[]>;

const sensesOf = (entry: SourceEntry): SourcePart['senses'] => entry.parts.flatMap(({ senses }) => senses);

/** What one side says holds for the other; the hand-written side comes first. */
function relate(entries: SourceEntry[], lexicon: Lexicon, findings: Finding[]): Relations {
  const relations: Relations = new Map(entries.map((entry) => [entry, []]));
  // An entry holds one link to another at most, whatever its kind, so the first one made stands.
  // For an entry that is not being compiled there is no list, and nothing is kept.
  const connect = (from: SourceEntry, relation: Relation): void => {
    const known = relations.get(from);
    if (known !== undefined && !known.some(({ other }) => other === relation.other)) known.push(relation);
  };
  // Links that passed the checks wait here until all entries are read, because stated links must
  // go in before reversed ones.
  const stated: [SourceEntry, Relation][] = [];
  for (const entry of entries) {
    for (const { kind, name, gloss, line } of entry.relations) {
      const report = (message: string): void => {
        findings.push({ severity: 'fault', file: entry.file, line, message: `${entry.headword}: ${message}` });
      };
      // The name has to lead to exactly one entry. Of the faults below only the first that applies
      // is reported, and the relation is then left out.
      const found = lexicon.named(name);
      const [other] = found;
      // Without a gloss the first sense is meant. Otherwise the gloss must equal a whole word
      // between the ；: 美味 finds 好吃；美味, but 美 would not.
      const meant = other && sensesOf(other).find(({ zh }) => gloss === undefined || zh.split('；').includes(gloss));
      if (other === undefined) report(`the related word ${name} is no entry`);
      else if (found.length > 1)
        report(`${name} has several entries: ${found.map((one) => entryName(one.headword, one.kana)).join(', ')}`);
      else if (other === entry) report('is related to itself');
      else if (meant === undefined) report(`no sense of ${name} has the gloss ${gloss}`);
      else stated.push([entry, { kind, other, gloss: meant.zh }]);
    }
  }
  // If two entries name each other, both keep the sense their own line chose, since the second
  // pass finds the pair linked already.
  for (const [entry, relation] of stated) connect(entry, relation);
  // Nobody chose a sense for this direction, so the first sense of the stating entry is shown, or
  // an empty text if it has none.
  for (const [entry, { kind, other }] of stated)
    connect(other, { kind, other: entry, gloss: sensesOf(entry)[0]?.zh ?? '' });
  return relations;
}

/**
 * Words to be kept apart leave only their numbers, never a place among the related words.
 */
function relatedWords(
  relations: readonly Relation[],
  idOf: (entry: SourceEntry) => number,
): Pick<CompiledEntry, 'related' | 'apart_from'> {
  const related: CompiledRelation[] = [];
  const apart: number[] = [];
  for (const { kind, other, gloss } of relations) {
    const id = idOf(other);
    if (kind === 'apart') apart.push(id);
    else
      related.push({
        related_entry_id: id,
        related_headword: other.headword,
        related_gloss: gloss,
        relation_type: kind,
      });
  }
  return { related, ...(apart.length > 0 && { apart_from: apart }) };
}

/**
 * Bound to one entry by compileDictionary, which adds the file and puts the headword before the
 * message.
 */
type Report = (severity: Finding['severity'], line: number, message: string) => void;

/**
 * Index must be the place of the part in its entry, as the part's own id and the start of the
 * other numbers depend on it: the second part of entry 101 gets 101 * 10 + 1 + 1 = 1012.
 */
function compilePart(
  part: SourcePart,
  index: number,
  entry: SourceEntry,
  entryId: number,
  analyse: Analyse,
  read: (example: SourceExample, own: SourceEntry | null) => ReadSentence | null,
  report: Report,
): CompiledPart {
  const { pos, learning } = partsOfSpeech[part.wordClass];
  const senses: CompiledSense[] = [];
  const examples: CompiledExample[] = [];
  // Numbers of senses and examples run through all parts of speech of an entry.
  const before = entry.parts.slice(0, index);
  // If the first part of entry 101 has two senses, the first sense of the second part gets 10100 +
  // 2 + 0 + 1 = 10103, while its sense_no starts at 1 again. An entry has room for 100 such
  // numbers; the 101st would be 10201, which belongs to entry 102.
  const senseStart = before.reduce((sum, earlier) => sum + earlier.senses.length, 0);
  // Earlier parts count with all their written examples, even unreadable ones, so that numbers
  // cannot meet. Within the part itself only the kept examples count, which leaves no gaps there.
  const exampleStart = before.reduce(
    (sum, earlier) => sum + earlier.senses.reduce((total, sense) => total + sense.examples.length, 0),
    0,
  );
  part.senses.forEach((sense, at) => {
    const senseId = entryId * 100 + senseStart + at + 1;
    senses.push({ id: senseId, sense_no: at + 1, zh_gloss: sense.zh, jp_gloss: sense.jp, tags: sense.tags });
    for (const example of sense.examples) {
      const sentence = read(example, entry);
      // The fault has been reported by read already.
      if (sentence === null) continue;
      examples.push({
        id: entryId * 100 + exampleStart + examples.length + 1,
        sense_id: senseId,
        jp_text: example.text,
        zh_text: example.zh,
        jp_furigana: sentence.kana,
        difficulty_label: difficulty([part.level, ...sentence.entries.filter(isNoName).map(levelOf)]),
        furigana_segments: sentence.segments,
      });
    }
  });
  // A phrase that cannot be read is kept, with its own text in place of the kana.
  const phrases = part.phrases.map((phrase) => ({
    phrase_jp: phrase.text,
    phrase_kana: read(phrase, null)?.kana ?? phrase.text,
    phrase_zh: phrase.zh,
  }));
  // Tokens of the class 記号 are symbols and punctuation, which have no say in romaji and pitch.
  const words = analyse(entry.headword).filter(({ pos }) => pos !== '記号');
  // Empty pieces of learning_pos fall out before joining: a transitive v5 gives 动词｜一类动词｜他动词, a
  // plain noun only 名词.
  return {
    id: entryId * 10 + index + 1,
    pos,
    display_label: pos,
    learning_pos: [pos, learning, transitivity(part)].filter((tag) => tag !== '').join('｜'),
    jlpt_level: part.level,
    kana: part.kana,
    romaji: headwordRomaji(part, words),
    pitch: headwordPitch(entry.headword, part, words, (severity, message) => report(severity, part.line, message)),
    senses,
    examples,
    phrases,
    inflection: inflectionOf(part),
  };
}

/**
 * Both marks have to be tested first, or a verb that has both would end as 他动词.
 */
function transitivity(part: SourcePart): string {
  if (part.transitive && part.intransitive) return '自他动词';
  if (part.transitive) return '他动词';
  return part.intransitive ? '自动词' : '';
}

/** A word in several parts of speech is known from its easiest. */
function levelOf(entry: SourceEntry): number {
  // The easier the level, the higher its number: parts of level 3 and 5 give 5. A 0 loses against
  // any real level.
  return Math.max(...entry.parts.map((part) => part.level));
}

/** A sentence is no harder for the people in it. */
const isNoName = ({ parts }: SourceEntry): boolean => parts[0]?.wordClass !== 'name';

/**
 * The lowest number is the hardest, so 5, 3 and 4 give N3. A single 0 among them empties the
 * label, since no level can then be promised.
 */
function difficulty(levels: number[]): string {
  const hardest = Math.min(...levels);
  return hardest === 0 ? '' : `N${hardest}`;
}

const inflections: Inflection[] = ['v5', 'v1', 'vk', 'vs', 'i', 'na', 'ns'];

/**
 * Looking the class up in the typed list narrows it to an Inflection without a cast. Classes that
 * do not inflect, such as adv, get an empty text.
 */
const inflectionOf = (part: SourcePart): CompiledPart['inflection'] =>
  inflections.find((name) => name === part.wordClass) ?? '';

/** 論ずる, the older form of 論じる, has only 論ずれば for itself: its other forms are those of 論じる. */
function formsOfSpelling(text: string, part: SourcePart): InflectedForm[] {
  // The kana here is that of the spelling, which spellingsOf has put in place of the usual one.
  const forms = formsOf(text, { kana: part.kana, inflection: inflectionOf(part) });
  const isOlderForm = part.wordClass === 'v1' && text.endsWith('ずる');
  return isOlderForm ? forms.filter((form) => form.form_text.endsWith('ずれば')) : forms;
}

/** Whatever somebody may type who writes or says the word otherwise. */
function spellingsOf({ kana: usual, spellings, parts }: SourceEntry): string[] {
  // Only the first part of speech lends its forms. 呑む shares the reading のむ with 飲む, so it adds
  // 呑んで but not のんで; a spelling with a reading of its own adds its kana forms as well.
  const texts = spellings.flatMap(({ text, kana }) => {
    const forms = parts.slice(0, 1).flatMap((part) => formsOfSpelling(text, { ...part, kana }));
    const written = [text, ...forms.map((form) => form.form_text)];
    return kana === usual ? written : [...written, kana, ...forms.map((form) => form.form_kana)];
  });
  return [...new Set(texts)];
}

/**
 * Picks the characters worth explaining and fills missing tips with empty texts. A character
 * without a known meaning brings a warning, not a fault, and is left out.
 */
function compileTip(entry: SourceEntry, kanji: Map<string, string>, report: Report): CompiledMemoryTip {
  /** 哥哥 of 哥哥（对别人说自己的哥哥）, 个 of …个. */
  const wordsOf = (meaning: string): string[] => meaning.replace(/（[^）]*）|…/g, '').split('；');
  // Notes in brackets are cut away before comparing, so the gloss （热的）茶 counts as 茶.
  const glosses = new Set(entry.parts.flatMap(({ senses }) => senses.flatMap(({ zh }) => wordsOf(zh))));
  /** 猫 means 猫: the card says so already. And who reads Chinese knows that 久 is 久 and 飛 is 飞. */
  const saysNothing = ({ char, meaning }: CompiledMemoryTip['components'][number]): boolean =>
    meaning === toSimplified(char) || (char === entry.headword && wordsOf(meaning).every((word) => glosses.has(word)));
  // Each character is taken once, in the order of the headword. 々 only repeats the one before it
  // and has no meaning to look up.
  const characters = [...new Set(entry.headword)].filter((character) => hasKanji(character) && character !== '々');
  const components = characters.flatMap((char) => {
    const meaning = kanji.get(char);
    if (meaning === undefined) report('warning', entry.line, `${char} is missing in content/kanji.txt`);
    return meaning === undefined ? [] : [{ char, meaning }];
  });
  // Either all components are shown or none: in 飲茶 the 茶 says nothing new, but stays because 飲
  // does. A headword without kanji has no components, for which every is true, and so ends with an
  // empty list too.
  return {
    components: components.every(saysNothing) ? [] : components,
    mnemonic: entry.tips.mnemonic ?? '',
    fun_memory: entry.tips.fun ?? '',
    association: entry.tips.association ?? '',
    contrast: entry.tips.contrast ?? '',
    scenario: entry.tips.scenario ?? '',
  };
}
