// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newApp } from '../../testing/openApp';

it('the search on a card lists nothing of the last word while it waits for the next', async () => {
  const app = await newApp();
  await app.open(`/pages/word/detail?id=${app.server.house.dictionary.named('犬', 'いぬ')?.id}`);
  await app.fill('搜索词汇', '猫');
  expect(app.controls(/^猫/)).not.toHaveLength(0);
  // Keeps the answer back until `arrive` is called, so the card can be looked at while the search
  // is still waiting. By then 猫 must be gone and the waiting text shown in its place.
  const arrive = app.network.hold('/dict/entries');
  await app.fill('搜索词汇', '鳥');
  expect([app.controls(/^猫/).length, app.text()]).toEqual([0, expect.stringContaining('搜索中…')]);
  arrive();
  await app.settle();
  expect(app.controls(/^鳥/)).not.toHaveLength(0);
});
