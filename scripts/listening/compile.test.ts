import { expect, it } from 'vitest';
import { readToken } from '../content/analyser';
import { Lexicon } from '../content/lexicon';
import { parseDictionary } from '../content/notation';
import { compileListening } from './compile';
import type { Ids } from './ids';
import { parseBlocks } from './notation';
import type { Recorder } from './recordings';

/**
 * The order counts: the id of an entry is its place here, from 1, so `駅` is 3 and `です` is 7. `着く`
 * and `付く` share a reading, which makes `つきます` ambiguous.
 */
const heads = [
  '歯【は】 n',
  'は part',
  '駅【えき】 n',
  'へ part',
  '行く【いく】 v5',
  '静か【しずか】 na',
  'です aux',
  '着く【つく】 v5',
  '付く【つく】 v5',
];
const { entries } = parseDictionary('words.txt', heads.map((head) => `${head}\n= 义`).join('\n\n'));

/** As the analyser has them: surface, 品詞, detail, inflection, lemma and reading. */
const analysed: Record<string, string> = {
  駅: '名詞 一般 * 駅 エキ',
  島: '名詞 一般 * 島 シマ',
  は: '助詞 係助詞 * は ハ',
  へ: '助詞 格助詞 * へ ヘ',
  静か: '名詞 形容動詞語幹 * 静か シズカ',
  でし: '助動詞 * 特殊・デス です デシ',
  た: '助動詞 * 特殊・タ た タ',
  行き: '動詞 自立 五段・カ行促音便 行く イキ',
  つき: '動詞 自立 五段・カ行イ音便 つく ツキ',
  ます: '助動詞 * 特殊・マス ます マス',
  '。': '記号 句点 * 。 、',
};
/**
 * Characters that are not in the table are skipped without a word. The case with `！` needs this:
 * the tokens then end before the line does.
 */
const analyse = (text: string) =>
  [...text.matchAll(new RegExp(Object.keys(analysed).join('|'), 'g'))].map(([surface]) => {
    const [pos, detail, inflection, lemma, reading] = analysed[surface]!.split(' ');
    // The columns are those of an analyser's line, with `*` for what the tests do not need.
    return readToken([surface, pos, detail, '*', '*', inflection, '*', lemma, reading, reading, '0/1'].join());
  });

async function compile(source: string, { ids = {} as Ids, gapMs = 1000, durationMs = 60_000 } = {}) {
  const faults: string[] = [];
  const complain = (_place: string, message: string) => void faults.push(message);
  // The file name tells how many lines were asked for, so `station-2.mp3` is a whole article and
  // `station-1.mp3` a single line. Each line lasts 2000 ms: with the usual gap the first runs from
  // 300 to 2300 and the second from 3300 to 5300.
  const record: Recorder = async (key, { lines }, keep) => ({
    file: keep ? `${key}-${lines.length}.mp3` : '',
    durationMs,
    times: lines.map((_, at) => ({ startMs: 300 + at * (2000 + gapMs), endMs: 2300 + at * (2000 + gapMs) })),
  });
  const compiled = await compileListening(parseBlocks('test.txt', source, complain), {
    lexicon: new Lexicon(entries),
    idOf: (entry) => entries.indexOf(entry) + 1,
    entry: () => undefined,
    analyse,
    ids,
    complain,
    record,
    // The drawing is ignored, so a video is recorded like an article and no film is made.
    film: () => record,
  });
  return { ...compiled, faults };
}

/**
 * The head is complete, so a fault can only come from what a test adds. The empty string at the
 * end closes the last line, which lets two articles be joined with `+`.
 */
const article = (key: string, ...rest: string[]) =>
  [`[article ${key}]`, 'title: 駅', 'level: easy', 'about: 车站', ...rest, ''].join('\n');
const [QUIET, GOING] = ['- 駅は静かでした。 | 车站很安静。', '- 駅へ行きます。 | 去车站。'];

it('cuts lines into whole words, with their readings, types and entries', async () => {
  const { articles, faults } = await compile(article('station', QUIET, GOING));
  const [quiet, going] = articles[0]!.lines;
  expect(faults).toEqual([]);
  // The values are surface, kana, romaji, type and entry. `でし` and `た` have become one word under
  // `です`, a word already in kana has no reading of its own, and punctuation has entry 0.
  expect(quiet!.words.map(Object.values)).toEqual([
    ['駅', 'えき', 'eki', 'noun', 3],
    ['は', '', 'wa', 'particle', 2],
    ['静か', 'しずか', 'shizuka', 'adjective', 6],
    ['でした', '', 'deshita', 'verb', 7],
    ['。', '', '', 'other', 0],
  ]);
  // The recorder starts this line at 3300. The compiled start lies 150 ms earlier, while the end
  // is unchanged.
  expect(going).toMatchObject({ kana: 'えきへいきます。', romaji: 'eki e ikimasu', start_ms: 3150, end_ms: 5300 });
});

// Without the field there is one file for the whole, and only the line marked `alone` has its own.
// With `sound: sentences` each line has its own and the whole has none.
it.each([
  ['', 'station-2.mp3', ['', 'station-1.mp3']],
  ['sound: sentences', '', ['station-1.mp3', 'station-1.mp3']],
])('gives an article with "%s" the files it asks for', async (field, whole, own) => {
  const [made] = (await compile(article('station', field, QUIET, GOING.replace('- ', '- man alone: ')))).articles;
  expect([made!.sound, made!.lines.map(({ sound }) => sound)]).toEqual([whole, own]);
});

it('keeps the numbers of materials and lines when others are put before them', async () => {
  // Both runs share this object, and the first leaves its numbers in it. With a fresh one the
  // second run would count anew.
  const ids = {};
  const [before] = (await compile(article('station', GOING), { ids })).articles;
  const { articles } = await compile(article('new', GOING) + article('station', QUIET, GOING, GOING), { ids });
  expect(articles.map(({ id }) => id)).toEqual([before!.id + 1, before!.id]);
  expect(articles[1]!.lines[1]!.id).toBe(before!.lines[0]!.id);
  // Four lines, four numbers: the same sentence gets its own in another article, and again when it
  // is repeated within one.
  expect(new Set(articles.flatMap(({ lines }) => lines.map(({ id }) => id))).size).toBe(4);
});

it('gives a word in kana the entry that its author names', async () => {
  const { articles } = await compile(article('a', '- 駅へつきます。 | 到车站。', '= つきます 付く'));
  // The third word is `つきます`, after `駅` and `へ`. Ids count from 1, hence the step back.
  expect(entries[articles[0]!.lines[0]!.words[2]!.entry_id - 1]!.headword).toBe('付く');
});

// Each source has a single fault. The last two are sound as text and fail by their times: a gap of
// 600 ms is too short, and the second line ends at 5300 in a recording of 5000.
it.each([
  [article('a', '- 駅へつきます。 | 到车站。'), {}, 'may be 着く or 付く'],
  [article('a', GOING, '= つきます 付く'), {}, 'is no word of this line'],
  [article('a', 'topic: 路', '@ street moon', GOING).replace('article', 'video'), {}, 'no drawing "moon"'],
  [article('a', '- 島へ行きます。 | 去岛上。'), {}, '島 has no entry'],
  [article('a', '- 駅へ行きます！ | 去车站！'), {}, 'ends before "！"'],
  [article('a', '- 駅へ行きます。'), {}, 'no translation'],
  [article('a', QUIET, '* 行く'), {}, 'stands in no line'],
  [article('a', 'cast: staff woman', GOING.replace('- ', '- guest: ')), {}, '"guest" is spoken by nobody'],
  [article('a', QUIET) + article('a', GOING), {}, '"a" is taken'],
  [article('a', QUIET, GOING), { gapMs: 600 }, 'too close to the next line'],
  [article('a', QUIET, GOING), { durationMs: 5000 }, 'ends after its sound'],
])('refuses faulty material (%#)', async (source, options, fault) => {
  // The list must hold this one complaint, so a fault that draws further complaints after it fails
  // too.
  expect((await compile(source, options)).faults).toEqual([expect.stringContaining(fault)]);
});
