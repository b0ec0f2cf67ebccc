/*
 * Checks which words get an inflection table and which textbook tags remain.
 */
import { expect, it } from 'vitest';
import { hasInflectionSection, splitLearningPosTags } from './partOfSpeech';

// 动词 beside 名词 gives false, but ナ形容词 beside it gives true, since adjectives are tested first.
it.each([
  ['动词', '', true],
  ['动词·五段', '他动词', true],
  ['名词', '动词', false],
  ['名词', 'ナ形容词', true],
  ['副词/形容词', '', true],
  ['形容词性成分', '', false],
  ['副词', '', false],
])('%s with %s has a table of inflections: %s', (pos, learningPos, expected) => {
  expect(hasInflectionSection(pos, learningPos)).toBe(expected);
});

// 动词（五段） loses its bracket, so the tag 动词 counts as shown.
it('adds what the textbooks call a word, once each and without what is shown already', () => {
  expect(splitLearningPosTags('动词｜ 一类动词|他动词｜他动词｜', '动词（五段）')).toEqual(['一类动词', '他动词']);
  expect(splitLearningPosTags('', '动词')).toEqual([]);
});
