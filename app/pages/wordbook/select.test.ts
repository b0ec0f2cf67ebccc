// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { catalogueBook } from '../../../server/learning/testing';
import { makeBook } from '../../../server/workbook/testLibrary';
import { newApp, type TestApp } from '../../testing/openApp';

/**
 * Opens the picker with its guide already marked as seen, so that the guide does not get in the
 * way. `prepare` runs before the page opens, which lets a test set up books or cut the network
 * ahead of the first load.
 */
async function withPicker(query = '', prepare: (app: TestApp) => unknown = () => {}) {
  const app = await newApp();
  await app.learner.post('/study_setting/save', { guide_wordbook_select: 1 });
  await prepare(app);
  await app.open(`/pages/wordbook/select${query}`);
  return app;
}

const joinN5 = ({ learner, server }: TestApp) =>
  learner.post('/workbook/join', { workbook_id: catalogueBook(server.house, 'n5') });

/**
 * Writes the books straight into the server's store, titled 笔记1 up to 笔记`count`, so that tests can
 * count them by title.
 */
function makeMany({ server: { house }, learner }: TestApp, count: number): void {
  const book = {
    description: '',
    cover_image: '',
    is_public: 0,
    allow_collect: 0,
    entry_ids: [],
    source_workbook_ids: [],
  };
  for (let at = 1; at <= count; at += 1)
    house.ownBooks.create(learner.id, { ...book, title: `笔记${at}`, category_primary: 'scene' });
}

/**
 * Calls the page's own `loadMore`, as no real scrolling takes place here, and waits for the
 * answer.
 */
async function reachEnd(app: TestApp): Promise<void> {
  app.state<{ loadMore(): void }>().loadMore();
  await app.settle();
}

/**
 * Typing alone filters what is loaded; the 250 ms let the delayed request to the server go out.
 */
async function search(app: TestApp, text: string): Promise<void> {
  await app.fill('搜索词本', text);
  await app.pass({ ms: 250 });
}

it('marks the current book, recommends six others, and opens each for what its list is for', async () => {
  const app = await withPicker('?selection_mode=today', joinN5);
  expect(app.controls(/JLPT N5 词汇.*正在学习/)).toHaveLength(1);
  // The joined N5 book must not be among the six, because recommendations leave out what is
  // already learned.
  expect(app.controls(/^选择 /)).toHaveLength(6);
  expect(app.controls('选择 JLPT N5 词汇')).toHaveLength(0);
  expect(app.text()).toContain('适合：具备 N5 基础，想把话说得更完整、更自然。');

  await app.tap('正在学习');
  expect(app.address()).toMatch(/index\?workbook_id=\d+&selection_mode=today&selection_action=manage$/);
  await app.pressBack();
  await app.tap('JLPT');
  // The same book opens with `manage` from the learned list but with `select` from a catalogue
  // tab.
  await app.tap(/N5 词汇.*使用中/);
  expect(app.address()).toMatch(/selection_action=select$/);
});

it('hands a book to the training that asked for one, and goes back', async () => {
  const app = await newApp();
  await app.open('/pages/kana/index');
  const heard: unknown[] = [];
  // The picker is pushed on top of the kana page, so there is an opener to hear the event and a
  // page to return to.
  const channel = await app.stack.push('/pages/wordbook/select?selection_mode=training');
  channel.on('onTrainingWorkbookSelected', (book) => heard.push(book));
  await app.settle();
  await app.tap('选择 JLPT N4 词汇');
  expect(heard).toEqual([{ workbook_id: catalogueBook(app.server.house, 'n4'), name: 'JLPT N4 词汇' }]);
  expect(app.address()).toBe('/pages/kana/index');
});

it('reads on page by page, asks again for a page that failed, and has as many pages after a visit', async () => {
  const app = await withPicker('', (before) => makeMany(before, 120));
  const listed = () => app.controls(/笔记\d/).length;
  await app.tap('自建词本');
  // The failure is set after page 1 has loaded, so it hits page 2: 50 rows stay, and the retry
  // asks for page 2 again, which makes 100.
  app.network.fail('/workbook/index');
  await reachEnd(app);
  expect(listed()).toBe(50);
  await app.tap('加载失败，点击重试');
  expect(listed()).toBe(100);

  // Coming back reloads the list with the two pages it had, not just the first.
  await app.tap(/笔记120/);
  await app.pressBack();
  expect(listed()).toBe(100);
  // A new book moves the last listed one onto the third page.
  await makeBook(app.learner, {});
  // With 121 books the third page brings 21 rows, one of which is listed already. `mergeBooks`
  // skips it, so 100 + 20 = 120 notes are shown.
  await reachEnd(app);
  expect(listed()).toBe(120);
  expect(app.text()).toContain('没有更多了');
});

it('filters at once while typing, then shows what the server finds beyond the loaded pages', async () => {
  const app = await withPicker('', (before) => makeMany(before, 60));
  await app.tap('全部');
  // No time passes here, so the single hit comes from the loaded rows; the leading space and the
  // lower case must not matter.
  await app.fill('搜索词本', ' n4');
  expect(app.controls(/词汇|笔记/)).toHaveLength(1);

  await search(app, '笔记');
  // The search finds 60 books, 50 on its first page and 10 on the second.
  await reachEnd(app);
  expect(app.controls(/笔记\d/)).toHaveLength(60);
  await app.tap('高考');
  expect(app.text()).toContain('未找到相关词本');
  await app.tap('全部');
  expect(app.controls(/笔记\d/)).toHaveLength(60);

  // A percent sign is searched for as plain text and must not act as a wildcard that matches every
  // book.
  await search(app, '%');
  expect(app.text()).toContain('未找到相关词本');
  await app.tap('清空词本搜索');
  expect(app.text()).toContain('JLPT N5 词汇');
});

it('drops the answers to an earlier text, and offers a failed list again without losing the others', async () => {
  const app = await withPicker('', joinN5);
  // The held answer belongs to 餐厅 and is released only after the search for N5 has ended, so it
  // arrives too late and must change nothing. The N5 request for the same list fails, and the
  // joined book still shows because the failed list falls back on its own loaded rows.
  const release = app.network.hold('/workbook/my');
  await search(app, '餐厅');
  expect(app.text()).toContain('搜索中…');
  app.network.fail('/workbook/my');
  await search(app, 'N5');
  release();
  await app.settle();
  expect(app.controls('正在学习')).toHaveLength(1);

  await app.tap('部分结果加载失败，点击重试');
  expect(app.text()).not.toContain('部分结果加载失败');
  expect(app.controls('正在学习')).toHaveLength(1);
});

it("never shows a failed list as an empty one, nor another account's books", async () => {
  const app = await withPicker('', async (before) => {
    await joinN5(before);
    // Going offline after joining but before the page opens makes every first load fail, although
    // the learner does have a book.
    before.network.offline = true;
  });
  expect(app.text()).toContain('网络连接失败');
  for (const [tab, text] of [
    ['我的收藏', '网络连接失败'],
    ['自建词本', '自建词本加载失败'],
    ['考研', '加载失败，请重试'],
  ] as const) {
    await app.tap(tab);
    expect(app.text()).toContain(text);
  }
  app.network.mend();
  await app.tap('已学词本');
  await app.tap('重新加载');
  await app.tap('正在学习');

  // The login changes while the picker lies under the book's page, and the new account's list
  // fails to load. Rows left from the first account would show up here.
  app.logIn(app.server.learner());
  app.network.fail('/workbook/my');
  await app.pressBack();
  expect(app.controls(/已学 \d/)).toHaveLength(0);
});

it('shows its guide once for an account', async () => {
  // `withPicker` is not used, since it marks the guide as seen.
  const app = await newApp();
  await app.open('/pages/wordbook/select');
  await app.pass({ ms: 460 });
  await app.tap('我知道了');
  await app.restart('/pages/wordbook/select');
  // The same wait as before the first showing, so that a guide opening late would still be caught.
  await app.pass({ ms: 460 });
  expect(app.text()).not.toContain('新手引导');
});
