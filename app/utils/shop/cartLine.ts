/*
 * Turns raw cart rows into the lines that a cart shows, and sums such lines into one total text.
 * The amounts become plain numbers on reading, so the sums never meet the server's decimal texts.
 * The total is cash or points, not both.
 */
import type { CartRow } from '../../../contract/shop';
import { type FieldsOf, textIn } from '../records/fields';
import { positiveId } from '../records/positiveId';
import { amountOf, pointsText, priceMain, yuanText } from './prices';
import { type GoodsPicture, goodsPicture, kindTag } from './shopItem';
import { quantityOf } from './shopOrder';

export interface CartLine extends GoodsPicture {
  id: number;
  itemId: number;
  title: string;
  tag: string;
  isShipped: boolean;
  price: number;
  points: number;
  priceText: string;
  qty: number;
  selected: boolean;
  /** 0 sets no limit. */
  stock: number;
}

export function readCartLine(row: FieldsOf<CartRow>, position: number): CartLine {
  // A missing or unreadable amount becomes 0 here, so one bad row cannot turn the whole total into
  // NaN.
  const [price, points] = [amountOf(row.price), amountOf(row.point_price)];
  return {
    ...goodsPicture(row, position, 5),
    id: positiveId(row.id),
    itemId: positiveId(row.item_id),
    title: textIn(row, 'title'),
    tag: kindTag(row),
    isShipped: row.item_type === 'physical',
    price,
    points,
    priceText: priceMain({ price, point_price: points }, 'detail'),
    qty: quantityOf(row),
    selected: Boolean(amountOf(row.selected)),
    stock: amountOf(row.stock_available),
  };
}

export const cashTotalOf = (lines: readonly Pick<CartLine, 'price' | 'qty'>[]): number =>
  lines.reduce((sum, { price, qty }) => sum + price * qty, 0);

/** Points are totalled only where no cash is. */
export function cartTotalText(lines: readonly CartLine[]): string {
  const cash = cashTotalOf(lines);
  const points = lines.reduce((sum, line) => sum + line.points * line.qty, 0);
  // An empty cart fails the points test and reads "¥0.00"; 1500 points twice without cash read
  // "3,000积分".
  return cash === 0 && points > 0 ? pointsText(points) : yuanText(cash);
}
