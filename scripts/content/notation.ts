/*
 * Turns the hand-written dictionary text into entries, line by line. A blank line ends an entry,
 * and the next line that is neither comment nor theme heading opens another; the lines under it
 * are told apart by their first character and added to the entry or to its latest part. Mistakes
 * do not throw: they are collected as findings with file and line, and reading goes on, so one run
 * shows them all. Whether an entry is complete is judged only after the whole file has been read.
 */
import { isKana } from '../../contract/japanese/kana';

/** A fault keeps the content from being compiled, a warning asks for a look. */
export interface Finding {
  severity: 'fault' | 'warning';
  file: string;
  line: number;
  message: string;
}

const wordClasses = [
  'v5',
  'v1',
  'vk',
  'vs',
  'ns',
  'n',
  'name',
  'i',
  'na',
  'adv',
  'adn',
  'pron',
  'conj',
  'int',
  'num',
  'ctr',
  'pre',
  'suf',
  'part',
  'aux',
  'expr',
] as const;
export type WordClass = (typeof wordClasses)[number];

/**
 * The key is what a ">" line writes, the value what is stored; they differ only for pair.
 */
const relationKinds = {
  near: 'near',
  antonym: 'antonym',
  pair: 'transitivity_pair',
  topic: 'topic',
  derived: 'derived',
  apart: 'apart',
} as const;
export type RelationKind = (typeof relationKinds)[keyof typeof relationKinds];

const tipKinds = ['mnemonic', 'fun', 'association', 'contrast', 'scenario'] as const;
type TipKind = (typeof tipKinds)[number];

/** A Japanese text without its marks, and what the marks said (positions in the plain text). */
export interface MarkedText {
  text: string;
  /**
   * Offsets count UTF-16 units of `text`, with `end` just behind the last one, as `slice` takes
   * them.
   */
  readings: { start: number; end: number; kana: string }[];
  keys: { start: number; end: number }[];
}

export interface SourceExample extends MarkedText {
  zh: string;
  line: number;
}

interface SourceSense {
  zh: string;
  jp: string;
  tags: string[];
  examples: SourceExample[];
  line: number;
}

export interface SourcePart {
  wordClass: WordClass;
  transitive: boolean;
  intransitive: boolean;
  /** 5 to 1, 0 outside the levels. */
  level: number;
  /** Hand-written pitch accent; empty where the analysis decides. */
  pitch: string;
  common: boolean;
  kana: string;
  senses: SourceSense[];
  phrases: SourceExample[];
  /**
   * Where the part begins; a missing sense or example is reported here.
   */
  line: number;
}

/** Another way to write or say a word. */
interface SourceSpelling {
  text: string;
  kana: string;
}

export interface SourceEntry {
  headword: string;
  /**
   * The reading of the first part. A part added with "+" may have another, so a search by sound
   * has to go through `parts`.
   */
  kana: string;
  spellings: SourceSpelling[];
  /** Chinese words by which people look for it, although they are no glosses of it. */
  soughtBy: string[];
  parts: SourcePart[];
  /** With one of its Chinese glosses where not the first sense of the other word is meant. */
  relations: { kind: RelationKind; name: string; gloss?: string; line: number }[];
  tips: Partial<Record<TipKind, string>>;
  theme: string;
  file: string;
  line: number;
}

interface ParsedFile {
  entries: SourceEntry[];
  findings: Finding[];
}

/**
 * The headword grows only until a 【reading】, a space or the end follows: "開く【あく】 v5 i" gives 開く,
 * あく and "v5 i". Without brackets the reading stays undefined.
 */
const HEAD = /^(\S+?)(?:【([^】]*)】)?(?:\s+(.*))?$/;

/** A word with several entries is named by headword and reading. */
export function entryName(headword: string, kana: string): string {
  // Lexicon.named compares hand-written names with this form, so the brackets must stay as authors
  // type them.
  return headword === kana ? headword : `${headword}【${kana}】`;
}

export function parseDictionary(file: string, source: string): ParsedFile {
  const entries: SourceEntry[] = [];
  const findings: Finding[] = [];
  let theme = '';
  let entry: SourceEntry | null = null;
  let line = 0;

  // Takes the current value of `line` at the moment of the call, which is why the loop counts up
  // before it does anything else.
  const fault = (message: string): void => {
    findings.push({ severity: 'fault', file, line, message });
  };

  for (const raw of source.split('\n')) {
    line += 1;
    const text = raw.trim();
    // A comment is skipped before the test for blank lines and so does not end the entry it stands
    // in.
    if (text.startsWith('//')) continue;
    if (text === '') {
      // Only the entry ends here; the theme holds until the next "## ".
      entry = null;
      continue;
    }
    if (text.startsWith('## ')) {
      theme = text.slice(3).trim();
      entry = null;
      continue;
    }
    if (entry !== null) {
      readLine(entry, text, line, fault);
      continue;
    }
    const [, headword = '', reading, rest = ''] = HEAD.exec(text) ?? [];
    if (/^[=\-~>!+&?#]?$/.test(headword)) {
      fault(`an entry begins with its headword, not with "${text.slice(0, 12)}"`);
      continue;
    }
    const kana = reading ?? headword;
    // The entry is made even with a bad reading. Otherwise each line below it would be taken for a
    // new headword and bring a fault of its own.
    if (!isKana(kana)) fault(`${headword}: the reading "${kana}" is not kana`);
    const parts = [readPart(rest, kana, line, headword, fault)];
    entry = { headword, kana, spellings: [], soughtBy: [], parts, relations: [], tips: {}, theme, file, line };
    entries.push(entry);
  }
  for (const parsed of entries) checkComplete(parsed, findings);
  return { entries, findings };
}

/**
 * Reads class, level and marks in whatever order they stand. A part comes back even after faults,
 * with the defaults where nothing usable was found, so the caller can go on.
 */
function readPart(
  text: string,
  kana: string,
  line: number,
  headword: string,
  fault: (message: string) => void,
): SourcePart {
  const part: SourcePart = {
    wordClass: 'n',
    transitive: false,
    intransitive: false,
    level: 0,
    pitch: '',
    common: false,
    kana,
    senses: [],
    phrases: [],
    line,
  };
  const words = text.split(/\s+/).filter((word) => word !== '');
  // Settled before the loop, because "i" may stand before the verb class that gives it its other
  // meaning.
  const isVerb = words.some((word) => /^(v[51ks]|ns)$/.test(word));
  const classes: WordClass[] = [];
  for (const word of words) {
    const wordClass = wordClasses.find((known) => known === word);
    // "i" stands for 自动词 beside a verb and for い-adjective alone.
    if (word === 'i' && isVerb) part.intransitive = true;
    else if (word === 't') part.transitive = true;
    else if (wordClass !== undefined) classes.push(wordClass);
    else if (/^N[1-5]$/.test(word)) part.level = Number(word[1]);
    else if (/^@\d+(,\d+)*$/.test(word)) part.pitch = word.slice(1);
    else if (word === '*') part.common = true;
    else fault(`${headword}: "${word}" is no class, level or mark`);
  }
  // Of several classes the first is kept. With none the part stays "n", which has no required
  // ending and so draws no second fault below.
  const [wordClass] = classes;
  if (wordClass === undefined) fault(`${headword}: the class is missing`);
  else part.wordClass = wordClass;
  if (classes.length > 1) fault(`${headword}: one class a line; write the second after "+"`);
  if ((part.transitive || part.intransitive) && !isVerb) fault(`${headword}: only verbs and する nouns are t or i`);
  const ending = classEndings[part.wordClass];
  if (ending !== undefined && !(ending.test(headword) && ending.test(kana))) {
    fault(`${headword}【${kana}】 does not end like a word of class ${part.wordClass}`);
  }
  return part;
}

/**
 * Headword and reading must both match. For v1 the sign before る is either no hiragana, as in 見る,
 * or one of the い and え rows, as in みる and たべる. Classes not listed here may end in anything.
 */
const classEndings: Partial<Record<WordClass, RegExp>> = {
  v5: /[うくぐすつぬぶむる]$/,
  v1: /[^ぁ-ん]る$|[いきぎしじちにひびみりえけげせぜてでねへべめれ]る$/,
  vk: /[来くぐ]る$/,
  vs: /する$|ずる$/,
  i: /い$/,
};

function readLine(entry: SourceEntry, text: string, line: number, fault: (message: string) => void): void {
  // Senses, examples and phrases go to the latest part, so they must follow the "+" line they
  // belong to. Spellings, relations and tips belong to the whole entry, wherever they stand.
  const part = entry.parts.at(-1);
  if (part === undefined) return;
  const mark = text[0];
  const body = text.slice(1).trim();
  const name = entry.headword;
  if (mark === '+') {
    const match = /^(?:【([^】]*)】)?\s*(.*)$/.exec(body);
    const kana = match?.[1] ?? entry.kana;
    entry.parts.push(readPart(match?.[2] ?? '', kana, line, name, fault));
  } else if (mark === '&') {
    // A spelling without brackets that is itself kana is its own reading; any other takes the
    // reading of the entry.
    for (const [, text = '', kana = isKana(text) ? text : entry.kana] of body.matchAll(
      /([^\s【]+)(?:【([^】]*)】)?/g,
    )) {
      if (isKana(kana)) entry.spellings.push({ text, kana });
      else fault(`${name}: the reading "${kana}" of ${text} is not kana`);
    }
  } else if (mark === '?') {
    entry.soughtBy.push(...body.split(/\s+/).filter((word) => word !== ''));
  } else if (mark === '=') {
    // Tags may stand on either side of the "|" and are cut out of both: "= 打开 #书 | ひらく" gives the
    // gloss 打开, the tag 书 and the Japanese ひらく. A # within a word is left alone.
    const [zh, rest] = splitTranslation(body);
    const tags = [...`${zh} ${rest}`.matchAll(/(?:^|\s)#(\S+)/g)].map(([, tag = '']) => tag);
    const clean = (value: string): string => value.replace(/(^|\s)#\S+/g, '').trim();
    if (clean(zh) === '') fault(`${name}: the sense has no Chinese gloss`);
    part.senses.push({ zh: clean(zh), jp: clean(rest), tags, examples: [], line });
  } else if (mark === '-' || mark === '~') {
    const [marked, zh] = splitTranslation(body);
    // readMarks leaves marks it cannot pair in the text, and that is how an unclosed one is
    // noticed below. A faulty example is not stored, so its part may be reported for having no
    // example as well.
    const example = { ...readMarks(marked), zh, line };
    const sense = part.senses.at(-1);
    if (example.text === '' || example.zh === '') fault(`${name}: "日本語 | 中文" expected`);
    else if (/[{}*|]/.test(example.text)) fault(`${name}: a mark is not closed in "${marked}"`);
    else if (mark === '~') part.phrases.push(example);
    else if (sense === undefined) fault(`${name}: the example stands before its sense`);
    else sense.examples.push(example);
  } else if (mark === '>') {
    for (const item of body.split(/[;；]/)) {
      const [kind = '', related, ...more] = item.trim().split(/\s+/);
      // A gloss cannot hold a space, as a third word is refused. A semicolon at the end leaves an
      // empty item, which is a fault too.
      if (!(kind in relationKinds) || related === undefined || more.length > 0) {
        fault(`${name}: "kind word" expected, not "${item.trim()}"`);
      } else {
        // "near 開く=打开" gives the name 開く and the gloss 打开; without "=" the gloss stays undefined.
        const [other = '', gloss] = related.split('=');
        entry.relations.push({ kind: relationKinds[kind as keyof typeof relationKinds], name: other, gloss, line });
      }
    }
  } else if (mark === '!') {
    const [kind = ''] = body.split(/\s/, 1);
    const tip = tipKinds.find((known) => known === kind);
    const words = body.slice(kind.length).trim();
    if (tip === undefined || words === '') fault(`${name}: "! kind text" with one of ${tipKinds.join(', ')} expected`);
    else if (entry.tips[tip] !== undefined) fault(`${name}: a second ${tip}`);
    else entry.tips[tip] = words;
  } else {
    // A headword right under another entry ends up here, hence the hint about the blank line.
    fault(`${name}: a line begins with = - ~ > ! & ? or +; a new entry needs a blank line before it`);
  }
}

/** Splits at the first "|" that is not inside a {text|reading}. */
export function splitTranslation(text: string): [string, string] {
  // In "{水|みず}を飲む | 喝水" the first bar stands at depth 1 and is passed over, and the second splits.
  // Without a bar at depth 0 the translation is empty, which callers report.
  let depth = 0;
  for (let index = 0; index < text.length; index += 1) {
    if (text[index] === '{') depth += 1;
    else if (text[index] === '}') depth -= 1;
    else if ((text[index] === '|' || text[index] === '｜') && depth === 0) {
      return [text.slice(0, index).trim(), text.slice(index + 1).trim()];
    }
  }
  return [text.trim(), ''];
}

export function readMarks(marked: string): MarkedText {
  // "*{水|みず}*を飲む" becomes 水を飲む, with みず over 0 to 1 and a key from 0 to 1. A key may thus enclose
  // readings.
  const result: MarkedText = { text: '', readings: [], keys: [] };
  const pattern = /\{([^{}|]+)\|([^{}|]+)\}|\*/g;
  let from = 0;
  let keyStart = -1;
  for (const match of marked.matchAll(pattern)) {
    const [mark, text = '', kana = ''] = match;
    result.text += marked.slice(from, match.index);
    from = match.index + mark.length;
    // Taken after the text before the mark has been added, so it counts in the plain text and not
    // in the marked one.
    const position = result.text.length;
    if (mark !== '*') {
      result.text += text;
      result.readings.push({ start: position, end: result.text.length, kana });
    } else if (keyStart === -1) {
      keyStart = position;
    } else {
      result.keys.push({ start: keyStart, end: position });
      keyStart = -1;
    }
  }
  result.text += marked.slice(from);
  // An odd star stays in the text, where the caller finds it.
  if (keyStart !== -1) result.text += '*';
  return result;
}

/** What learners study needs an example; a rarer word that they only look up may do without. */
function checkComplete(entry: SourceEntry, findings: Finding[]): void {
  for (const part of entry.parts) {
    const fault = (message: string): void => {
      findings.push({ severity: 'fault', file: entry.file, line: part.line, message: `${entry.headword}: ${message}` });
    };
    // One example in one sense is enough for the part. The missing sense is asked first because
    // `every` is true of an empty list and would blame the examples.
    if (part.senses.length === 0) fault('no sense ("= 中文")');
    else if (part.level > 0 && part.senses.every((sense) => sense.examples.length === 0))
      fault('no example ("- 日本語。 | 中文。")');
  }
}
