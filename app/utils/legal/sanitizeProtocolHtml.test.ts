/*
 * Fixes the exact output of the sanitizer for tags, links, table styles and the length limit.
 */
import { expect, it } from 'vitest';
import { sanitizeProtocolHtml } from './sanitizeProtocolHtml';

// A script goes with its content, but an unknown tag such as "scripted" loses only the tag. An
// href counts only in quotes, with https, and after a space or slash, which rules out data-href.
// "1 < 2" stays because no letter follows the sign.
it.each([
  ['<P CLASS="x">甲<BR/>乙</P >', '<p>甲<br>乙</p>'],
  ['甲<script>alert(1)</script ><!-- 丙 -->乙', '甲乙'],
  ['甲<ScRiPt src="x">alert(1)</sCrIpT>乙', '甲乙'],
  ['甲<img src="x" onerror="alert(1)">乙<script>', '甲乙'],
  ['<scripted>甲</scripted>', '甲'],
  ['<a href="https://a.example/?a=1&b=2&amp;c">甲</a>', '<a href="https://a.example/?a=1&amp;b=2&amp;c">甲</a>'],
  ["<a title='x' href='HTTPS://a.example'>甲</a>", '<a href="HTTPS://a.example">甲</a>'],
  ['<a href="http://a.example">甲</a>', '<a>甲</a>'],
  ['<a href=https://a.example>甲</a>', '<a>甲</a>'],
  ['<a data-href="https://a.example" href="javascript:alert(1)">甲</a>', '<a>甲</a>'],
  ['1 < 2 &amp; 3 &gt; 2', '1 < 2 &amp; 3 &gt; 2'],
])('makes %j safe and plain', (html, safe) => {
  expect(sanitizeProtocolHtml(html)).toBe(safe);
});

it('gives published tables the look of the built-in ones', () => {
  // The border and colour of the source vanish, and the fixed styles take their place.
  const table = sanitizeProtocolHtml('<table border="9"><tr><th>甲</th><td style="color:red">乙</td></tr></table>');
  expect(table).toMatch(
    /^<table style="width:100%;table-layout:fixed;[^"]+"><tr><th style="border:1px[^"]+">甲<\/th><td style="border:1px/,
  );
});

it('takes half a million characters and no more', () => {
  // The character is one UTF-16 unit, so the repeat count equals the length that is measured.
  const longest = '甲'.repeat(500_000);
  expect(sanitizeProtocolHtml(longest)).toBe(longest);
  expect(() => sanitizeProtocolHtml(`${longest}甲`)).toThrow('protocol_too_large');
});
