/*
 * Turns shop records into the tiles of the points store and sorts them under its tabs. Whether a
 * good can be had is taken from the detail page's reader, so that list and detail agree on it.
 */
import type { ShopItem } from '../../../../contract/shop';
import { readExchangeItem } from '../store-detail/exchange';
import { type FieldsOf, textIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { amountOf } from '../../../utils/shop/prices';
import { coverOf, type GoodsPicture, isOn, shortDescription } from '../../../utils/shop/shopItem';

/**
 * The title doubles as the key, and isInCategory compares that same word, so renaming a tab
 * changes what it lists.
 */
export const pointsStoreCategories = ['全部', '装饰', '会员', '内容'].map((name) => ({ key: name, title: name }));

/**
 * A category that is not listed here gets the gift picture on grey.
 */
const pointsStoreCategoryPictures = new Map([
  ['vip', { symbol: '/static/shop/cat-vip.png', bg: '#fefce8' }],
  ['study', { symbol: '/static/shop/cat-book.png', bg: '#eff6ff' }],
  ['gift', { symbol: '/static/shop/gift.png', bg: '#fff7ed' }],
  ['coupon', { symbol: '/static/shop/mine-coupons.png', bg: '#fdf2f8' }],
]);

export interface PointsStoreProduct extends GoodsPicture {
  id: number;
  title: string;
  subtitle: string;
  points: number;
  category: string;
  isVipOnly: boolean;
  /** Why nobody can have it now; empty for the others. */
  closed: string;
}

/**
 * 不可兑换 outranks 已售罄. Only a stock known to be 0 closes a good; an unknown one leaves it open.
 */
export function readStoreProduct(item: FieldsOf<ShopItem>): PointsStoreProduct {
  const category = textIn(item, 'category');
  const { isExchangeable, stock } = readExchangeItem(item);
  return {
    ...(pointsStoreCategoryPictures.get(category) ?? { symbol: '/static/shop/gift.png', bg: '#f3f4f6' }),
    cover: coverOf(item),
    id: positiveId(item.id),
    title: textIn(item, 'title'),
    subtitle: shortDescription(item),
    points: amountOf(item.point_price),
    category,
    isVipOnly: isOn(item.is_vip_only),
    closed: isExchangeable ? (stock === 0 ? '已售罄' : '') : '不可兑换',
  };
}

/**
 * A good can stand under two tabs: one in 装饰 that is for VIPs only also appears under 会员.
 */
export const isInCategory = ({ category, isVipOnly }: PointsStoreProduct, name: string): boolean =>
  name === '全部' || name === category || (name === '会员' && (isVipOnly || category === 'vip'));
