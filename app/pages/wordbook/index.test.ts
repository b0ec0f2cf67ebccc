// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import type { ComponentPublicInstance } from 'vue';
import type { Canvas } from '../../../platform/platform';
import { catalogueBook } from '../../../server/learning/testing';
import { dashboard, makeBook, study } from '../../../server/workbook/testLibrary';
import { newApp, type TestApp } from '../../testing/openApp';
import { isOn, newStudy, sentTo } from '../../testing/study';
import { metaText, wrappedLines } from './index/bookPoster';

const detail = (id: number, query = ''): string => `/pages/wordbook/index?workbook_id=${id}${query}`;

/**
 * Calls the page's method directly and waits for it to settle, so that in a loop each load starts
 * from the rows the last one left.
 */
async function reachEnd(app: TestApp): Promise<void> {
  app.state<{ loadMoreEntries(): void }>().loadMoreEntries();
  await app.settle();
}

it('confirms a book as the one to learn, and takes it off the list again', async () => {
  const app = await newApp();
  const id = catalogueBook(app.server.house, 'n4');
  await app.open(detail(id, '&selection_mode=today&selection_action=select'));
  app.network.fail('/workbook/join');
  await app.tap('确认词书');
  // The choice reaches the device's storage only once the server has agreed, so after a failure
  // nothing is selected.
  expect([app.phone.toasts.at(-1), app.storage.get('current_workbook_id')]).toEqual(['确认失败，请重试', undefined]);
  await app.tap('确认词书');
  await app.pass({ ms: 250 });
  expect([app.address(), app.storage.get('current_workbook_id')]).toEqual(['/pages/practice/index', id]);

  await app.open(detail(id, '&selection_mode=today&selection_action=manage'));
  await app.tap('移出学习');
  expect([app.address(), app.storage.get('current_workbook_id')]).toEqual(['/pages/practice/index', undefined]);
  expect((await dashboard(app.learner)).has_selected).toBe(0);
});

it('drops the answer to a confirmation that comes on another business day', async () => {
  const { app, bookId } = await newStudy();
  await app.open(detail(bookId, '&selection_mode=today&selection_action=select'));
  const release = app.network.hold('/workbook/join');
  await app.tap('确认词书');
  // The day turns while the join is on its way; the answer then belongs to a day that is over.
  app.skip({ days: 1 });
  release();
  await app.pass({ ms: 250 });
  expect([isOn(app, 'wordbook/index'), app.phone.toasts]).toEqual([true, []]);
  expect(app.text()).toContain('确认词书');
});

it('restarts a finished book once, though the first answer is lost', async () => {
  const { app, learner, bookId, entryIds } = await newStudy({ words: 2 });
  await study(learner, bookId, entryIds);
  await app.open(detail(bookId));
  // The first attempt is to count although the page reports a failure. The second has to be
  // recognised as the same restart, or the generation checked below would be 2 and not 1.
  app.network.fail('/workbook/restartCompleted', 'answer-lost');
  for (const outcome of ['重新学习失败，请重试', '已重新开始学习']) {
    await app.tap('开始刷词');
    await app.tap('重新学习');
    expect(app.phone.toasts.at(-1)).toBe(outcome);
  }
  expect(app.text()).toContain('已学 0 / 2（0%）');
  expect(app.storage.get(`workbook_restart_v2_u${learner.id}_${bookId}`)).toMatchObject({ restart_generation: 1 });
  expect((await dashboard(learner)).workbook?.user_state).toMatchObject({ progress: 0, restart_generation: 1 });
});

it('shows true figures after a word is removed, and passes over no word on the next page', async () => {
  const { app, learner, bookId, entryIds } = await newStudy({ words: 120 });
  await study(learner, bookId, entryIds.slice(0, 2));
  await app.open(detail(bookId));
  // Row 0 is a learned word and row 5 is not, so 2 of 120 becomes 1 of 118.
  for (const row of [0, 5]) {
    await app.tap('从词本移除', row);
    await app.tap('移除');
  }
  expect(app.text()).toContain('已学 1 / 118');
  // Two removals leave 48 of the first 50 rows. Asking for page 2 would start at the 51st
  // remaining word and miss two, so page 1 is read again for them, then pages 2 and 3 bring the
  // rows to 100 and 118. The fourth call has nothing left to ask for, which with the load on
  // opening makes four requests.
  for (let page = 0; page < 4; page += 1) await reachEnd(app);
  const { rows } = app.state<{ entries: { rows: { id: number }[] } }>().entries;
  expect(rows.map(({ id }) => id)).toEqual(app.server.house.workbooks.words(bookId));
  expect(app.phone.asked('/workbook/entries')).toHaveLength(4);
});

it('opens a chapter, and leaves every page of a deleted book at the second try', async () => {
  const { app, bookId } = await newStudy({ words: 3 });
  await app.open(detail(catalogueBook(app.server.house, 'n5')));
  await app.tap('词汇章节');
  await app.tap(/词 ?0%$/, 1);
  expect(app.address()).toMatch(/learn\/classic\?workbook_id=\d+&chapter_id=2$/);
  await app.pressBack();
  // A fresh stack with the select page at its foot gives the delete a page to go back to, below
  // those of the book.
  await app.restart('/pages/wordbook/select');

  await app.open(detail(bookId, '&selection_mode=today'));
  await app.tap('查看词汇');
  // After the lost answer the page has to stay and offer the delete again, and a repeat for the
  // same book has to end as a success.
  app.network.fail('/workbook/deleteCustom', 'answer-lost');
  for (const outcome of ['删除失败，请重试', '已删除词本']) {
    await app.tap('删除词本');
    await app.tap('确认删除');
    expect(app.phone.toasts.at(-1)).toBe(outcome);
  }
  expect(app.address()).toBe('/pages/wordbook/select');
  expect(app.text()).toContain('还没有学过的词本');
});

it('keeps a saved visibility against a load that overlaps the save', async () => {
  const { app, bookId } = await newStudy({ words: 1 });
  await app.open(detail(bookId));
  await app.setForeground(false);
  // Coming back to the foreground loads the book again; that answer is held until the visibility
  // has been saved.
  const release = app.network.hold('/workbook/current');
  await app.setForeground(true);
  await app.tap('当前私密，点击设为公开');
  release();
  await app.settle();
  app.network.fail('/workbook/setVisibility');
  // Finding the button by this label already shows that the late load did not put the old state
  // back.
  await app.tap('当前公开，点击设为私密');
  expect(app.phone.toasts.at(-1)).toBe('切换失败，请重试');
  expect(app.text()).toContain('其他用户可查看和使用');
});

it("lets a learner collect another's book, shows mark-up as text, and says so when the book is gone", async () => {
  const app = await newApp();
  const maker = app.server.learner();
  const id = await makeBook(maker, { title: '<img src=x>词', is_public: 1, allow_collect: 1 });
  app.network.fail('/workbook/current');
  await app.open(`/pages/wordbook/index?id=${id}`);
  await app.tap('重新加载');
  await app.tap('收藏词本');
  expect(app.text()).toMatch(/<img src=x>词.*已收藏.*创建者.*已有 0 人学习.*词本内暂无单词/);
  // Deleting, adding words and changing the visibility are for the owner, so none of their buttons
  // may appear.
  expect(app.controls(/删除|添加|设为/)).toEqual([]);
  expect(sentTo(app, '/workbook/collectionSet')).toEqual([{ workbook_id: id, collected: 1 }]);

  await maker.post('/workbook/setVisibility', { workbook_id: id, is_public: 0 });
  await app.setForeground(false);
  await app.setForeground(true);
  expect(app.text()).toContain('词本不存在或已不再公开');
  expect(app.controls('开始刷词')).toEqual([]);
});

it('copies a link only while its sheet is open, and says what became of the poster', async () => {
  const { app, bookId } = await newStudy({ words: 1 });
  await app.open(detail(bookId));
  await app.tap('分享词本');
  const release = app.network.hold('/h5/shareConfig');
  await app.tap('复制词本分享链接');
  // Closing the sheet cancels the copy under way, and opening it again does not revive it.
  await app.tap('关闭分享弹窗');
  release();
  await app.tap('分享词本');
  expect(app.phone.clipboard).toBe('');
  await app.tap('复制词本分享链接');
  expect(app.phone.clipboard).toMatch(/^Varnelo APP｜《我的词本》词本，一起来背单词：http/);

  const { media, files } = app.phone.platform;
  const save = async () => (await app.tap('保存分享图片'), app.phone.toasts.at(-1));
  expect(await save()).toBe('图片生成失败，请重试');
  // Each property read gives a fresh mock function, so the poster code can call any drawing method
  // without a real canvas.
  const context = new Proxy({}, { get: () => vi.fn() });
  media.canvas = () =>
    ({ context, loadImage: () => Promise.reject(), exportPng: async () => 'poster.png' }) as unknown as Canvas;
  expect([await save(), app.phone.previewed]).toEqual(['请长按图片保存', ['poster.png']]);
  // The wording of the error decides the toast: a denied permission sends the learner to the
  // system settings.
  files.saveToAlbum = () => Promise.reject(new Error('saveImageToPhotosAlbum:fail auth deny'));
  expect(await save()).toBe('请在系统设置中允许访问相册');
});

it('words the figures of a poster, and cuts its description', () => {
  expect([metaText('N3', 1234, 56), metaText('', 0, null), metaText('', 0, -5)]).toEqual([
    'N3 · 共 1,234 词 · 已有 56 人学习',
    '精选日语词本',
    '已有 0 人学习',
  ]);
  // Six signs fill two lines of three without a mark. Of seven, five stay and the mark takes the
  // sixth place; the emoji counts as one sign.
  expect([wrappedLines('一二三四五六', 3, 2), wrappedLines('一二😀四五六七', 3, 2)]).toEqual([
    ['一二三', '四五六'],
    ['一二😀', '四五…'],
  ]);
});

it('tells a host with a share menu of its own what to send', async () => {
  const app = await newApp();
  const id = catalogueBook(app.server.house, 'n5');
  await app.open(detail(id));
  const page = app.state<ComponentPublicInstance>();
  const title = 'Varnelo APP｜JLPT N5 词汇';
  // The hook is taken from the options, not from the instance, so the page has to be passed as
  // this. A chat gets a full path, a timeline just the query.
  expect((['chat', 'timeline'] as const).map((to) => page.$options.onShareRequest?.call(page, { to }))).toEqual([
    { title, path: detail(id) },
    { title, query: `workbook_id=${id}` },
  ]);
});
