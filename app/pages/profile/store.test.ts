// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { lastToast, type TestApp } from '../../testing/openApp';
import { newCustomer } from '../shop/testing';
import { canExchange, exchangeBtnText, readExchangeItem } from './store-detail/exchange';

// The balance is earned to match exactly one good's price, so that one is within reach while the
// three decorations are not.
it('lists goods with a price in points only, by category, and opens those that the balance reaches', async () => {
  const { app, earn, good } = await newCustomer();
  earn(good('sheet-verb-forms').point_price);
  // The category 全部 is still chosen here, so the missing course is left out by its price and not
  // by a category.
  await app.open('/pages/profile/store');
  expect(app.text()).toContain('学习规划季卡');
  expect(app.text()).not.toContain('五十音入门课');
  // What cannot be exchanged offers no button.
  expect(app.text()).toMatch(/学习规划季卡[^分]*分 ?不可兑换/);

  await app.tap('装饰');
  expect(app.controls('不足')).toHaveLength(3);
  // The button of a good that is too dear answers with a toast; the one tapped further on opens
  // the detail page.
  await app.tap('不足');
  expect(lastToast(app)).toBe('积分不足');
  await app.tap('内容');
  await app.tap('兑换');
  expect(app.address()).toBe(`/pages/profile/store-detail?id=${good('sheet-verb-forms').id}`);
});

// An unknown balance is undefined and not 0: isTooDear then holds for nothing, so no button may
// read 不足 and the figure shows as two dashes.
it('takes a balance that could not be loaded for no empty one', async () => {
  const { app } = await newCustomer();
  app.network.fail('/points/account');
  await app.open('/pages/profile/store');
  expect([app.controls('不足'), app.text()]).toEqual([[], expect.stringMatching(/--分/)]);

  // On the detail page the item's own request fails as well, and the balance must still read as
  // unknown rather than 0.
  for (const path of ['/points/account', '/shop/items/id/1']) app.network.fail(path);
  await app.open('/pages/profile/store-detail?id=1');
  expect(app.text()).toContain('我的积分 --');
});

describe('the exchange', () => {
  // Leaves the customer with 1000 points and the exchange sheet of the named good open, one tap
  // short of confirming. The whole customer is returned so that a test can also reach the shop and
  // the balance.
  async function exchangeOf(name: string) {
    const customer = await newCustomer();
    const { app, earn, good } = customer;
    earn(1000);
    await app.open(`/pages/profile/store-detail?id=${good(name).id}`);
    await app.tap('立即兑换');
    return customer;
  }

  // The balance is 100 in each row: a price of 100 is just within reach and 101 is one point
  // short. The second row is sold out too, yet the price is named first. The last row has no stock
  // figure, so the button still invites while canExchange says no.
  it.each([
    [{ is_exchangeable: 1, stock_available: 1, point_price: 100 }, '立即兑换', true],
    [{ is_exchangeable: 1, stock_available: 0, point_price: 101 }, '积分不足', false],
    [{ is_exchangeable: 1, stock_available: 0 }, '已售罄', false],
    [{ is_exchangeable: 0, status: 'normal', stock_available: 1 }, '不可兑换', false],
    [{ status: 'normal' }, '立即兑换', false],
  ])('of %j reads %s at 100 points', (record, text, possible) => {
    const item = readExchangeItem(record);
    expect([exchangeBtnText(item, 100), canExchange(item, 100)]).toEqual([text, possible]);
  });

  const address = { 收货人姓名: '林小满', 详细地址: '文三路 18 号', 手机号码: '13800138000' };

  // Fills the fields by their labels, one after another, and confirms. The default address is a
  // valid one; a test passes its own to spoil a single field.
  async function send(app: TestApp, typed = address): Promise<void> {
    for (const [name, text] of Object.entries(typed)) await app.fill(name, text);
    await app.tap('确认兑换');
  }

  // Three attempts on one sheet: nothing filled in, a number that begins with 2, then a valid
  // address. The toasts pile up in order, so a single comparison at the end covers all three.
  it('asks for an address to which a parcel can go', async () => {
    const { app } = await exchangeOf('kana-cards');
    await app.tap('确认兑换');
    await send(app, { ...address, 手机号码: '23800138000' });
    await send(app);
    expect(app.phone.toasts).toEqual(['请填写完整地址', '手机号格式错误', '兑换成功！']);
  });

  // Each row names a way to leave between the lost answer and the second attempt: staying put,
  // going back twice, or restarting the app. The purchase must be recognised after each, which is
  // why its token cannot live in the page alone.
  it.each<[string, (app: TestApp) => Promise<void>]>([
    ['the same sheet', async () => {}],
    ['the next page', (app) => app.pressBack().then(() => app.pressBack())],
    ['the next start of the app', (app) => app.restart('/pages/index/index')],
  ])('is paid once when its answer is lost and it is confirmed again on %s', async (_where, leave) => {
    const { app, shop, good, balance } = await exchangeOf('kana-cards');
    // The server carries out the order and only its answer goes missing, so the points are already
    // gone when the app reports an unconfirmed result.
    app.network.fail('/shop/orders/redeem', 'answer-lost');
    await send(app);
    expect(app.text()).toContain('兑换结果未确认');
    await app.tap('知道了');
    const page = app.address();
    await leave(app);
    // Staying on the sheet keeps the address, and then there is nothing to reopen.
    if (app.address() !== page) {
      await app.open(page);
      await app.tap('立即兑换');
    }
    // The same purchase again: the server answers that the first one succeeded, and the balance is
    // 1000 less one price, not two.
    await send(app);
    expect([lastToast(app), balance()]).toEqual([
      '上次兑换已成功，积分没有重复扣除',
      1000 - good('kana-cards').point_price,
    ]);
    expect(app.text()).toContain(`我的积分 ${balance()}`);

    // Another one on purpose.
    await app.tap('立即兑换');
    // The answer has settled the earlier purchase, so this one counts as new and makes a second
    // order.
    await send(app);
    expect([lastToast(app), shop.orders.underWay().length]).toEqual(['兑换成功！', 2]);
  });

  // The order already waits for dispatch although the app never got the answer, and going back
  // must show the reduced balance and not the one loaded before.
  it('leads to the orders when its answer is lost, and then shows what is left', async () => {
    const { app, balance } = await exchangeOf('kana-cards');
    app.network.fail('/shop/orders/redeem', 'answer-lost');
    await send(app);
    await app.tap('我的订单');
    expect(app.text()).toContain('待发货');
    await app.pressBack();
    expect(app.text()).toContain(`我的积分 ${balance()}`);
  });

  // The code is read from the text that the buyer sees and then redeemed, which proves that it is
  // usable and not merely displayed.
  it('shows a code that gives the coupon', async () => {
    const { app } = await exchangeOf('coupon-universal');
    await app.tap('确认兑换');
    const code = /兑换码：([\w-]+)/.exec(app.text())?.[1];
    expect((await app.learner.post('/shop/couponRedeem', { code })).code).toBe(1);
  });

  // The price must be the one the buyer saw: once the offer is over, confirming is refused, the
  // 2000 points stay, and the page shows the good's regular price.
  it('charges nothing when the offer has ended since the page was opened', async () => {
    const { app, shop, earn, balance } = await newCustomer();
    earn(2000);
    const virtual = () => shop.goods.offer()!.items.find(({ item_id: id }) => shop.goods.get(id).is_virtual);
    // Days pass until the offer holds a virtual good, because such a good is confirmed without an
    // address.
    while (!virtual()) app.server.clock.pass({ days: 1 });
    await app.open(`/pages/profile/store-detail?id=${virtual()!.item_id}`);
    // One more day ends the offer while the page still shows its price.
    app.server.clock.pass({ days: 1 });
    for (const name of ['立即兑换', '确认兑换']) await app.tap(name);
    expect([lastToast(app), balance()]).toEqual(['价格已变化，请确认新价格', 2000]);
    const id = Number(/id=(\d+)/.exec(app.address())![1]);
    expect(app.text()).toContain(`消耗积分${shop.goods.get(id).point_price}`);
  });
});
