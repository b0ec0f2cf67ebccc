import { hasKanji, isKana, toHiragana } from '../../contract/japanese/kana';
import type { Token } from './analyser';
import type { Lexicon } from './lexicon';
import type { MarkedText, SourceEntry } from './notation';

/** A piece of a sentence as the word card draws it. */
export interface FuriganaSegment {
  base: string;
  ruby?: string;
  key?: 1;
  lemma?: string;
}

export interface ReadSentence {
  segments: FuriganaSegment[];
  kana: string;
  /** Entries of the words used. */
  entries: SourceEntry[];
  /** Words without an entry. */
  unknown: string[];
  hasKey: boolean;
}

/** A word with what inflects it: 食べ + まし + た. */
interface Word {
  start: number;
  text: string;
  kana: string;
  lemma: string;
  lemmaKana: string;
  /** Length of the part before the inflecting words. */
  stem: number;
  content: boolean;
  proper: boolean;
}

/** Reads an example: cuts it into words, adds the readings, finds the entry of each word and marks the one it is for. */
export function readSentence(
  marked: MarkedText,
  tokens: Token[],
  lexicon: Lexicon,
  own: SourceEntry | null,
): ReadSentence | string {
  const words = alignWords(marked, tokens);
  if (typeof words === 'string') return words;
  const result: ReadSentence = { segments: [], kana: '', entries: [], unknown: [], hasKey: false };
  const grouped = groupWords(words, lexicon, own);
  const key = marked.key ?? (own === null ? null : findKey(marked.text, grouped, own));
  result.hasKey = key !== null;
  for (const word of grouped) {
    result.kana += word.kana;
    const entry = word.content ? lexicon.lookUp(word.lemma, word.lemmaKana) : null;
    if (entry !== null) result.entries.push(entry);
    else if (word.content && !word.proper && !isPlain(word.lemma)) result.unknown.push(word.lemma);
    const lemma = entry?.headword ?? (needsLemma(word.text) ? word.lemma : undefined);
    appendSegments(result.segments, word, lemma, key);
  }
  return result;
}

/** Numbers in digits, Latin letters and marks are no words to look up. */
function isPlain(text: string): boolean {
  return !hasKanji(text) && !/[ぁ-ゖァ-ヺ]/.test(text);
}

function needsLemma(text: string): boolean {
  return hasKanji(text) || /[ァ-ヺ]/.test(text);
}

function alignWords(marked: MarkedText, tokens: Token[]): Word[] | string {
  const words: Word[] = [];
  const { text } = marked;
  let position = 0;
  let index = 0;
  while (index < tokens.length) {
    const start = position;
    const token = tokens[index];
    let surface = token.surface;
    let reading = spokenReading(token, tokens[index - 1]);
    index += 1;
    if (toWide(text.slice(position, position + surface.length)) === surface) {
      position += surface.length;
    } else {
      // The analyser writes 20 as 二十, sometimes together with the word that follows.
      const digits = /^[0-9０-９]+/.exec(text.slice(position))?.[0];
      if (digits === undefined) return `the analysis loses its place at "${text.slice(position, position + 6)}"`;
      const numeral = kanjiNumber(Number(toNarrow(digits)));
      while (surface.length < numeral.length && index < tokens.length) {
        surface += tokens[index].surface;
        reading += spokenReading(tokens[index], tokens[index - 1]);
        index += 1;
      }
      if (!surface.startsWith(numeral)) return `the number ${digits} can't be read: write it in kanji`;
      position += digits.length + surface.length - numeral.length;
    }
    const written = text.slice(start, position);
    const inflected = /^(動詞|形容詞)$/.test(token.pos);
    const kana = needsReading(written) ? toHiragana(reading) : written;
    words.push({
      start,
      text: written,
      kana,
      lemma: inflected ? token.lemma : written,
      lemmaKana: inflected ? lemmaReading(token, kana) : kana,
      stem: written.length,
      content: isContent(token),
      proper: token.detail === '固有名詞',
    });
    if (isTail(token, tokens[index - 2]) && words.length > 1) joinTail(words);
  }
  if (position !== text.length) return `the analysis ends before "${text.slice(position)}"`;
  return applyReadings(words, marked);
}

function needsReading(text: string): boolean {
  return hasKanji(text) || /[0-9０-９A-Za-zＡ-Ｚａ-ｚ]/.test(text);
}

function toWide(text: string): string {
  return text
    .replace(/[!-~]/g, (character) => String.fromCharCode(character.charCodeAt(0) + 0xfee0))
    .replaceAll(' ', '　');
}

function toNarrow(digits: string): string {
  return digits.normalize('NFKC');
}

export function kanjiNumber(value: number): string {
  const digits = '〇一二三四五六七八九';
  if (value < 10) return digits[value];
  for (const [unit, name] of [
    [100_000_000, '億'],
    [10_000, '万'],
    [1000, '千'],
    [100, '百'],
    [10, '十'],
  ] as const) {
    if (value < unit) continue;
    const count = Math.floor(value / unit);
    const rest = value % unit;
    return (count === 1 && unit < 10_000 ? '' : kanjiNumber(count)) + name + (rest === 0 ? '' : kanjiNumber(rest));
  }
  return '';
}

/** Numbers and their counters change in sound (ろっぽん) where the reading keeps the plain one (ロクホン). */
function spokenReading(token: Token, before: Token | undefined): string {
  const counted = token.detail === '数' || (token.detail === '接尾' && before?.detail === '数');
  if (!counted || soundOf(token.reading) === token.sound) return token.reading;
  return token.sound.replace(
    /([ァ-ヺ])ー/g,
    (_, kana: string) =>
      kana +
      (/[ォコソトノホモヨロゴゾドボポョオ]/.test(kana)
        ? 'ウ'
        : /[ュウクスツヌフムユルグズブプ]/.test(kana)
          ? 'ウ'
          : 'イ'),
  );
}

function soundOf(reading: string): string {
  return reading
    .replace(/([オコソトノホモヨロゴゾドボポョウクスツヌフムユルグズブプュ])ウ/g, '$1ー')
    .replace(/([エケセテネヘメレゲゼデベペ])イ/g, '$1ー');
}

function lemmaReading(token: Token, kana: string): string {
  if (token.lemma.endsWith('来る')) return kana.replace(/.$/, 'くる');
  let common = 0;
  while (common < token.surface.length && token.surface[common] === token.lemma[common]) common += 1;
  const dropped = token.surface.length - common;
  return kana.slice(0, kana.length - dropped) + token.lemma.slice(common);
}

function isContent(token: Token): boolean {
  if (token.pos === '名詞') return token.detail !== '非自立' || hasKanji(token.surface);
  if (token.pos === '動詞' || token.pos === '形容詞') return token.detail === '自立';
  return /^(副詞|連体詞|接続詞|感動詞|接頭詞)$/.test(token.pos);
}

const tailInflections = new Set(['特殊・マス', '特殊・タ', '特殊・ナイ', '特殊・タイ', '特殊・ヌ', '不変化型']);

/** Inflecting words belong to the verb or adjective before them. */
function isTail(token: Token, before: Token | undefined): boolean {
  if (before === undefined || !/^(動詞|形容詞|助動詞)$/.test(before.pos)) return false;
  if (token.pos === '助動詞') return tailInflections.has(token.inflection) && before.inflection !== '特殊・デス';
  if (token.pos === '動詞') return token.detail === '接尾';
  return token.detail === '接続助詞' && /^(て|で|ば)$/.test(token.surface);
}

function joinTail(words: Word[]): void {
  const tail = words.pop();
  const head = words[words.length - 1];
  if (tail === undefined) return;
  head.text += tail.text;
  head.kana += tail.kana;
}

/** Hand-written readings replace those of the words they cover, which become one. */
function applyReadings(words: Word[], marked: MarkedText): Word[] | string {
  for (const reading of marked.readings) {
    const first = words.findIndex((word) => word.start + word.text.length > reading.start);
    let last = first;
    while (last + 1 < words.length && words[last + 1].start < reading.end) last += 1;
    const covered = words.slice(first, last + 1);
    const text = covered.map((word) => word.text).join('');
    const start = covered[0].start;
    const before = text.slice(0, reading.start - start);
    const after = text.slice(reading.end - start);
    if (hasKanji(before) || hasKanji(after)) return `the reading "${reading.kana}" must cover whole words: "${text}"`;
    const kana = before + reading.kana + after;
    const whole = covered.length === 1 ? covered[0] : null;
    const inflected = whole !== null && whole.lemma !== whole.text.slice(0, whole.stem);
    words.splice(first, covered.length, {
      start,
      text,
      kana,
      lemma: inflected ? whole.lemma : marked.text.slice(reading.start, reading.end),
      lemmaKana: inflected ? replaceStemReading(whole, kana) : reading.kana,
      stem: whole?.stem ?? text.length,
      content: covered.some((word) => word.content),
      proper: covered.every((word) => word.proper),
    });
  }
  return words;
}

function replaceStemReading(word: Word, kana: string): string {
  const okurigana = /[ぁ-ん]*$/.exec(word.text)?.[0] ?? '';
  const lemmaEnd = /[ぁ-ん]*$/.exec(word.lemma)?.[0] ?? '';
  return kana.slice(0, kana.length - okurigana.length) + lemmaEnd;
}

const LONGEST_COMPOUND = 7;

/** Joins words that together are one entry (お + 茶, 気 + を + つける), and cuts compounds that have none. */
function groupWords(words: Word[], lexicon: Lexicon, own: SourceEntry | null): Word[] {
  const grouped: Word[] = [];
  for (let index = 0; index < words.length; index += 1) {
    let joined: Word | null = null;
    for (let size = Math.min(LONGEST_COMPOUND, words.length - index); size > 1 && joined === null; size -= 1) {
      joined = joinWords(words.slice(index, index + size), lexicon, own);
      if (joined !== null) index += size - 1;
    }
    if (joined !== null) {
      grouped.push(joined);
      continue;
    }
    const word = words[index];
    const parts =
      word.content && lexicon.lookUp(word.lemma, word.lemmaKana) === null ? lexicon.cut(word.text, word.kana) : null;
    if (parts === null) {
      grouped.push(word);
      continue;
    }
    let start = word.start;
    for (const part of parts) {
      const lemma = part.entry.headword;
      grouped.push({
        ...word,
        start,
        text: part.surface,
        kana: part.kana,
        lemma,
        lemmaKana: part.kana,
        stem: part.surface.length,
      });
      start += part.surface.length;
    }
  }
  return grouped;
}

function joinWords(words: Word[], lexicon: Lexicon, own: SourceEntry | null): Word | null {
  const last = words[words.length - 1];
  const lead = words.slice(0, -1);
  const leadText = lead.map((word) => word.text).join('');
  const lemma = leadText + last.lemma;
  if (!lexicon.has(lemma)) return null;
  // Kana alone joins by chance (で + も): only when the sentence is for that very word.
  if (!needsLemma(lemma) && own?.headword !== lemma) return null;
  const kana = lead.map((word) => word.kana).join('');
  return {
    start: words[0].start,
    text: leadText + last.text,
    kana: kana + last.kana,
    lemma,
    lemmaKana: kana + last.lemmaKana,
    stem: leadText.length + last.stem,
    content: true,
    proper: false,
  };
}

interface Span {
  start: number;
  end: number;
}

function findKey(text: string, words: Word[], own: SourceEntry): Span | null {
  const kana = own.parts.map((part) => toHiragana(part.kana));
  const word =
    words.find((candidate) => candidate.lemma === own.headword) ??
    words.find((candidate) => kana.includes(toHiragana(candidate.lemmaKana)) && candidate.content);
  if (word !== undefined) return { start: word.start, end: word.start + word.text.length };
  const inflects =
    own.parts.some((part) => /^(v[51ks]|i)$/.test(part.wordClass)) || /[うくぐすつぬぶむるい]$/.test(own.headword);
  for (const writing of [own.headword, own.kana]) {
    const whole = text.indexOf(writing);
    if (whole !== -1) return { start: whole, end: whole + writing.length };
    const stem = writing.slice(0, -1);
    const at = inflects && stem.length > 1 ? text.indexOf(stem) : -1;
    if (at === -1) continue;
    const lastWord = words.find((candidate) => candidate.start + candidate.text.length >= at + stem.length);
    return { start: at, end: lastWord === undefined ? at + stem.length : lastWord.start + lastWord.text.length };
  }
  return null;
}

function appendSegments(segments: FuriganaSegment[], word: Word, lemma: string | undefined, key: Span | null): void {
  let start = word.start;
  for (const piece of splitRuby(word.text, word.kana)) {
    for (const part of cutAtKey(piece, start, key)) {
      const previous = segments[segments.length - 1];
      const joins =
        previous?.ruby === undefined &&
        part.ruby === undefined &&
        previous?.key === part.key &&
        previous?.lemma === lemma;
      if (previous !== undefined && joins) previous.base += part.base;
      else segments.push({ ...part, ...(lemma === undefined ? {} : { lemma }) });
    }
    start += piece.base.length;
  }
}

/** Only kana can be cut; a piece with ruby is marked as a whole. */
function cutAtKey(piece: FuriganaSegment, start: number, key: Span | null): FuriganaSegment[] {
  const end = start + piece.base.length;
  if (key === null || key.end <= start || key.start >= end) return [piece];
  if (piece.ruby !== undefined) return [{ ...piece, key: 1 }];
  const from = Math.max(key.start, start) - start;
  const to = Math.min(key.end, end) - start;
  const parts: FuriganaSegment[] = [
    { base: piece.base.slice(0, from) },
    { base: piece.base.slice(from, to), key: 1 },
    { base: piece.base.slice(to) },
  ];
  return parts.filter((part) => part.base !== '');
}

/** Lays the reading over the kanji alone: 食べます, たべます → 食(た) べます. */
export function splitRuby(text: string, kana: string): FuriganaSegment[] {
  if (!hasKanji(text) || isKana(text)) return [{ base: text }];
  const runs = text.match(/[ぁ-ゖァ-ヺー]+|[^ぁ-ゖァ-ヺー]+/g) ?? [];
  const pattern = runs.map((run) => (isKana(run) ? escape(toHiragana(run)) : '(.+?)')).join('');
  const match = new RegExp(`^${pattern}$`).exec(toHiragana(kana));
  if (match === null) return [{ base: text, ruby: kana }];
  let group = 0;
  return runs.map((run) => {
    if (isKana(run)) return { base: run };
    group += 1;
    return { base: run, ruby: match[group] };
  });
}

function escape(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
}
