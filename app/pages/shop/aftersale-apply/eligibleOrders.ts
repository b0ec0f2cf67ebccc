/*
 * Loads the orders that can be chosen for an after-sales request. It asks for one page of 50,
 * keeps those whose status allows it and reduces each to an id, a title and a note. The filter
 * runs after the request, so fewer than 50 or none may remain.
 */
import { aftersaleOrderStatuses, type ShopOrder } from '../../../../contract/shop';
import { requireListResponse } from '../../../api/request/loadError';
import { shopApi } from '../../../api/shopApi';
import { type FieldsOf, recordsOf, textIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { amountOf } from '../../../utils/shop/prices';
import { fmtStatus, quantityOf } from '../../../utils/shop/shopOrder';

const NEWEST_ORDERS = 50;

export interface EligibleOrder {
  id: number;
  title: string;
  /** Its state and size. */
  note: string;
}

function readOrder(order: FieldsOf<ShopOrder, 'item_count' | 'total_qty' | 'itemTitle'>): EligibleOrder {
  const id = positiveId(order.id);
  const goods = amountOf(order.item_count);
  // Three kinds of goods give "共3件". For one kind the pieces count, so a total_qty of 2 gives
  // "x2", and without a total quantityOf decides.
  const size = goods > 1 ? `共${goods}件` : `x${amountOf(order.total_qty) || quantityOf(order)}`;
  const title = textIn(order, 'item_title_snapshot', 'itemTitle') || `订单 #${id}`;
  return { id, title, note: `${fmtStatus(order).text} · ${size}` };
}

export async function loadEligibleOrders(): Promise<EligibleOrder[]> {
  const orders = recordsOf<ShopOrder>(requireListResponse(await shopApi.getShopOrders(1, NEWEST_ORDERS)));
  return orders.filter((order) => aftersaleOrderStatuses.includes(textIn(order, 'status'))).map(readOrder);
}
