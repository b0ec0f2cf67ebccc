import type { ShopItem } from '../../../contract/shop';
import { stripHtml } from '../../../contract/stripHtml';
import { mediaUrl } from '../pictures/mediaUrl';
import { type FieldsOf, textIn } from '../records/fields';
import { positiveId } from '../records/positiveId';
import { shopItemColors, shopItemSymbols } from './mallPictures';
import { amountOf, type PriceForm, priceMain } from './prices';

const TEN_THOUSAND = 10_000;
const SUBTITLE_LENGTH = 40;

/** The picture of a good: its cover, or without one a small drawing on a colour. */
export interface GoodsPicture {
  cover: string;
  symbol: string;
  bg: string;
}

type PicturedFields = FieldsOf<Pick<ShopItem, 'cover_image'>>;

/** Pages take turns with four, five or all six of the placeholders. */
export const goodsPicture = (item: PicturedFields, position: number, placeholders: 4 | 5 | 6): GoodsPicture => ({
  cover: coverOf(item),
  symbol: shopItemSymbols[position % placeholders]!,
  bg: shopItemColors[position % placeholders]!,
});

export const coverOf = (item: PicturedFields): string => mediaUrl(textIn(item, 'cover_image'));

export const isOn = (flag: unknown): boolean => flag === 1 || flag === true;

/** What stands before the first heading within the description. */
export const plainDescription = (item: FieldsOf<ShopItem>): string =>
  stripHtml(textIn(item, 'description').split(/(?!^)<h\d/i, 1)[0]!);

export const shortDescription = (item: FieldsOf<ShopItem>): string => plainDescription(item).slice(0, SUBTITLE_LENGTH);

/** The description with the server's own pictures at their full address. */
export const richDescription = (item: FieldsOf<ShopItem>, origin: string): string =>
  textIn(item, 'description').replace(/(?<=src=["'])(?=\/(?:uploads|assets))/g, () => origin);

export const kindTag = (record: FieldsOf<Pick<ShopItem, 'item_type'>>): string =>
  record.item_type === 'physical' ? '实物商品' : '虚拟商品';

export const soldCount = (item: FieldsOf<ShopItem>): number =>
  amountOf(item.sales_display) || amountOf(item.stock_sold);

/** "9999人", "1万人", "1.5万人". */
export function formatCount(count: number, unit: string): string {
  if (count < TEN_THOUSAND) return `${count}${unit}`;
  return `${(count / TEN_THOUSAND).toFixed(count % TEN_THOUSAND === 0 ? 0 : 1)}万${unit}`;
}

/** What every list of goods shows of one. */
export interface GoodsCard extends GoodsPicture {
  id: number;
  title: string;
  priceMain: string;
}

export const readGoodsCard = (item: FieldsOf<ShopItem>, picture: GoodsPicture, form: PriceForm): GoodsCard => ({
  ...picture,
  id: positiveId(item.id),
  title: textIn(item, 'title'),
  priceMain: priceMain(item, form),
});
