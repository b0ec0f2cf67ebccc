/*
 * Checks the legal documents from both ends: the files that ship must equal what the texts make
 * now, and the app must find both documents with fitting digests. The other tests feed short
 * sources to `readBlocks` and `renderBlocks`, to fix which line becomes which element and which
 * lines are refused.
 */
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { findBuiltInProtocol } from '../../app/utils/legal/builtInProtocols';
import { readBlocks, renderBlocks } from './blocks';
import { legalFiles } from './documents';

it('ships the documents that the texts make: run "npm run legal" after a change', () => {
  for (const [name, content] of Object.entries(legalFiles())) {
    // Comparing to a boolean keeps a failure short: it prints the name of the file, not two whole
    // documents.
    expect(readFileSync(`public/static/legal/${name}`, 'utf8') === content, name).toBe(true);
  }
});

it('gives the app both documents, with digests that anybody can check', () => {
  for (const [key, title] of [
    ['user_agreement', '用户协议'],
    ['privacy_policy', '隐私政策'],
  ] as const) {
    const { content, sha256, revision, ...document } = findBuiltInProtocol(key);
    expect(document.title).toBe(title);
    expect(revision).toMatch(/^\d{4}-\d{2}-\d{2}$/);
    // The digest is that of the rendered HTML, not of the text file it came from.
    expect(sha256).toBe(createHash('sha256').update(content).digest('hex'));
  }
  // An unknown key throws, and upper and lower case count as different.
  for (const key of ['', 'User_agreement']) expect(() => findBuiltInProtocol(key)).toThrow('unknown_protocol_key');
});

it('makes headings, paragraphs, blank lines, tables and links of plain lines', () => {
  // `十二、` tries a numeral of two characters, and `一个问题` begins with a numeral but has no `、`, so
  // it must stay a paragraph.
  const source = [
    '服务协议',
    '',
    '十二、联系',
    '10.2 方式',
    '一个问题',
    '| 名称 | 链接 |',
    '| 甲 | https://a.example/x |',
  ];
  const html = renderBlocks(readBlocks(`${source.join('\n')}\n`));
  // The styles are taken off, so a change of looks does not break this test.
  expect(html.replace(/ style="[^"]+"/g, '').split('\n')).toEqual([
    '<h1>服务协议</h1>',
    '<p><br></p>',
    '<h2>十二、联系</h2>',
    '<h3>10.2 方式</h3>',
    '<p>一个问题</p>',
    '<table>',
    '<tr>',
    '<th>名称</th>',
    '<th>链接</th>',
    '</tr>',
    '<tr>',
    '<td>甲</td>',
    '<td><a href="https://a.example/x">https://a.example/x</a></td>',
    '</tr>',
    '</table>',
  ]);
});

// In turn: an ampersand, a tag, a row without its last bar, and a second row with fewer cells than
// the first.
it.each(['甲 & 乙', '<b>', '| 甲 | 乙', '| 甲 | 乙 |\n| 丙 |'])(
  'refuses %j instead of shipping it broken',
  (source) => {
    expect(() => readBlocks(source)).toThrow(/^line \d/);
  },
);
