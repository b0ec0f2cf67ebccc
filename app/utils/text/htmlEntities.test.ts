/*
 * Pins down both decoders: one pass that leaves meaningless references as written, and the
 * repeated pass with its limit.
 */
import { expect, it } from 'vitest';
import { decodeHtmlEntities, decodeNestedHtmlEntities } from './htmlEntities';

it.each([
  ['&AMP;lt;&nbsp;&apos;', "&lt;\u00a0'"],
  ['&#x1F600;&#26085;', '😀日'],
  ['&#55296;&#1114112;&copy;&constructor;&amp', '&#55296;&#1114112;&copy;&constructor;&amp'],
  [null, ''],
])('reads the references in %j once', (text, decoded) => {
  expect(decodeHtmlEntities(text)).toBe(decoded);
});

it('reads what was encoded several times, up to eight', () => {
  // With seven "amp;" it takes seven passes to reach "&lt;" and an eighth to reach "<".
  const encoded = (times: number) => `&${'amp;'.repeat(times)}lt;`;
  expect(decodeNestedHtmlEntities(encoded(7))).toBe('<');
  expect(decodeNestedHtmlEntities(encoded(8), 20)).toBe('&lt;');
  // Zero passes count as one.
  expect(decodeNestedHtmlEntities(encoded(1), 0)).toBe('&lt;');
});
