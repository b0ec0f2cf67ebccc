/*
 * Drives the learner's cart, addresses and coupons through the server's HTTP routes, each test on
 * a server of its own. Goods, stock and coupon codes are set up directly on the house, while
 * learners act by requests, so the refusal texts checked are those that a client receives. Time
 * moves when a test passes it on the clock. The steps within a test build on each other: later
 * expectations count on what earlier requests left behind.
 */
import { expect, it } from 'vitest';
import type { CartRow, CouponWallet, ShopAddress } from '../../contract/shop';
import { testServer } from '../testing';
import { testAddress, testGood } from './testShop';

it('keeps one line of the cart for each good, within its stock', async () => {
  const { house, learner } = await testServer();
  house.shop.goods.replace([testGood('bag', { stock: 3 }), testGood('cup'), testGood('gone', { stock: 0 })]);
  const lin = learner();
  const add = async (id: number, qty = 1) => (await lin.post('/shop/cartAdd', { item_id: id, qty })).msg;
  const update = async (body: object) => (await lin.post('/shop/cartUpdate', { ...body })).msg;
  const cart = async () => {
    const { list, count } = (await lin.get<{ list: CartRow[]; count: number }>('/shop/cart')).data;
    // The total comes first, then one text for each line, so a single comparison covers count,
    // order, quantity and selection.
    return [count, ...list.map(({ title, qty, selected }) => `${qty} ${title} ${selected}`)];
  };

  expect([await add(1), await add(1, 2), await add(2)]).toEqual(['', '', '']);
  // The bag already has 1 + 2 = 3 pieces in the cart, its whole stock, so one more would make 4
  // and is refused.
  expect([await add(1), await add(3), await add(9)]).toEqual([
    '库存不足，最多 3 件',
    '商品已售罄',
    '商品不存在或已下架',
  ]);
  await update({ item_id: 2, selected: 0 });
  // The count is of pieces, 3 + 1 = 4, and includes the cup although it is no longer selected.
  expect(await cart()).toEqual([4, '1 cup 0', '3 bag 1']);

  house.shop.goods.setStock(1, 0);
  // With stock 0 the line may still go down from 3 to 2, but going back up from 2 to 3 needs stock
  // again.
  expect([await update({ item_id: 1, qty: 2 }), await update({ item_id: 1, qty: 3 })]).toEqual(['', '商品已售罄']);
  await update({ all: 1, selected: 1 });
  expect(await cart()).toEqual([3, '1 cup 1', '2 bag 1']);
  // Good 3 never got into the cart; naming it does no harm.
  await lin.post('/shop/cartRemove', { item_ids: '1,3' });
  expect(await cart()).toEqual([1, '1 cup 1']);
});

it('checks addresses as the form does, and keeps twenty with one default, which comes first', async () => {
  const lin = (await testServer()).learner();
  const save = (differences = {}) => lin.post<{ id: number }>('/shop/addressSave', { ...testAddress, ...differences });
  expect((await save({ name: ' ' })).msg).toBe('请输入收货人');
  expect((await save({ phone: '1380013800' })).msg).toBe('请输入正确手机号');
  expect((await save({ detail: '' })).msg).toBe('请输入详细地址');
  expect((await save({ id: 77 })).msg).toBe('地址不存在或已删除');

  const { id } = (await save()).data;
  // Sent again, since its answer was lost.
  expect((await save()).data).toEqual({ id });
  // Nineteen more make twenty, and each asks to be the default, so each has to take that over from
  // the one before.
  for (let count = 1; count < 20; count += 1) await save({ detail: `${count} 号`, is_default: 1 });
  expect((await save({ detail: '20 号' })).msg).toBe('最多保存 20 个地址');
  // Changing an address still works when twenty are kept, as it adds none. The name is stored
  // without its outer spaces.
  await save({ id, name: ' 王五 ', is_default: 1 });
  const { list } = (await lin.get<{ list: ShopAddress[] }>('/shop/addresses')).data;
  expect(list).toHaveLength(20);
  expect(list.filter((address) => address.is_default)).toEqual([list[0]]);
  expect(list[0]).toMatchObject({ id, name: '王五' });
});

it('turns a code into a coupon once, which expires by the clock', async () => {
  const { house, learner, clock } = await testServer();
  const [lin, wang] = [learner(), learner()];
  const code = house.shop.coupons.issue('course');
  const wallet = async (status: string) => (await lin.get<CouponWallet>('/shop/coupons', { status })).data;

  // These days pass before the code is entered and must not shorten the coupon: it ends 5 + 30 =
  // 35 days after the start.
  clock.pass({ days: 5 });
  expect((await lin.post('/shop/couponRedeem', { code: code.toLowerCase().replaceAll('-', '') })).code).toBe(1);
  // Sent again, since its answer was lost.
  expect((await lin.post('/shop/couponRedeem', { code })).code).toBe(1);
  clock.pass({ minutes: 5 });
  expect((await lin.post('/shop/couponRedeem', { code })).msg).toBe('你已经兑换过这张优惠券');
  expect((await wang.post('/shop/couponRedeem', { code })).msg).toBe('兑换码已被使用');

  // 29 days and 5 minutes after redeeming, the 30 days are not yet over; one day more and they
  // are.
  clock.pass({ days: 29 });
  expect(await wallet('unused')).toMatchObject({
    list: [{ type: 'course', amount: 30, threshold_text: '满199元可用', validity_text: '2027-01-05 到期' }],
  });
  clock.pass({ days: 1 });
  expect(await wallet('unused')).toEqual({ list: [], counts: { unused: 0, used: 0, expired: 1 } });
});

it('stops who guesses codes, also at the right one', async () => {
  const { house, learner } = await testServer();
  const lin = learner();
  // The answers to the guesses don't matter here, only that the valid code after them is refused
  // as well.
  for (let guess = 0; guess < 100; guess += 1) await lin.post('/shop/couponRedeem', { code: `GUESS${guess}` });
  const answer = await lin.post('/shop/couponRedeem', { code: house.shop.coupons.issue('service') });
  expect(answer.msg).toContain('尝试次数过多');
});
