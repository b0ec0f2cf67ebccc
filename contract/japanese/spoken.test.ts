/*
 * Checks that spoken spellings lead to the usual ones, and that usual spellings yield no
 * candidates at all.
 */
import { expect, it } from 'vitest';
import { withoutStress, writtenOut } from './spoken';

it.each([
  ['どっか', 'どこか'],
  ['そんだけ', 'それだけ'],
  ['そんなら', 'それなら'],
  ['もっかい', 'もういっかい'],
  ['そうゆう', 'そういう'],
  ['どーも', 'どうも'],
  ['わりぃ', 'わりい'],
  ['そーゆう', 'そういう'],
])('writes %s out as %s', (said, usual) => {
  // Resolved contractions come first: そーゆう is lengthened to そうゆう, then ゆう becomes いう.
  expect(writtenOut(said)[0]).toBe(usual);
});

it.each([
  ['とっても', 'とても'],
  ['すごーい', 'すごい'],
  ['せんたっき', 'せんたくき'],
])('takes the stress off %s: %s', (said, usual) => {
  expect(withoutStress(said)).toContain(usual);
});

it('leaves alone what is written as usual', () => {
  for (const text of ['食べる', 'それだけ', 'そんな'])
    expect([...writtenOut(text), ...withoutStress(text)]).toEqual([]);
});
