/*
 * Checks that language spans close and reopen around inner tags, so that the two never cross.
 */
import { expect, it } from 'vitest';
import { markQuotes } from './markQuotes';

it('marks a quote on both sides of the tags within it, and leaves the Chinese alone', () => {
  expect(markQuotes('<p>「<u>ようか</u>」是长音，a &lt; b。</p>')).toBe(
    '<p><span lang="ja">「</span><u><span lang="ja">ようか</span></u><span lang="ja">」</span>是长音，a &lt; b。</p>',
  );
});
