/*
 * Checks how an uploaded word list becomes matched, missing and failed rows, from its raw bytes to
 * the dictionary entry. The tests share one dictionary in memory, filled once and then only read.
 * All of them go through the same helper, so decoding, splitting, finding the heading and matching
 * are tested together.
 */
import { expect, it } from 'vitest';
import { openDatabase } from '../../database/database';
import { Dictionary } from '../../dictionary/dictionary';
import { testWord } from '../../dictionary/testWord';
import { previewCsv } from './csvImport';

const word = (id: number, headword: string, kana: string, spellings: string[] = [], pos = '名词') => ({
  ...testWord({ id, headword, kana, gloss: '义', parts: [{ pos }] }),
  spellings,
});

const dictionary = new Dictionary(openDatabase(':memory:'));
// Chosen to collide: 2 and 3 are written alike, 4 and 5 are read alike, 6 and 8 have further
// spellings, and 15 sounds like 鯛, which is not here.
dictionary.replace([
  word(1, '猫', 'ねこ'),
  word(2, '開く', 'あく', [], '动词'),
  word(3, '開く', 'ひらく', [], '动词'),
  word(4, '橋', 'はし'),
  word(5, '箸', 'はし'),
  word(6, '子供', 'こども', ['子ども']),
  word(7, 'テレビ', 'テレビ'),
  word(8, '会う', 'あう', ['逢う', '逢い'], '动词'),
  word(9, '勉強', 'べんきょう'),
  word(10, '綺麗', 'きれい', [], '形容动词'),
  word(11, 'お茶', 'おちゃ'),
  word(12, '二十日', 'はつか'),
  word(13, '十分', 'じゅうぶん', [], '形容动词'),
  word(14, 'さようなら', 'さようなら', [], '惯用语'),
  word(15, 'たい', 'たい', [], '助动词'),
]);

const preview = (file: string | Buffer) => previewCsv(1, dictionary, Buffer.from(file));

// A number is the id of the entry expected. 開く alone takes 2, the first that is written so, but はし
// fails: it matches only as a reading, and two entries have that.
it.each([
  [' 猫 ', 1],
  ['ねこ', 1],
  ['開く', 2],
  ['開く,ひらく', 3],
  ['"箸","はし",筷子', 5],
  ['子ども,こども', 6],
  ['ﾃﾚﾋﾞ', 7],
  ['逢う', 8],
  ['会います', 8],
  ['開きます', 2],
  ['開きます,ひらきます', 3],
  ['開きます,とじます', 'failed'],
  ['勉強します,べんきょうします', 9],
  ['きれい[な],きれい[な]', 10],
  ['［お］茶,［お］ちゃ', 11],
  ['会います①,あいます①', 8],
  ['テレビ。', 7],
  ['橋;はし;桥，桥梁', 4],
  ['２０日,はつか', 12],
  ['3日', 'missing'],
  ['10分', 'missing'],
  ['左様なら,さようなら', 14],
  ['鯛,たい', 'missing'],
  ['橋,桥', 4],
  ['猫舌', 'missing'],
  ['猫に', 'missing'],
  ['neko', 'missing'],
  ['はし', 'failed'],
  ['猫,いぬ', 'failed'],
  [',ねこ', 'failed'],
])('takes the row %s as %s', async (row, outcome) => {
  const { matched, missing, failed } = await preview(row);
  // All three lists are joined, so a row that landed in two of them would fail the test as well.
  const outcomes = [
    ...matched.map((one) => one.entry_id),
    ...missing.map(() => 'missing'),
    ...failed.map(() => 'failed'),
  ];
  expect(outcomes).toEqual([outcome]);
});

it('names rows by their lines, past heading, blank lines and cells of several lines, and fails a repeated word', async () => {
  expect(await preview('Word,kana\r\n\r\n猫,ねこ,"猫，\r\n小猫"\r\n,,\r\nねこ\r\n猫舌\r\n猫舌')).toEqual({
    matched: [{ row: 3, entry_id: 1, word: '猫', kana: 'ねこ' }],
    missing: [{ row: 7, word: '猫舌' }],
    failed: [
      { row: 6, word: 'ねこ', reason: '与第 3 行重复' },
      { row: 8, word: '猫舌', reason: '与第 7 行重复' },
    ],
  });
});

it.each([
  '单词\n橋,はし',
  '日语,假名,中文\n橋,はし,桥',
  '序号;中文;假名;日语\n1;桥;はし;橋',
  '中文,日本語,読み方,词汇表\n桥,橋,はし',
])('finds word and reading below the heading of %j', async (file) => {
  // In the last two files the default places would look up 1 or 桥 as the word. The last has two
  // headings that fit a word column, 日本語 and 词汇表: the leftmost counts.
  expect(await preview(file)).toMatchObject({ matched: [{ row: 2, entry_id: 4 }], missing: [], failed: [] });
});

it('takes the reading of a word that has no kanji to put into their column', async () => {
  expect(await preview('假名,汉字,中文\nテレビ,,电视\n')).toMatchObject({ matched: [{ entry_id: 7 }], failed: [] });
});

it.each([
  ['UTF-8 with a mark', Buffer.from('\ufeff单词\n猫,ねこ')],
  ['UTF-16 with tabs', Buffer.from('\ufeff单词\n猫\tねこ', 'utf16le')],
  ['UTF-16, high byte first', Buffer.from('\ufeff单词\n猫,ねこ', 'utf16le').swap16()],
  ['GB18030', Buffer.from('b5a5b4ca0ac3a82ca4cda4b3', 'hex')],
])('reads %s', async (_name, file) => {
  expect(await preview(file)).toMatchObject({ matched: [{ row: 2, entry_id: 1 }], missing: [], failed: [] });
});

// 400,000 times 猫 is 1.2 million bytes in UTF-8, over the limit of 1,048,576. The million line
// breaks stay below it and are refused for their number before they are parsed.
it.each([
  ['不是 CSV 文本', Buffer.from('89504e470d0a1a0a0000000d49484452', 'hex')],
  ['第 2 行太长或引号不成对', '猫\n"橋,はし\n箸'],
  ['最多 1000 行', '猫\n'.repeat(1001)],
  ['不能超过 1MB', '猫'.repeat(400_000)],
  ['第 2 行太长', `猫\n${'橋'.repeat(20_000)}`],
  ['超过 256 列', ','.repeat(1000)],
  ['最多 1000 行', '\n'.repeat(1_000_000)],
])('refuses a whole file: %s', async (sentence, file) => {
  await expect(preview(file)).rejects.toThrow(sentence);
});

it('takes a thousand rows below a heading', async () => {
  // The heading is not counted among the 1000. The first 猫 matches, the other 999 fail as its
  // repeats.
  expect((await preview(`单词\n${'猫\n'.repeat(1000)}`)).failed).toHaveLength(999);
});
