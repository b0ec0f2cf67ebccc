/*
 * Checks that joining two lists keeps the order of the first and, of two hits with the same key,
 * the earlier one.
 */
import { expect, it } from 'vitest';
import { mergeDictionaryHits } from './mergeHits';

const hit = (id: number, entryPosId: number, word: string, note: string) => ({
  id,
  entryPosId,
  word,
  kana: 'かな',
  note,
});

it('joins two lists of hits and keeps the first of each word', () => {
  const merged = mergeDictionaryHits(
    [hit(1, 10, '甘い', 'adjective'), hit(1, 11, '甘い', 'adverb'), hit(0, 0, '推し', 'proposed')],
    [
      hit(1, 10, '甘い', 'again'),
      hit(0, 0, '推し', 'proposed again'),
      hit(2, 20, '', 'without a word'),
      hit(3, 30, '海', 'new'),
    ],
  );
  // The adverb stays because entryPosId 11 belongs to its key; id 2 goes for its empty word.
  expect(merged.map(({ note }) => note)).toEqual(['adjective', 'adverb', 'proposed', 'new']);
});
