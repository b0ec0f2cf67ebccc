// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { refuse } from '../../../platform/fake/fakePlatform';
import { newApp, openApp, type TestApp } from '../../testing/openApp';
import { isSceneGroupsUnsupported } from './scene-list/sceneRows';
import { beginTake, endTake, listeningPhone } from './testing';

/**
 * Walks through the listening pages as a learner would, from the home tab to the history, the
 * scenes and the lists of articles and videos. Most steps tap visible labels and check the text or
 * row titles that follow. Failures, held answers and made-up answers on the fake phone bring about
 * what a plain visit would not, such as late replies and malformed lists.
 */
const HOME = '/pages/listen/index';
const SCENES = '/pages/listen/scene-list';

/**
 * Each row has an element with this same id, so they are all collected, in page order and with
 * duplicates.
 */
const titles = (app: TestApp) => [...app.root().querySelectorAll('li #marquee-text')].map((one) => one.textContent);

describe('the tab', () => {
  it('leads to a dialogue and back to it, also on a second device', async () => {
    const { app } = await listeningPhone();
    await app.open(HOME);
    await app.tap('开始场景跟读');
    await app.tap('出行与问路');
    // This dialogue is opened but never recorded, so it must stay out of the history below.
    await app.tap('電車の忘れ物');
    await app.pressBack();
    await app.tap('京都までの切符');
    await beginTake(app, '开始跟读录音');
    await endTake(app, '停止跟读录音', 'temp:take');
    await app.open(HOME);
    expect(app.text()).toMatch(/京都までの切符 ?场景跟读 ?进度 1\/9 句 ?今天 04:00/);
    expect(app.text()).not.toContain('電車の忘れ物');

    const other = await openApp(HOME, { server: app.server, learner: app.learner });
    await other.tap('京都までの切符');
    await other.tap('播放');
    await other.open(HOME);
    await other.tap('查看更多');
    // One of 9 sentences is recorded, which gives 11%. Playing on the second device raises the
    // count to 2 but not the progress.
    expect(other.text()).toMatch(/跟读 2 次 · 今天 04:00 ?11% ?已加载全部记录/);
  });

  it('tells a failure, and an answer for another learner, from an empty history', async () => {
    const app = await newApp();
    app.network.fail('/listen/home', 503);
    await app.open(HOME);
    expect(app.text()).toMatch(/跟读记录暂不可用 ?服务暂不可用，请稍后重试/);
    // The answer is held until another learner has logged in. It belongs to the former one, so the
    // page must ask for a reload instead of showing it.
    const answer = app.network.hold('/listen/home');
    await app.tap('重新加载');
    app.logIn(app.server.learner());
    answer();
    await app.settle();
    expect(app.text()).toContain('请登录后重新加载');
    await app.tap('重新加载');
    expect(app.text()).toContain('还没有跟读记录');
  });
});

describe('the history', () => {
  // Mode, year and month follow from the number: row 7 is radio (7 % 4 = 3), in 2025 (odd) and
  // February (7 % 3 = 1). The 15th keeps the month the same in every time zone.
  const row = (at: number) => ({
    mode: ['video', 'article', 'scene', 'radio'][at % 4],
    ref_id: at,
    name: `记录${at}号`,
    last_time: Date.UTC(2026 - (at % 2), at % 3, 15) / 1000,
  });

  async function openHistory(count: number) {
    const app = await newApp();
    const rows = Array.from({ length: count }, (_, at) => row(at + 1));
    // Serves pages of 20, so 45 rows take three requests and row 45 is found only if the search
    // covers the last page.
    app.phone.answer('/listen/history', ({ query }) => {
      const from = (Number(query.get('page')) - 1) * 20;
      return { statusCode: 200, data: { code: 1, data: { list: rows.slice(from, from + 20) } } };
    });
    await app.open('/pages/listen/history');
    return { app, shown: () => [...app.text().matchAll(/记录(\d+)号/g)].map(([, at]) => Number(at)) };
  }

  it('is narrowed whole by a search, and by a filter once that is confirmed', async () => {
    const { app, shown } = await openHistory(45);
    await app.fill('搜索跟读内容', '45');
    expect(shown()).toEqual([45]);
    await app.fill('搜索跟读内容', '');

    // The video type is chosen but the filter is closed without confirming, so the choice must be
    // gone when it opens again.
    for (const name of ['筛选', '视频', '筛选', '筛选']) await app.tap(name);
    // Entry 2 is 2025 in the list of years and February in that of months, after an entry for any.
    // Odd rows with a remainder of 1 by 3 remain: 1, 7, 13 and so on.
    app.phone.pickerAnswers.push(['2'], ['2']);
    for (const name of ['年份', '月份', '确定']) await app.tap(name);
    expect(shown()).toEqual([1, 7, 13, 19, 25, 31, 37, 43]);
    for (const name of ['筛选', '文章', '确定']) await app.tap(name);
    // Search and filter work together: the articles among those rows are 1, 13, 25 and 37, and
    // only the first two have a 1 in their name.
    await app.fill('搜索跟读内容', '1');
    expect(shown()).toEqual([1, 13]);
    await app.fill('搜索跟读内容', '文章');
    expect(app.text()).toContain('没有符合条件的记录');
  });

  it('closes its filter at a step back before it is left', async () => {
    const { app } = await openHistory(1);
    await app.tap('筛选');
    await app.pressBack();
    expect([app.address(), app.controls('确定')]).toEqual(['/pages/listen/history', []]);
    await app.pressBack();
    expect(app.address()).not.toBe('/pages/listen/history');
  });

  it.each([
    [1, '/pages/listen/article-player?id=1&title='],
    [2, SCENES],
    [3, SCENES],
    [4, '/pages/listen/video?id=4&title='],
  ])('continues row %s at %s', async (at, address) => {
    const { app } = await openHistory(4);
    const opened: string[] = [];
    // Records the address without opening the page, as the made-up rows have no material behind
    // them. The list of one also shows that a tap opens a single page.
    app.stack.push = async (url) => (opened.push(url), app.stack.opener({}));
    await app.tap(`记录${at}号`);
    expect(opened).toEqual([expect.stringContaining(address)]);
  });
});

describe('the scenes', () => {
  it('are sought when the typing pauses, and the search goes along into a group', async () => {
    const app = await openApp(SCENES);
    await app.tap('中级');
    expect(titles(app)).toEqual(['看病与买药', '校园与住处']);
    for (const text of ['图', '图书']) await app.fill('搜索场景跟读', text);
    await app.pass({ seconds: 0.25 });
    // One request for opening, one for the level and one for the search: 图 was overtaken by 图书
    // before the pause was over.
    expect(app.phone.asked('/listen/sceneGroups')).toHaveLength(3);
    await app.tap('校园与住处');
    expect(titles(app)).toEqual(['图书馆']);
    expect(app.text()).toMatch(/3 个场景 ?共 36 句/);
    await app.tap('返回场景分类');
    // The percent sign must be sought as a plain character; as a wildcard it would match every
    // scene.
    await app.fill('搜索场景跟读', '%');
    await app.pass({ seconds: 0.25 });
    expect(app.text()).toContain('没有找到相关场景');
  });

  it('have one star for all cards of a scene, which is taken back on failure', async () => {
    const app = await openApp(SCENES);
    await app.tap('购物与用餐');
    // Clicks the star of the first card directly, since the label occurs on several; both cards of
    // the scene must then change.
    app.root().querySelector<HTMLElement>('li > [aria-label$=收藏]')!.click();
    await app.settle();
    expect(app.controls('取消收藏')).toHaveLength(2);
    app.network.fail('/listen/toggleSceneFavorite', 'request-lost');
    await app.tap('取消收藏');
    expect([app.phone.toasts.at(-1), app.controls('取消收藏').length]).toEqual(['操作失败', 2]);
    await app.tap('收藏');
    expect(titles(app)).toEqual(['便利店', '便利店']);
  });

  // A group id with a leading zero or of 2 to the power of 32 is refused, and a bare percent sign
  // cannot be decoded. An answer for another group counts as a failure, and one blank name spoils
  // the whole list, so the good row beside it is not shown either.
  it.each([
    ['group_id=01', undefined, '分类信息不完整，请返回重试'],
    ['group_id=4294967296', undefined, '分类信息不完整，请返回重试'],
    ['group_id=99&keyword=%', undefined, '场景加载失败，请重试'],
    [
      'group_id=1',
      { list: [], group: { id: 2, name: '别的', count: 0, sentence_count: 0, minutes: 0 } },
      '场景加载失败',
    ],
    [
      '',
      {
        list: [
          { id: 1, name: '好的', count: 1 },
          { id: 2, name: ' ', count: 1 },
        ],
      },
      '场景分类加载失败，请重试',
    ],
    ['', { list: [{ id: 0, name: '其他', count: 0 }] }, '暂无场景分类'],
  ])('show nothing of a list that is not right: %s %j', async (query, answer, text) => {
    const app = await newApp();
    if (answer) app.phone.answer(query ? '/listen/sceneCollection' : '/listen/sceneGroups', answer);
    await app.open(`${SCENES}?${query}`);
    expect([app.text().includes(text), titles(app)]).toEqual([true, []]);
  });

  // The missing method must be sceneGroups exactly and be named on the same line. A failed
  // connection says nothing about what the server supports.
  it.each([
    [{ statusCode: 404 }, true],
    [{ statusCode: 500, data: { message: 'Method Not Exists: app/listen->sceneGroups()' } }, true],
    [{ msg: '方法不存在 sceneGroups2' }, false],
    [{ msg: '方法不存在\nsceneGroups' }, false],
    [new Error('request:fail'), false],
  ])('take %j for a server without groups: %s', (failure, isSo) => {
    expect(isSceneGroupsUnsupported(failure)).toBe(isSo);
  });

  it('come as a flat list from a server without groups, and lead through topics and preview to the player', async () => {
    const { app, heard, titled } = await listeningPhone();
    const { lines, id } = titled('傘はありますか');
    app.phone.answer('/listen/sceneGroups', refuse('scene_groups_not_supported'));
    await app.open(SCENES);
    await app.fill('搜索场景跟读', '便利店');
    await app.tap('コンビニで');
    await app.tap('关闭学习小贴士');
    expect(titles(app)).toEqual(['お弁当を買う', '傘はありますか']);

    await app.tap('傘はありますか');
    for (const name of ['收藏', '播放第 1 句', '播放第 2 句']) await app.tap(name);
    await app.pass({ seconds: 9 });
    // Starting sentence 2 replaces sentence 1, so a single stretch is heard. It must stop within
    // half a second of the sentence's end, though 9 seconds pass.
    expect(heard).toMatchObject([{ from: lines[1]!.start_ms / 1000, to: expect.closeTo(lines[1]!.end_ms / 1000, 0) }]);
    await app.tap('逐句精炼');
    expect(app.address()).toMatch(new RegExp(`record-flow.*&id=${id}&topic_id=`));

    for (let back = 0; back < 3; back += 1) await app.pressBack();
    await app.tap('コンビニで');
    await app.tap('收藏');
    // The star set in the preview shows in the list of topics, and the study tips stay closed once
    // dismissed.
    expect([titles(app), app.text().includes('学习小贴士')]).toEqual([['傘はありますか'], false]);
  });
});

describe('the lists of articles and videos', () => {
  it('show the answer to the last tab, narrowed by keyword and star', async () => {
    const app = await openApp('/pages/listen/article-list');
    expect(titles(app)).toHaveLength(12);
    const slow = app.network.hold('/listen/articles');
    await app.tap('高级');
    await app.tap('初级');
    // The late answer for 高级 arrives after 初级 was chosen and must not replace its list.
    slow();
    await app.settle();
    await app.fill('搜索文章跟读', '猫');
    app.root().querySelector<HTMLElement>('li > [aria-label=收藏]')!.click();
    await app.fill('搜索文章跟读', '');
    await app.tap('收藏');
    expect(titles(app)).toEqual(['名前が三つある猫']);
    await app.tap('名前が三つある猫');
    await app.tap('取消收藏');
    expect([app.address().endsWith('&level=easy'), app.phone.toasts]).toEqual([true, ['已收藏', '已取消收藏']]);
  });

  it('list only videos that can be played, and anew at every return', async () => {
    const app = await newApp();
    app.network.fail('/listen/videos', 'request-lost');
    await app.open('/pages/listen/video-list');
    expect(app.text()).toContain('网络连接失败，请检查网络后重试');
    const video = { id: 1, title: '朝', video_url: 'a.mp4', difficulty: ' Intermediate', duration_sec: 61 };
    // The second video has a blank address and the third is of an audio type, so only the first is
    // listed. Its level is recognised despite the space and capital, and 61 seconds are shown as 2
    // minutes.
    app.phone.answer('/listen/videos', {
      list: [video, { ...video, id: 2, video_url: ' ' }, { ...video, id: 3, media_type: 'legacy_audio' }],
    });
    // Coming back from another page loads the list anew, which replaces the earlier failure.
    await app.tap('跟读设置');
    await app.pressBack();
    expect([titles(app), /中级 ?共 0 句 ?约 2 分钟/.test(app.text())]).toEqual([['朝'], true]);
    await app.tap('高级');
    // The fake answer is the same for every level, so the page itself must leave out the
    // intermediate video here.
    expect(app.text()).toContain('暂无视频');
  });
});
