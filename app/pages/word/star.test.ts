// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newApp } from '../../testing/openApp';

it('the star above the comments goes out when the word was taken out of its last folder', async () => {
  const app = await newApp();
  await app.open(`/pages/word/comments?id=${app.server.house.dictionary.named('犬', 'いぬ')?.id}`);
  // This puts the word into the default folder, 我的收藏. Tapping that folder in the picker unticks
  // it, so an empty choice is saved.
  await app.tap('收藏');
  await app.tap('更改收藏夹');
  await app.tap('我的收藏');
  await app.tap('确定');
  await app.pass({ seconds: 2 });
  expect(app.address()).toContain('/pages/word/comments');
  // The anchors keep out longer labels that contain 收藏.
  expect(app.controls(/^收藏$/)).toHaveLength(1);
});
