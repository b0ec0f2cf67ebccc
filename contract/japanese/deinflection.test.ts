/*
 * Tests the ending rules from both sides: fixed phrases must lead back to their word, and so must
 * what `inflect` builds. The rules know no dictionary, so the phrase cases ask only whether a word
 * is among the sources.
 */
import { expect, it } from 'vitest';
import { deinflect, isDictionaryForm } from './deinflection';
import { inflect, type InflectedClass } from './inflection';

/**
 * Drops the steps between, such as 食べ (`polite`) on the way from 食べました to 食べる.
 */
const wordsBehind = (text: string): string[] =>
  deinflect(text)
    .filter(({ form }) => isDictionaryForm(form))
    .map((source) => source.text);

it.each([
  ['食べました', '食べる'],
  ['食べたくなかった', '食べる'],
  ['食べさせられた', '食べる'],
  ['飲んでいます', '飲む'],
  ['飲めなかった', '飲む'],
  ['行ってしまった', '行く'],
  ['買わなければ', '買う'],
  ['話してください', '話す'],
  ['泳ぎましょう', '泳ぐ'],
  ['勉強していた', '勉強する'],
  ['来ませんでした', '来る'],
  ['こなかった', 'くる'],
  ['しました', 'する'],
  ['できない', 'する'],
  ['高くなかったです', '高い'],
  ['おいしそう', 'おいしい'],
  ['よかった', 'いい'],
  ['静かじゃなかった', '静か'],
  ['見てらんない', '見る'],
  ['知らねえよ', '知る'],
  ['教えたげる', '教える'],
  ['できっこない', 'できる'],
  ['持ってった', '持つ'],
  ['帰ろっか', '帰る'],
  ['なめんなよ', 'なめる'],
  ['何してんの', '何する'],
  ['遅れちまった', '遅れる'],
  ['言っとけばよかった', '言う'],
  ['すげえ', 'すごい'],
  ['かっけえ', 'かっこいい'],
  ['わりい', 'わるい'],
  ['さっむ', 'さむい'],
  ['さむっ', 'さむい'],
  ['ちがくて', 'ちがう'],
  ['ホテルの', 'ホテル'],
  ['友達からも', '友達'],
  ['おきてください', 'おきる'],
  ['なくなっちゃったんですけど', 'なくなる'],
])('leads %s back to %s', (text, source) => {
  expect(wordsBehind(text)).toContain(source);
});

it.each<[string, InflectedClass]>([
  ['会う', 'v5'],
  ['行く', 'v5'],
  ['泳ぐ', 'v5'],
  ['話す', 'v5'],
  ['待つ', 'v5'],
  ['死ぬ', 'v5'],
  ['遊ぶ', 'v5'],
  ['飲む', 'v5'],
  ['帰る', 'v5'],
  ['くださる', 'v5'],
  ['食べる', 'v1'],
  ['来る', 'vk'],
  ['くる', 'vk'],
  ['する', 'vs'],
  ['高い', 'i'],
  ['いい', 'i'],
])('leads every form of %s (%s) back to it', (word, wordClass) => {
  // The word itself is left out because `deinflect` never returns the text it was given.
  const lost = inflect(word, word, wordClass).filter(
    ({ form_text: form }) =>
      form !== word &&
      !deinflect(form).some((source) => source.text === word && [wordClass, 'noun'].includes(source.form)),
  );
  expect(lost).toEqual([]);
});

it('tells verbs apart by what their forms can follow', () => {
  const classes = (text: string, source: string) =>
    deinflect(text).flatMap((found) => (found.text === source ? found.form : []));
  // As `v1`, きって would lose only its て and give きっる.
  expect(classes('きって', 'きる')).toEqual(['v5']);
  expect(classes('きて', 'きる')).toEqual(['v1']);
  // の leaves わたし as a noun, and the `polite` stem of わたす doesn't pass for one: its doubt is
  // Infinity.
  expect(wordsBehind('わたしの')).not.toContain('わたす');
  expect(wordsBehind('ひこき')).not.toContain('ひく');
});

// どのように takes two steps: に leaves どのよう, then のよう would leave ど, which `POINTING` refuses.
it.each([
  ['この前', 'こ'],
  ['そんなこと', 'そん'],
  ['どのように', 'ど'],
])('takes %s for no %s with something behind it', (text, noun) => {
  expect(wordsBehind(text)).not.toContain(noun);
});

it('puts the nearest source first, and stays small however much follows', () => {
  const sources = wordsBehind('食べさせられませんでした');
  // Sources stand in the order of the steps that first found them, and 食べる lies behind 食べさせられる.
  expect(sources.indexOf('食べさせられる')).toBeLessThan(sources.indexOf('食べる'));
  // The longest has 39 characters, within `LONGEST_TEXT`, so the rules really run.
  for (const text of ['食べさせられませんでした', 'なくなくなくなくなくなく', 'のに'.repeat(15), 'て'.repeat(39)])
    expect(deinflect(text).length).toBeLessThan(100);
});
