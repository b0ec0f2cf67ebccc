/*
 * Checks how the words of a sentence are read, cut at line breaks, grouped into units and given
 * furigana. Samples that need tokens get them from toListenTokens through two small helpers, so
 * they have the same shape as words read from data. Several results are flattened to short
 * strings, which keeps the expected values readable.
 */
import { describe, expect, it } from 'vitest';
import { alignFuriganaRuns, furiganaPieces, setReadings } from './furigana';
import { kanaToRomaji, splitLongKatakana } from './longKatakana';
import { posTypeColor, posTypeLabel } from './posTypes';
import { keepMarksWithWords, layoutUnits, type TokenLayoutUnit } from './tokenLayout';
import { normalizeListenTokens, toListenTokens, wordIndexAt } from './tokens';

const token = (word: object) => toListenTokens([word])[0]!;
const tokensOf = (words: string) => toListenTokens(words.split(' '));

describe('the words of a sentence', () => {
  it('are read under any of their names, blank ones left out but counted', () => {
    // The blank and the null take places 1 and 2, so は keeps index 3; the 7 has no text and is
    // dropped.
    const words = [{ surface: '私', kana: 'わたし', romaji: 'watashi', pos: ' 代名詞 ' }, ' ', null, 'は', 7];
    expect(toListenTokens(words)).toEqual([
      { text: '私', furi: 'わたし', roma: 'watashi', type: 'noun', sourceIndex: 0, wrapSegments: [] },
      { text: 'は', furi: '', roma: '', type: '', sourceIndex: 3, wrapSegments: [] },
    ]);
  });

  // Blanks do not count in the comparison, but a missing 。 does, and then the sentence becomes one
  // token. A blank sentence gives nothing to compare with, so its words stay.
  it.each([
    [['私', 'は', '学生です', '。'], '私は 学生です。', ['私', 'は', '学生です', '。']],
    [['私', 'は', '学生です'], '私は学生です。', ['私は学生です。']],
    [undefined, 'はい', ['はい']],
    [['はい'], ' ', ['はい']],
  ])('are shown only when they spell it: %j', (words, sentence, shown) => {
    expect(normalizeListenTokens(words, sentence).map(({ text }) => text)).toEqual(shown);
  });

  it('have the label and colour of their part of speech, or none', () => {
    expect(['Noun', '形容動詞', '感叹词', '连体词'].map(posTypeLabel)).toEqual(['名词', '形容词', '其他', '']);
    // An unknown value falls back to the grey of "other".
    expect(['v', 'constructor'].map(posTypeColor)).toEqual(['#2f5fb3', '#6b7280']);
  });

  it('take as long as they are written', () => {
    // The lengths 1, 1, 4 and 2 add up to 8. A share of 0.125 is 1, just past 私; 0.74 is 5.92,
    // still in がくせい; 0.75 is 6, where です begins.
    const at = (fraction: number) => wordIndexAt(tokensOf('私 は がくせい です'), fraction);
    expect([-1, 0.125, 0.74, 0.75, 5].map(at)).toEqual([0, 1, 2, 3, 3]);
    expect(wordIndexAt([], 0.5)).toBe(-1);
  });
});

describe('a long loan word', () => {
  it.each(
    Object.entries({
      コンピューター: 'konpyuutaa',
      きっちり: 'kicchiri',
      ヴァイオリン: 'vaiorin',
      ぢゃ: '',
      あ亜: '',
      ー: '',
    }),
  )('%s sounds like "%s"', (kana, romaji) => expect(kanaToRomaji(kana)).toBe(romaji));

  // 18 characters, so slice(5) leaves 13, one below the least length that is cut.
  const text = 'インターナショナルコミュニケーション';
  // The word stays whole when its romaji has macrons, when the given pieces spell something else,
  // and when it is too short, even with pieces that fit.
  it.each([
    [
      { text, roma: 'intaanashonaru komyunikeeshon' },
      ['インターナショナル//intaanashonaru', 'コミュニケーション//komyunikeeshon'],
    ],
    [{ text, roma: 'intānashonaru komyunikēshon' }, [`${text}//intānashonaru komyunikēshon`]],
    [{ text, wrap_segments: ['インター', { text: text.slice(4), roma: 'x' }] }, ['インター//', `${text.slice(4)}//x`]],
    [{ text, wrap_segments: ['インター', 'ネット'] }, [`${text}//`]],
    [{ text: text.slice(5), wrap_segments: [text.slice(5, 9), text.slice(9)] }, [`${text.slice(5)}//`]],
    [
      { text: 'アーティフィシャルインテリジェンス', furi: 'あーてぃふぃしゃるいんてりじぇんす' },
      ['アーティフィシャル/あーてぃふぃしゃる/', 'インテリジェンス/いんてりじぇんす/'],
    ],
  ])('is cut only where its pieces are known: %j', (word, pieces) => {
    // Relies on each piece listing text, furi and roma in that order; an empty reading shows as
    // nothing between the slashes.
    expect(splitLongKatakana(token(word)).map((piece) => Object.values(piece).join('/'))).toEqual(pieces);
  });
});

describe('a line', () => {
  const drawn = (units: TokenLayoutUnit[]) =>
    units.map(({ kind, items }) => `${kind} ${items.map((item) => item.token.text).join('')}`);

  // A phrase needs at least two tokens to count as grammar, so かもしれない as a single token is a plain
  // word. The phrase with 。 is listed before the one without, so it takes the mark in.
  it.each([
    ['かも しれ ない です', true, ['grammar かもしれない', 'word です']],
    ['かも しれ ない', false, ['word かも', 'word しれ', 'word ない']],
    ['では ありません 。', true, ['grammar ではありません。']],
    [
      'かもしれない アーティフィシャルインテリジェンス',
      true,
      ['word かもしれない', 'compound アーティフィシャルインテリジェンス'],
    ],
  ])('keeps grammar together when it is balanced: %s', (words, balanced, units) => {
    expect(drawn(layoutUnits(tokensOf(words), balanced))).toEqual(units);
  });

  it('breaks neither before a full stop nor after an opening bracket or a polite prefix', () => {
    // 雪 joins the bracket before it and 」 joins them both; の starts afresh because a closing mark
    // does not lead on.
    const units = keepMarksWithWords(layoutUnits(tokensOf('「 雪 」 の お 名前 です 。'), false));
    expect(drawn(units)).toEqual(['word 「雪」', 'word の', 'word お名前', 'word です。']);
  });
});

describe('furigana', () => {
  // The reading is compared in hiragana but returned as written, hence タ. もののけ fits 物の怪 both as も
  // and のけ and as もの and け, so it gives null. In the last case no way ends in い, and trying them
  // all would exceed the limit on visits.
  it.each([
    ['食 べる', 'タベル', ['タ', '']],
    ['3 つ', 'みっつ', ['みっ', '']],
    ['お 茶', '', []],
    ['食 べる', 'のむ', null],
    ['物 の 怪', 'もののけ', null],
    ['一 あ 二 あ 三 あ 四 い', 'あ'.repeat(60), null],
  ])('lies over %s in one way or in none', (runs, reading, pieces) => {
    expect(alignFuriganaRuns(runs.split(' '), reading)).toEqual(pieces);
  });

  // 「行く。」 aligns once its marks are put around the reading. 物の怪 stays ambiguous even so, and
  // carries its reading over the whole word. Letters such as kyou are not kana and are left out.
  it.each([
    ['食べます', 'たべます', '食(た) べます'],
    ['「行く。」', 'いく', '「 行(い) く。 」'],
    ['「物の怪」', 'もののけ', '「 物の怪(もののけ) 」'],
    ['今日は', 'kyou', '今日は'],
    ['パン', 'ぱん', 'パン'],
  ])('stands over the kanji of %s alone', (text, furi, shown) => {
    const pieces = furiganaPieces(token({ text, furi }));
    expect(pieces.map((piece) => piece.text + (piece.furi && `(${piece.furi})`)).join(' ')).toBe(shown);
  });

  it('hangs over the kana beside its word, shares them with the next reading, and stays off other kanji', () => {
    const words = ['私/わたし', 'は', '昨日/きのう', '新聞/しんぶん', 'を', 'よく', '読みました/よみました', '。'];
    const tokens = words.map((word) => token({ text: word.split('/')[0], furi: word.split('/')[1] }));
    const set = setReadings(tokens).flat();
    // は is one character between two readings, so each gets 0.5. 昨日 and 新聞 touch and get 0. をよく
    // has three characters, half of which is 1.5, capped at 1. An end of the sentence gives 1.
    expect(set.flatMap(({ text, furi, room }) => (furi ? [[text, ...room]] : []))).toEqual([
      ['私', 1, 0.5],
      ['昨日', 0.5, 0],
      ['新聞', 0, 1],
      ['読', 1, 1],
    ]);
  });
});
