/*
 * Tests the mall from outside: learners act through HTTP routes, the operator through the entries
 * of `shopCommands`, and both work on one house whose clock the test moves. `mall` is the usual
 * start; it loads the goods below and returns the helpers for buying, applying and reading
 * notices. One test opens several houses on the same settings instead, to put the operator into
 * the middle of a cancellation. The checks compare effects that must agree, such as balance,
 * stock, order status and the text of notices.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type {
  AftersaleRecord,
  AftersaleType,
  RedeemOrderResult,
  ShopItemDetail,
  ShopOrderDetail,
  ShopReview,
} from '../../contract/shop';
import { removeLeftovers } from '../database/leftovers';
import { type House, openHouse } from '../house';
import { testServer } from '../testing';
import { shopCommands } from './commands';
import { customerOf, parcelAddress, testGood } from './testShop';

/**
 * `gone` has no stock, while `course` and `pin` cannot be bought with points. The three virtual
 * goods cover the three kinds of benefit, and the sheet holds a line break and angle brackets to
 * show how its text is escaped. The daily offer moves among the goods, so the tests read
 * `point_price` and do not write prices down.
 */
const goods = [
  testGood('bag'),
  testGood('gone', { stock: 0 }),
  testGood('course', { priceFen: 9900 }),
  testGood('pin', { membersOnly: true }),
  testGood('frame', { type: 'virtual', gives: { kind: 'frame', frame: 'koi' } }),
  testGood('sheet', { type: 'virtual', gives: { kind: 'sheet', text: '動詞の表\n<て形>' } }),
  testGood('coupon', { type: 'virtual', gives: { kind: 'coupon', type: 'universal' } }),
];

/**
 * The content of each uploaded photo in the rating test, so the photos there differ by path and
 * not by bytes.
 */
const PNG = Buffer.from('89504e470d0a1a0a0000000d49484452000000010000000108020000', 'hex');

async function mall() {
  const server = await testServer();
  const { house } = server;
  house.shop.goods.replace(goods);
  const lin = server.learner();
  const customer = customerOf(house, lin.id);
  // Commands answer on the console, so the spy both silences and records it. It is restored after
  // each test, or the next one would start with a console that is still replaced.
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  return {
    ...server,
    ...customer,
    lin,
    // `more` is spread last, so a test can replace the item or part of the address, or add a
    // token.
    redeem: (name: string, more = {}) =>
      lin.post<RedeemOrderResult>('/shop/orders/redeem', {
        item_id: customer.good(name).id,
        ...parcelAddress,
        ...more,
      }),
    order: async (id: number) => (await lin.get<ShopOrderDetail>(`/shop/orders/id/${id}`)).data,
    apply: (id: number, type: AftersaleType = 'refund') =>
      lin.post<{ id: number }>('/aftersale/apply', { order_id: id, type, reason: '其他' }),
    // Joins the notices of every learner in the house, so a match alone does not tell who received
    // it.
    notices: () => house.db.prepare('SELECT title || content FROM notification').pluck().all().join('\n'),
    /** Answers with what it prints. */
    operator(line: string): string {
      // The first two words choose the command and the rest become its arguments: `order ship 7 快递
      // A1` runs `order ship` with `7`, `快递` and `A1`.
      const [subject, action, ...words] = line.split(' ');
      log.mockClear();
      // Nothing is awaited, so the helper returns only what a command prints before its first
      // pause, and only an error thrown directly reaches `toThrow`.
      void shopCommands[`${subject} ${action}`]!.run(house, ...words);
      return log.mock.calls.join('\n');
    },
  };
}

describe('buying', () => {
  it.each([
    ['gone', {}, '商品已售罄'],
    ['course', {}, '该商品不可用积分兑换'],
    ['pin', {}, '该商品不可用积分兑换'],
    ['bag', { item_id: 999 }, '商品不存在或已下架'],
    ['bag', { qty: 2 }, '每次只能兑换 1 件'],
    ['bag', { detail: '  ' }, '请填写完整地址'],
    ['bag', { mobile: '23800138000' }, '手机号格式错误'],
    ['frame', {}, '积分不足'],
  ])('refuses %s with %j: %s', async (name, more, reason) => {
    const { redeem, earn, balance, good, lin } = await mall();
    // 79 points are too few for the frame, which the last row needs. The other rows expect the
    // reason of the rule they break.
    earn(79);
    const before = good(name);
    expect((await redeem(name, more)).msg).toBe(reason);
    // A refusal must leave no trace: the same balance, the same stock and sales, and no order in
    // the list.
    expect([balance(), good(name), (await lin.get('/shop/orders')).data]).toEqual([79, before, { list: [] }]);
  });

  it('answers a repeat as the first time, also long after, with another price and address, and buys nothing by it', async () => {
    const { redeem, earn, balance, good, house, clock } = await mall();
    earn(500);
    const request = { client_token: 'one', expected_points: good('coupon').point_price };
    const { data: first } = await redeem('coupon', request);
    const left = balance();
    // The good now costs another amount, so the repeat can only match the first answer if it is
    // not worked out afresh.
    house.shop.goods.replace(goods.map((one) => ({ ...one, points: 10 })));
    clock.pass({ days: 60 });
    // Runs the clean-up after 60 days, to show that what recognises a repeated token outlives it.
    await removeLeftovers(house.db, clock);
    const { data: again } = await redeem('coupon', { ...request, expected_points: 10, detail: '别处' });
    expect([first.duplicated, again]).toEqual([false, { ...first, duplicated: true }]);
    expect([balance(), good('coupon').stock_sold]).toEqual([left, 1]);
  });

  it('sells again what was cancelled, to a phone that has never heard of the first purchase', async () => {
    const { redeem, earn, balance, good, lin } = await mall();
    earn(500);
    const buy = async () => (await redeem('bag', { client_token: 'one' })).data;
    const { order_id: first } = await buy();
    await lin.post(`/shop/orders/id/${first}/cancel`);
    // The token of a cancelled order is free again, so the same request makes the next order. The
    // third request then finds that new order and is a repeat of it.
    expect(await buy()).toMatchObject({ order_id: first + 1, duplicated: false });
    expect(await buy()).toMatchObject({ order_id: first + 1, duplicated: true });
    // Three requests cost one price: the first was refunded and the last bought nothing.
    expect(balance()).toBe(500 - good('bag').point_price);
  });

  it('delivers frame, sheet and code at once, and sells only the code a second time', async () => {
    const { redeem, earn, house, lin, notices, order } = await mall();
    earn(1000);
    // The leading comma skips the answer for the frame, which is checked by ownership instead. The
    // purchases run one after the other.
    const [, sheet, coupon] = [await redeem('frame'), await redeem('sheet'), await redeem('coupon')];
    expect(house.frames.owns(lin.id, 'koi')).toBe(true);
    expect(notices()).toContain('動詞の表');
    expect(notices()).toContain(`兑换码：${coupon.data.fulfillment_credential}`);
    expect((await order(sheet.data.order_id)).status).toBe('delivered');

    // Deleting the order must not make the sheet buyable again, since the learner still has it.
    await lin.post('/shop/deleteorder', { order_id: sheet.data.order_id });
    for (const name of ['frame', 'sheet']) expect((await redeem(name)).msg).toContain('无需重复兑换');
    expect((await redeem('coupon')).data.fulfillment_credential).not.toBe(coupon.data.fulfillment_credential);
  });

  it("keeps a sheet on the good's page for its buyer alone, beyond message and order, until it is refunded", async () => {
    const { house, lin, learner, good, buy, apply, operator } = await mall();
    const other = learner();
    const readsSheet = async (reader: typeof lin) => {
      const { item } = (await reader.get<ShopItemDetail>(`/shop/items/id/${good('sheet').id}`)).data;
      // The sheet is plain text put into HTML: the line break becomes `<br>` and the angle
      // brackets become character references, so `<て形>` shows as text and not as a tag.
      return item.description.includes('<p>動詞の表<br>&#60;て形&#62;</p>');
    };
    const request = (await apply(buy('sheet'))).data.id;
    expect([await readsSheet(lin), await readsSheet(other)]).toEqual([true, false]);
    // Completing the refund takes the sheet off the page, and only then can the learner buy it
    // again below.
    for (const step of ['approve', 'complete']) operator(`aftersale ${step} ${request}`);
    expect(await readsSheet(lin)).toBe(false);

    await lin.post('/shop/deleteorder', { order_id: buy('sheet') });
    await lin.post('/notification/delete', { ids: house.db.prepare('SELECT id FROM notification').pluck().all() });
    expect(await readsSheet(lin)).toBe(true);
  });
});

describe('a parcel', () => {
  it('goes from the purchase to its learner, with each step allowed only in its time', async () => {
    const { lin, buy, order, operator, saveAddress, clock, notices } = await mall();
    const id = buy('bag');
    const address = { order_id: id, address_id: saveAddress({ name: '王五' }) };
    // Kept as functions, so that the same call can be tried again in each state of the order.
    const calls = {
      cancel: () => lin.post(`/shop/orders/id/${id}/cancel`),
      confirm: () => lin.post(`/shop/orders/id/${id}/confirm-receipt`),
      address: () => lin.post('/shop/changeaddress', address),
      remind: () => lin.post('/shop/remindship', { order_id: id }),
      delete: () => lin.post('/shop/deleteorder', { order_id: id }),
      rate: () => lin.post('/shop/comment', { order_id: id, rating: 5 }),
    };
    // Code 0 is a refusal and 1 a success. The calls run in turn, and the name of the call is the
    // message of a failed check.
    const expectRefused = async (...names: (keyof typeof calls)[]) => {
      for (const name of names) expect((await calls[name]()).code, name).toBe(0);
    };

    await expectRefused('confirm', 'delete', 'rate');
    expect(() => operator(`order ship ${id} 快递 A1`)).toThrow('paid_points');
    operator(`order accept ${id}`);
    await expectRefused('cancel', 'confirm');
    // Acceptance stops the cancellation but not a new address. The two reminders of this day count
    // as one, and the one sent a day later makes 2.
    await Promise.all([calls.address(), calls.remind(), calls.remind()]);
    clock.pass({ days: 1 });
    await calls.remind();
    expect(operator('order list')).toContain('reminders: 2  bag  王五 13800138000 浙江省 杭州市 西湖区 文三路 18 号');
    expect(await order(id)).not.toHaveProperty('shipping');

    operator(`order ship ${id} 快递 A1`);
    operator(`order trace ${id} 已揽收`);
    clock.pass({ minutes: 90 });
    operator(`order trace ${id} 到达 杭州`);
    expect(notices()).toContain('运单号 A1');
    // Traces come newest first. The parcel is sent and collected at 04:00, where the later entry
    // stands above the earlier one, and 90 minutes later gives 05:30.
    expect((await order(id)).shipping?.traces).toEqual([
      { accept_station: '到达 杭州', accept_time: '2026-12-02 05:30' },
      { accept_station: '已揽收', accept_time: '2026-12-02 04:00' },
      { accept_station: '商品已发货', accept_time: '2026-12-02 04:00' },
    ]);
    // Correcting replaces the number on the order and sends another notice; the earlier notice
    // with A1 stays.
    operator(`order correct ${id} 快递 A2`);
    expect([notices(), (await order(id)).shipping]).toMatchObject([
      expect.stringContaining('运单号 A2'),
      { tracking_no: 'A2' },
    ]);
    expect(operator('order list')).toContain('shipped  快递 A2');
    await expectRefused('cancel', 'address', 'remind', 'delete', 'rate');

    await calls.confirm();
    expect((await order(id)).status).toBe('received');
    await calls.rate();
    // Confirming again is answered as a success but must not move the completed order back to
    // `received`.
    expect([(await calls.confirm()).code, (await order(id)).status]).toEqual([1, 'completed']);
    await calls.delete();
    expect((await lin.get('/shop/orders')).data).toEqual({ list: [] });
  });

  it('is cancelled once, although the operator accepts at that moment and the learner asks again after a restart', async () => {
    const { settings, clock } = (await testServer()).house;
    const open = (): House => {
      const house = openHouse(settings, clock);
      onTestFinished(() => void house.db.close());
      return house;
    };
    // Two houses on the same settings share one database through separate connections, as a server
    // and an operator's command would.
    const [server, operator] = [open(), open()];
    // With no waiting time a locked database fails at once. Both connections run in this one
    // thread, so waiting could not let the other finish.
    operator.db.pragma('busy_timeout = 0');
    server.shop.goods.replace(goods);
    const userId = server.accounts.create('13900000001');
    const { good, buy } = customerOf(server, userId);
    const [before, id] = [good('bag'), buy('bag')];

    // Between the server's look at the state and its change of it.
    const { orders } = server.shop;
    // The original is bound, because it is called through a plain variable afterwards and would
    // lose its `this`.
    const own = orders.own.bind(orders);
    orders.own = (...asked) => {
      const order = own(...asked);
      // The operator is locked out while the order is being read, which shows that `cancel` holds
      // the write lock before it looks at the state. If it took the lock later, the order could be
      // accepted in between and cancelled all the same.
      expect(() => operator.shop.orders.accept(id)).toThrow('locked');
      return order;
    };
    orders.cancel(userId, id);
    expect(() => operator.shop.orders.accept(id)).toThrow('cancelled');

    // A newly opened house remembers nothing from the first cancellation, so the second must be
    // recognised from the database. The balance then holds one refund and not two.
    const restarted = open();
    restarted.shop.orders.cancel(userId, id);
    expect(restarted.points.balance(userId)).toBe(before.point_price);
    expect(restarted.shop.goods.get(before.id)).toEqual(before);
  });
});

describe('an order that its learner cannot end', () => {
  it('is ended by the operator once its parcel has arrived, and then holds up no deletion of the account', async () => {
    const { shipped, lin, learner, house, operator, order, notices } = await mall();
    const id = shipped('bag');
    // Leaving out the learner's id, or giving another learner's, changes nothing and answers with
    // the full command to type.
    for (const whose of ['', ` ${learner().id}`])
      expect(() => operator(`order deliver ${id}${whose}`)).toThrow(
        new RegExp(`^That is order ${id}, bag for .* To go on: order deliver ${id} ${lin.id}$`),
      );
    expect((await order(id)).status).toBe('shipped');

    expect(operator(`order deliver ${id} ${lin.id}`)).toMatch(
      new RegExp(`^Delivered: order ${id}, bag for .*${lin.id}`),
    );
    expect([(await order(id)).status, operator('order list')]).toEqual(['received', 'No order is waiting.']);
    expect(notices()).toContain('「bag」的包裹已经送达');
    // Passes by not throwing: a delivered order no longer blocks the removal, while a parcel under
    // way does.
    await house.accountDeletions.remove(lin.id);
  });

  // The piece returns to the stock unless it has left with a parcel, hence 4 once shipped. `state`
  // is also the name of the helper that brings an order that far.
  it.each([
    { state: 'buy', stock: 5 },
    { state: 'accepted', stock: 5 },
    { state: 'shipped', stock: 4 },
  ] as const)('is cancelled when it cannot be sent ($state): points go back, and $stock are in stock', async (row) => {
    const shop = await mall();
    const { operator, apply, balance, good, lin, order, notices } = shop;
    const id = shop[row.state]('bag');
    const cancel = () => operator(`order cancel ${id} ${lin.id} 地址 无法投递`);
    if (row.state === 'accepted') {
      const request = (await apply(id)).data.id;
      // An open request has to be decided first, and the refusal names it; after the rejection the
      // same command goes through.
      expect(cancel).toThrow(`request ${request}`);
      operator(`aftersale reject ${request}`);
    }
    cancel();
    expect(cancel).toThrow('cancelled');
    expect((await order(id)).status).toBe('cancelled');
    // The price equals the balance, so exactly what was paid came back, although `cancel` was
    // tried twice.
    expect(good('bag')).toMatchObject({ point_price: balance(), stock_available: row.stock, stock_sold: 0 });
    expect(notices()).toMatch(/订单已取消，\d+ 积分已退回。\n商家回复：地址 无法投递/);
  });
});

describe('after the sale', () => {
  // A shipped bag counts as stock again only with `return`, since a plain refund leaves it with
  // the buyer. Frame and coupon can be withdrawn and count again; the sheet does not, even with
  // `return`.
  it.each([
    { name: 'bag', state: 'accepted', type: 'refund', stock: 5 },
    { name: 'bag', state: 'shipped', type: 'refund', stock: 4 },
    { name: 'bag', state: 'shipped', type: 'return', stock: 5 },
    { name: 'frame', state: 'buy', type: 'refund', stock: 5 },
    { name: 'coupon', state: 'buy', type: 'refund', stock: 5 },
    { name: 'sheet', state: 'buy', type: 'return', stock: 4 },
  ] as const)('a $type of a $name ($state) gives the points back once and leaves $stock', async (row) => {
    const shop = await mall();
    const { operator, apply, balance, good, lin, house } = shop;
    const id = shop[row.state](row.name);
    // Only the coupon's notice holds a code. It is redeemed first, so the empty coupon list
    // further down shows that the refund took it away from the learner.
    const code = /兑换码：(.*)/.exec(shop.notices())?.[1];
    if (code) await lin.post('/shop/couponRedeem', { code });
    const request = (await apply(id, row.type)).data.id;

    expect(() => operator(`aftersale complete ${request}`)).toThrow('pending');
    operator(`aftersale approve ${request} 请寄回`);
    // Approval alone moves no points; they come back with completion.
    expect(balance()).toBe(0);
    operator(`aftersale complete ${request}`);
    expect(() => operator(`aftersale complete ${request}`)).toThrow('completed');
    // The answer is not looked at. If this cancellation refunded a second time, the balance would
    // no longer equal the price below.
    await lin.post(`/shop/orders/id/${id}/cancel`);
    expect((await apply(id)).msg).toBe('该订单目前不能申请售后');

    expect(good(row.name)).toMatchObject({ point_price: balance(), stock_available: row.stock, stock_sold: 0 });
    expect(house.frames.owns(lin.id, 'koi')).toBe(false);
    expect((await lin.get('/shop/coupons')).data).toMatchObject({ list: [] });
    expect(shop.notices()).toContain(`${balance()} 积分已退回`);
    expect((await lin.get('/aftersale/lists')).data).toMatchObject({
      list: [{ status_cn: '已完成', admin_remark: '请寄回', order_title: row.name }],
    });
  });

  it('has one request open at a time, which holds the order back; an exchange or refusal moves no points', async () => {
    const { operator, apply, balance, buy, lin, order } = await mall();
    // A fresh order for a parcel takes no request; the other tests apply only once it has been
    // accepted or sent.
    expect((await apply(buy('bag'))).msg).toBe('该订单目前不能申请售后');
    const id = buy('sheet');
    const first = (await apply(id)).data.id;
    // Sent again, since its answer was lost.
    expect((await apply(id)).data.id).toBe(first);
    // The same type sent again gives back the open request, but another type is refused while that
    // one is open.
    expect((await apply(id, 'exchange')).msg).toBe('该订单已有处理中的售后申请');
    expect((await lin.post('/shop/deleteorder', { order_id: id })).msg).toContain('售后还在处理中');
    await lin.post('/aftersale/cancel', { id: first });
    expect(() => operator(`aftersale approve ${first}`)).toThrow('cancelled');

    // A withdrawn or rejected request does not block the next one, so the order collects three in
    // turn.
    operator(`aftersale reject ${(await apply(id)).data.id} 已经发出`);
    const exchange = (await apply(id, 'exchange')).data.id;
    operator(`aftersale approve ${exchange}`);
    expect((await lin.post('/aftersale/cancel', { id: exchange })).msg).toBe('申请已被处理，不能撤销');
    operator(`aftersale complete ${exchange}`);

    const { list, total } = (await lin.get<{ list: AftersaleRecord[]; total: number }>('/aftersale/lists')).data;
    // The newest request comes first: the completed exchange, the rejected refund, then the
    // withdrawn refund.
    expect(list.map((one) => one.type_cn + one.status_cn)).toEqual(['换货已完成', '仅退款已拒绝', '仅退款已撤销']);
    expect([total, balance(), (await order(id)).status]).toEqual([3, 0, 'delivered']);
  });

  it('holds a parcel back until the request on its order is decided', async () => {
    const { operator, apply, accepted, order } = await mall();
    const id = accepted('bag');
    const request = (await apply(id)).data.id;
    expect(operator('order list')).toContain(`paid  after-sale request ${request}`);
    operator(`aftersale approve ${request}`);
    // Approval leaves the request open, so shipping is still refused. The operator can even reject
    // it after approving, and that frees the parcel.
    expect(() => operator(`order ship ${id} 快递 A1`)).toThrow(`request ${request}`);
    operator(`aftersale reject ${request} 按你的意思继续发货`);
    operator(`order ship ${id} 快递 A1`);
    expect((await order(id)).status).toBe('shipped');
  });

  it('sends a second parcel for an exchange', async () => {
    const { operator, apply, shipped, order, lin, notices } = await mall();
    const id = shipped('bag');
    await lin.post(`/shop/orders/id/${id}/confirm-receipt`);
    const request = (await apply(id, 'exchange')).data.id;
    operator(`aftersale approve ${request}`);
    expect(operator('aftersale list')).toContain(
      `order ${id} (received) bag  其他    to 林小满 13800138000 文三路 18 号`,
    );
    // An exchange of goods that travel cannot be completed by hand; sending the second parcel
    // completes it. The exchange of a sheet above needed no parcel.
    expect(() => operator(`aftersale complete ${request}`)).toThrow('second parcel');

    operator(`aftersale ship ${request} 快递 B2`);
    expect(notices()).toContain('运单号 B2');
    expect(operator('aftersale list')).toBe('No request is open.');
    // The order goes back from `received` to `shipped` with the new number, and the traces of the
    // first parcel are kept below the new one.
    expect(await order(id)).toMatchObject({
      status: 'shipped',
      shipping: { tracking_no: 'B2', traces: [{ accept_station: '换货商品已发货' }, { accept_station: '商品已发货' }] },
    });
  });

  it('keeps an account while a parcel is under way or a request is open', async () => {
    const { shipped, apply, lin, house, operator } = await mall();
    const id = shipped('bag');
    const remove = () => house.accountDeletions.remove(lin.id);
    // First the parcel blocks the removal, then the open request does, and each error names the
    // number to look for.
    await expect(remove()).rejects.toThrow(new RegExp(`under way, .*: ${id}`));
    await lin.post(`/shop/orders/id/${id}/confirm-receipt`);
    await lin.post('/shop/comment', { order_id: id, rating: 4 });
    const request = (await apply(id)).data.id;
    await expect(remove()).rejects.toThrow(`open: ${request}`);
    operator(`aftersale reject ${request}`);
    await remove();
    // The rating given above disappears together with the account.
    expect(house.shop.reviews.list(1, { limit: 9, offset: 0 }).total).toBe(0);
  });
});

it('shows everybody one rating an order, the newest, with own photos only', async () => {
  const { lin, buy, good, house, guest, learner } = await mall();
  const photo = async (owner = lin.id) => (await house.uploads.keep(owner, PNG)).path;
  const rate = (id: number, rating: number, images: string[] = []) =>
    lin.post('/shop/comment', { order_id: id, rating, content: ' 很好 ', images: images.join(',') });
  const id = buy('coupon');
  const [dropped, kept] = [await photo(), await photo()];

  // Three refusals come first: a rating above five, a photo of another learner, and seven photos
  // where six are allowed.
  expect((await rate(id, 6)).code).toBe(0);
  expect((await rate(id, 5, [await photo(learner().id)])).msg).toBe('图片无效，请重新选择');
  expect((await rate(id, 5, Array<string>(7).fill(kept))).msg).toBe('最多 6 张图片');
  for (const rating of [5, 5]) await rate(buy('coupon'), rating);
  // The same order is rated twice, and the second rating replaces the first. With the two fives
  // that leaves three ratings, and (5 + 5 + 4) / 3 gives 4.7.
  await rate(id, 1, [dropped, kept]);
  await rate(id, 4, [`http://127.0.0.1${kept}`]);

  const { data } = await guest.get<{ list: ShopReview[] }>('/shop/comments', { item_id: good('coupon').id });
  expect(data).toMatchObject({ total: 3, avg: 4.7 });
  // The changed rating leads the list although its order is the oldest. Its text is trimmed, and
  // the full address of the photo is cut down to its path.
  expect(data.list[0]).toMatchObject({ rating: 4, content: '很好', images: [kept] });
  // The photo that the replaced rating alone used is gone from the uploads, while the one used
  // again is kept.
  expect([dropped, kept].map((path) => house.uploads.ownByUrl(lin.id, path)?.path)).toEqual([undefined, kept]);
});

it('lets nobody reach what another learner has in the mall', async () => {
  const { lin, learner, house, buy, shipped, good, apply, saveAddress, operator } = await mall();
  const [waiting, onItsWay, arrived] = [buy('bag'), shipped('bag'), buy('sheet')];
  const [address, request, item] = [saveAddress(), (await apply(onItsWay)).data.id, good('course').id];
  await lin.post('/shop/cartAdd', { item_id: item });
  await lin.post('/shop/favoriteToggle', { item_id: item });
  await lin.post('/shop/couponRedeem', { code: operator('coupon issue course') });
  const lists = [
    '/shop/orders',
    '/shop/addresses',
    '/shop/cart',
    '/shop/coupons',
    '/shop/favorites',
    '/aftersale/lists',
  ];
  // Reads each list as a whole, so that the comparison at the end notices a change in any field.
  const seenByLin = () => Promise.all(lists.map((path) => lin.get(path)));
  const before = await seenByLin();

  const other = learner();
  for (const path of lists) expect((await other.get(path)).data, path).toMatchObject({ list: [] });
  expect((await other.get(`/shop/orders/id/${onItsWay}`)).msg).toBe('订单不存在');
  // The second learner gets an order and an address too. Where a request names one of these, only
  // the other half belongs to somebody else and must cause the refusal.
  const own = customerOf(house, other.id);
  const refused: [string, Record<string, unknown>?][] = [
    [`/shop/orders/id/${waiting}/cancel`],
    [`/shop/orders/id/${onItsWay}/confirm-receipt`],
    ['/shop/remindship', { order_id: waiting }],
    ['/shop/deleteorder', { order_id: arrived }],
    ['/shop/comment', { order_id: arrived, rating: 1 }],
    ['/shop/changeaddress', { order_id: waiting, address_id: own.saveAddress() }],
    ['/shop/changeaddress', { order_id: own.buy('bag'), address_id: address }],
    ['/shop/addressSave', { id: address, name: '别人', phone: '13700000000', detail: '别处' }],
    ['/shop/cartUpdate', { item_id: item, selected: 0 }],
    ['/aftersale/apply', { order_id: arrived, type: 'refund', reason: '其他' }],
    ['/aftersale/cancel', { id: request }],
  ];
  // The answers say that the thing does not exist or that there is none, and do not reveal that it
  // belongs to another learner.
  for (const [path, body] of refused) expect((await other.post(path, body)).msg, path).toMatch(/不存在|没有/);
  // What is gone, or was never there, can be deleted again.
  await other.post('/shop/addressDelete', { id: address });
  // `all` must reach no further than the caller's own cart.
  await other.post('/shop/cartUpdate', { all: 1, selected: 0 });
  await other.post('/shop/cartRemove', { item_ids: String(item) });
  expect(await seenByLin()).toEqual(before);
});
