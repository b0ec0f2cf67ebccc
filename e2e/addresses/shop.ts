/*
 * Furnishes the mall for a learner: orders in several states, requests after the sale, a cart,
 * favourites, coupons and an address. The learner's own steps mostly go through the API, and what
 * a shopkeeper does is done in the house. One helper prepares it all for the list pages, while
 * pages on a single item or order only make what they need.
 */
import type { RedeemOrderResult } from '../../contract/shop';
import type { Learner } from '../kit/install';
import type { Addresses } from './address';

/**
 * Goods are looked up by name, so the queries hold no fixed ids; the name must exist in the house.
 */
const idOf = ({ install }: Learner, name: string): number => install.house.shop.goods.idOf(name)!;

const home = {
  name: '林小满',
  phone: '13800138000',
  region: '浙江省 杭州市 西湖区',
  detail: '文三路 18 号 2 幢 501 室',
};

async function buy(learner: Learner, name: string): Promise<number> {
  // Credits 1500 points before each order, so that a new learner can pay for it. The cause is the
  // name of the item.
  learner.install.house.points.book(learner.id, { bizType: 'admin_manual_recharge', cause: name, change: 1500 });
  const body = { item_id: idOf(learner, name), consignee: home.name, mobile: home.phone, detail: home.detail };
  return (await learner.post<RedeemOrderResult>('/shop/orders/redeem', body)).order_id;
}

/** A learner with something in every list of the mall. */
async function customer(learner: Learner): Promise<string> {
  const { orders, coupons, aftersale } = learner.install.house.shop;
  // The elements are awaited from left to right, so the sheet is ordered before the notebook.
  const [sheet, shipped] = [await buy(learner, 'sheet-counters'), await buy(learner, 'word-notebook')];
  await buy(learner, 'kana-cards');
  // Accepted first and then shipped, while the kana cards stay as they were ordered; the order
  // list thus shows different states.
  orders.accept(shipped);
  orders.ship(shipped, { company: '示例快递', trackingNumber: 'YT1234567890' });
  const request = { order_id: sheet, type: 'refund', reason: '不想要了', description: '换错了资料。' } as const;
  // The first request is decided at once and the second is left undecided, so the records show a
  // closed and an open case.
  aftersale.decide(aftersale.apply(learner.id, request), 'rejected', '资料已经发出，无法收回。');
  aftersale.apply(learner.id, { order_id: shipped, type: 'exchange', reason: '发错货', description: '' });
  for (const name of ['course-n2', 'answer-sheets', 'canvas-bag']) {
    await learner.post('/shop/cartAdd', { item_id: idOf(learner, name) });
    // This call toggles: it marks the item for a new learner and would unmark it if repeated.
    await learner.post('/shop/favoriteToggle', { item_id: idOf(learner, name) });
  }
  // Each coupon is issued first, and what that yields is redeemed for the learner, one of each of
  // the three types.
  for (const type of ['course', 'service', 'universal'] as const) coupons.redeem(learner.id, coupons.issue(type));
  await learner.post('/shop/addressSave', { ...home, is_default: 1 });
  return '';
}

export default {
  'pages/shop/mine': customer,
  'pages/shop/orders': customer,
  'pages/shop/cart': customer,
  'pages/shop/favorites': customer,
  'pages/shop/coupons': customer,
  'pages/shop/address': customer,
  'pages/shop/aftersale-apply': customer,
  'pages/shop/aftersale-records': customer,
  'pages/profile/store': customer,
  'pages/shop/checkout': (learner) => customer(learner).then(() => 'from=cart'),
  'pages/shop/address-edit': async (learner) =>
    `id=${(await learner.post<{ id: number }>('/shop/addressSave', home)).id}`,
  'pages/shop/rate': async (learner) => `order_id=${await buy(learner, 'sheet-particles')}`,
  'pages/shop/category': `name=${encodeURIComponent('热门课程')}&category=${encodeURIComponent('课程')}`,
  'pages/shop/detail': (learner) => `id=${idOf(learner, 'n3-word-book')}`,
  'pages/profile/store-detail': (learner) => `id=${idOf(learner, 'frame-koi')}`,
  async 'pages/shop/service'(learner) {
    const { id } = await learner.post<{ id: number }>('/support/send', {
      content: '卡片什么时候发货？',
      request_id: 'first',
    });
    // Needs the id of the message just sent, so the question always comes before its answer.
    learner.install.house.support.answer(id, '明天上午寄出，发货后会通知你。');
    return '';
  },
} satisfies Addresses;
