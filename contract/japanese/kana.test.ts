/*
 * Checks that differently typed Japanese folds to one form, and that っ, ん and ー count as beats
 * while small ょ doesn't.
 */
import { expect, it } from 'vitest';
import { countMorae, foldJapanese } from './kana';

it('compares Japanese whatever its width, case and kind of kana', () => {
  expect(['コーヒー', 'ｺｰﾋｰ', ' こーひー '].map(foldJapanese)).toEqual(Array(3).fill('こーひー'));
  expect(foldJapanese('Ｔシャツ')).toBe('tしゃつ');
});

it.each([
  ['がっこう', 4],
  ['りょこう', 3],
  ['コンピューター', 6],
])('counts the beats of %s', (kana, beats) => {
  expect(countMorae(kana)).toBe(beats);
});
