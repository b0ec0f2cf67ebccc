/*
 * Holds `inflect` and `formsOf` to sample words of each class and their exceptions. `forms` turns
 * the returned list into a record keyed by rule: the table of words checks its values, while the
 * two tests after it look at the keys alone, since there the absence of a form is the point.
 */
import { describe, expect, it } from 'vitest';
import { formsOf, inflect, type FormRule, type InflectedClass } from './inflection';

/**
 * Joins writing and kana with a space but gives one string where they agree, so 書く yields 書いて かいて
 * and する just しない.
 */
function forms(headword: string, kana: string, wordClass: InflectedClass): Partial<Record<FormRule, string>> {
  return Object.fromEntries(
    inflect(headword, kana, wordClass).map(({ rule_key, form_text, form_kana }) => [
      rule_key,
      form_text === form_kana ? form_text : `${form_text} ${form_kana}`,
    ]),
  );
}

describe('inflect', () => {
  // 行く and 問う end like 書く and 会う but must leave their rows, which would give 行いて and 問って.
  it.each<[string, string, InflectedClass, Partial<Record<FormRule, string>>]>([
    ['会う', 'あう', 'v5', { 否定形: '会わない あわない', て形: '会って あって', ます形: '会います あいます' }],
    ['書く', 'かく', 'v5', { て形: '書いて かいて', 可能形: '書ける かける', 意志形: '書こう かこう' }],
    ['泳ぐ', 'およぐ', 'v5', { 过去形: '泳いだ およいだ', ば形: '泳げば およげば' }],
    ['話す', 'はなす', 'v5', { て形: '話して はなして', 使役形: '話させる はなさせる' }],
    ['待つ', 'まつ', 'v5', { て形: '待って まって', 被动形: '待たれる またれる', 命令形: '待て まて' }],
    ['死ぬ', 'しぬ', 'v5', { 过去形: '死んだ しんだ', 否定形: '死なない しなない' }],
    ['遊ぶ', 'あそぶ', 'v5', { て形: '遊んで あそんで', 意志形敬体: '遊びましょう あそびましょう' }],
    ['飲む', 'のむ', 'v5', { たい形: '飲みたい のみたい', 可能形敬体: '飲めます のめます' }],
    ['帰る', 'かえる', 'v5', { て形: '帰って かえって', 过去否定形: '帰らなかった かえらなかった' }],
    ['行く', 'いく', 'v5', { て形: '行って いって', 过去形: '行った いった' }],
    ['問う', 'とう', 'v5', { て形: '問うて とうて', 过去形: '問うた とうた', 否定形: '問わない とわない' }],
    ['ある', 'ある', 'v5', { 否定形: 'ない', 过去否定形: 'なかった', ません形: 'ありません' }],
    ['くださる', 'くださる', 'v5', { ます形: 'くださいます', 命令形: 'ください', 否定形: 'くださらない' }],
    ['食べる', 'たべる', 'v1', { て形: '食べて たべて', 被动形: '食べられる たべられる', 命令形: '食べろ たべろ' }],
    ['くれる', 'くれる', 'v1', { 命令形: 'くれ', 过去形: 'くれた' }],
    ['来る', 'くる', 'vk', { 否定形: '来ない こない', ます形: '来ます きます', ば形: '来れば くれば' }],
    ['する', 'する', 'vs', { 否定形: 'しない', 可能形: 'できる', 被动形敬体: 'されます', ば形: 'すれば' }],
    [
      '愛する',
      'あいする',
      'vs',
      { 否定形: '愛さない あいさない', 可能形: '愛せる あいせる', ば形: '愛すれば あいすれば' },
    ],
    ['高い', 'たかい', 'i', { 否定形: '高くない たかくない', 过去敬体: '高かったです たかかったです' }],
    ['いい', 'いい', 'i', { 原形敬体: 'いいです', 否定形: 'よくない', て形: 'よくて' }],
    ['可愛い', 'かわいい', 'i', { 过去形: '可愛かった かわいかった' }],
    ['静か', 'しずか', 'na', { 原形: '静かだ しずかだ', 原形否定敬体: '静かではありません しずかではありません' }],
  ])('forms %s (%s)', (headword, kana, wordClass, expected) => {
    // A partial match: a form that the row doesn't name goes unchecked.
    expect(forms(headword, kana, wordClass)).toMatchObject(expected);
  });
});

it.each([
  ['ある', 'v5'],
  ['できる', 'v1'],
  ['属する', 'vs'],
] as const)('gives %s no forms of will: nothing commands or wants it', (word, wordClass) => {
  const rules = Object.keys(forms(word, word, wordClass));
  // The pattern hits any part of a label, so 意志形敬体 is caught as well as 意志形.
  expect(rules.filter((rule) => /意志|可能|被动|使役|たい|命令/.test(rule))).toEqual([]);
});

it.each([
  ['分かる', 'わかる', 'v5'],
  ['接する', 'せっする', 'vs'],
] as const)('gives %s no potential form that nobody says', (headword, kana, wordClass) => {
  const rules = Object.keys(forms(headword, kana, wordClass));
  // Shows that the forms of will were built, so the empty list below means that the potential
  // alone was left out.
  expect(rules).toContain('被动形');
  expect(rules.filter((rule) => rule.startsWith('可能'))).toEqual([]);
});

it('changes a noun that takes する as that verb, and what never changes not at all', () => {
  const teForm = { rule_key: 'て形', form_text: '勉強して', form_kana: 'べんきょうして' };
  // する joins both writing and kana before they inflect as `vs`: 勉強する drops its last two characters
  // and gains して.
  expect(formsOf('勉強', { kana: 'べんきょう', inflection: 'ns' })).toContainEqual(teForm);
  expect(formsOf('猫', { kana: 'ねこ', inflection: '' })).toEqual([]);
});
