/*
 * Follows source texts in the dictionary notation through parsing and compiling, and on to
 * wordbooks and the count of covered words. No real analyser runs: a fixed table supplies the
 * tokens, partly with wrong readings that the entries have to put right. Most tests compile a
 * small source and compare one aspect of the result, with furigana segments drawn as a single line
 * so that a sentence can be read at a glance. Line numbers in the expectations count from the
 * start of each source, so a line added to a shared snippet shifts them.
 */
import { describe, expect, it } from 'vitest';
import type { FuriganaSegment } from '../../contract/content';
import type { Token } from './analyser';
import { compileDictionary, type CompileResult } from './compile';
import { parseDictionary } from './notation';
import { Lexicon } from './lexicon';
import { measureCoverage } from './passages';
import { makeLevelBooks, parseWordbook, themedEntries } from './wordbooks';

/** What the analyser says, a word each: surface, 品詞, its detail, 活用型, lemma, reading, sound. */
const analyses: Record<string, string> = {
  食べる: '食べる 動詞 自立 一段 食べる タベル タベル',
  飲む: '飲む 動詞 自立 五段・マ行 飲む ノム ノム',
  降る: '降る 動詞 自立 五段・ラ行 降る フル フル',
  お茶: 'お茶 名詞 一般 * お茶 オチャ オチャ',
  雨: '雨 名詞 一般 * 雨 アメ アメ',
  実は: '実は 副詞 一般 * 実は ジツハ ジツワ',
  には及ばない:
    'に 助詞 格助詞 * に ニ ニ / は 助詞 係助詞 * は ハ ワ / 及ば 動詞 自立 五段・バ行 及ぶ オヨバ オヨバ / ない 助動詞 * 特殊・ナイ ない ナイ ナイ',
  母: '母 名詞 一般 * 母 ハハ ハハ',
  なるはや: 'なる 動詞 自立 五段・ラ行 なる ナル ナル / は 助詞 係助詞 * は ハ ワ / や 助詞 並立助詞 * や ヤ ヤ',
  蛍光: '蛍光 名詞 一般 * 蛍光 ケイコウ ケーコー',
  湖: '湖 名詞 一般 * 湖 ミズウミ ミズウミ',
  辛い: '辛い 形容詞 自立 形容詞・アウオ段 辛い ツライ ツライ',
  '毎朝、お茶を飲みます。':
    '毎朝 名詞 副詞可能 * 毎朝 マイアサ マイアサ / 、 記号 読点 * 、 、 、 / お 接頭詞 名詞接続 * お オ オ / ' +
    '茶 名詞 一般 * 茶 チャ チャ / を 助詞 格助詞 * を ヲ ヲ / 飲み 動詞 自立 五段・マ行 飲む ノミ ノミ / ' +
    'ます 助動詞 * 特殊・マス ます マス マス / 。 記号 句点 * 。 、 、',
  '雨が降りました。':
    '雨 名詞 一般 * 雨 アメ アメ / が 助詞 格助詞 * が ガ ガ / 降り 動詞 自立 一段 降りる オリ オリ / ' +
    'まし 助動詞 * 特殊・マス ます マシ マシ / た 助動詞 * 特殊・タ た タ タ / 。 記号 句点 * 。 、 、',
  'お茶を2杯飲めた。':
    'お茶 名詞 一般 * お茶 オチャ オチャ / を 助詞 格助詞 * を ヲ ヲ / 二 名詞 数 * 二 ニ ニ / 杯 名詞 接尾 * 杯 ハイ ハイ / ' +
    '飲め 動詞 自立 一段 飲める ノメ ノメ / た 助動詞 * 特殊・タ た タ タ / 。 記号 句点 * 。 、 、',
  '茶は辛かった。':
    '茶 名詞 一般 * 茶 チャ チャ / は 助詞 係助詞 * は ハ ワ / 辛かっ 形容詞 自立 形容詞・アウオ段 辛い ツラカッ ツラカッ / ' +
    'た 助動詞 * 特殊・タ た タ タ / 。 記号 句点 * 。 、 、',
  青森の茶: '青森 名詞 固有名詞 * 青森 アオモリ アオモリ / の 助詞 連体化 * の ノ ノ / 茶 名詞 一般 * 茶 チャ チャ',
  命の恩人: '命の恩人 名詞 一般 * 命の恩人 イノチノオンジン イノチノオンジン',
  お茶を食べます:
    'お茶 名詞 一般 * お茶 オチャ オチャ / を 助詞 格助詞 * を ヲ ヲ / 食べ 動詞 自立 一段 食べる タベ タベ / ます 助動詞 * 特殊・マス ます マス マス',
};

/**
 * A text that is not in the table gives one token with empty fields, not an empty list. The accent
 * is the same for all tokens, and morae is the plain length of the reading, so チャ counts as 2.
 */
function analyse(text: string): Token[] {
  return (analyses[text] ?? '').split(' / ').map((word) => {
    const [surface = '', pos = '', detail = '', inflection = '', lemma = '', reading = '', sound = ''] =
      word.split(' ');
    return { surface, pos, detail, inflection, lemma, reading, sound, accent: 1, morae: reading.length, joined: false };
  });
}

/**
 * Sources must parse without findings here; slips in the notation are therefore tested on
 * parseDictionary directly. Only 茶 and 飲 have a meaning, so other kanji in headwords bring
 * warnings. Without ids each call starts from a new record, and numbers begin at 101.
 */
function compile(source: string, ids: Record<string, number> = {}): CompileResult {
  const { entries, findings } = parseDictionary('test.txt', source);
  expect(findings).toEqual([]);
  return compileDictionary({ entries, analyse, ids, kanji: new Map(Object.entries({ 茶: '茶', 飲: '喝' })) });
}

/**
 * Looks only at the first example of the first part of speech.
 */
const example = (result: CompileResult, headword: string) =>
  result.entries.find((entry) => entry.headword === headword)?.pos_list[0]?.examples[0];

/** 食(た)べます with the key word in 【】 and lemmas after →. */
function draw(segments: FuriganaSegment[] = []): string {
  return segments
    .map(({ base, ruby, key, lemma }) => {
      const text = base + (ruby === undefined ? '' : `(${ruby})`) + (lemma === undefined ? '' : `→${lemma}`);
      return key === 1 ? `【${text}】` : text;
    })
    .join(' ');
}

const tea = 'お茶【おちゃ】 n N5\n= 茶\n';
const drink = '飲む【のむ】 v5 t N5 *\n= 喝\n';

describe('an example', () => {
  it('shows readings over kanji, marks its word and leads to the entries of the others', () => {
    const result = compile(
      `${tea}- 毎朝、お茶を飲みます。 | 每天早上喝茶。\n\n${drink}- 毎朝、お茶を飲みます。 | 每天早上喝茶。`,
    );
    // The table gives お and 茶 as two tokens, yet both lead to the one entry お茶. The ending みます
    // belongs to the key word as well, although only 飲 carries a reading. 毎朝 has no entry and
    // keeps its own lemma.
    expect(draw(example(result, '飲む')?.furigana_segments)).toBe(
      '毎朝(まいあさ)→毎朝 、 お→お茶 茶(ちゃ)→お茶 を 【飲(の)→飲む】 【みます→飲む】 。',
    );
    expect(draw(example(result, 'お茶')?.furigana_segments)).toContain('【お→お茶】 【茶(ちゃ)→お茶】');
    expect(example(result, '飲む')?.jp_furigana).toBe('まいあさ、おちゃをのみます。');
    expect([...result.unknownWords]).toEqual([['毎朝', ['test.txt:3', 'test.txt:7']]]);
  });

  it('reads digits, and finds a verb by what one can do', () => {
    const result = compile(`${tea}- お茶を2杯飲めた。 | 喝了两杯茶。\n\n${drink}- お茶を2杯飲めた。 | 喝了两杯茶。`);
    // The table offers the lemma 飲める, which has no entry, and the link goes to 飲む instead. It also
    // writes 二 for the digit, but the text keeps its 2, in one segment with を because neither has
    // a reading or a link.
    expect(draw(example(result, '飲む')?.furigana_segments)).toBe(
      'お→お茶 茶(ちゃ)→お茶 を2 杯(はい)→杯 【飲(の)→飲む】 【めた→飲む】 。',
    );
  });

  it('is read as its entry says, and spoken so', () => {
    const result = compile(
      '雨【あめ】 n N5\n= 雨\n- 雨が降りました。 | 下雨了。\n\n降る【ふる】 v5 i N5\n= 下\n- 雨が降りました。 | 下雨了。\n\n' +
        '辛い【からい】 i N5 @2\n= 辣\n- 茶は辛かった。 | 茶很辣。',
    );
    // The table says オリ from 降りる and ツラカッ, so both readings here can only come from the entries 降る
    // and 辛い【からい】.
    expect(example(result, '降る')?.jp_furigana).toBe('あめがふりました。');
    expect(example(result, '辛い')?.jp_furigana).toBe('ちゃはからかった。');
    // Only the misread word is put into kana. The first sentence stands under two entries and is
    // therefore listed twice.
    expect(result.respelled.map(({ spoken }) => spoken)).toEqual([
      '雨がふりました。',
      '雨がふりました。',
      '茶はからかった。',
    ]);
  });

  it('takes hand-written readings and marks', () => {
    const result = compile(`${tea}- *お茶*を{食|く}べ*ます* | …`);
    // Marks set by hand decide alone what is framed: ます is, while 食べ, which leads to the same
    // entry, is not. The written reading く wins over the タベ of the table.
    expect(draw(example(result, 'お茶')?.furigana_segments)).toBe(
      '【お→お茶】 【茶(ちゃ)→お茶】 を 食(く)→食べる べ→食べる 【ます→食べる】',
    );
  });

  it('keeps a place name whole, and a reading in the kana it was written in', () => {
    const forest = '森【もり】 n N5\n= 森林\n- 青森の茶 | 青森的茶';
    const result = compile(`青【あお】 n N5\n= 蓝\n- 青森の{茶|チャ} | 青森的茶\n\n${forest}`);
    // Both 青 and 森 are entries, but the analyser gives 青森 as one token, and it is framed and
    // linked as a whole. The チャ stays in katakana although readings from the analyser are shown in
    // hiragana.
    expect(draw(example(result, '青')?.furigana_segments)).toBe('【青森(あおもり)→青森】 の 茶(チャ)→茶');
  });

  it('shares a reading out evenly where it could be cut in several places', () => {
    const result = compile('命の恩人【いのちのおんじん】 n N5\n= 救命恩人\n- 命の恩人 | 救命恩人');
    // The reading いのちのおんじん has two の where the written one could fall. Cutting at the first would
    // leave い for 命 and ちのおんじん for 恩人; the second gives the even shares いのち and おんじん.
    expect(example(result, '命の恩人')?.furigana_segments.map(({ ruby }) => ruby)).toEqual([
      'いのち',
      undefined,
      'おんじん',
    ]);
  });
});

describe('the check', () => {
  it.each([
    [
      'a word twice',
      `${drink}- 毎朝、お茶を飲みます。 | 喝茶。\n\n${drink}- 毎朝、お茶を飲みます。 | 喝茶。`,
      /^5 飲む【のむ】 is already an entry: test.txt:1/,
    ],
    [
      'an example without its word',
      `${drink}- 雨が降りました。 | 下雨了。`,
      /^3 飲む: the example does not use the word/,
    ],
    [
      'an unknown relation',
      `${drink}- 毎朝、お茶を飲みます。 | 喝茶。\n> near 食う`,
      /^4 飲む: the related word 食う is no entry/,
    ],
    [
      'a relation to a sense that is not there',
      `${drink}- 毎朝、お茶を飲みます。 | 喝茶。\n> near お茶=水\n\n${tea}- お茶を食べます | 吃茶`,
      /^4 飲む: no sense of お茶 has the gloss 水/,
    ],
  ])('refuses %s', (_name, source, message) => {
    // Warnings do not count here. Comparing with a list of one pattern also makes sure that no
    // second fault turns up.
    const faults = compile(source).findings.filter((finding) => finding.severity === 'fault');
    expect(faults.map((finding) => `${finding.line} ${finding.message}`)).toEqual([expect.stringMatching(message)]);
  });

  // These slips are found by the parser already, so they would not get past the expectation in
  // compile.
  it.each([
    ['飲む【飲む】 v5\n= 喝\n- 飲む | 喝', '1 飲む: the reading "飲む" is not kana'],
    ['飲む【のむ】 v9\n= 喝\n- 飲む | 喝', '1 飲む: "v9" is no class, level or mark'],
    ['高い【たかい】 v5\n= 高\n- 高い | 高', '1 高い【たかい】 does not end like a word of class v5'],
    ['飲む【のむ】 v5\n- 飲む | 喝', '2 飲む: the example stands before its sense'],
    ['飲む【のむ】 v5\n= 喝\n- 飲む', '3 飲む: "日本語 | 中文" expected'],
    ['飲む【のむ】 v5\n= 喝\n- {飲|の}む* | 喝', '3 飲む: a mark is not closed in "{飲|の}む*"'],
    [
      '飲む【のむ】 v5\n= 喝\n- 飲む | 喝\n食べる【たべる】 v1',
      '4 飲む: a line begins with = - ~ > ! & ? or +; a new entry needs a blank line before it',
    ],
  ])('names the line of a slip in the notation (%#)', (source, message) => {
    const { findings } = parseDictionary('test.txt', source);
    // Further findings beside the named one are allowed, as one slip may bring another.
    expect(findings.map((finding) => `${finding.line} ${finding.message}`)).toContain(message);
  });
});

describe('an entry', () => {
  // Only 飲む states the relation, so what お茶 knows of it must come from the reversed link. The line
  // with + gives お茶 a second part of speech with an example of its own.
  const source =
    `${drink}- 毎朝、お茶を飲みます。 | 喝茶。\n> topic お茶\n! fun 好喝\n\n` +
    `${tea}- 毎朝、お茶を飲みます。 | 喝茶。\n+ expr\n= 喝茶吧\n- 毎朝、お茶を飲みます。 | 喝茶。`;

  it('is found by its other spellings and readings, and by all that these become', () => {
    // Replacing a text changes its first match only: the first line break ends the head of 飲む, and
    // the first "n N5" at the end of a line belongs to お茶.
    const spelt = source.replace('\n', '\n& 呑む\n').replace('n N5\n', 'n N5\n& 茶【ちゃ】\n');
    const [verb, noun] = compile(spelt).entries;
    expect(verb?.spellings).toEqual(expect.arrayContaining(['呑む', '呑んで']));
    expect(verb?.spellings).not.toContain('のんで');
    // 茶 has a reading other than おちゃ, so ちゃ is listed too; a noun adds no further forms.
    expect(noun?.spellings).toEqual(['茶', 'ちゃ']);
  });

  it('names the Chinese words that lead to it, and needs no example outside the levels', () => {
    const [known, rarer] = compile(`${tea}- お茶を食べます | 吃茶\n? 饮料 喝的\n\n雨【あめ】 n\n= 雨`).entries;
    expect(known?.sought_by).toEqual(['饮料', '喝的']);
    // 雨 has no level in its head, which is why the parser lets it pass without an example.
    expect(rarer?.pos_list[0]?.examples).toEqual([]);
  });

  it('does not explain a character by the very word, nor 茶 by 茶 alone', () => {
    const heads = [
      '茶【ちゃ】 n\n= 茶',
      '茶【さ】 n\n= （热的）茶',
      'お茶【おちゃ】 n\n= 茶水',
      '飲茶【やむちゃ】 n\n= 早茶',
    ];
    const tips = compile(heads.join('\n\n')).entries.map(({ memory_tip: { components } }) => components);
    // In the first three heads 茶 is the only kanji and means just 茶, so nothing is shown. In 飲茶
    // the meaning 喝 of 飲 is news, and 茶 is then shown along with it.
    expect(tips.map((parts) => parts.map(({ char }) => char).join(''))).toEqual(['', '', '', '飲茶']);
  });

  it('shows of a related word the sense that is meant, and keeps others from exercises only', () => {
    const related = compile(
      '上手い【うまい】 i\n= 好；高明\n= 好吃；美味\n\n美味しい【おいしい】 i\n= 好吃\n> near 上手い=美味 ; apart 甘い\n\n甘い【あまい】 i\n= 甜',
    ).entries.map((entry) => [entry.related.map((other) => other.related_gloss), entry.apart_from]);
    // The entries are numbered 101 to 103 in source order. 美味しい asked for the second sense of 上手い,
    // while 上手い gets the first sense of 美味しい in return. The pair kept apart shows only as numbers,
    // 103 on one side and 102 on the other.
    expect(related).toEqual([
      [['好吃'], undefined],
      [['好吃；美味'], [103]],
      [[], [102]],
    ]);
  });

  // The table has no row for 的には, so there the analyser offers no sound to go by. For なるはや it even
  // offers a particle that sounds ワ, and the result must still be ha.
  it.each([
    ['実は【じつは】 adv', 'jitsuwa'],
    ['には及ばない【にはおよばない】 expr', 'niwaoyobanai'],
    ['的には【てきには】 suf', 'tekiniwa'],
    ['母【はは】 n', 'haha'],
    ['なるはや n', 'naruhaya'],
  ])('writes は in romaji as it is said: %s', (head, romaji) => {
    expect(compile(`${head}\n= 义`).entries[0]?.romaji).toBe(romaji);
  });

  // The number after @ is the mora of the accent. 蛍光 sounds ケーコー, so the second mora only
  // lengthens the first and cannot bear it, while the third, コ, can. In 湖 the third is a ウ of its
  // own and is accepted. ペン has two morae: the second is ン, and a third does not exist.
  it.each([
    ['蛍光【けいこう】 n @2', 1],
    ['蛍光【けいこう】 n @3', 0],
    ['湖【みずうみ】 n @3', 0],
    ['ペン n @2', 1],
    ['ペン n @3', 1],
    ['飲む【のむ】 v5 @1', 0],
    ['飲む【のむ】 v5 @2', 1],
  ])('is refused with an accent where none can fall: %s', (head, faults) => {
    // 蛍 and 光 have no meaning in the small kanji table, so warnings must be left out of the count.
    expect(compile(`${head}\n= 义`).findings.filter(({ severity }) => severity === 'fault')).toHaveLength(faults);
  });

  it('gets no forms that do not exist from an older spelling in ずる', () => {
    const [verb] = compile('論じる【ろんじる】 v1\n& 論ずる【ろんずる】\n= 论述\n- お茶 | 茶').entries;
    // Of the forms only the one in ずれば is left, once in kanji and once in the spelling's own
    // reading. The example does not contain the word, which has no effect on what is compared
    // here.
    expect(verb?.spellings).toEqual(['論ずる', '論ずれば', 'ろんずる', 'ろんずれば']);
  });

  it('says what kind of word it is, how it changes and to whom it belongs', () => {
    const [verb, noun] = compile(source).entries;
    expect(verb).toMatchObject({ headword: '飲む', romaji: 'nomu', common: true, memory_tip: { fun_memory: '好喝' } });
    expect(verb?.pos_list[0]).toMatchObject({
      pos: '动词',
      learning_pos: '动词｜一类动词｜他动词',
      jlpt_level: 5,
      pitch: '1',
      inflection: 'v5',
    });
    expect(verb?.memory_tip.components).toEqual([{ char: '飲', meaning: '喝' }]);
    // This is the reversed link, with the first sense of 飲む as its gloss.
    expect(noun?.related).toEqual([
      { related_entry_id: verb?.id, related_headword: '飲む', related_gloss: '喝', relation_type: 'topic' },
    ]);
    const parts = noun?.pos_list ?? [];
    expect(parts.map((part) => part.pos)).toEqual(['名词', '惯用语']);
    // Parts and examples are numbered separately and might share a number. The half added to
    // examples keeps the two kinds apart in one set, so two parts and two examples must give four
    // values.
    const ids = parts.flatMap((part) => [part.id, ...part.examples.map((one) => one.id + 0.5)]);
    expect(new Set(ids).size).toBe(4);
  });

  it('keeps its number when others come before it', () => {
    // Both runs share this record. The first leaves 101 for 飲む and 102 for お茶 in it, so 雨 gets 103
    // in the second although it stands at the top.
    const ids = {};
    const before = compile(source, ids).entries.map((entry) => [entry.headword, entry.id]);
    const after = compile(`雨【あめ】 n N5\n= 雨\n- 雨が降りました。 | 下雨了。\n\n${source}`, ids).entries;
    expect(after.slice(1).map((entry) => [entry.headword, entry.id])).toEqual(before);
    expect(new Set(after.map((entry) => entry.id)).size).toBe(3);
  });
});

describe('wordbooks', () => {
  it('make chapters of one sitting from the themes of a level', () => {
    // The 4 words of 小 are too few for a chapter and join the 12 of 中. The 52 of 大 are split into
    // 17, 18 and 17, so that no chapter is more than one word longer than another.
    const sizes = { 小: 4, 中: 12, 大: 52 };
    const source = Object.entries(sizes)
      .map(([theme, size]) => `## ${theme}\n\n${Array.from({ length: size }, (_, at) => word(theme, at)).join('\n\n')}`)
      .join('\n\n');
    const { entries } = parseDictionary('test.txt', source);
    // Called directly, not through compile, because themedEntries needs the parsed entries beside
    // the compiled ones.
    const compiled = compileDictionary({ entries, analyse, ids: {}, kanji: new Map() }).entries;
    const [n5] = makeLevelBooks(themedEntries(entries, compiled));
    expect(n5?.chapters.map(({ title, entry_ids }) => `${title} ${entry_ids.length}`)).toEqual([
      '小、中 16',
      '大（1） 17',
      '大（2） 18',
      '大（3） 17',
    ]);
    expect(n5?.intro).toContain('N5 的部分词汇');
    // No word may be lost or moved by the cutting: the chapters in a row give the source order
    // again.
    expect(n5?.chapters.flatMap((chapter) => chapter.entry_ids)).toEqual(compiled.map((entry) => entry.id));
  });

  it('take hand-picked words and refuse what is no entry or stands there twice', () => {
    const { entries } = compile(`${drink}- 毎朝、お茶を飲みます。 | 喝茶。`);
    const source = 'title: 餐厅\ncategory: scene 餐厅\n## 点菜\n飲む\n食う\n飲む【のむ】';
    const { book, findings } = parseWordbook('wordbooks/restaurant.txt', source, entries, []);
    expect(book).toMatchObject({ key: 'restaurant', title: '餐厅', category: 'scene', category_secondary: '餐厅' });
    expect(book.chapters).toEqual([{ title: '点菜', entry_ids: [entries[0]?.id] }]);
    expect(findings.map((finding) => `${finding.line} ${finding.message}`)).toEqual([
      '5 食う is no entry',
      '6 飲む【のむ】 stands in the book already',
    ]);
  });

  it('keep what they say of a word themselves, and name material that is incomplete or belongs to no word', () => {
    const { entries } = compile(`${drink}- 毎朝、お茶を飲みます。 | 喝茶。`);
    const material = '= 服药 | to take | 薬を飲む。 | 吃药。';
    const source = ['title: 看病', '## 吃药', material, '飲む', material, '= 喝'].join('\n');
    const { book, findings } = parseWordbook('wordbooks/clinic.txt', source, entries, []);
    expect(book.materials).toEqual({
      [entries[0]!.id]: [
        { gloss: '服药', englishGloss: 'to take', example: '薬を飲む。', exampleTranslation: '吃药。' },
      ],
    });
    expect(findings.map(({ line }) => line)).toEqual([3, 6]);
  });

  it.each([
    ['+ N4', [['N4 天气、交通', [1, 2, 3]]], 0],
    ['+ N4 *', [['N4 天气', [2]]], 0],
    [
      '+ N4 交通\n+ N4 * 交通',
      [
        ['N4 交通', [3]],
        ['N4 天气', [2]],
      ],
      0,
    ],
    ['+ N4 天气 天文', [], 1],
  ])('take whole levels and themes, each word once: %j', (lines, chapters, faults) => {
    // With the star, only word 2 of the theme 天气 is taken, as word 1 is not common. Word 4 is of
    // another level and turns up in no row. The unknown theme 天文 spoils its whole line: there is
    // one finding and no chapter, not even for 天气.
    const themed = [
      { id: 1, level: 4, common: false, theme: '天气' },
      { id: 2, level: 4, common: true, theme: '天气' },
      { id: 3, level: 4, common: false, theme: '交通' },
      { id: 4, level: 3, common: true, theme: '交通' },
    ];
    const { book, findings } = parseWordbook('wordbooks/gaokao.txt', `title: 高考\n${lines}`, [], themed);
    expect(book.chapters.map(({ title, entry_ids }) => [title, entry_ids])).toEqual(chapters);
    expect(findings).toHaveLength(faults);
  });
});

describe('the words of a text', () => {
  const lexicon = new Lexicon(
    parseDictionary('test.txt', '自身【じしん】 n\n\n子供【こども】 n\n\nお茶【おちゃ】 n\n& 茶【ちゃ】').entries,
  );

  // 自信 and 自身 share both their reading and their first kanji, so that much must not be enough for
  // a match. 子ども differs from 子供 only in writing 供 as kana, and 茶 is listed as a spelling of お茶.
  it.each([
    ['子ども', 'こども', '子供'],
    ['茶', 'ちゃ', 'お茶'],
    ['自信', 'じしん', undefined],
  ])('lead to an entry in another spelling, not to a word that only sounds alike: %s', (lemma, kana, headword) => {
    expect(lexicon.lookUp(lemma, kana)?.headword).toBe(headword);
  });

  it('are looked up by what leads to their entry first', () => {
    const { entries } = parseDictionary(
      'test.txt',
      '止める【とめる】 v1\n\n止める【やめる】 v1\n\n辞める【やめる】 v1',
    );
    const alike = new Lexicon(entries);
    // 止める is the headword of two entries, so each needs its kana. やめる then leads to the second of
    // them, which leaves 辞める to be found by its kanji.
    expect(entries.map((entry) => alike.lookUpText(entry))).toEqual(['とめる', 'やめる', '辞める']);
  });

  it('are counted without names and particles, and those without an entry are named', () => {
    // Counted are 茶, お茶 and 食べる; the name 青森, the particles and the ending ます are not. 茶 is
    // covered through the other spelling of お茶, so only 食べる is missing.
    expect(measureCoverage(['青森の茶', 'お茶を食べます'], analyse, lexicon)).toEqual({
      words: 3,
      missing: ['食べる'],
      unread: 0,
    });
  });
});

/**
 * The row of あ grows with the index, so no two words of a theme are alike: 小 with index 2 gives
 * さあああ. The first kana keeps the themes apart, and the word serves as its own example.
 */
function word(theme: string, at: number): string {
  const kana = `${{ 小: 'さ', 中: 'な', 大: 'た' }[theme]}${'あ'.repeat(at + 1)}`;
  return `${kana} n N5\n= 义\n- ${kana} | 义`;
}
