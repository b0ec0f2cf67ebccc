/*
 * Pins down the rules for prices, cart totals, counts, descriptions and orders by feeding raw rows
 * to the readers and comparing the finished texts. No call to the server is made. Many rows mix
 * numbers, decimal texts, null and missing fields on purpose, because the outcome depends on which
 * of these arrives.
 */
import { describe, expect, it } from 'vitest';
import { stripHtml } from '../../../contract/stripHtml';
import { cartTotalText, readCartLine } from './cartLine';
import { priceMain, priceOld, productPrices } from './prices';
import { formatCount, richDescription } from './shopItem';
import { amountText, fmtStatus, readOrderCard } from './shopOrder';

describe('prices', () => {
  // The first row shows where the two forms part: "0.00" is a non-empty text, so the storefront
  // takes it, while the detail form turns it into 0 and goes on to the points.
  it.each([
    [{ price: '0.00', point_price: 500 }, '¥0.00', '500积分'],
    [{ price: 0, sale_price: 0, cash_price: '39.90' }, '¥39.90', '¥0'],
    [{ price: 0, point_price: 30000 }, '30,000积分', '30,000积分'],
    [{ price: '19.90', point_price: 800 }, '¥19.90', '¥19.90'],
    [{}, '¥0', '¥0'],
  ])('%j reads %s in the storefront and %s on its page', (item, storefront, detail) => {
    expect([priceMain(item, 'storefront'), priceMain(item, 'detail')]).toEqual([storefront, detail]);
  });

  it('strikes a market price through in the storefront only', () => {
    const item = { original_price: 0, market_price: 59 };
    expect([priceOld(item, 'storefront'), priceOld(item, 'detail')]).toEqual(['¥59', '']);
  });

  // An old price of 0 points falls back to the good's own ¥59. Without a main offer price the
  // whole offer is dropped, its origin_price of 99 too.
  it.each([
    [{ seckill_points: 300, origin_points: 0 }, '300积分', '¥59', true],
    [{ seckill_price: 9.9, seckill_points: 300, origin_points: 1500 }, '¥9.9', '1,500积分', true],
    [{ seckill_price: 0, seckill_points: 0, origin_price: 99 }, '¥49', '¥59', false],
  ])('an offer of %j shows %s for %s', (seckill, main, old, onOffer) => {
    expect(productPrices({ price: 49, original_price: 59, seckill })).toEqual({
      priceMain: main,
      priceOld: old,
      onOffer,
    });
  });

  // In the first cart 10 × 2 gives the cash, so the points of both rows stay out of the total.
  it.each([
    [[{ price: 10, qty: 2, point_price: 900 }, { point_price: 1500 }], '¥20.00'],
    [[{ point_price: 1500, qty: 2 }], '3,000积分'],
    [[], '¥0.00'],
  ])('a cart of %j totals %s', (rows, total) => {
    expect(cartTotalText(rows.map(readCartLine))).toBe(total);
  });
});

it('counts in tens of thousands, with a decimal unless the count is round', () => {
  // 19,999 is not round, so it keeps its decimal and 1.9999 is rounded to "2.0"; 20,000 leaves no
  // remainder and reads "2".
  const counts = [0, 9999, 10_000, 15_000, 19_999, 20_000];
  expect(counts.map((count) => formatCount(count, '人')).join(' ')).toBe('0人 9999人 1万人 1.5万人 2.0万人 2万人');
});

it("makes a line of a description, and leads only the server's own pictures to the media origin", () => {
  expect(stripHtml('<p>听&nbsp;&amp;&nbsp;说</p>\n<p>读写</p> ')).toBe('听 & 说 读写');
  // The third picture keeps its address: its /uploads does not follow the quotation mark directly.
  const description = `<img src="/uploads/a.png"><img src='/assets/b.png'><img src="https://x.example/uploads/c.png">`;
  expect(richDescription({ description }, 'https://m')).toBe(
    `<img src="https://m/uploads/a.png"><img src='https://m/assets/b.png'><img src="https://x.example/uploads/c.png">`,
  );
});

describe('orders', () => {
  // Null and a missing can_cancel differ, and an unknown status is shown under its own name
  // without actions.
  it.each([
    [{ status: 'created' }, '待付款 unpaid cancel'],
    [{ status: 'created', can_cancel: null }, '待付款 unpaid'],
    [{ status: 'paid_points', can_cancel: '1' }, '待发货 unshipped cancel'],
    [{ status: 'paid', can_cancel: 0 }, '待发货 unshipped address remind'],
    [{ status: 'constructor' }, 'constructor other'],
    [{}, '未知 other'],
  ])('%j: %s', (order, shown) => {
    const { text, group, actions } = fmtStatus(order);
    expect([text, group, ...actions].join(' ')).toBe(shown);
  });

  // An order marked as cash shows its cash even at 0, whatever points it carries.
  it.each([
    [{ cash_pay: 0, cash_total: '12.5' }, '¥12.50'],
    [{ cash_pay: '0.00', cash_total: 12, points_pay_total: 1200 }, '1,200积分'],
    [{ pay_type: 'cash', points_total: 5 }, '¥0.00'],
    [{}, '—'],
  ])('%j costs %s', (order, text) => {
    expect(amountText(order)).toBe(text);
  });

  // Position 5 with five placeholders gives 5 % 5 = 0, the first symbol again.
  it('finds the product of an order of several, and begins anew with the sixth tile', () => {
    expect(readOrderCard({ items: [{ product_id: 7 }] }, 5)).toMatchObject({
      productId: 7,
      symbol: '/static/shop/cat-book.png',
      title: '商品',
      qty: 1,
    });
  });
});
