import { clamp, sum } from '../../../../contract/arithmetic';
import type { ListenWord, PosType } from '../../../../contract/listening';
import { type FieldsOf, isRecord, recordOf, textIn } from '../../records/fields';
import { textOf } from '../../text/textOf';
import { withoutBlanks } from '../../text/withoutBlanks';
import { normalizePosType } from './posTypes';

/** A piece of a word that is drawn as a column of its own. */
export interface ListenTokenSegment {
  text: string;
  furi: string;
  roma: string;
}

/** One word of a sentence as it is shown and tapped. */
export interface ListenToken extends ListenTokenSegment {
  type: PosType | '';
  /** Its place among the server's words, blank ones counted. */
  sourceIndex: number;
  /** The server's own cut of a long word. */
  wrapSegments: ListenTokenSegment[];
  /** On the one token that stands for a whole sentence. */
  wrapMode?: 'sentence';
}

/** A word, or a piece of one, by all the names that its parts have had. */
type WordFields = FieldsOf<
  ListenWord,
  'word' | 'surface' | 'kana' | 'reading' | 'romaji' | 'pos' | 'wrapSegments' | 'wrap_segments' | 'semantic_segments'
>;

const readingsOf = (word: unknown) => ({
  furi: textIn(recordOf<WordFields>(word), 'furi', 'kana', 'reading'),
  roma: textIn(recordOf<WordFields>(word), 'roma', 'romaji'),
});

/** The pieces, if there are several and they spell the text. */
export function validWrapSegments(list: unknown, text: string): ListenTokenSegment[] {
  const segments = (Array.isArray(list) ? (list as unknown[]) : [])
    .map((piece) => ({
      text: isRecord<WordFields>(piece) ? textIn(piece, 'text') : textOf(piece || ''),
      ...readingsOf(piece),
    }))
    .filter((segment) => segment.text !== '');
  return segments.length > 1 && segments.map((segment) => segment.text).join('') === text ? segments : [];
}

export function toListenTokens(words: unknown): ListenToken[] {
  return (Array.isArray(words) ? (words as unknown[]) : []).flatMap((word, sourceIndex) => {
    const fields = recordOf<WordFields>(word);
    const text = typeof word === 'string' ? word : textIn(fields, 'text', 'word', 'surface');
    if (!text.trim()) return [];
    const pieces = fields.wrapSegments ?? fields.wrap_segments ?? fields.semantic_segments;
    const type = normalizePosType(textIn(fields, 'type', 'pos'));
    return { text, ...readingsOf(word), type, sourceIndex, wrapSegments: validWrapSegments(pieces, text) };
  });
}

/** Words that do not spell their sentence would show another one: the sentence then stands whole. */
export function normalizeListenTokens(words: unknown, sentence = ''): ListenToken[] {
  const tokens = toListenTokens(words);
  const key = withoutBlanks(sentence);
  if (!key || withoutBlanks(tokens.map(({ text }) => text).join('')) === key) return tokens;
  return toListenTokens([sentence]).map((token) => ({ ...token, wrapMode: 'sentence' }));
}

/** The share of a line that has been heard; never quite all, so that it always lies within. */
export const clampFraction = (fraction: number): number => clamp(fraction || 0, 0, 0.999);

/** The word being spoken at this share of its line, where each takes as long as it is written; −1 without words. */
export function wordIndexAt(tokens: readonly Pick<ListenToken, 'text'>[], fraction: number): number {
  const weights = tokens.map(({ text }) => Math.max(1, text.length));
  let left = clampFraction(fraction) * sum(weights);
  return weights.findIndex((weight) => (left -= weight) < 0);
}
