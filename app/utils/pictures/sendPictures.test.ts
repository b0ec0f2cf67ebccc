// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { openApp } from '../../testing/openApp';

// Each row is a page, the fields it needs, the buttons to choose and to send, and the request
// expected in the end.
it.each([
  ['/pages/community/ask', { 标题: '这个字怎么读呢', 描述: '见图' }, '添加图片', '发布', '/qa/questionCreate'],
  ['/pages/notes/edit', { 标题: '助词', 心得: 'に表示存在' }, '添加图片', '保存', '/note/create'],
  ['/pages/shop/rate?order_id=1', {}, '添加图片', '提交评价', '/shop/comment'],
  ['/pages/profile/edit', { 昵称: '小林' }, '头像', '保存', '/user/profile'],
])('%s is sent with the photo that the phone still prepares', async (page, fields, choose, send, path) => {
  const app = await openApp(page);
  for (const [name, text] of Object.entries(fields)) await app.fill(name, text);
  let prepared = (_choice: { paths: string[] }): void => {};
  // Keeps the resolver, so the test decides when the phone has the photo ready.
  app.phone.platform.files.chooseImages = () => new Promise((resolve) => (prepared = resolve));
  await app.tap(choose);
  await app.tap(send);
  // Sending was tapped, yet only the loading notice shows and no request has gone out.
  expect([app.phone.loading, app.phone.asked(path)]).toEqual(['处理图片…', []]);
  prepared({ paths: ['blob:photo'] });
  await app.settle();
  expect(app.phone.uploads.map(({ filePath }) => filePath)).toEqual(['blob:photo']);
  // The post carries the uploaded address, not the local blob path.
  expect(app.phone.asked(path)[0]?.body).toContain('/uploads/');
});
