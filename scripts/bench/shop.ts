/*
 * Measures the shop twice over: first the tab on a phone, with the goods the house starts with,
 * then lists over HTTP in a mall of 10,000 invented goods and 1,000 orders. The same learner taps,
 * buys and asks, so the order lists are that learner's own.
 */
import type { Walk } from '../../e2e/kit/browser';
import { Install, type Learner, openAt } from '../../e2e/kit/install';
import { shopSorts } from '../../contract/shop';
import { inTransaction } from '../../server/database/database';
import { customerOf, testGood } from '../../server/shop/testShop';
import { measureAnswers, median, row } from './figures';
import { timeToDrawn } from './start';

const GOODS = 10_000;
const ORDERS = 1000;
const TAPS = 8;

/**
 * Titles go through these seven in turn, so a search for one subject finds about a seventh: 语法 is
 * in goods 1, 8, 15 and so on, 1,429 of 10,000.
 */
const subjects = ['词汇', '语法', '听力', '阅读', '口语', '作文', '敬语'];

/** With a description as long as those that ship; every second one costs cash. */
const inventedGood = (number: number) =>
  testGood(`good-${number}`, {
    title: `${subjects[number % subjects.length]}练习 ${number}`,
    description: `<p>${'按话题编排，每个词配一个短句，适合每天练习十五分钟。'.repeat(6)}</p>`,
    priceFen: number % 2 ? 100 + ((number * 37) % 9000) : 0,
    points: 30 + ((number * 53) % 2000),
    stock: ORDERS,
  });

/** From a tap on the tab to its goods, then lists in a large mall. */
export async function benchShop(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  const learner = install.learner();
  // Before the goods are replaced, or the tab would be timed with the large mall.
  await measureTab(learner);

  const { house } = install;
  const { buy } = customerOf(house, learner.id);
  // The goods must be in place before the buying. Good 0 costs 30 points and no cash, and its
  // stock equals ORDERS, so it just lasts for all the purchases.
  inTransaction(house.db, () => {
    house.shop.goods.replace(Array.from({ length: GOODS }, (_, number) => inventedGood(number)));
    for (let count = 0; count < ORDERS; count += 1) buy('good-0');
  });

  // One address for each way of sorting, on the second page. The keyword is encoded because it is
  // not ASCII.
  const goods = (keyword: string): string[] =>
    shopSorts.map((sort) => `/shop/items?page=2&sort=${sort}&keyword=${encodeURIComponent(keyword)}`);
  await measureAnswers(learner, {
    [`${GOODS} goods, a page of all`]: goods(''),
    [`${GOODS} goods, a word that all have`]: goods('十五分钟'),
    [`${GOODS} goods, a word that some have`]: goods('语法'),
    [`${GOODS} goods, a word that none has`]: goods('龘'),
    [`${ORDERS} orders, first and last page`]: ['/shop/orders', `/shop/orders?page=${ORDERS / 20}`],
  });
}

async function measureTab(learner: Learner): Promise<void> {
  const phone = await learner.newPhone();
  await openAt(phone, '/pages/index/index');
  const times: number[] = [];
  for (let tap = 0; tap < TAPS; tap += 1) {
    // Not as the second half of a double tap.
    await phone.waitForTimeout(500);
    // Counts as drawn when more list items of the shop stand than the fewest seen since the tap.
    times.push(await timeToDrawn(phone, '资讯', '[data-route="pages/shop/home"] li'));
    await phone.getByRole('button', { name: '查词', exact: true }).last().click();
  }
  // The first tap is reported alone, so that what it alone has to load does not blur the median of
  // the other seven.
  row('first tap on the tab to drawn goods', times[0] ?? NaN, 'ms');
  row('later taps, median', median(times.slice(1)), 'ms');
}
