/*
 * Walks the wordbook pages in a browser, with the learner's API calls preparing or changing data
 * behind the app's back. One test checks that the picker keeps its scroll position and refreshes
 * its marks, then that a confirmed book becomes the current one. The other builds a book from a
 * cover and a CSV file and measures the poster that is downloaded.
 */
import { readFileSync } from 'node:fs';
import { decode } from 'fast-png';
import { catalogueBook } from '../server/learning/testing';
import { pageOn } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';

test('the picker points out its tabs, and stands where it stood after a visit to a book', async ({
  install,
  learner,
  phone,
}) => {
  const oldest = await learner.post<object>('/workbook/create', { title: '笔记 1' });
  // With the oldest this makes 25 books, a list long enough to need scrolling.
  for (let at = 2; at <= 25; at += 1) await learner.post('/workbook/create', { title: `笔记 ${at}` });
  const picker = await openAt(phone, '/pages/wordbook/select?selection_mode=today');
  await picker.getByRole('button', { name: '我知道了' }).click();
  await picker.getByRole('tab', { name: '全部' }).click();
  // The blank after the 1 keeps 笔记 10 to 笔记 19 out.
  const last = picker.getByRole('button', { name: /^笔记 1 / });
  await last.scrollIntoViewIfNeeded();
  const before = await last.boundingBox();
  await last.click();
  const book = pageOn(phone, 'pages/wordbook/index');
  await book.getByRole('button', { name: '确认词书' }).waitFor();
  // Joined through the API while the book's page is on top, so the picker can learn of it only by
  // asking again.
  await learner.post('/workbook/join', oldest);
  await book.getByRole('button', { name: '返回' }).click();
  await expect(last).toContainText('使用中');
  // Compared after the new mark shows, so the list has been refreshed by then. The box is measured
  // from the viewport, and an equal one means the same scroll position.
  await expect.poll(() => last.boundingBox()).toEqual(before);

  await picker.getByLabel('搜索词本', { exact: true }).fill('n4');
  await picker.getByRole('button', { name: 'JLPT N4 词汇' }).click();
  await book.getByRole('button', { name: '确认词书' }).click();
  await pageOn(phone, 'pages/practice/index').waitFor();
  // This lookup does not retry, hence the wait for the practice page before it.
  expect(install.house.workbooks.current(learner.id)?.id).toBe(catalogueBook(install.house, 'n4'));
});

test("a book is made with a cover and a spreadsheet's file, and saved as a poster", async ({ learner, phone }) => {
  // Saved beforehand: unlike the test above, this one taps no 我知道了 in the picker.
  await learner.post('/study_setting/save', { guide_wordbook_select: 1 });
  const picker = await openAt(phone, '/pages/wordbook/select');
  await picker.getByRole('button', { name: '创建自建词本' }).click();
  const form = pageOn(phone, 'pages/wordbook/create');
  await form.getByPlaceholder('请输入词本名称').fill('动物');

  // Listening starts before the tap and is awaited later, or the event could pass unheard.
  let chooser = phone.waitForEvent('filechooser');
  await form.getByRole('button', { name: '上传封面' }).click();
  await phone.getByRole('button', { name: '从相册选择' }).click();
  await phone.getByRole('button', { name: '继续', exact: true }).click();
  await (await chooser).setFiles('public/static/images/japan-scene.png');

  chooser = phone.waitForEvent('filechooser');
  await form.getByRole('button', { name: '选择 CSV' }).click();
  // "单词", then "猫,ねこ", in GB18030.
  const buffer = Buffer.from('b5a5b4ca0d0ac3a82ca4cda4b30d0a', 'hex');
  await (await chooser).setFiles({ name: '生词.csv', mimeType: 'text/csv', buffer });
  // Two lines go in and one match is expected: the heading is not counted as a word.
  await form.getByText('匹配 1 条').waitFor();
  await form.getByRole('button', { name: '创建词本' }).click();

  await picker.getByRole('tab', { name: '自建词本' }).click();
  await picker.getByRole('button', { name: '动物' }).click();
  const book = pageOn(phone, 'pages/wordbook/index');
  await book.getByText('ねこ').waitFor();
  await expect(book.locator('img[src*="/uploads/"]')).toBeVisible();
  await book.getByRole('button', { name: '分享词本' }).click();
  const download = phone.waitForEvent('download');
  await book.getByRole('button', { name: '保存分享图片' }).click();
  await phone.getByRole('button', { name: '继续', exact: true }).click();
  // Waiting for the path also waits for the download to end, so the whole picture is decoded.
  expect(decode(readFileSync(await (await download).path()))).toMatchObject({ width: 720, height: 1040 });
});
