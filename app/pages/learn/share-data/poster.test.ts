// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { learnNext } from '../../../../server/statistics/testing';
import { newExamApp } from '../../../testing/exams';
import { newApp, type TestApp } from '../../../testing/openApp';
import { newStudy } from '../../../testing/study';
import { saveRoundSummary } from '../../../utils/learning/roundSummary';
import { compactPracticeTrend } from './examSubjects';

const SHARE = '/pages/learn/share-data';

/** Gives the phone a canvas on which every sign is half as wide as high, and an album. A picture is named by its size and its texts. */
function withAlbum({ phone }: TestApp): string[] {
  // Holds the texts drawn so far on the picture in work. The export joins them with "|", so one
  // pattern can test the words of a picture and their order.
  let texts: string[] = [];
  const pen: Record<string | symbol, unknown> = {
    // A rounded box at the left edge empties the list, so what was drawn before it, such as an
    // earlier picture, is not counted with the new one.
    roundRect: (x: number) => x === 0 && (texts = []),
    fillText: (text: string) => texts.push(text),
    // The size is read after the first four signs of the font, so that a numeric weight in front
    // is not taken for it. At 24 px, ten signs measure 10 * 24 / 2 = 120.
    measureText: (text: string) => ({ width: (text.length * parseInt(String(pen['font']).slice(4))) / 2 }),
  };
  // Calls that the pen doesn't define do nothing. Assignments go through to the pen, which is how
  // `measureText` sees the font that was set last.
  const context = new Proxy(pen, { get: (_, name) => pen[name] ?? (() => {}) }) as unknown as CanvasRenderingContext2D;
  phone.platform.media.canvas = () => ({
    context,
    width: 320,
    height: 600,
    // No image ever loads here, so these posters have to come about without their pictures.
    loadImage: () => Promise.reject(new Error('image:fail')),
    // The width is that of the export, the height a third of it: "960x427" stands for a file of
    // 960 by 1281.
    exportPng: async ({ destWidth, destHeight }) => `${destWidth}x${destHeight / 3} ${texts.join('|')}`,
  });
  const album: string[] = [];
  phone.platform.files.saveToAlbum = async (path) => (album.push(path), 'album');
  return album;
}

async function studiedApp() {
  const { app, server, learner, bookId, entryIds } = await newStudy();
  learnNext(server.house, learner.id, 4);
  return { app, house: server.house, bookId, entryIds, album: withAlbum(app) };
}

describe('a poster', () => {
  it('has the figures of the moment it is made, never those of its address', async () => {
    const { app, house, album } = await studiedApp();
    // Neither 999 nor 77 may show up: the page has to tell the four words learned and no review.
    await app.open(`${SHARE}?learned=999&review=77`);
    expect(app.text()).toMatch(/4 词\s*累计学习词汇\s*1 天.*0 词\s*累计复习词汇/);
    // Two more words after the page has loaded. The picture must say 4 + 2 = 6, which it can only
    // know by asking again.
    learnNext(house, app.learner.id, 2);
    await app.tap('保存分享图片');
    expect(album).toEqual([
      expect.stringMatching(/^960x427 坚持学习，.*每一步\|学\|学友\d+\|.*\|6 词\|累计学习词汇\|1 天/),
    ]);
    expect([app.phone.toasts, app.phone.loading]).toEqual([['已保存到相册'], null]);

    const { data } = await app.learner.get<object>('/learning/stats');
    // Sixty signs are too long for one line. The note must break into 52 and 8, and the poster
    // grows from 427 to 477 to hold it.
    app.phone.answer('/learning/stats', { ...data, history_status: 'partial', history_note: '缺'.repeat(60) });
    const removed: string[] = [];
    app.phone.platform.files.remove = async (path) => void removed.push(path);
    await app.tap('保存分享图片');
    // The file of the first picture is removed when the second is made, and the second is not.
    expect(removed).toEqual([album[0]]);
    expect(album[1]).toMatch(/^960x477 .*已核实学习词汇.*\|缺{52}\|缺{8}\|/);
  });

  it('of a board has the place that the server tells', async () => {
    const { app, house, album } = await studiedApp();
    // The place and the percentage in this address are bait: the poster must say "No. 1", as the
    // server does.
    await app.open(`${SHARE}?type=ranking&metric=words&period=week&rank=9&beat=3`);
    await app.tap('保存分享图片');
    // A second learner with one word gives the first, who has four, somebody to beat. The line
    // about 100% appears and the height goes from 439 to 483.
    house.studyEvents.add(app.server.learner().id, { kind: 'words', amount: 1 });
    await app.tap('保存分享图片');
    expect(album[0]).toMatch(/^960x439 周榜，\|背词榜见真章！.*No\. 1\|周榜\|首学词条数 4/);
    expect(album[1]).toMatch(/^960x483 .*超过 100% 同榜参与用户/);
  });

  it('of wrong words counts the error book', async () => {
    const { app, house, album, bookId, entryIds } = await studiedApp();
    // The same entry goes in twice and another once, which makes two words but three errors.
    for (const at of [0, 0, 1]) house.wrongWords.add(app.learner.id, entryIds[at]!, bookId);
    await app.open(`${SHARE}?type=wrong_words&scope=all_active_vocab`);
    await app.tap('保存分享图片');
    expect(album[0]).toMatch(/^960x395 .*2 词\|总错词数\|2 词\|今日新增\|3 次\|累计错误\|2 词\|当前留存/);
  });

  it('of exams tells practice and errors, and is refused when a figure is missing', async () => {
    const { app, finish } = await newExamApp();
    const album = withAlbum(app);
    // One of three answers is wrong, hence 66.7 % and one error in both posters.
    await finish('ABA');
    for (const query of ['type=practice&range=halfyear', 'type=exam_wrong&tab=section']) {
      await app.open(`${SHARE}?${query}`);
      await app.pass({ ms: 400 });
      await app.tap('保存分享图片');
    }
    expect(album[0]).toMatch(/^960x527 最近半年做题总结，.*3 题\|答题总数\|66.7 %.*近半年 · 题数/);
    expect(album[1]).toMatch(/^960x395 .*1 题\|错题总数\|1 次.*66.7 %\|当前正确率/);
    // A total and an accuracy are there, but no number of errors. The album must stay at two
    // pictures.
    app.phone.answer('/wrong/book/questionList', { list: [], total: 0, stats: { total: 0, accuracy: '85.5%' } });
    await app.tap('保存分享图片');
    expect([album.length, app.phone.toasts.at(-1)]).toEqual([2, '错题统计暂不可用，请稍后重试']);
  });

  it('of a round is made from memory, and lapses with the login', async () => {
    const app = await newApp();
    const album = withAlbum(app);
    // Six of eight words give 75 %, and 125 seconds read as 2分5秒.
    const round = { mode: 'speed', wordCount: 8, totalCount: 8, correctCount: 6, durationSec: 125 };
    await app.open(`${SHARE}?type=learning_round&round_id=${saveRoundSummary(app.storage, round)}`);
    await app.tap('保存分享图片');
    expect(album[0]).toMatch(/^960x395 .*极速模式.*8 词\|本轮词量\|75 %\|正确率\|2分5秒\|学习时长\|6 词\|认识词数/);
    // Another account logs in while the page stays open. The round belonged to the login before,
    // so the page falls back to "--".
    app.logIn(app.server.learner());
    await app.tap('保存分享图片');
    expect(app.phone.toasts.at(-1)).toBe('本轮成果已失效，请返回完成页重新分享');
    expect(app.text()).toMatch(/本轮成果已失效.*--\s*本轮词量/);
  });

  it.each([
    ['type=ranking&metric=points&period=year', '/leaderboard/board', '当前排行数据暂不可分享'],
    ['type=practice&range=day', '/practice/stats', '做题统计暂不可用，请稍后重试'],
    ['type=wrong_words', '/wrong/book/list', '错词统计暂不可用，请稍后重试'],
    ['type=exam_wrong', '/wrong/book/questionList', '错题统计暂不可用，请稍后重试'],
    ['type=learning_round&round_id=none', '/user/index', '本轮成果已失效，请返回完成页重新分享'],
  ])('of %s, which names no scope, is refused without asking %s', async (query, path, refusal) => {
    const app = await newApp();
    await app.open('/pages/index/index');
    // The start page may have asked the same path already, so the count is compared with the one
    // before the poster page opened.
    const askedBefore = app.phone.asked(path).length;
    await app.open(`${SHARE}?${query}`);
    await app.tap('系统分享图片');
    expect([app.phone.toasts, app.phone.asked(path).length]).toEqual([[refusal], askedBefore]);
  });
});

describe('making a picture', () => {
  it('runs once at a time, for saving and sharing alike', async () => {
    const { app, album } = await studiedApp();
    await app.open(SHARE);
    const arrive = app.network.hold('/learning/stats');
    // The first tap waits for the held answer. The other two must be dropped, not queued: one
    // picture is saved afterwards and no preview opens.
    for (const control of ['保存分享图片', '保存分享图片', '系统分享图片']) await app.tap(control);
    arrive();
    await app.settle();
    expect([album.length, app.phone.previewed]).toEqual([1, []]);
    await app.tap('系统分享图片');
    expect([app.phone.previewed, app.phone.toasts.at(-1)]).toEqual([album, '请长按保存图片后分享']);
  });

  it('leaves it to the hand where no way leads into WeChat', async () => {
    const { app } = await studiedApp();
    await app.open(SHARE);
    await app.tap('微信好友');
    expect([app.phone.previewed.length, app.phone.toasts.at(-1)]).toEqual([1, '请长按保存图片后分享']);
  });

  it('says why it came to nothing, and can be tried again', async () => {
    const { app, album } = await studiedApp();
    const { media, files } = app.phone.platform;
    // Brings about one fault, tries to save, and answers with the last message shown.
    const saveWith = async (fault: () => unknown) => {
      fault();
      await app.tap('保存分享图片');
      return app.phone.toasts.at(-1);
    };
    await app.open(SHARE);
    expect(await saveWith(() => app.network.fail('/user/index'))).toBe('用户资料暂不可用，请稍后重试');
    expect(await saveWith(() => delete files.saveToAlbum)).toBe('保存失败，请允许相册权限');
    // Saving to the album is still impossible here, yet the message is about drawing, because a
    // picture is drawn before it is saved.
    expect(await saveWith(() => (media.canvas = () => undefined))).toBe('生成失败，可截图保存');

    const arrive = app.network.hold('/user/index');
    await app.tap('保存分享图片');
    // The account changes while the profile is on its way. The answer that arrives then must not
    // end up in a picture.
    app.logIn(app.server.learner());
    arrive();
    await app.settle();
    expect([app.phone.toasts.at(-1), album]).toEqual(['账号已变化，请重新加载后分享', []]);
    expect(app.text()).toMatch(/--\s*累计学习词汇/);
  });
});

// The size of a fold is the length divided by seven, rounded up: 365 days make folds of 53, six
// full ones and a last of 47. The last fold keeps the label of the last day.
it.each([
  [7, [1, 1, 1, 1, 1, 1, 1]],
  [8, [2, 2, 2, 2]],
  [365, [53, 53, 53, 53, 53, 53, 47]],
])('folds a trend of %i points into at most seven', (length, sums) => {
  const folded = compactPracticeTrend(Array.from({ length }, (_, at) => ({ label: `${at + 1}`, value: 1 })));
  expect([folded.map(({ value }) => value), folded.at(-1)?.label]).toEqual([sums, `${length}`]);
});
