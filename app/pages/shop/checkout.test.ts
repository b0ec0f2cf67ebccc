// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { lastToast } from '../../testing/openApp';
import type Checkout from './checkout.vue';
import { checkoutAmounts, readCheckoutConfig } from './checkout/amounts';
import type Orders from './orders.vue';
import { newCustomer } from './testing';

// 100 points are worth 1 yuan, and the ratio applies to the goods before the coupon. So 3000
// points take 30 from the remaining 90, while 9000 are held to 50 and leave 40. A coupon above the
// price leaves 0, and without a ratio no points are used.
it.each([
  { goods: 100, coupon: 10, config: { max_deduct_ratio: 0.5, balance: 3000 }, pay: 60 },
  { goods: 100, coupon: 10, config: { max_deduct_ratio: 0.5, balance: 9000 }, pay: 40 },
  { goods: 15, coupon: 20, config: { max_deduct_ratio: 0.5, balance: 3000 }, pay: 0 },
  { goods: 100, coupon: 0, config: { balance: 3000 }, pay: 100 },
])('leaves $pay of $goods to pay with a coupon of $coupon and $config', ({ goods, coupon, config, pay }) => {
  expect(checkoutAmounts(goods, coupon, readCheckoutConfig(config), true).payAmount).toBe(pay);
});

it('works out the cash goods of the cart with the coupons that they reach, and orders nothing', async () => {
  const { app, shop, good, earn, saveAddress } = await newCustomer();
  const { id } = app.learner;
  earn(500);
  // The default address is saved first and another after it, so the page has to choose by the mark
  // and not by the newest.
  saveAddress({ name: '默认的', is_default: 1 });
  saveAddress();
  for (const name of ['n3-word-book', 'kana-cards']) shop.cart.add(id, good(name).id, 2);
  // The course coupon needs 199 yuan and the goods come to 79.60, so only the universal one can be
  // used.
  for (const type of ['course', 'universal'] as const) shop.coupons.redeem(id, shop.coupons.issue(type));
  await app.open('/pages/shop/checkout?from=cart');
  for (const name of ['1张可用', '通用优惠券', '积分抵扣', '提交订单']) await app.tap(name);
  // Two books make 79.60. The coupon takes 10 and the 500 points take 5, which leaves 64.60. The
  // cards cost points and are left out.
  expect(app.text()).toMatch(/默认的.*商品金额 ?¥79\.60.*-¥10\.00.*-¥5\.00.*实付 ¥64\.60/);
  expect(app.text()).not.toContain('随身卡片');
  expect([lastToast(app), shop.orders.underWay()]).toEqual(['现金结算暂未开放', []]);
});

// "nothing" is the text for a known empty answer. It must not appear after a failed request, as it
// would tell the learner something that nobody has said.
it.each([
  { path: '/shop/coupons', nothing: '无可用', found: '1张可用' },
  { path: '/shop/addresses', nothing: '选择收货地址', found: '林小满' },
  { path: '/shop/checkoutConfig', nothing: '最多抵', found: '可用 500 积分' },
])('does not take what $path failed to tell for nothing, and asks again', async ({ path, nothing, found }) => {
  const { app, shop, good, earn, saveAddress } = await newCustomer();
  earn(500);
  saveAddress({ name: '林小满' });
  shop.coupons.redeem(app.learner.id, shop.coupons.issue('universal'));
  app.network.fail(path);
  await app.open(`/pages/shop/checkout?item_id=${good('n3-word-book').id}&qty=2`);
  expect(app.text()).not.toContain(nothing);
  await app.tap('加载失败，点击重试');
  expect(app.text()).toContain(found);
});

const payload = { order_string: 'signed' };
const pays = async (): Promise<void> => {};
/**
 * Stands for a learner who closes the wallet: the payment rejects.
 */
const givesUp = () => Promise.reject(new Error('cancel'));

// "handed" is what reaches the wallet: Alipay gets the bare order string, WeChat the whole
// payload. An order that is already paid needs no wallet, and cancelling at the choice of channel
// counts as unpaid.
it.each([
  { channel: '微信支付', answer: undefined, wallet: pays, toast: '支付发起失败', tab: 'unpaid', handed: [] },
  { channel: '微信支付', answer: { paid: true }, wallet: pays, toast: '支付成功', tab: 'all', handed: [] },
  { channel: '取消', answer: { paid: true }, wallet: pays, toast: undefined, tab: 'unpaid', handed: [] },
  {
    channel: '微信支付',
    answer: { pay_payload: payload },
    wallet: undefined,
    toast: '支付未完成',
    tab: 'unpaid',
    handed: [],
  },
  {
    channel: '支付宝',
    answer: { pay_payload: payload },
    wallet: pays,
    toast: '支付成功',
    tab: 'all',
    handed: ['alipay', 'signed'],
  },
  {
    channel: '微信支付',
    answer: { pay_payload: payload },
    wallet: givesUp,
    toast: '支付未完成',
    tab: 'unpaid',
    handed: ['wxpay', payload],
  },
])('a payment by $channel, answered $answer, ends with $toast', async ({ channel, answer, wallet, ...end }) => {
  const { app } = await newCustomer();
  if (answer) app.phone.answer('/shop/payorder', answer);
  await app.open('/pages/shop/checkout?from=cart');
  const handed: unknown[] = [];
  // Without a native wallet a payload cannot be used, and the payment ends as not completed.
  if (wallet) {
    app.phone.platform.native = {
      os: 'iOS',
      requestPayment({ provider, orderInfo }) {
        handed.push(provider, orderInfo);
        return wallet();
      },
    };
  }
  // Not awaited, because the payment waits for the channel that is tapped only two lines below.
  // Awaiting it here would hang the test.
  void app.state<InstanceType<typeof Checkout>>().startPay(7, 12.5);
  await app.settle();
  await app.tap(channel);
  expect([lastToast(app), handed]).toEqual([end.toast, end.handed]);
  expect(app.address()).toBe(`/pages/shop/orders?tab=${end.tab}&from=pay`);
  // Going back from the orders after a payment leads to the shop's home and not to the checkout
  // that is done.
  await app.tap('返回');
  expect(app.address()).toBe('/pages/shop/home');
});

it('says in a dialog of the orders that the server would not begin a payment', async () => {
  const { app, buy } = await newCustomer();
  buy('kana-cards');
  await app.open('/pages/shop/orders');
  const page = app.state<InstanceType<typeof Orders>>();
  // Left running for the same reason: it continues only once a channel is tapped.
  void page.onAction('pay', page.orders.rows[0]!);
  await app.settle();
  await app.tap('支付宝');
  // Here the failure is part of the page's text, where the checkout tells it in a toast.
  expect(app.text()).toContain('支付发起失败');
});
