import type { SeckillPrice, ShopItem, ShopItemDetail } from '../../../contract/shop';
import { type FieldsOf, recordOf } from '../records/fields';
import { grouped } from '../text/grouped';

/** Amounts arrive as numbers or as decimal texts. */
export const amountOf = (value: unknown): number => Number(value) || 0;

export const groupedNumber = (value: unknown): string => grouped(amountOf(value));

export const pointsText = (points: unknown): string => `${groupedNumber(points)}积分`;

/** For sums that the app works out; a price of the server is shown as it came. */
export const yuanText = (yuan: number): string => `¥${yuan.toFixed(2)}`;

const firstSet = (...values: unknown[]): string => {
  const value = values.find(Boolean);
  return value ? `¥${String(value)}` : '';
};

const cashAboveZero = (value: unknown): string => (amountOf(value) > 0 ? `¥${String(value)}` : '');

const pointsAboveZero = (value: unknown): string => (amountOf(value) > 0 ? pointsText(value) : '');

/** The storefront takes any cash price that is there, the text "0.00" too; the detail form only a `price` above 0. */
export type PriceForm = 'storefront' | 'detail';

type PriceFields = FieldsOf<
  Pick<ShopItem, 'price' | 'original_price' | 'point_price'>,
  'sale_price' | 'cash_price' | 'market_price'
>;

export function priceMain(item: PriceFields, form: PriceForm): string {
  const cash =
    form === 'storefront' ? firstSet(item.price, item.sale_price, item.cash_price) : cashAboveZero(item.price);
  return cash || (item.point_price ? pointsText(item.point_price) : '¥0');
}

/** The price that is struck through; empty for none. */
export const priceOld = (item: PriceFields, form: PriceForm): string =>
  form === 'storefront' ? firstSet(item.original_price, item.market_price) : cashAboveZero(item.original_price);

export interface Prices {
  priceMain: string;
  priceOld: string;
}

export const seckillPrices = (offer: FieldsOf<SeckillPrice>): Prices => ({
  priceMain: cashAboveZero(offer.seckill_price) || pointsAboveZero(offer.seckill_points),
  priceOld: cashAboveZero(offer.origin_price) || pointsAboveZero(offer.origin_points),
});

/** On the product page an offer that runs takes the place of the good's own prices. */
export function productPrices(item: PriceFields & FieldsOf<ShopItemDetail['item']>): Prices & { onOffer: boolean } {
  const offer = seckillPrices(recordOf<SeckillPrice>(item.seckill));
  const ownOld = priceOld(item, 'detail');
  if (!offer.priceMain) return { priceMain: priceMain(item, 'detail'), priceOld: ownOld, onOffer: false };
  return { priceMain: offer.priceMain, priceOld: offer.priceOld || ownOld, onOffer: true };
}
