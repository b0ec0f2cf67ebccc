/*
 * Walks through the text and the tokens of its analysis side by side and builds words that keep
 * the writing of the text. A position in the text moves on with each token; if the two can't be
 * matched, the result is a message instead of words. Inflections are added to the word before
 * them, while its lemma and part of speech stay those of its first token.
 */
import { hasKanji, toHiragana } from '../../../contract/japanese/kana';
import { KANJI_DIGITS, kanjiNumber } from '../../../contract/japanese/kanjiNumber';
import type { Token } from '../analyser';
import { correctTokens } from '../corrections';
import { spokenReading } from './sound';

/** A word with what inflects it: 食べ + まし + た. */
export interface Word {
  /**
   * Counts in the text as written, so start + text.length is the end that marks and keys are
   * compared with.
   */
  start: number;
  text: string;
  kana: string;
  /**
   * The dictionary form of verbs and adjectives; other words stand as written.
   */
  lemma: string;
  lemmaKana: string;
  /** 品詞 as the analysis has it. */
  pos: string;
  /**
   * Only content words are looked up in the lexicon.
   */
  content: boolean;
  proper: boolean;
  /** Counters and compounds change the first sound of a word: no reason to doubt its reading. */
  bound: boolean;
  /** The reading is not the analyser's own. */
  respelled: boolean;
}

/** Finds each word of the analysis in the text as it was written. */
export function alignWords(text: string, tokens: Token[]): Word[] | string {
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
    // Widening keeps the length, so the position can move on by the length of the surface.
    if (toWide(text.slice(position, position + surface.length)) === surface) {
      position += surface.length;
    } else {
      // The analyser writes 20 and 二〇 as 二十, sometimes together with the word that follows.
      const digits = /^[0-9０-９〇一二三四五六七八九]+/.exec(text.slice(position))?.[0];
      if (digits === undefined) return `the analysis loses its place at "${text.slice(position, position + 6)}"`;
      const numeral = kanjiNumber(digitValue(digits));
      // Takes tokens until they are as long as the numeral. The last one taken then gives the word
      // its part of speech.
      while (surface.length < numeral.length) {
        const next: Token | undefined = rest.shift();
        if (next === undefined) break;
        surface += next.surface;
        reading += spokenReading(next, token);
        token = next;
      }
      if (!surface.startsWith(numeral)) return `the number ${digits} can't be read: write it like ${numeral}`;
      // With 20日 analysed as 二十日, 2 + 3 - 2 moves on by 3: the digits and the 日 that came with
      // them.
      position += digits.length + surface.length - numeral.length;
    }
    const written = text.slice(start, position);
    // Words in kana alone keep their own script, so katakana stays katakana.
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
        pos: token.pos,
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

function digitValue(digits: string): number {
  // Digits count by place: 二〇 becomes "20", then 20.
  return Number(digits.normalize('NFKC').replace(/[^0-9]/g, (digit) => String(KANJI_DIGITS.indexOf(digit))));
}

function lemmaReading(token: Token, kana: string): string {
  // The stem of 来る itself changes its sound, so き or こ can't be kept: 来 read き gives くる.
  if (token.lemma.endsWith('来る')) return kana.replace(/[きこくる]+$/, 'くる');
  let common = 0;
  while (common < token.surface.length && token.surface[common] === token.lemma[common]) common += 1;
  // For 書い and 書く one character is common: かい loses one kana and gains く, which gives かく.
  return kana.slice(0, kana.length - (token.surface.length - common)) + token.lemma.slice(common);
}

function isContent(token: Token): boolean {
  // Dependent words count only if they are written with kanji.
  if (token.pos === '名詞') return token.detail !== '非自立' || hasKanji(token.surface);
  if (token.pos === '動詞' || token.pos === '形容詞') return token.detail === '自立' || hasKanji(token.surface);
  return /^(副詞|連体詞|接続詞|感動詞|接頭詞)$/.test(token.pos);
}

const tailInflections = new Set(['特殊・マス', '特殊・タ', '特殊・ナイ', '特殊・タイ', '特殊・ヌ', '不変化型']);

/** Inflecting words belong to the verb or adjective before them. */
function isTail(token: Token, before: Token): boolean {
  // After です or だ nothing is joined, so the た of でした stays a word of its own.
  if (!/^(動詞|形容詞|助動詞)$/.test(before.pos) || /^特殊・(デス|ダ)$/.test(before.inflection)) return false;
  if (token.pos === '助動詞') return tailInflections.has(token.inflection);
  if (token.pos === '動詞') return token.detail === '接尾';
  return token.detail === '接続助詞' && /^(て|で|ば)$/.test(token.surface);
}
