/*
 * Turns the marks in a writer's text, `{word|reading}` and underlines of one or two `_`, into
 * plain text, HTML or bracketed readings. Where both underlines are replaced, the double one goes
 * first: the single pattern would match inside it and leave a `_` on either side.
 */
import type { PaperText, TextRange } from '../../../contract/exam/paper';
import { escapeExamText } from '../../../server/exam/wire/snapshots';

const READING = /\{([^{}|]+)\|([^{}|]+)\}/g;
const DOUBLE_UNDERLINE = /__([^_\n]+)__/g;
const UNDERLINE = /_([^_\n]+)_/g;
const DOUBLE_UNDERLINE_TAG = '<u data-double-underline="true" style="text-decoration: underline double;">';

/** What is left of a text without readings and underlines. */
export const plainOf = (marked: string): string =>
  marked.replace(READING, '$1').replace(DOUBLE_UNDERLINE, '$1').replace(UNDERLINE, '$1');

/**
 * Marks that are properly closed vanish in plainOf, so a brace or `_` that is left has no partner.
 */
export const hasBrokenMark = (marked: string): boolean => /[{}_]/.test(plainOf(marked));

/**
 * Escaping comes first, as it would otherwise spoil the tags added here.
 */
export const htmlOf = (marked: string): string =>
  escapeExamText(marked)
    .replace(READING, '<ruby>$1<rt>$2</rt></ruby>')
    .replace(DOUBLE_UNDERLINE, `${DOUBLE_UNDERLINE_TAG}$1</u>`)
    .replace(UNDERLINE, '<u>$1</u>')
    .replaceAll('\n', '<br>');

export function textOf(marked: string): PaperText {
  const text = plainOf(marked);
  return { text, html: text === marked ? '' : htmlOf(marked) };
}

/** Pages show remarks, titles and analyses as plain text: there a reading stands in brackets behind its word. */
export const withBracketedReadings = (marked: string): string => marked.replace(READING, '$1（$2）');

export const withReadingsAs = (marked: string, spell: (reading: string) => string): string =>
  marked.replace(READING, (_whole, _word, reading: string) => spell(reading));

export function analysisOf(marked: string): { text: string; underlines: TextRange[] } {
  const underlines: TextRange[] = [];
  let text = '';
  // The group in UNDERLINE makes `split` keep the underlined words, at the odd places: "_猫_が"
  // gives an empty text, 猫 and が, and the range 0 to 1.
  withBracketedReadings(marked)
    .split(UNDERLINE)
    .forEach((piece, index) => {
      // Counts code points, not UTF-16 units.
      const start = [...text].length;
      if (index % 2 === 1) underlines.push({ start, end: start + [...piece].length, text: piece });
      text += piece;
    });
  return { text, underlines };
}
