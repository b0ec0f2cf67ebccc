/*
 * Checks that wrong options resemble the right one without being right themselves. The first tests
 * call the judges of meaning and the generator of misreadings directly; the later ones start a
 * test server and hand its house's word bank and speech to a QuestionMaker. Chance comes from
 * seeded numbers, so the same seeds draw the same options. Some tests read the shipped dictionary,
 * others replace it with a few made-up words.
 */
import { expect, it } from 'vitest';
import type { QuestionType } from '../../contract/vocabulary/exercise';
import { testWord } from '../dictionary/testWord';
import type { House } from '../house';
import { testServer } from '../testing';
import { areOfOneField, mayMeanTheSame, meaningOf } from './meanings';
import { QuestionMaker } from './questionMaker';
import { seededRandom } from './random';
import { misreadings } from './readings';

// Sharing characters is not enough: 星期三 and 星期四 have two of three in common and still differ,
// while 两个 and 二个 count as one.
it.each([
  ['商量；咨询', '商谈', true],
  ['（别人的）父亲', '（别人的）孩子', false],
  ['是；对；好的', '嗯（熟人之间）', true],
  ['而且；再说', '然后；还有', true],
  ['微妙；难以说清', '含糊；模棱两可', true],
  ['圆的', '红的', false],
  ['星期三', '星期四', false],
  ['两个', '二个', true],
])('tells whether %s and %s may mean the same', (one, other, may) => {
  expect(mayMeanTheSame(meaningOf([one]), meaningOf([other]))).toBe(may);
});

it.each([
  ['勇敢', '大胆'],
  ['泛滥', '洪水'],
  ['争议', '不同意见'],
  ['理想的；最好的', '令人满意的；讨人喜欢的'],
])('takes %s and %s for words of one field', (one, other) => {
  expect(areOfOneField(meaningOf([one]), meaningOf([other]))).toBe(true);
});

it('misreads by length and voice, but not where the voice is a matter of taste', () => {
  const all = (headword: string, kana: string) => [...misreadings(headword, kana, seededRandom(''))].flat();
  expect(all('旅行', 'りょこう')).toEqual(expect.arrayContaining(['りょうこう', 'りょこ', 'りょごう', 'りょうこ']));
  expect(all('学校', 'がっこう')).toEqual(expect.arrayContaining(['がこう', 'かっこう']));
  // Exact, because chance has no say here: the one slip of length and the one of glide make a
  // single set, and both together give にょいん.
  expect(all('入院', 'にゅういん')).toEqual(['にゅいん', 'にょういん', 'にょいん']);
  expect(all('研究所', 'けんきゅうじょ').filter((kana) => kana.includes('しょ'))).toEqual([]);
});

/** The wrong options of 40 questions on a word. */
const wrongOptionsOf =
  (house: House) =>
  (headword: string, kana: string, type: QuestionType): string[] =>
    Array.from({ length: 40 }, (_, seed) => {
      const { id } = house.dictionary.named(headword, kana)!;
      const maker = new QuestionMaker(house.wordBank, house.speech, seededRandom(String(seed)), []);
      // A word that yields no question throws here, so the empty lists expected below can't come
      // from nothing having been asked.
      const { options, correct } = maker.first(id, [type])!;
      return options.filter((_, at) => 'ABCD'[at] !== correct);
    }).flat();

it('offers words of the same kind and form, and never one that is right too', async () => {
  const { house } = await testServer({ shipped: true });
  const wrongOptions = wrongOptionsOf(house);
  expect(wrongOptions('橋', 'はし', 'dictation').filter((text) => /筷|桥/.test(text))).toEqual([]);
  expect(wrongOptions('誰', 'だれ', 'kanji_kana')).not.toContain('どなた');
  const readings = wrongOptions('開く', 'あく', 'kanji_kana');
  // 開く can be read ひらく, too, and the written く must end each option, or it would give the answer
  // away.
  expect(readings.filter((kana) => kana === 'ひらく' || !kana.endsWith('く'))).toEqual([]);
  const writings = wrongOptions('暑い', 'あつい', 'kana_kanji');
  expect(writings.filter((word) => /[熱厚]/.test(word) || !word.endsWith('い'))).toEqual([]);
  expect(
    wrongOptions('盗む', 'ぬすむ', 'sentence_fill').filter((word) => !/(た|だ|れ|れて|れました)$/.test(word)),
  ).toEqual([]);
  expect(wrongOptions('辛い', 'からい', 'kanji_kana')).not.toContain('つらい');
  // Dropping っ from しっけ gives しけ, which is a right reading as well; `#mayRead` then rejects the
  // whole set of three.
  expect(wrongOptions('湿気', 'しっけ', 'kanji_kana')).not.toContain('しけ');
  expect(wrongOptions('払う', 'はらう', 'sentence_fill').filter((word) => /^出[さしすせそ]/.test(word))).toEqual([]);
});

it('offers nothing of the same field of meaning, though it has no character in common', async () => {
  const { house } = await testServer({ shipped: true });
  const wrongOptions = wrongOptionsOf(house);
  expect(wrongOptions('容易', 'ようい', 'ja_zh').filter((text) => text.includes('简单'))).toEqual([]);
  expect(wrongOptions('語る', 'かたる', 'dictation').filter((text) => /[说谈]/.test(text))).toEqual([]);
  expect(wrongOptions('動かす', 'うごかす', 'sentence_fill').filter((word) => /[延伸]/.test(word))).toEqual([]);
});

it('offers readings that are as long as the right one and like it, and none by which the word is known, too', async () => {
  const { house } = await testServer({ shipped: true });
  const wrongOptions = wrongOptionsOf(house);
  // None of these is served by `misreadings`: 鏡 has a single kanji, 贈り物 and 賢い have written kana,
  // and 存続 allows no slip. Their options are readings of other words with as many kana.
  for (const [headword, kana] of [
    ['鏡', 'かがみ'],
    ['存続', 'そんぞく'],
    ['贈り物', 'おくりもの'],
    ['賢い', 'かしこい'],
  ] as const) {
    const readings = wrongOptions(headword, kana, 'kanji_kana');
    const strange = readings.filter(
      (one) => one.length !== kana.length || ![...one].some((sign, at) => sign === kana[at]),
    );
    expect(strange).toEqual([]);
  }
  // `SHORT_OR_LONG` lists this word and the next; otherwise a slip of length would turn にょうぼう into
  // にょうぼ.
  expect(wrongOptions('女房', 'にょうぼう', 'kanji_kana')).not.toContain('にょうぼ');
  expect(wrongOptions('人数', 'にんずう', 'kanji_kana')).not.toContain('にんず');
});

it('asks a word without kanji, example or recording for its meaning twice', async () => {
  const { house } = await testServer();
  // Four words are the least that will do: the one asked and three for the wrong options.
  const words = ['山', '河', '天空', '海'].map((gloss, at) => ({ id: at + 1, kana: `ゑゐ${'あいうえ'[at]}`, gloss }));
  house.dictionary.replace(words.map((word) => testWord({ ...word, headword: word.kana })));
  const pair = new QuestionMaker(house.wordBank, house.speech, seededRandom(''), []).pair(1);
  expect(pair?.map(({ type }) => type)).toEqual(['ja_zh', 'ja_zh']);
});

it('takes no wrong option for a word of a level from outside the levels', async () => {
  const { house } = await testServer();
  // Ids count from 1, so word 1 has just three others with a level, exactly as many as it needs.
  const levels = [5, 5, 3, 2, 0, 0, 0, 0];
  const kanji = [...'山河空海雲雪星月'];
  house.dictionary.replace(
    levels.map((jlpt_level, at) =>
      testWord({
        id: at + 1,
        headword: `${kanji[at]}道`,
        kana: `${'あいうえかきくけ'[at]}みち`,
        gloss: kanji[at]!,
        parts: [{ jlpt_level }],
      }),
    ),
  );
  const outside = levels.flatMap((level, at) => (level === 0 ? [kanji[at]!, `${'あいうえかきくけ'[at]}みち`] : []));
  const optionsFor = (id: number): string[] =>
    ['1', '2', '3'].flatMap((seed) =>
      (['ja_zh', 'zh_ja', 'kanji_kana', 'kana_kanji'] as const).flatMap(
        (type) =>
          new QuestionMaker(house.wordBank, house.speech, seededRandom(seed), []).first(id, [type])?.options ?? [],
      ),
    );
  // Headwords lose their 道 to match the bare kanji in `outside`; meanings and readings have none
  // to lose.
  const isOutside = (option: string): boolean => outside.includes(option.replace(/道$/, ''));
  // A refused question adds no options, so without this line the next check could pass on an empty
  // list.
  expect(optionsFor(1)).not.toEqual([]);
  expect(optionsFor(1).filter(isOutside)).toEqual([]);
  expect(optionsFor(5).filter(isOutside)).not.toEqual([]);
});
