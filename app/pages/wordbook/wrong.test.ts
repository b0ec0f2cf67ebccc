// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { catalogueBook } from '../../../server/learning/testing';
import { newApp } from '../../testing/openApp';

/** 猫 was wrong twice yesterday, 犬 once today, and `others` words before both. */
async function withErrors(others = 0) {
  const app = await newApp();
  const { house } = app.server;
  const book = catalogueBook(house, 'n5');
  const miss = (id: number) => house.wrongWords.add(app.learner.id, id, book);
  const [cat, dog] = [house.dictionary.named('猫', 'ねこ')!.id, house.dictionary.named('犬', 'いぬ')!.id];
  // With 58 others this makes 60 misses on 59 words. The day is skipped before 犬 is missed, so the
  // totals become 60 words, 61 errors and 1 new today.
  [...house.workbooks.words(book).slice(0, others), cat, cat].forEach(miss);
  app.skip({ days: 1 });
  miss(dog);
  return { app, dog };
}

it('lists the words of all pages with their figures, in either order, and opens their cards', async () => {
  const { app, dog } = await withErrors(58);
  await app.open('/pages/wordbook/wrong');
  expect(app.text()).toMatch(
    /总错词数 ?60 ?今日新增 ?1 ?累计错误次数 ?61.*（共60词） ?筛选 ?猫.*JLPT N5 词汇.*累计错误 2 次/,
  );
  // 猫 leads at first with its two errors; by time the latest miss comes first, so the next tap
  // opens 犬.
  await app.tap('筛选');
  await app.tap('按时间');
  await app.tap('累计错误');
  expect(app.address()).toContain(`id=${dog}`);
});

it('says that a first load failed, and keeps the list when a later one does', async () => {
  const { app } = await withErrors();
  app.network.fail('/wrong/book/list', 503);
  await app.open('/pages/wordbook/wrong');
  expect(app.text()).toContain('服务暂不可用');
  expect(app.text()).not.toContain('暂无错词');
  await app.tap('重新加载');
  await app.tap('累计错误');
  // Coming back from the card reads the list again, and this failure must leave the two loaded
  // words in place.
  app.network.fail('/wrong/book/list');
  await app.pressBack();
  expect(app.text()).toContain('（共2词）');
});

it('deletes the chosen words or all of them, and nothing when the request fails', async () => {
  const { app } = await withErrors(1);
  await app.open('/pages/wordbook/wrong');
  await app.tap('编辑');
  await app.tap('删除所选');
  expect(app.phone.toasts).toEqual(['请先选择错词']);
  await app.tap('全选');
  // Selecting all three and tapping 猫 takes it out again, which leaves two chosen.
  await app.tap(/^猫/);
  app.network.fail('/wrong/book/batchDelete');
  // The first round meets the failed request: three words remain and both stay chosen. The second
  // succeeds with the same choice, leaving 猫 and an empty selection.
  for (const left of [/（共3词）.*已选择 2 个/, /（共1词）.*猫.*已选择 0 个/]) {
    await app.tap('删除所选');
    await app.tap('删除');
    expect(app.text()).toMatch(left);
  }
  await app.tap('一键删除');
  await app.tap('清空');
  expect(app.text()).toMatch(/累计错误次数 ?0.*暂无错词/);
});
