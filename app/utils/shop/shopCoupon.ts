/*
 * Reads a coupon row into a full ShopCoupon: the amount and threshold become numbers, 0 when
 * unreadable, while the server's ready-made texts are taken over without being worked out here.
 */
import type { ShopCoupon } from '../../../contract/shop';
import { type FieldsOf, textIn } from '../records/fields';
import { positiveId } from '../records/positiveId';
import { amountOf } from './prices';

export const readCoupon = (row: FieldsOf<ShopCoupon>): ShopCoupon => ({
  id: positiveId(row.id),
  type: textIn(row, 'type'),
  amount: amountOf(row.amount),
  threshold: amountOf(row.threshold),
  threshold_text: textIn(row, 'threshold_text'),
  title: textIn(row, 'title'),
  scope_text: textIn(row, 'scope_text'),
  validity_text: textIn(row, 'validity_text'),
  status: textIn(row, 'status'),
});
