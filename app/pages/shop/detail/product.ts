/*
 * Turns what the server says about one shop item and its reviews into plain values that a page can
 * show. readProduct and readReviews don't depend on each other; both run loosely typed fields
 * through the text, amount and id readers, so odd input is dealt with here and not in the page.
 * Product is derived from what readProduct returns, so a field added there changes the type as
 * well.
 */
import type { ShopItem, ShopReview, ShopReviews } from '../../../../contract/shop';
import { mediaOrigin } from '../../../config';
import { mediaUrl } from '../../../utils/pictures/mediaUrl';
import { type FieldsOf, recordOf, recordsOf, textIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { giftPicture } from '../../../utils/shop/mallPictures';
import { amountOf, productPrices } from '../../../utils/shop/prices';
import { coverOf, formatCount, richDescription, shortDescription, soldCount } from '../../../utils/shop/shopItem';

export function readProduct(item: FieldsOf<ShopItem>) {
  // Without a cash price above 0 an item gets neither 支持积分抵扣 nor 7天无理由退, whatever its other fields
  // hold.
  const hasCashPrice = amountOf(item.price) > 0;
  const isVirtual = Boolean(item.is_virtual);
  // The keys are the labels themselves, listed in this order: a virtual item for everyone with
  // both prices yields just 支持积分抵扣.
  const promos = {
    支持积分抵扣: hasCashPrice && amountOf(item.point_price) > 0,
    会员专属: Boolean(item.is_vip_only),
    '7天无理由退': hasCashPrice && !isVirtual,
  };
  return {
    ...productPrices(item),
    picture: giftPicture(coverOf(item)),
    title: textIn(item, 'title'),
    subtitle: shortDescription(item),
    description: richDescription(item, mediaOrigin),
    soldText: formatCount(soldCount(item), '件'),
    stock: textIn(item, 'stock_available'),
    promos: Object.entries(promos).flatMap(([promo, holds]) => (holds ? [promo] : [])),
    promise: isVirtual ? '虚拟商品·即买即得' : '正品保障·极速发货',
    hasCashPrice,
    isExchangeable: Boolean(item.is_exchangeable),
  };
}

export type Product = ReturnType<typeof readProduct>;

export interface Reviews {
  list: ShopReview[];
  total: number;
  /** As the server writes it; empty while there is none. */
  average: string;
}

const readReview = (row: FieldsOf<ShopReview>): ShopReview => ({
  id: positiveId(row.id),
  nickname: textIn(row, 'nickname'),
  avatar: mediaUrl(textIn(row, 'avatar')),
  avatar_frame_url: mediaUrl(textIn(row, 'avatar_frame_url')),
  rating: amountOf(row.rating),
  content: textIn(row, 'content'),
  images: Array.isArray(row.images) ? row.images.map((image) => mediaUrl(String(image))) : [],
});

export function readReviews(data: unknown): Reviews {
  const answer = recordOf<ShopReviews>(data);
  return {
    list: recordsOf(answer.list).map(readReview),
    total: amountOf(answer.total),
    average: amountOf(answer.avg) > 0 ? textIn(answer, 'avg') : '',
  };
}
