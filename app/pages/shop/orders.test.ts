// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { lastToast, openApp } from '../../testing/openApp';
import { newCustomer, scrollToEnd } from './testing';

const ORDERS = '/pages/shop/orders';

describe('the orders', () => {
  it('are sorted into tabs, for which all pages are read', async () => {
    const { app, buy, shipped } = await newCustomer();
    shipped('canvas-bag');
    // The shipped order is the oldest of 21. Its tab must show it all the same, and 待发货 must list
    // the other twenty without any scrolling.
    for (let count = 0; count < 20; count += 1) buy('kana-cards');
    await app.open(`${ORDERS}?tab=shipping`);
    expect(app.text()).toMatch(/小鸟帆布袋.*确认前请核对收货.*没找到订单/);
    await app.tap('待发货');
    expect(app.controls('取消订单')).toHaveLength(20);
  });

  it('give the points back once when the answer to a cancelling is lost', async () => {
    const { app, buy, balance, good } = await newCustomer();
    buy('kana-cards');
    await app.open(ORDERS);
    // The server carries out the cancelling, but the page doesn't hear of it and reports a network
    // failure.
    app.network.fail(/cancel$/, 'answer-lost');
    for (const name of ['取消订单', '确定']) await app.tap(name);
    expect(app.text()).toContain('网络异常，请稍后重试');
    // The first 确定 closes the failure dialog; the other two taps cancel the same order a second
    // time.
    for (const name of ['确定', '取消订单', '确定']) await app.tap(name);
    // Exactly one price: points given back on both tries would come to twice that.
    expect(balance()).toBe(good('kana-cards').point_price);
    app.network.fail('/shop/deleteorder', 'answer-lost');
    // Two whole tries of two taps each. The first loses its answer, so the second deletes an order
    // that is already gone and must still end in 已删除.
    for (const name of ['删除订单', '确定', '删除订单', '确定']) await app.tap(name);
    expect([lastToast(app), app.text()]).toEqual(['已删除', expect.stringContaining('暂无订单')]);
  });

  it("tell the server's reason when the operator was quicker, and show the order as it is by now", async () => {
    const { app, buy, shop } = await newCustomer();
    const id = buy('kana-cards');
    await app.open(ORDERS);
    // This happens behind the page's back: the list still offers 取消订单, which the server now
    // refuses.
    shop.orders.accept(id);
    for (const name of ['取消订单', '确定']) await app.tap(name);
    expect(app.text()).toMatch(/取消失败.*订单已在处理/);
    await app.tap('确定');

    // Again the page is out of date and offers 提醒发货. The refusal makes it load the list anew,
    // which is how 确认收货 appears without another visit.
    shop.orders.ship(id, { company: '示例快递', trackingNumber: 'YT1' });
    await app.tap('提醒发货');
    expect(lastToast(app)).toBe('只有待发货的订单可以提醒发货');
    expect(app.controls('确认收货')).toHaveLength(1);
  });

  it('lead to the addresses when there is none to choose, and say when a parcel has no traces', async () => {
    const { app, accepted, shipped } = await newCustomer();
    accepted('kana-cards');
    shipped('canvas-bag');
    await app.open(ORDERS);
    await app.tap('查看物流');
    expect(app.text()).toContain('商品已发货');
    await app.tap('关闭');
    // An earlier version of the server wrote no first line.
    app.server.house.db.exec('DELETE FROM shop_order_trace');
    await app.tap('查看物流');
    expect(lastToast(app)).toBe('暂无物流轨迹');
    await app.tap('修改地址');
    // The page leaves for the addresses 600 ms after the toast, so the clock has to be moved on by
    // as much.
    await app.pass({ ms: 600 });
    expect([lastToast(app), app.address()]).toEqual(['请先添加收货地址', '/pages/shop/address']);
  });

  it('ask a guest to log in, and never pass a failure off as no orders', async () => {
    const guest = await openApp(ORDERS, { learner: null });
    // One login button, and not a single request for orders.
    expect([guest.controls('去登录').length, guest.phone.asked('/shop/orders')]).toEqual([1, []]);

    const { app } = await newCustomer();
    app.network.fail('/shop/orders');
    await app.open(ORDERS);
    // A list that failed to load must not look like an empty one; 暂无订单 may appear only once the
    // reload has succeeded.
    expect(app.text()).not.toContain('暂无订单');
    await app.tap('重新加载');
    expect(app.text()).toContain('暂无订单');
  });
});

it('posts a rating with at most six photos, not before all have arrived, and only once', async () => {
  const { app, buy, shop, good } = await newCustomer();
  buy('sheet-counters');
  await app.open(ORDERS);
  await app.tap('去评价');
  // Each choice hands over four pictures. Two choices would make eight, but the form keeps six and
  // then takes the add button away.
  app.phone.platform.files.chooseImages = async () => ({ paths: [...'abcd'].map((name) => `temp:${name}.png`) });
  for (const name of ['添加图片', '添加图片', '3星']) await app.tap(name);
  expect(app.controls('添加图片')).toEqual([]);
  // Six less one leaves five, the number that the stored review must have at the end.
  await app.tap('删除第 1 张图片');
  await app.fill('评价内容', '<i>还行</i>');

  // With an upload failing, no review may be posted, and the loading sign has to be gone so that
  // the learner can try again.
  app.network.fail('/common/upload');
  await app.tap('提交评价');
  expect([lastToast(app), app.phone.loading, app.phone.asked('/shop/comment')]).toEqual(['提交失败', null, []]);
  await app.tap('提交评价');
  // The second tap in a row must not post the review again.
  await app.tap('提交评价');
  await app.pass({ ms: 700 });
  expect([app.address(), app.phone.asked('/shop/comment').length]).toEqual([ORDERS, 1]);
  expect(shop.reviews.list(good('sheet-counters').id, { limit: 9, offset: 0 }).list[0]?.images).toHaveLength(5);

  await app.tap('常用量词');
  // The tags show up as typed, so the review is displayed as text and not as markup.
  expect(app.text()).toMatch(/商品评价\(1\) ?3 分.*<i>还行<\/i>/);
});

describe('after-sale', () => {
  it('is asked for once, for an order that allows it, and can be withdrawn', async () => {
    const { app, buy, accepted, shop } = await newCustomer();
    const waiting = buy('kana-cards');
    accepted('canvas-bag');
    await app.open(`/pages/shop/aftersale-apply?order_id=${waiting}`);
    // The first submit lacks an order, since the one in the address is still waiting, and the
    // second lacks a reason. The last two together must make one request.
    for (const name of ['提交申请', '小鸟帆布袋', '提交申请', '换货', '物流问题', '提交申请', '提交申请'])
      await app.tap(name);
    expect(app.phone.toasts).toEqual(['请选择订单', '请选择售后原因', '已提交']);
    expect(shop.aftersale.open()).toMatchObject([{ type: 'exchange', reason: '物流问题' }]);

    await app.pass({ ms: 700 });
    for (const name of ['撤销申请', '确定']) await app.tap(name);
    expect(app.text()).toContain('已撤销');
    // One step back reaches the home page, so the form that was sent is no longer behind this
    // page.
    await app.pressBack();
    expect(app.address()).toBe('/pages/index/index');
  });

  it('lists every request with its answer, also after a page has failed', async () => {
    const { app, buy, shop } = await newCustomer();
    const request = { order_id: buy('sheet-counters'), type: 'refund', reason: '其他', description: '' } as const;
    for (let count = 0; count < 21; count += 1) {
      // Each request is rejected before the next is made for the same order. 第0次 is the oldest,
      // and the test looks for it after the failed page has been loaded again.
      shop.aftersale.decide(shop.aftersale.apply(app.learner.id, request), 'rejected', `第${count}次`);
    }
    await app.open('/pages/shop/aftersale-records');
    app.network.fail('/aftersale/lists');
    await scrollToEnd(app);
    await app.tap('重新加载');
    expect(app.text()).toContain('商家回复：第0次');
    expect(app.controls('撤销申请')).toEqual([]);
  });
});
