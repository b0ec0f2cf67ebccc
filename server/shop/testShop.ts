import type { ShopItem } from '../../contract/shop';
import type { House } from '../house';
import type { GoodsSource } from './goodsFile';

export const testAddress = {
  name: '林小满',
  phone: '13800138000',
  region: '浙江省 杭州市 西湖区',
  detail: '文三路 18 号',
};

export const parcelAddress = { consignee: testAddress.name, mobile: testAddress.phone, detail: testAddress.detail };

/** A shipped good for 100 points, unless told otherwise. */
export const testGood = (name: string, differences: Partial<GoodsSource> = {}): GoodsSource => ({
  name,
  title: name,
  description: '<p>好物</p>',
  category: '周边',
  type: 'physical',
  cover: '',
  priceFen: 0,
  originalPriceFen: 0,
  points: 100,
  badges: [],
  membersOnly: false,
  stock: 5,
  listedOn: '2026-11-01',
  gives: null,
  ...differences,
});

/** What a learner does in the mall, without the ways there. Goods are named as their files are. */
export function customerOf({ shop, points }: House, userId: number) {
  let gifts = 0;
  const good = (name: string): ShopItem => shop.goods.get(shop.goods.idOf(name)!);
  const earn = (change: number): void =>
    void points.book(userId, { bizType: 'admin_manual_recharge', cause: `test ${++gifts}`, change });
  /** With points that are earned for it. Answers with the order. */
  const buy = (name: string): number => {
    earn(good(name).point_price);
    return shop.purchases.redeem(userId, { item_id: good(name).id, ...parcelAddress }).order_id;
  };
  const accepted = (name: string): number => {
    const id = buy(name);
    shop.orders.accept(id);
    return id;
  };
  const shipped = (name: string): number => {
    const id = accepted(name);
    shop.orders.ship(id, { company: '示例快递', trackingNumber: 'YT1234567890' });
    return id;
  };
  return {
    good,
    earn,
    buy,
    accepted,
    shipped,
    balance: (): number => points.balance(userId),
    saveAddress: (differences = {}): number =>
      shop.addresses.save(userId, { id: 0, is_default: 0, ...testAddress, ...differences }),
  };
}
