// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import type { WorkbookList } from '../../../contract/vocabulary/workbook';
import { granted } from '../../../server/learning/testing';
import { makeBook } from '../../../server/workbook/testLibrary';
import { newApp, type TestApp } from '../../testing/openApp';
import { sentTo } from '../../testing/study';
import { saveErrorMessage } from './create/saveBook';

/**
 * Opens another page first, so that the form has one beneath it to return to after saving.
 */
async function withForm(): Promise<TestApp> {
  const app = await newApp();
  await app.open('/pages/kana/index');
  await app.open('/pages/wordbook/create');
  return app;
}

/**
 * Puts the content where the fake phone reads files and makes the chooser answer with that path.
 * The ending is in capitals, so these tests also need it to be accepted in any case. `size` is the
 * plain length: characters for a string, bytes for an array.
 */
async function importCsv(app: TestApp, content: string | Uint8Array): Promise<void> {
  app.files.set('temp:words', Buffer.from(content));
  app.phone.platform.files.chooseFile = async () => ({ path: 'temp:words', name: '生词.CSV', size: content.length });
  await app.tap('选择 CSV');
}

/**
 * Ticks the first checkbox on the page, so the keyword has to bring the wanted item to the top of
 * the results.
 */
async function pick(app: TestApp, field: string, keyword: string): Promise<void> {
  await app.fill(field, keyword);
  await app.tap('搜索');
  app.root().querySelector<HTMLElement>('[role="checkbox"]')!.click();
  await app.settle();
}

const ownBooks = async ({ learner }: TestApp) =>
  granted(await learner.get<WorkbookList>('/workbook/index', { owned_only: 1 })).list;

it('makes one book with a cover from a book, a word and a file, however often the button is tapped', async () => {
  const app = await withForm();
  // The form is tapped once without a title and once without content, which gives the two toasts
  // in that order.
  await app.tap('创建词本');
  await app.fill('词本名称（', ' 我的词 ');
  await app.tap('创建词本');
  expect(app.phone.toasts).toEqual(['请输入词本名称', '请添加词汇']);

  app.phone.platform.files.chooseImages = async () => ({ paths: ['temp:cover.png'] });
  await app.tap('上传封面');
  await app.tap('考研');
  await app.tap('公开词本');
  await pick(app, '搜索词本名称', '餐厅');
  await app.tap('搜索单词');
  await pick(app, '搜索单词/假名', '猫');
  // The first line is a heading. 猫 is found without its kana and 犬 with it, while the last line
  // holds just a comma and counts as nothing. Rows are numbered from the heading on, so the
  // unknown word stands in row 4. 猫 was already picked by hand, hence two chosen words and not
  // three.
  await importCsv(app, '单词,假名\n猫\n犬,いぬ\nぬるぽ語\n,');
  expect(app.text()).toMatch(/匹配 2 条.*待补齐 1 词.*第 4 行 ぬるぽ語：词库暂未收录.*已选单词（2）/);

  // Saving goes in two steps, the cover and then the book. The first round breaks the upload, the
  // second lets it through and breaks the creation, and the form must stay usable after both.
  for (const path of ['/common/upload', '/workbook/create']) {
    app.network.fail(path);
    await app.tap('创建词本');
  }
  expect(app.phone.toasts.slice(-2)).toEqual(['上传失败', '网络异常，请检查网络后重试']);
  await app.tap('创建词本');
  expect(app.phone.toasts.at(-1)).toBe('创建成功，1 词待补齐');
  // The book is made by now and the page waits to close. A tap in that time must not make another
  // one, which the list of own books below would show.
  await app.tap('创建中…');
  await app.pass({ seconds: 3 });
  expect(app.address()).toBe('/pages/kana/index');

  // The size of the source book is read, not written down, so the test does not depend on the
  // library's data. The two single words come on top; the missing word is not counted.
  const [source] = granted(await app.learner.get<WorkbookList>('/workbook/index', { keyword: '餐厅' })).list;
  expect(await ownBooks(app)).toMatchObject([
    {
      title: '我的词',
      category_primary: 'kaoyan',
      is_public: 1,
      allow_collect: 0,
      item_total: source!.item_total + 2,
      cover_image: expect.stringMatching(/^\/uploads\//),
    },
  ]);
  // Three attempts at saving leave two uploads on record, not three.
  expect(app.phone.uploads.filter(({ url }) => url.endsWith('/common/upload'))).toHaveLength(2);
});

it('counts all failed rows, and loses nothing to a file that is refused', async () => {
  const app = await withForm();
  // The first 猫 is matched and the other 150 are repeats. The page lists 100 of them, but the
  // number of failures must still be 150.
  await importCsv(app, `ぬるぽ語\n${'猫\n'.repeat(151)}`);
  expect(app.text().match(/行重复/g)).toHaveLength(100);
  for (const [file, sentence] of [
    [Buffer.from('89504e470d0a1a0a0000', 'hex'), '不是 CSV 文本'],
    ['猫\n'.repeat(500_000), '不能超过 1MB'],
  ] as const) {
    // Both files are refused, and the result of the first import must stay as it was, which is
    // checked after the loop.
    await importCsv(app, file);
    expect(app.phone.toasts.at(-1)).toContain(sentence);
  }
  expect(app.text()).toMatch(/匹配 1 条.*待补齐 1 词.*失败 150 条/);
});

it('waits for a file, shows what a wrong one has brought, and leaves out of the book what is taken out', async () => {
  const app = await newApp();
  const id = await makeBook(app.learner, {});
  await app.open(`/pages/wordbook/create?mode=append&workbook_id=${id}`);
  await importCsv(app, '犬,いぬ\n鳥,とり\nぬるぽ語');
  // Holds back the check of the second file, so the tap that follows comes while its words are
  // still unknown. Just one request to add words is expected at the end, so that early tap must
  // send nothing.
  const release = app.network.hold('/workbook/importCsvPreview');
  await importCsv(app, '猫,ねこ\n新語1');
  // Without the words of the file it would be another book.
  await app.tap('确认添加');
  release();
  await app.settle();
  // Takes out all that the first file brought, the missing word included. 猫 and 新語1 from the
  // second file remain.
  for (const word of ['犬', '鳥', 'ぬるぽ語']) await app.tap(`移除${word}`);
  await app.tap('确认添加');
  const cat = app.server.house.dictionary.named('猫', 'ねこ')!.id;
  expect(sentTo(app, '/workbook/addEntries')).toEqual([{ workbook_id: id, entry_ids: [cat] }]);
  expect(sentTo(app, '/workbook/submitMissingWords')).toEqual([{ workbook_id: id, words: ['新語1'] }]);
});

it('adds missing words alone to a book, a hundred at a time, and does not close a page that is not its own', async () => {
  const app = await newApp();
  const id = await makeBook(app.learner, {});
  await app.open('/pages/kana/index');
  // `%25` has to be decoded exactly once: a second decoding would meet a bare percent sign.
  await app.open(`/pages/wordbook/create?mode=append&workbook_id=${id}&title=100%25`);
  expect(app.text()).toContain('向「100%」添加词汇');
  const newWords = Array.from({ length: 250 }, (_, at) => `新語${at}`);
  await importCsv(app, newWords.slice(0, 160).join('\n'));
  // The two files share the words 150 to 159, so 160 and 100 rows make 250 different words.
  await importCsv(app, newWords.slice(150).join('\n'));
  expect(app.text()).toContain('待补齐单词（250）');
  // Breaks one request. The words go out in parts of 100, 100 and 50, and losing a part of 100
  // leaves the 150 that the toast reports. The parts after it must still be sent.
  app.network.fail('/workbook/submitMissingWords');
  await app.tap('确认添加');
  expect(sentTo(app, '/workbook/submitMissingWords').map(({ words }) => (words as []).length)).toEqual([100, 100, 50]);
  expect(app.phone.toasts.at(-1)).toBe('添加成功，150 词待补齐');

  // The learner leaves before the page closes itself. The closing that was planned must then not
  // take away the page beneath.
  await app.pressBack();
  await app.pass({ seconds: 2 });
  expect(app.address()).toBe('/pages/kana/index');
});

// `abc` is no usable id, so the form says so and leaves by itself. No other page was opened before
// it here, and it ends at the start page.
it('goes back from adding words to a book that is not named', async () => {
  const app = await newApp();
  await app.open('/pages/wordbook/create?mode=append&workbook_id=abc');
  await app.pass({ ms: 800 });
  expect([app.phone.toasts, app.address()]).toEqual([['词本参数无效'], '/pages/index/index']);
});

// A timeout also contains `fail`, so it must be recognised before the general network failure.
// `constructor` is a name that plain objects inherit: a careless lookup among the texts would find
// a function there. A sentence the server wrote itself is shown as it is.
it.each([
  [{ code: 0, msg: 'forbidden' }, '仅词本创建者可修改该词本'],
  [{ statusCode: 429, data: { msg: '发布太频繁了' } }, '发布太频繁了'],
  [{ code: 0, msg: 'constructor' }, '添加失败，请重试'],
  [{ errMsg: 'request:fail timeout' }, '请求超时，请检查网络后重试'],
  [new Error('create_failed'), '创建失败，请稍后重试'],
])('words the failure %o', (failure, text) => {
  expect(saveErrorMessage(failure, '添加')).toBe(text);
});
