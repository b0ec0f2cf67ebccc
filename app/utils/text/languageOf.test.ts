/*
 * Checks which texts get the Japanese `lang`, by their share of kana or by characters that only
 * one set lists.
 */
import { expect, test } from 'vitest';
import { languageOf } from './languageOf';

test.each([
  ['次の文章を読んで、後の問いに答えなさい。', 'ja'],
  ['请给佐藤老师写一封邮件，说明缺席的原因并道歉。要求：80～120字，使用「です・ます」体。', undefined],
  ['言語知識（文字・語彙）', 'ja'],
  ['語法 语法', undefined],
  ['听力', undefined],
  ['', undefined],
])('"%s" is set in the font and with the line breaks of its own language', (text, language) => {
  expect(languageOf(text)).toBe(language);
});
