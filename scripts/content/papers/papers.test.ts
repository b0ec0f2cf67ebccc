/*
 * Compiles a small test paper, whole or with one piece of its text replaced, and compares the data
 * and the findings that come out. The paper as it stands has to compile without a finding, so
 * whatever an edited copy reports is due to the edit. Findings gather in the compilation itself:
 * the checks of the readers and of the bank have to run before its findings are read. Lines are
 * looked up in the edited text, since an edit may move what stands below it.
 */
import { describe, expect, it } from 'vitest';
import { questionsOf } from '../../../server/exam/bank/question';
import { jlptPaperText } from '../../../server/exam/testExam';
import { checkBank } from './bankChecks';
import type { Compilation } from './compile';
import { checkWithReaders } from './readerChecks';
import { compileTestPaper, testPaperText } from './testPaper';

const named = ({ paper }: Compilation, name: string) => questionsOf(paper).find(({ item }) => item.name === name)!;
/**
 * Counts from 1, as the findings do: a part at the very beginning leaves an empty slice, which
 * still splits into one piece. Only the first occurrence counts, and a part that is absent gives a
 * line near the end instead of an error.
 */
const lineOf = (text: string, part: string): number => text.slice(0, text.indexOf(part)).split('\n').length;

describe('the notation', () => {
  it('gives every kind of item its answers, and a spoken option its line in the script', () => {
    const compilation = compileTestPaper();
    expect(compilation.findings).toEqual([]);
    expect(questionsOf(compilation.paper).map(({ item }) => [item.kind, item.points, item.answers[0]])).toEqual([
      ['choice', 1.5, 'B'],
      ['choice', 1.5, 'A'],
      ['choice', 1.5, 'B'],
      ['choice', 1.5, 'C'],
      ['gap', 1.5, '行った'],
      ['translation', 3.5, '重要的是每天坚持。'],
      ['essay', 10, '李さんへ\n　電車が止まったので、三十分ほど遅れます。すみません。'],
      ['essay', 30, '　私の町は海の近くにある。小さいが、住みやすい町だ。'],
    ]);
    const { set, item } = named(compilation, 'meeting-time');
    // The end is exclusive: 14 - 4 = 10, the number of characters in the underlined text.
    expect(item).toMatchObject({ analysis_underlines: [{ start: 4, end: 14, text: '四時からになりました' }] });
    expect(set.guides).toMatchObject([{ before_item_id: item.id, body: '每段录音播放两遍。\n请先看选项。' }]);
    expect(set.script[3]).toMatchObject({ speaker: 'narrator', line_type: 'choice', jp_text: '2、三階です。' });
  });

  it('makes plain text and HTML of readings, underlines and tables, and never mark-up of what was typed', () => {
    // The bar within the braces has no blanks around it, so it does not part columns. The pattern
    // stops at the end of the line, so the rest of the passage stays and follows the table.
    const rows = '> {表|ひょう}の<b>_見方_ | 表的看法\n| 曜日 | __値段__ || 星期，价格\n| 月 |  || 周一';
    const { set } = named(compileTestPaper(testPaperText.replace(/> 朝から.*/, rows)), 'rain-but');
    // A cell that is empty keeps its tab, and the typed <b> stays in the plain text as it was
    // written.
    expect(set.passage.text).toMatch(/^表の<b>見方\n曜日\t値段\n月\t\n（①）/);
    expect(set.passage.html).toContain(
      '<p><ruby>表<rt>ひょう</rt></ruby>の&lt;b&gt;<u>見方</u></p><table><tr><th>曜日</th><th><u data-double-underline="true"',
    );
    expect(set.passage.html).toContain('<tr><td>月</td><td></td></tr></table><p>（①）');
  });

  it('keeps the id of an item that is corrected or moved, and never gives the id of a removed one again', () => {
    // Both compilations share this object. The first one enters its ids here, which is how the
    // second can know them.
    const ids = {};
    const first = compileTestPaper(testPaperText, ids);
    // One item gets a new name, another only a new stem: the name decides whether an id is kept.
    const edited = testPaperText.replace('? rain-but', '? rain-however').replace('何時からですか', 'いつですか');
    const second = compileTestPaper(edited, ids);
    expect(named(second, 'meeting-time').item.id).toBe(named(first, 'meeting-time').item.id);
    expect(named(second, 'rain-until').item.id).toBe(named(first, 'rain-until').item.id);
    // The keys are all the ids of the first compilation, so the renamed item may not take over
    // that of the item it replaces.
    expect([...first.lines.keys()]).not.toContain(named(second, 'rain-however').item.id);
  });
});

describe('the check', () => {
  // The third column finds the line of the fault in the edited text. Where the edit makes a
  // duplicate, it holds enough to miss the first one: the ideographic blank after だから, which
  // trimming removes before options are compared, or the stem after a repeated name. The points
  // come to 5 × 1.5 + 3.5 + 10 + 30 = 51, so an essay of 20 instead of 30 leaves 41.
  it.each([
    ['+ しかし', '- しかし', '? rain-but', 'the key is one option'],
    ['- そして', '- だから　', '- だから　', 'two options are equal'],
    ['- つまり | 表示换言。', '- つまり', '- つまり', 'remark on the option is missing'],
    ['= 下雨与照常比赛是转折关系。', '', '? rain-but', 'analysis is missing'],
    [' | 从早上起就在下雨。', '', '> 朝から', 'translation is missing'],
    [' | 会议几点开始？', '', '? meeting-time', 'translation of the stem is missing'],
    ['朝から雨だった', '朝から（③）だった', '> 朝から', 'no item has ③'],
    ['# translation', '# cloze', '# cloze 翻訳', 'section cloze is used twice'],
    ['? rain-until', '? rain-but', '? rain-but 選手', 'item rain-but is used twice'],
    ['会議は何時', '3. 会議は何時', '? meeting-time', 'begins like a question number'],
    ['{毎日|まいにち}', '{毎日|まいにち', '? habit', 'is not closed'],
    ['（Varnelo 自编）', '', 'title:', 'Varnelo 自编'],
    ['points: 30', 'points: 20', 'total:', 'add up to 41'],
    ['accept:', 'accepts:', 'accepts:', 'no field of this item'],
    ['heard: N', 'picture: map', 'picture: map', 'no drawing'],
  ])('names the line when "%s" becomes "%s"', (before, after, place, message) => {
    const text = testPaperText.replace(before, after);
    expect(compileTestPaper(text).findings).toContainEqual({
      severity: 'fault',
      file: 'test.txt',
      line: lineOf(text, place),
      message: expect.stringContaining(message),
    });
  });

  // The lists are complete and in order, so a further finding fails the test too. A bad guide is
  // reported for each question of its set, hence twice.
  it.each([
    [testPaperText, []],
    [testPaperText.replace('{毎日|まいにち}', '{毎日|mainichi}'), ['exam_ruby_empty_or_invalid_reading']],
    [testPaperText.replace('第三部分 语言运用', '阅读与语言运用'), ['would open the page for reading']],
    [testPaperText.replace('请先看选项', '<b>请先看选项'), ['guide page', 'guide page']],
    [
      jlptPaperText(31),
      ['N3 has 問題 1, 2, 3, 4, 5 here, the titles say 1, 2', 'grammar is missing', '4, 5, 6, 7 here'],
    ],
  ])("names what the app's own readers would refuse or misread (%#)", (text, problems) => {
    const compilation = compileTestPaper(text);
    checkWithReaders(compilation);
    expect(compilation.findings.map(({ message }) => message)).toEqual(
      problems.map((part) => expect.stringContaining(part)),
    );
  });

  it('refuses a taken id, a stem of another paper, a name that pages misread and a favourite key', () => {
    // The first option is the key in all eight. With B, A, B, C from the test paper that makes A
    // the key of 1 + 8 = 9 among 4 + 8 = 12 choices.
    const items = Array.from({ length: 8 }, (_, n) => `? q${n} 問い${n} | 问\n+ あ | 注\n- い | 注\n- う | 注\n= 解`);
    // The id and the old stems stay as they are and so collide with the first paper. The new
    // section goes to the end, which leaves the line numbers above it equal in both papers.
    const text = `${testPaperText.replace('高考日语', '专项训练')}\n# vocab 語彙\n## 選びなさい\npoints: 0\n${items.join('\n')}`;
    const [first, second] = [compileTestPaper(), compileTestPaper(text)];
    checkBank([first, second]);
    // Of two papers that collide, the later one gets the fault.
    expect(first.findings).toEqual([]);
    expect(second.findings.map(({ message }) => message)).toEqual(
      expect.arrayContaining([
        'test.txt has the same id',
        'the title must hold 高考',
        'a title with 专项训练 passes for a drill',
        'A is the key of 9 of 12 questions',
        `the same stem stands in test.txt:${lineOf(text, '? went')}`,
      ]),
    );
  });
});
