/*
 * Checks the storefront's goods from three sides: what the list and the daily offer answer over
 * HTTP, what becomes of stock and orders when the content is replaced, and which content files are
 * refused. Most tests put in small goods of their own, named so that the expected order can be
 * read off; the last one runs on the content shipped with the server.
 */
import { describe, expect, it } from 'vitest';
import type { SeckillSession, ShopItem, ShopItemDetail } from '../../contract/shop';
import { stripHtml } from '../../contract/stripHtml';
import { type Caller, testServer } from '../testing';
import { readGoods } from './goodsFile';
import { customerOf, parcelAddress, testGood } from './testShop';

const listed = async (caller: Caller, query = {}): Promise<ShopItem[]> =>
  (await caller.get<{ list: ShopItem[] }>('/shop/items', query)).data.list;

const offerOf = async (caller: Caller): Promise<SeckillSession> =>
  (await caller.get<{ seckill: SeckillSession }>('/shop/seckillCurrent')).data.seckill;

describe('the list', () => {
  // By default the most sold come first, then the order of the content. Both price orders put cash
  // goods before points goods and sort within each group. A chip can gather more than its own
  // name: 会员服务 finds 会员 as well, and 积分兑换 leaves out the pin, which is for members. Keywords are
  // trimmed, ignore case and take % and _ literally; they find text in the description but not its
  // tags. "constructor" stands for a category that is merely an inherited property name.
  it.each([
    [{}, 'cup bag pin course card'],
    [{ category: 'all', sort: 'new' }, 'course cup card pin bag'],
    [{ sort: 'sales' }, 'cup bag pin course card'],
    [{ sort: 'price_asc' }, 'card course cup pin bag'],
    [{ sort: 'price_desc' }, 'course card bag pin cup'],
    [{ category: '积分兑换' }, 'cup bag'],
    [{ category: '会员服务' }, 'pin card'],
    [{ category: '课程' }, 'course'],
    [{ category: 'constructor' }, ''],
    [{ keyword: ' 100% N2 ' }, 'course'],
    [{ keyword: 'BAG' }, 'bag'],
    [{ keyword: '_' }, ''],
    [{ keyword: 'h3' }, ''],
    [{ page: 2, page_size: 2 }, 'pin course'],
  ])('answers a guest who asks for %j with: %s', async (query, titles) => {
    const { house, guest, learner } = await testServer();
    house.shop.goods.replace([
      testGood('bag', { points: 500 }),
      testGood('pin', { category: '会员', membersOnly: true, points: 300 }),
      testGood('course', { category: '课程', priceFen: 9900, listedOn: '2026-11-20', description: '<h3>100% n2</h3>' }),
      testGood('card', { category: '会员服务', priceFen: 990, points: 0 }),
      testGood('cup', { listedOn: '2026-11-10' }),
    ]);
    // This one sale is what lifts the cup above the bag in the default order and in that by sales.
    customerOf(house, learner().id).buy('cup');
    expect((await listed(guest, query)).map(({ title }) => title).join(' ')).toBe(titles);
  });

  it('keeps stock, sales and orders when the content changes or goes', async () => {
    const { house, guest, learner } = await testServer();
    const lin = learner();
    house.shop.goods.replace([testGood('cup')]);
    const order = customerOf(house, lin.id).buy('cup');
    // The same name keeps it the same good. Title and cover follow the content, but the 99 is
    // ignored: after one sale 4 pieces remain.
    house.shop.goods.replace([testGood('cup', { title: '茶杯', cover: '/cup.png', stock: 99 })]);
    const [cup] = await listed(guest);
    expect(cup).toMatchObject({ title: '茶杯', stock_available: 4, stock_sold: 1, price: 0 });

    // A good missing from the content leaves the storefront, while its orders stay readable.
    house.shop.goods.replace([]);
    expect(await listed(guest)).toEqual([]);
    expect((await guest.get(`/shop/items/id/${cup!.id}`)).msg).toBe('商品不存在或已下架');
    // The title is the one at the time of the order; the cover is the later one.
    expect((await lin.get(`/shop/orders/id/${order}`)).data).toMatchObject({
      item_title_snapshot: 'cup',
      cover_image: '/cup.png',
    });
    // An order can still be cancelled after its good has gone.
    expect((await lin.post(`/shop/orders/id/${order}/cancel`)).code).toBe(1);
  });
});

it('offers three goods a day at a fifth off until midnight in China, and charges what it shows', async () => {
  const { house, clock, learner } = await testServer();
  // Six goods for points make two days of three. The seventh costs cash and must not turn up in
  // the offer.
  house.shop.goods.replace([...'abcdef'].map((name) => testGood(name)).concat(testGood('cash', { priceFen: 100 })));
  const lin = learner();
  const { earn, balance } = customerOf(house, lin.id);
  earn(1000);

  const today = await offerOf(lin);
  const { item_id: id } = today.items[0]!;
  // The test clock starts at four in the morning in China, 20 hours before midnight.
  expect(today.end_time - today.server_time).toBe(20 * 3600);
  expect((await lin.get<ShopItemDetail>(`/shop/items/id/${id}`)).data).toMatchObject({
    item: { point_price: 80, seckill: { seckill_points: 80, origin_points: 100, seckill_price: 0 } },
    current_points: 1000,
  });
  // Sends the price that the learner saw, 80 instead of 100 points, so that the server can refuse
  // if it no longer holds.
  const buy = () => lin.post('/shop/orders/redeem', { item_id: id, expected_points: 80, ...parcelAddress });
  await buy();
  expect(balance()).toBe(920);

  clock.pass({ hours: 20 });
  // Past midnight the good costs 100 again, and the request is refused instead of charging more
  // than was shown.
  expect((await buy()).msg).toBe('价格已变化，请确认新价格');
  const both = [...today.items, ...(await offerOf(lin)).items];
  // Two days together show each of the six once, so the second day repeats none of the first.
  expect(both.map(({ title }) => title).sort()).toEqual([...'abcdef']);
  await lin.post('/shop/orders/id/1/cancel');
  // Only the first purchase went through; cancelling it returns the 80 points paid, 920 + 80 =
  // 1000.
  expect(balance()).toBe(1000);
});

describe('the content', () => {
  // The head shared by all cases; each adds its own lines to it.
  const file = (lines: string): string =>
    `---\ntitle: 好物\ncategory: 装饰\ntype: virtual\npoints: 30\nlisted: 2026-11-01\n${lines}\n---\n\n<p>好</p>\n`;

  it.each([
    ['gives: frame nowhere', 'no frame'],
    ['gives: coupon gold', 'cannot give'],
    ['gives: sheet', 'cannot give'],
    ['stock: 3', 'either shipped or gives'],
    ['gives: frame koi\ncover: /static/none.png', 'no picture'],
    ['gives: frame koi\nprice: 9,90', 'no amount'],
  ])('refuses a good with "%s"', (lines, reason) => {
    // The message is matched in part, so a file refused for another reason fails the test.
    expect(() => readGoods('one', file(lines))).toThrow(reason);
  });

  it('fills more than a page and every chip, with no sale made up, and says of cash goods that they are samples', async () => {
    const { guest } = await testServer({ shipped: true });
    const goods = await listed(guest, { page_size: 100 });
    expect(goods.length).toBeGreaterThanOrEqual(30);
    for (const category of ['课程', '备考资料', '留学服务', '会员服务', '积分兑换']) {
      // The category is passed along to be named when its chip turns out empty.
      expect(await listed(guest, { category }), category).not.toEqual([]);
    }
    // Comparing the offending goods with an empty list, rather than counting them, shows on
    // failure which they are.
    expect(goods.filter(({ stock_sold: sold }) => sold > 0)).toEqual([]);
    const cashGoods = goods.filter(({ price }) => price > 0);
    // The notice has to be the first thing read, so tags before it are stripped.
    expect(cashGoods.filter(({ description }) => !stripHtml(description).startsWith('示例商品，暂不可购买'))).toEqual(
      [],
    );
  });
});
