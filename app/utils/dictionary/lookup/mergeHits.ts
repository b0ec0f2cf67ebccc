/** What tells one hit of the dictionary from another. Hits of the AI have no `id` yet. */
export interface IdentifiedHit {
  id: number;
  entryPosId: number;
  word: string;
  kana: string;
}

const keyOf = ({ id, entryPosId, word, kana }: IdentifiedHit): string =>
  id ? `id:${id}:${entryPosId}` : `word:${word}:${kana}`;

/** One list after the other, each hit once. */
export function mergeDictionaryHits<Hit extends IdentifiedHit>(first: readonly Hit[], second: readonly Hit[]): Hit[] {
  const merged = new Map<string, Hit>();
  for (const hit of [...first, ...second]) {
    const key = keyOf(hit);
    if (hit.word && !merged.has(key)) merged.set(key, hit);
  }
  return [...merged.values()];
}
