/*
 * Checks how served forms become a conjugation table or a plain list of rows. The first tests feed
 * the output of `inflect` straight into the builder, so they also hold the labels of the two
 * modules together. The later ones use handmade forms to pin how a table is chosen, which form
 * wins a cell, and what is dropped.
 */
import { expect, it } from 'vitest';
import { inflect } from '../../../contract/japanese/inflection';
import { buildInflectionRows, isVerbNegativePair } from './inflectionRows';

/** Rows as "type: plain / polite". */
const table = (forms: unknown) =>
  buildInflectionRows(forms).map(({ type, plain, polite }) => `${type}: ${plain.text} / ${polite.text}`);

it('fills the tables of verbs and adjectives from what the dictionary serves', () => {
  expect(table(inflect('書く', 'かく', 'v5'))).toEqual([
    '非过去: 書く / 書きます',
    '非过去否定: 書かない / 書きません',
    '过去: 書いた / 書きました',
    '过去否定: 書かなかった / 書きませんでした',
    'て形: 書いて / —',
    '意志: 書こう / 書きましょう',
    '可能: 書ける / 書けます',
    '被动: 書かれる / 書かれます',
    '使役: 書かせる / 書かせます',
    'たい形: 書きたい / —',
    '命令形: 書け / —',
    'ば形: 書けば / —',
  ]);
  expect(table(inflect('高い', 'たかい', 'i'))).toEqual([
    '非过去: 高い / 高いです',
    '非过去否定: 高くない / 高くないです',
    '过去: 高かった / 高かったです',
    '过去否定: 高くなかった / 高くなかったです',
    'て形: 高くて / —',
  ]);
});

// Both pairs carry only shared labels, so the texts alone decide. The tables come out at full
// length, 12 and 5 rows, though just two rows have a form.
it('tells a verb from an adjective where both are known by the same labels', () => {
  const known = (plain: string, negative: string) => [
    { type: '原形', text: plain },
    { type: '否定形', text: negative },
  ];
  expect(table(known('食べる', '食べない'))).toHaveLength(12);
  expect(table(known('高い', '高くない'))).toHaveLength(5);
});

// 勉強すない would pass the plain る to ない change; it is refused because the する ending is tried first
// and settles the answer.
it.each([
  ['食べる', '食べない', true],
  ['帰る', '帰らない', true],
  ['勉強する', '勉強しない', true],
  ['持って来る', '持って来ない', true],
  ['くる', 'こない', true],
  ['ある', 'ない', true],
  ['つくる', 'つくらない', false],
  ['勉強する', '勉強すない', false],
  ['高い', '高くない', false],
  ['', 'ない', false],
])('%s and %s as a verb with its negative: %s', (plain, negative, expected) => {
  expect(isVerbNegativePair(plain, negative)).toBe(expected);
});

it('prefers the form that the server names by its rule, then the better label, then the one with a text', () => {
  // The two forms labelled 否定形 differ only in `rule_key`, and the ruled one wins. 原形 stands before
  // 基本形 in the label list, and of the two 原形 the one with a text is taken. ます形 makes this a verb
  // table, yet its '-' still shows as no form.
  const forms = [
    { name: '否定形', text: 'labelled' },
    { rule_key: '否定形', form_text: 'ruled' },
    { type: '基本形', text: 'second label' },
    { type: '原形', kana: 'without a text' },
    { type: '原形', text: 'first label' },
    { type: 'ます形', text: '-' },
  ];
  expect(table(forms).slice(0, 2)).toEqual(['非过去: first label / —', '非过去否定: ruled / —']);
});

it('lists other forms one by one, and leaves out those that say nothing', () => {
  // None of these labels belongs to a table. The keys raw-1 and raw-4 are positions in this list,
  // gaps included.
  const forms = [
    { form_type: 'inflection', text: '静かに' },
    { form_type: '连用形', text: '静かに' },
    null,
    { type: '条件', kana: 'しずかなら' },
    { name: '比较', form_text: 'もっと静か', form_kana: 'もっとしずか' },
  ];
  expect(buildInflectionRows(forms)).toEqual([
    expect.objectContaining({ key: 'raw-1', type: '连用形', plain: { text: '静かに', kana: '', placeholder: false } }),
    expect.objectContaining({ key: 'raw-4', plain: { text: 'もっと静か', kana: 'もっとしずか', placeholder: false } }),
  ]);
  expect(buildInflectionRows(undefined)).toEqual([]);
});
