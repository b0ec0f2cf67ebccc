/*
 * Builds the cards of the favourites from raw shop items and names the tabs that sort them. A
 * card's group is worked out from words in its category text and equals one of the tab keys. No
 * card has the group 'all', so that tab can't be filled by comparing groups.
 */
import type { ShopItem } from '../../../../contract/shop';
import { type FieldsOf, textIn } from '../../../utils/records/fields';
import { amountOf } from '../../../utils/shop/prices';
import { formatCount, type GoodsCard, goodsPicture, readGoodsCard } from '../../../utils/shop/shopItem';

export const favoriteTabs = [
  { key: 'all', title: '全部' },
  { key: 'course', title: '课程' },
  { key: 'service', title: '服务' },
  { key: 'goods', title: '商品' },
  { key: 'material', title: '资料' },
] as const;

export interface FavoriteCard extends GoodsCard {
  category: string;
  group: string;
  soldText: string;
  selected: boolean;
  /** Until its star is taken back. */
  faved: boolean;
}

function groupOf(category: string): string {
  // First: 备考资料 is both.
  if (category.includes('资料')) return 'material';
  if (/课程|备考/.test(category)) return 'course';
  // A category that matches none of the words, an empty one included, falls under goods.
  return category.includes('服务') ? 'service' : 'goods';
}

export function readFavoriteCard(item: FieldsOf<ShopItem>, position: number): FavoriteCard {
  const category = textIn(item, 'category');
  const sold = amountOf(item.sales_display);
  return {
    ...readGoodsCard(item, goodsPicture(item, position, 5), 'detail'),
    category,
    group: groupOf(category),
    soldText: sold > 0 ? formatCount(sold, '人已学') : '',
    selected: false,
    faved: true,
  };
}
