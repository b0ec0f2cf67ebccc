/*
 * Builds the card of one good for the category page. The shared card is spread first, so the
 * fields set after it win. Its cover is kept if there is one, else looked up by title, and is
 * empty if the title is unknown too.
 */
import type { ShopItem } from '../../../../contract/shop';
import type { FieldsOf } from '../../../utils/records/fields';
import { shopCourseCovers } from '../../../utils/shop/mallPictures';
import { priceOld } from '../../../utils/shop/prices';
import {
  formatCount,
  type GoodsCard,
  goodsPicture,
  isOn,
  plainDescription,
  readGoodsCard,
  soldCount,
} from '../../../utils/shop/shopItem';

export interface CategoryCard extends GoodsCard {
  subtitle: string;
  priceOld: string;
  /** Empty while nothing was sold. */
  soldText: string;
  /** The upper left corner has room for one. */
  badge: '会员专享' | '推荐' | '热门' | undefined;
  isLive: boolean;
}

/**
 * There is room for one badge: members only comes before the tags, and "推荐" before "热门" whatever
 * their order in the list. Tags that are not an array count as none.
 */
export function parseItem(item: FieldsOf<ShopItem>, at: number): CategoryCard {
  const card = readGoodsCard(item, goodsPicture(item, at, 6), 'storefront');
  const courseTags: unknown[] = Array.isArray(item.badge_tags) ? item.badge_tags : [];
  const sold = soldCount(item);
  return {
    ...card,
    cover: card.cover || (shopCourseCovers.get(card.title) ?? ''),
    subtitle: plainDescription(item),
    priceOld: priceOld(item, 'storefront'),
    soldText: sold > 0 ? `已有 ${formatCount(sold, '人')}学习` : '',
    badge: isOn(item.is_vip_only) ? '会员专享' : (['推荐', '热门'] as const).find((tag) => courseTags.includes(tag)),
    isLive: courseTags.includes('直播'),
  };
}
