import { splitLongKatakana, wholeSegment } from './longKatakana';
import type { ListenToken, ListenTokenSegment } from './tokens';

interface TokenLayoutItem {
  token: ListenToken;
  /** Its place among the tokens that are shown. */
  tokenIndex: number;
  segments: ListenTokenSegment[];
}

export interface TokenLayoutUnit {
  kind: 'grammar' | 'sentence' | 'compound' | 'word';
  items: TokenLayoutItem[];
}

/** They read as one and stay on one line. The first that fits wins. */
const grammarPhrases = `なければならない なくてはいけない ではありません。 ではありません わけではない かもしれない
  ということ というもの というわけ というのは ことができる のではない`.split(/\s+/);

/** How many tokens from `start` on spell a grammar phrase; 0 for none. */
function matchGrammarPhrase(tokens: readonly ListenToken[], start: number): number {
  for (const phrase of grammarPhrases) {
    let spelt = '';
    for (let at = start; at < tokens.length && phrase.startsWith(spelt); at += 1) {
      spelt += tokens[at]!.text;
      if (spelt === phrase) return at - start + 1;
    }
  }
  return 0;
}

export function layoutUnits(tokens: readonly ListenToken[], balanced: boolean): TokenLayoutUnit[] {
  const shown = tokens.filter(({ text }) => text.trim());
  const cut = balanced ? splitLongKatakana : wholeSegment;
  const items = shown.map((token, tokenIndex) => ({ token, tokenIndex, segments: cut(token) }));
  const units: TokenLayoutUnit[] = [];
  for (let at = 0; at < items.length;) {
    const size = Math.max(1, balanced ? matchGrammarPhrase(shown, at) : 1);
    const { token, segments } = items[at]!;
    const single = token.wrapMode ?? (segments.length > 1 ? 'compound' : 'word');
    units.push({ kind: size > 1 ? 'grammar' : single, items: items.slice(at, at + size) });
    at += size;
  }
  return units;
}

/** Nothing that could be looked up. */
export const isMark = (text: string): boolean => !/[\p{L}\p{N}]/u.test(text);

const CLOSING_MARKS = /^[、。，！？」』）]+$/;
/** Opening brackets, and the polite prefixes, which are words of their own where the dictionary lacks the whole. */
const LEADS_ON = /^([「『（]+|お|ご)$/;

/** No line begins with a full stop or ends with a bracket or a prefix: these go with the word they belong to. */
export function keepMarksWithWords(units: readonly TokenLayoutUnit[]): TokenLayoutUnit[] {
  const kept: TokenLayoutUnit[] = [];
  for (const { kind, items } of units) {
    const before = kept.at(-1);
    const [first, last] = [items[0]!.token, before?.items.at(-1)?.token];
    const clings = CLOSING_MARKS.test(first.text) || LEADS_ON.test(last?.text ?? '');
    if (before && clings && kind !== 'compound') before.items.push(...items);
    else kept.push({ kind, items: [...items] });
  }
  return kept;
}
