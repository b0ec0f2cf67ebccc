/*
 * Checks how `countersIn` splits a number from its counter, in writing and in kana.
 */
import { expect, it } from 'vitest';
import { countersIn } from './counted';

it.each([
  ['三本', '本', ''],
  ['2024年', '年', ''],
  ['1,000円', '円', ''],
  ['三百', '百', ''],
  ['第二巻', '巻', ''],
  ['四時半', '時', '半'],
  ['何名様', '名', '様'],
  ['三か国語', 'か国語', ''],
  ['さんぼん', 'ほん', ''],
  ['はっぴゃく', 'ひゃく', ''],
  ['ひとはこ', 'はこ', ''],
  ['にじゅっぷん', 'ふん', ''],
  ['しちじはん', 'じ', 'はん'],
])('finds what %s counts in: %s', (text, counter, rest) => {
  // Kana can be split in several ways, so the wanted pair need only be among the results.
  expect(countersIn(text)).toContainEqual({ counter, rest });
});

it('finds no counter where no number stands', () => {
  for (const text of ['本', 'ほん', '日本', '百', 'hon', '']) expect(countersIn(text)).toEqual([]);
});
