/*
 * Draws words from the stroke table, reads them back against the shipped shapes, and compares the
 * verdict with what each case expects. `read` joins drawing and reading for the first three tests;
 * the last one fills the cells itself.
 */
import { expect, test } from 'vitest';
import { blankInk } from './ink';
import { readWord } from './reading';
import { shippedShapes } from './shapes';
import { drawableKana, drawn } from './testStrokes';

const read = (written: string, expected: string) => readWord(shippedShapes(), drawn(written), expected);

test('every freehand kana is taken for itself', () => {
  expect(drawableKana.filter((kana) => !read(kana, kana)?.isRight)).toEqual([]);
});

test.each([
  ['ねこ', 'ねこ', 'a plain word'],
  ['あたたかい', 'あたたかい', 'kana of several pieces'],
  ['ここ', 'ここ', 'a gap through the whole row'],
  ['がつこう', 'がっこう', 'a large つ for a small one'],
  ['カメラ', 'かめら', 'the other script'],
  ['ラーメん', 'ラー・メン', 'a sign that is no kana left out'],
  ['ありがとう ねこさん', 'ありがとうねこさん', 'two rows'],
])('%s is right for %s: %s', (written, expected) => {
  expect(read(written, expected)?.isRight).toBe(true);
});

// かつこう fails for がっこう because か is not が; the size of つ alone would pass.
test.each([
  ['ねこ', 'いぬ'],
  ['あした', 'あいだ'],
  ['かつこう', 'がっこう'],
  ['すし', 'すしや'],
  ['さくつ', 'さく'],
  ['しか', 'かし'],
])('%s is wrong for %s, and is read as it stands', (written, expected) => {
  expect(read(written, expected)).toEqual({ isRight: false, text: written });
});

test.each([
  ['blank', () => false],
  ['a touch', (x: number, y: number) => Math.hypot(x - 50, y - 50) < 3],
  ['dark all over', () => true],
  ['hundreds of specks', (x: number, y: number) => x % 12 < 6 && y % 12 === 0],
])('a picture that is %s is no word', (_name, isInk) => {
  const ink = blankInk(320, 180);
  // The specks stand 27 by 15, so their 405 pieces exceed the 80 allowed, though they cover only
  // about 4% of the pad.
  ink.cells = ink.cells.map((_, at) => Number(isInk(at % 320, Math.floor(at / 320))));
  expect(readWord(shippedShapes(), ink, 'ねこ')).toBeUndefined();
});
