/*
 * Checks which parts of a mixed text are marked as Japanese, and that the parts still add up to
 * it.
 */
import { expect, it } from 'vitest';
import { splitQuotes } from './splitQuotes';

// A quote alone does not decide: 「晚上好」 stays unmarked, because 晚 is not in the Japanese set.
it.each([
  ['叫「ニャー」；狗叫「ワンワン」。', ['「ニャー」', '「ワンワン」']],
  ['晚上见面也说「お疲れ様です」，不说「晚上好」。', ['「お疲れ様です」']],
  ['スタッフ（工作人员）', ['スタッフ']],
  ['「直」和「値」形近，「値」读ねだん。', ['「直」', '「値」', '「値」', 'ねだん']],
  ['吾輩は猫である：一个“我”字', ['吾輩は猫である']],
  ['自動販売機：红色是热的', ['自動販売機']],
  ['要接ます形，不能说：雨が降る。', ['ます形', '雨が降る']],
  ['没有日文', []],
])('of "%s" the Japanese is read as Japanese, and nothing is lost', (text, japanese) => {
  const parts = splitQuotes(text);
  expect(parts.filter(({ lang }) => lang).map((part) => part.text)).toEqual(japanese);
  expect(parts.map((part) => part.text).join('')).toBe(text);
});
