// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newApp } from '../../testing/openApp';

// Each list has a row to show once it loads, so the sentence for an empty list could only come
// from a failure that was mistaken for an empty answer.
it.each([
  { page: '/pages/word/comments', path: '/comment/list', empty: '还没有评论', row: '示例·' },
  { page: '/pages/word/pronunciation', path: '/pronunciation/list', empty: '还没有人录音', row: '示例·' },
  { page: '/pages/article/index', path: '/article/list', empty: '暂无文章', row: '吾輩は猫である' },
])('$page tells a failed load from an empty list, and loads again', async ({ page, path, empty, row }) => {
  const app = await newApp({ samples: true });
  // Set before the page opens, so that its first load meets the failure. It is used up by then,
  // and the reload gets through without being switched back.
  app.network.fail(path);
  await app.open(`${page}?id=${app.server.house.dictionary.named('猫', 'ねこ')?.id}`);
  expect(app.text()).toContain('网络连接失败');
  expect(app.text()).not.toMatch(new RegExp(`${empty}|没有更多了`));

  await app.tap('重新加载');
  expect(app.text()).toContain(row);
});

it.each(['comments', 'pronunciation'])(
  '%s shows no empty head while the server is gone, and gets its word back',
  async (page) => {
    const app = await newApp();
    await app.open('/pages/index/index');
    // Unlike `fail`, this lasts until it is set back. The address carries just an id, so the page
    // has no headword to show and must offer no button for speaking it.
    app.network.offline = true;
    await app.open(`/pages/word/${page}?id=${app.server.house.dictionary.named('犬', 'いぬ')?.id}`);
    expect(app.controls('播放读音')).toEqual([]);

    app.network.offline = false;
    await app.tap('重新加载');
    expect(app.text()).toMatch(/犬.*いぬ/s);
  },
);

it('an article that could not be loaded is loaded again', async () => {
  const app = await newApp();
  app.network.fail('/article/detail');
  await app.open('/pages/article/detail?id=1');
  expect(app.text()).toContain('网络连接失败');

  await app.tap('重新加载');
  expect(app.text()).toContain('暂无评论');
});
