import { expect, it } from 'vitest';
import { splitQuotes } from './splitQuotes';

it.each([
  ['叫「ニャー」；狗叫「ワンワン」。', ['「ニャー」', '「ワンワン」']],
  ['晚上见面也说「お疲れ様です」，不说「晚上好」。', ['「お疲れ様です」']],
  ['スタッフ（工作人员）', ['スタッフ']],
  ['没有日文', []],
])('of "%s" the Japanese is read as Japanese, and nothing is lost', (text, japanese) => {
  const parts = splitQuotes(text);
  expect(parts.filter(({ lang }) => lang).map((part) => part.text)).toEqual(japanese);
  expect(parts.map((part) => part.text).join('')).toBe(text);
});
