/*
 * Sorts a card's phrases and related words into named groups for display, and finds the pair of
 * words that its memory tip contrasts. Both work on a card that has been read already.
 */
import type { RelatedWord, WordCardRecord } from './wordCard';

export interface RelatedItem {
  word: string;
  gloss: string;
  /** The word's own entry; a phrase has none. */
  related?: RelatedWord;
}

export interface RelatedGroup {
  key: string;
  name: string;
  /** On a second line. */
  note?: string;
  items: RelatedItem[];
}

/**
 * The order here is the order of the groups, after the phrases. A relation type that is in no
 * types list is not shown; "derived" shares the group of "topic".
 */
const relations = [
  { key: 'antonym', name: '反义词', types: ['antonym'] },
  { key: 'transitivity_pair', name: '自他对应词', types: ['transitivity_pair'] },
  { key: 'near', name: '同义词', types: ['near'] },
  { key: 'topic', name: '主题相关词', types: ['topic', 'derived'] },
] as const satisfies readonly { key: string; name: string; types: readonly string[] }[];

type Relations = Pick<WordCardRecord, 'phrases' | 'related'>;

export function buildRelatedGroups({ phrases, related }: Relations): RelatedGroup[] {
  const phraseItems = phrases.filter(({ jp }) => jp).map(({ jp, zh }) => ({ word: jp, gloss: zh }));
  return [
    { key: 'phrase', name: '相关词汇', note: '（词组）', items: phraseItems },
    ...relations.map(({ key, name, types }) => ({
      key,
      name,
      items: related
        .filter(({ relationType }) => (types as readonly string[]).includes(relationType))
        .map((one) => ({ word: one.headword, gloss: one.gloss, related: one })),
    })),
  ].filter(({ items }) => items.length > 0);
}

/** The two words that the memory tip tells apart, when it names both. */
export function contrastPair({ word, related, memoryTip }: WordCardRecord): [string, string] | null {
  // Only the first near word is tried, even if the tip names a later one.
  const near = related.find(({ relationType }) => relationType === 'near')?.headword;
  const text = memoryTip?.contrast ?? '';
  // Any text includes an empty string, so an empty word has to be ruled out before the search.
  return word && near && text.includes(word) && text.includes(near) ? [word, near] : null;
}
