import { hasKanji, isKana, toHiragana, toKatakana } from '../../contract/japanese/kana';
import type { FuriganaSegment } from '../../contract/content';
import type { Token } from './analyser';
import { correctTokens } from './corrections';
import type { Lexicon } from './lexicon';
import type { MarkedText, SourceEntry } from './notation';

export interface ReadSentence {
  segments: FuriganaSegment[];
  kana: string;
  /** What a speaker is given: the text, with kana where its own reading would be wrong. */
  spoken: string;
  /** Entries of the words used. */
  entries: SourceEntry[];
  /** Words without an entry. */
  unknown: string[];
  /** Words read otherwise than their entry says. */
  doubtful: string[];
  hasKey: boolean;
}

/** A word with what inflects it: 食べ + まし + た. */
interface Word {
  start: number;
  text: string;
  kana: string;
  lemma: string;
  lemmaKana: string;
  content: boolean;
  proper: boolean;
  /** Counters and compounds change the first sound of a word: no reason to doubt its reading. */
  bound: boolean;
  /** The reading is not the analyser's own. */
  respelled: boolean;
}

interface KnownWord extends Word {
  entry: SourceEntry | null;
}

/** Reads an example: cuts it into words, adds the readings, finds the entry of each word and marks the one it is for. */
export function readSentence(
  marked: MarkedText,
  tokens: Token[],
  lexicon: Lexicon,
  own: SourceEntry | null,
): ReadSentence | string {
  const aligned = alignWords(marked.text, tokens);
  if (typeof aligned === 'string') return aligned;
  const read = applyReadings(aligned, marked);
  if (typeof read === 'string') return read;
  const grouped = groupWords(read, lexicon, own);
  if (own !== null) for (const word of grouped) readLikeEntry(word, own);
  const words = grouped.map((word): KnownWord => ({
    ...word,
    entry: word.content ? lexicon.lookUp(word.lemma, word.lemmaKana) : null,
  }));
  const key = marked.key ?? (own === null ? null : findKey(marked.text, words, own));
  const result: ReadSentence = {
    segments: [],
    kana: words.map((word) => word.kana).join(''),
    spoken: words.map((word) => (word.respelled ? word.kana : word.text)).join(''),
    entries: [],
    unknown: [],
    doubtful: [],
    hasKey: key !== null,
  };
  for (const word of words) {
    // 降りました may come from 降る or 降りる: the word that the example is for decides.
    const isKey = key !== null && key.start <= word.start && word.start + word.text.length <= key.end;
    const entry = isKey && own !== null ? own : word.entry;
    if (entry !== null) {
      result.entries.push(entry);
      if (isDoubtful(word, entry)) result.doubtful.push(`${word.text} (${word.kana})`);
    } else if (word.content && !word.proper && isLookedUp(word.lemma)) {
      result.unknown.push(word.lemma);
    }
    const alone = needsLemma(word.text) ? word.lemma : undefined;
    const lemma = entry ? lexicon.lookUpText(entry) : alone;
    appendSegments(result.segments, word, lemma, key);
  }
  return result;
}

/** An example for 辛い【からい】 says からい, whatever the analyser prefers. */
function readLikeEntry(word: Word, own: SourceEntry): void {
  const readings = own.parts.map((part) => part.kana);
  if (word.lemma !== own.headword || word.bound || word.respelled || !hasKanji(word.text)) return;
  if (readings.some((kana) => toHiragana(kana) === toHiragana(word.lemmaKana))) return;
  const okurigana = /[ぁ-ん]*$/.exec(own.headword)?.[0] ?? '';
  const stem = own.headword.slice(0, own.headword.length - okurigana.length);
  const ending = word.text.slice(stem.length);
  if (!word.text.startsWith(stem) || hasKanji(ending)) return;
  word.kana = own.kana.slice(0, own.kana.length - okurigana.length) + ending;
  word.lemmaKana = own.kana;
  word.respelled = true;
}

function isDoubtful(word: Word, entry: SourceEntry): boolean {
  if (word.bound || word.respelled || !hasKanji(word.text) || !hasKanji(entry.headword)) return false;
  if (word.lemma !== entry.headword) return false;
  return !entry.parts.some((part) => toHiragana(part.kana) === toHiragana(word.lemmaKana));
}

/** Numbers in digits, Latin letters and marks are no words to look up, nor are politeness and pauses. */
function isLookedUp(text: string): boolean {
  return (
    /[ぁ-ゖァ-ヺ一-鿿]/.test(text) &&
    !/^(ござい|ございます|ございました|ござる|しれる|まして|なさい|さ|あ|えっ)$/.test(text)
  );
}

function needsLemma(text: string): boolean {
  return hasKanji(text) || /[ァ-ヺ]/.test(text);
}

/** Finds each word of the analysis in the text as it was written. */
function alignWords(text: string, tokens: Token[]): Word[] | string {
  const words: Word[] = [];
  const rest = correctTokens(tokens);
  let before: Token | undefined;
  let position = 0;
  for (;;) {
    let token = rest.shift();
    if (token === undefined) break;
    const start = position;
    let surface = token.surface;
    let reading = spokenReading(token, before);
    if (toWide(text.slice(position, position + surface.length)) === surface) {
      position += surface.length;
    } else {
      // The analyser writes 20 and 二〇 as 二十, sometimes together with the word that follows.
      const digits = /^[0-9０-９〇一二三四五六七八九]+/.exec(text.slice(position))?.[0];
      if (digits === undefined) return `the analysis loses its place at "${text.slice(position, position + 6)}"`;
      const numeral = kanjiNumber(digitValue(digits));
      while (surface.length < numeral.length) {
        const next: Token | undefined = rest.shift();
        if (next === undefined) break;
        surface += next.surface;
        reading += spokenReading(next, token);
        token = next;
      }
      if (!surface.startsWith(numeral)) return `the number ${digits} can't be read: write it like ${numeral}`;
      position += digits.length + surface.length - numeral.length;
    }
    const written = text.slice(start, position);
    const kana = needsReading(written) ? toHiragana(reading) : written;
    const inflected = /^(動詞|形容詞)$/.test(token.pos);
    const head = words.at(-1);
    if (head !== undefined && before !== undefined && isTail(token, before)) {
      head.text += written;
      head.kana += kana;
    } else {
      words.push({
        start,
        text: written,
        kana,
        lemma: inflected ? token.lemma : written,
        lemmaKana: inflected ? lemmaReading(token, kana) : kana,
        content: isContent(token),
        proper: token.detail === '固有名詞',
        bound:
          /^(接尾|数)$/.test(token.detail) || written === '何' || before?.pos === '名詞' || before?.pos === '接頭詞',
        respelled: token.corrected === true,
      });
    }
    before = token;
  }
  return position === text.length ? words : `the analysis ends before "${text.slice(position)}"`;
}

function needsReading(text: string): boolean {
  return hasKanji(text) || /[0-9０-９A-Za-zＡ-Ｚａ-ｚ]/.test(text);
}

function toWide(text: string): string {
  return text
    .replace(/[!-~]/g, (character) => String.fromCharCode(character.charCodeAt(0) + 0xfee0))
    .replaceAll(' ', '　');
}

const KANJI_DIGITS = '〇一二三四五六七八九';

function digitValue(digits: string): number {
  return Number(digits.normalize('NFKC').replace(/[^0-9]/g, (digit) => String(KANJI_DIGITS.indexOf(digit))));
}

function kanjiNumber(value: number): string {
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
  return KANJI_DIGITS.charAt(value);
}

/** Numbers and their counters change in sound (ろっぽん) where the reading keeps the plain one (ロクホン). */
function spokenReading(token: Token, before: Token | undefined): string {
  const counted = token.detail === '数' || (token.detail === '接尾' && before?.detail === '数');
  if (!counted || withLongVowels(token.reading) === token.sound) return token.reading;
  return token.sound.replace(/([エケセテネヘメレゲゼデベペ])ー/g, '$1イ').replaceAll('ー', 'ウ');
}

function withLongVowels(reading: string): string {
  return reading
    .replace(/([オコソトノホモヨロゴゾドボポョウクスツヌフムユルグズブプュ])ウ/g, '$1ー')
    .replace(/([エケセテネヘメレゲゼデベペ])イ/g, '$1ー');
}

function lemmaReading(token: Token, kana: string): string {
  if (token.lemma.endsWith('来る')) return kana.replace(/[きこくる]+$/, 'くる');
  let common = 0;
  while (common < token.surface.length && token.surface[common] === token.lemma[common]) common += 1;
  return kana.slice(0, kana.length - (token.surface.length - common)) + token.lemma.slice(common);
}

function isContent(token: Token): boolean {
  if (token.pos === '名詞') return token.detail !== '非自立' || hasKanji(token.surface);
  if (token.pos === '動詞' || token.pos === '形容詞') return token.detail === '自立' || hasKanji(token.surface);
  return /^(副詞|連体詞|接続詞|感動詞|接頭詞)$/.test(token.pos);
}

const tailInflections = new Set(['特殊・マス', '特殊・タ', '特殊・ナイ', '特殊・タイ', '特殊・ヌ', '不変化型']);

/** Inflecting words belong to the verb or adjective before them. */
function isTail(token: Token, before: Token): boolean {
  if (!/^(動詞|形容詞|助動詞)$/.test(before.pos) || /^特殊・(デス|ダ)$/.test(before.inflection)) return false;
  if (token.pos === '助動詞') return tailInflections.has(token.inflection);
  if (token.pos === '動詞') return token.detail === '接尾';
  return token.detail === '接続助詞' && /^(て|で|ば)$/.test(token.surface);
}

/** How a speaker that follows the analysis reads a text, for comparing: pauses and long vowels don't count. */
export function soundOfTokens(tokens: Token[]): string {
  return comparable(tokens.map((token, index) => spokenReading(token, tokens[index - 1])).join(''));
}

export function comparable(kana: string): string {
  return withLongVowels(toKatakana(kana).replace(/[^ァ-ヺー]/g, ''));
}

/** Hand-written readings replace those of the analysis. */
function applyReadings(words: Word[], marked: MarkedText): Word[] | string {
  for (const mark of marked.readings) {
    const first = words.findIndex((word) => word.start + word.text.length > mark.start);
    const last = words.findLastIndex((word) => word.start < mark.end);
    const covered = words.slice(first, last + 1);
    const [whole] = covered;
    if (whole === undefined) continue;
    const text = covered.map((word) => word.text).join('');
    const kana = covered.map((word) => word.kana).join('');
    const surface = marked.text.slice(mark.start, mark.end);
    const before = text.slice(0, mark.start - whole.start);
    const after = text.slice(mark.end - whole.start);
    const lead = hasKanji(before) ? '' : before;
    const tail = hasKanji(after) ? '' : after;
    const noun = { ...whole, bound: true, respelled: whole.respelled || toHiragana(lead + mark.kana + tail) !== kana };
    const pieces: Word[] = [];
    if (hasKanji(before)) {
      // 世界{中|じゅう}: what is left of a longer word keeps what is left of its reading.
      const rest = [kana.indexOf(mark.kana, 1), kana.length - mark.kana.length].find((at) => at > 0) ?? 0;
      const left = kana.slice(0, rest);
      pieces.push({ ...whole, text: before, kana: left, lemma: before, lemmaKana: left });
    }
    const isWhole = covered.length === 1 && !hasKanji(before) && !hasKanji(after);
    const ending = /[ぁ-ん]*$/;
    const stemKana = mark.kana.slice(0, mark.kana.length - (ending.exec(surface)?.[0].length ?? 0));
    pieces.push({
      ...noun,
      start: mark.start - lead.length,
      text: lead + surface + tail,
      kana: lead + mark.kana + tail,
      lemma: isWhole ? whole.lemma : surface,
      lemmaKana: isWhole ? lead + stemKana + (ending.exec(whole.lemma)?.[0] ?? '') : mark.kana,
      content: covered.some((word) => word.content),
      proper: covered.every((word) => word.proper),
    });
    if (hasKanji(after)) {
      const at = kana.indexOf(mark.kana);
      const right = at === -1 ? kana.slice(mark.kana.length) : kana.slice(at + mark.kana.length);
      pieces.push({ ...noun, start: mark.end, text: after, kana: right, lemma: after, lemmaKana: right });
    }
    if (pieces.some((piece) => piece.kana === '')) return `{…|${mark.kana}} must cover whole words: "${text}"`;
    words.splice(first, covered.length, ...pieces);
  }
  return words;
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
    const word = joined ?? words[index];
    if (word === undefined) break;
    // 青森 is a place, not 青 and 森.
    const known =
      joined !== null || !word.content || word.proper || lexicon.lookUp(word.lemma, word.lemmaKana) !== null;
    const parts = known ? null : lexicon.cut(word.text, word.kana);
    if (parts === null) {
      grouped.push(word);
      continue;
    }
    let start = word.start;
    for (const { surface, kana, entry } of parts) {
      grouped.push({ ...word, start, text: surface, kana, lemma: entry.headword, lemmaKana: kana, bound: true });
      start += surface.length;
    }
  }
  return grouped;
}

function joinWords(words: Word[], lexicon: Lexicon, own: SourceEntry | null): Word | null {
  const [first] = words;
  const last = words.at(-1);
  if (first === undefined || last === undefined) return null;
  const lead = words.slice(0, -1);
  const leadText = lead.map((word) => word.text).join('');
  const lemma = leadText + last.lemma;
  const lemmaKana = lead.map((word) => word.kana).join('') + last.lemmaKana;
  // 十 + 分 in 二十分 is no じゅうぶん.
  if (!lexicon.reads(lemma, lemmaKana) && own?.headword !== lemma) return null;
  // Kana alone joins by chance (で + も): only when the sentence is for that very word.
  if (!needsLemma(lemma) && own?.headword !== lemma) return null;
  return {
    start: first.start,
    text: leadText + last.text,
    kana: words.map((word) => word.kana).join(''),
    lemma,
    lemmaKana,
    content: true,
    proper: false,
    bound: false,
    respelled: words.some((word) => word.respelled),
  };
}

interface Span {
  start: number;
  end: number;
}

function findKey(text: string, words: KnownWord[], own: SourceEntry): Span | null {
  const kana = own.parts.map((part) => toHiragana(part.kana));
  const word =
    words.find((candidate) => candidate.lemma === own.headword) ??
    words.find((candidate) => candidate.entry === own) ??
    words.find((candidate) => candidate.content && kana.includes(toHiragana(candidate.lemmaKana)));
  if (word !== undefined) return { start: word.start, end: word.start + word.text.length };
  const inflects = /[うくぐすつぬぶむるい]$/.test(own.headword);
  for (const writing of [own.headword, own.kana]) {
    const whole = text.indexOf(writing);
    if (whole !== -1) return { start: whole, end: whole + writing.length };
    const stem = writing.slice(0, -1);
    const at = inflects && (stem.length > 1 || hasKanji(stem)) ? text.indexOf(stem) : -1;
    if (at === -1) continue;
    const last = words.find((candidate) => candidate.start + candidate.text.length >= at + stem.length);
    return { start: at, end: last === undefined ? at + stem.length : last.start + last.text.length };
  }
  return null;
}

function appendSegments(segments: FuriganaSegment[], word: Word, lemma: string | undefined, key: Span | null): void {
  let start = word.start;
  for (const piece of splitRuby(word.text, word.kana)) {
    for (const part of cutAtKey(piece, start, key)) {
      const previous = segments.at(-1);
      if (
        previous !== undefined &&
        previous.ruby === undefined &&
        part.ruby === undefined &&
        previous.key === part.key &&
        previous.lemma === lemma
      ) {
        previous.base += part.base;
      } else {
        segments.push(lemma === undefined ? part : { ...part, lemma });
      }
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
function splitRuby(text: string, kana: string): FuriganaSegment[] {
  if (!hasKanji(text) || isKana(text)) return [{ base: text }];
  const runs = text.match(/[ぁ-ゖァ-ヺー]+|[^ぁ-ゖァ-ヺー]+/g) ?? [];
  const pattern = runs.map((run) => (isKana(run) ? escape(toHiragana(run)) : '(.+?)')).join('');
  const match = new RegExp(`^${pattern}$`).exec(toHiragana(kana));
  if (match === null) return [{ base: text, ruby: kana }];
  // Cut from the reading itself, which says ペキン in katakana where it was written so.
  let group = 0;
  let at = 0;
  return runs.map((run) => {
    const from = at;
    if (isKana(run)) {
      at += run.length;
      return { base: run };
    }
    group += 1;
    at += match[group]?.length ?? 0;
    return { base: run, ruby: kana.slice(from, at) };
  });
}

function escape(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
}
