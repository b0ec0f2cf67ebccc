/*
 * Turns the server's order rows into cards: the look of the status, the actions on offer, the
 * amount in cash or points, and the product to open. A table keyed by status supplies the look,
 * and fmtStatus then narrows its actions for the single order. readOrderCard puts the pieces
 * together, and quantityOf serves the cart lines as well.
 */
import type { ShopOrder } from '../../../contract/shop';
import { type FieldsOf, recordsOf, textIn } from '../records/fields';
import { positiveId } from '../records/positiveId';
import { amountOf, pointsText, yuanText } from './prices';
import { type GoodsPicture, goodsPicture, kindTag } from './shopItem';

export const orderActions = {
  cancel: { label: '取消订单', primary: false },
  address: { label: '修改地址', primary: false },
  remind: { label: '提醒发货', primary: true },
  logistics: { label: '查看物流', primary: false },
  confirm: { label: '确认收货', primary: true },
  delete: { label: '删除订单', primary: false },
  rate: { label: '去评价', primary: true },
} as const;

export type OrderAction = keyof typeof orderActions;

interface StatusLook {
  text: string;
  color: string;
  group: 'unpaid' | 'unshipped' | 'shipping' | 'unrated' | 'cancelled' | 'other';
  actions: readonly OrderAction[];
}

const DUE = '#f4381f';
const UNDER_WAY = '#ea580c';
const ARRIVED = '#16a34a';
const OVER = '#9ca3af';

/**
 * A Map and not a plain object, since the key comes from the server: the status "constructor"
 * would find an inherited member on an object, but misses here and gets the fallback look.
 */
const orderStatusTable: ReadonlyMap<string, StatusLook> = new Map<string, StatusLook>([
  ['created', { text: '待付款', color: DUE, group: 'unpaid', actions: ['cancel'] }],
  ['paying_cash', { text: '待支付运费', color: DUE, group: 'unpaid', actions: [] }],
  ['paid_points', { text: '待发货', color: UNDER_WAY, group: 'unshipped', actions: ['cancel'] }],
  ['paid', { text: '待发货', color: UNDER_WAY, group: 'unshipped', actions: ['address', 'remind'] }],
  ['fulfillment', { text: '待履约', color: UNDER_WAY, group: 'unshipped', actions: ['cancel'] }],
  ['shipped', { text: '待收货', color: UNDER_WAY, group: 'shipping', actions: ['logistics', 'confirm'] }],
  ['delivered', { text: '已完成', color: ARRIVED, group: 'unrated', actions: ['delete', 'rate'] }],
  ['received', { text: '待评价', color: ARRIVED, group: 'unrated', actions: ['delete', 'rate'] }],
  ['completed', { text: '已完成', color: ARRIVED, group: 'unrated', actions: ['delete', 'rate'] }],
  ['cancelled', { text: '已取消', color: OVER, group: 'cancelled', actions: ['delete'] }],
]);

type ProductFields = FieldsOf<Pick<ShopOrder, 'item_id'>, 'product_id'>;

/** Orders paid in cash have their own amounts, and those of several goods name them in `items`. */
type OrderFields = FieldsOf<
  ShopOrder,
  'product_id' | 'items' | 'pay_type' | 'cash_pay' | 'cash_total' | 'cash_pay_fen' | 'points_pay_total'
>;

export function fmtStatus(order: OrderFields): StatusLook {
  const status = textIn(order, 'status');
  const look = orderStatusTable.get(status) ?? { text: status || '未知', color: OVER, group: 'other', actions: [] };
  // A missing can_cancel leaves the table's choice as it is. Null counts as 0 and takes "cancel"
  // away, while 1 and "1" keep it.
  const canCancel = order.can_cancel === undefined || Number(order.can_cancel) === 1;
  // A new object with a new array, so that narrowing one order leaves the shared table entry
  // whole.
  return { ...look, actions: look.actions.filter((action) => action !== 'cancel' || canCancel) };
}

export function amountText(order: OrderFields): string {
  // The choice falls before the text becomes a number: a cash_pay of 0 gives way to a cash_total
  // of "12.5", but the text "0.00" is truthy and wins, so cash is 0 and the points are shown.
  const cash = amountOf(order.cash_pay || order.cash_total);
  if (cash > 0 || order.pay_type === 'cash') return yuanText(cash);
  const points = amountOf(order.points_total || order.points_pay_total);
  return points > 0 ? pointsText(points) : '—';
}

/**
 * The default covers an order whose `items` has no first row.
 */
const productIn = (record: ProductFields = {}): number => positiveId(record.item_id) || positiveId(record.product_id);

/**
 * A missing, unreadable or zero quantity counts as one piece.
 */
export const quantityOf = (record: FieldsOf<Pick<ShopOrder, 'qty'>>): number => amountOf(record.qty) || 1;

export interface OrderCard extends GoodsPicture {
  id: number;
  /** 0 for an order without a product page. */
  productId: number;
  title: string;
  qty: number;
  tag: string;
  amountText: string;
  status: StatusLook;
  subNote: string;
  /** Whether paying it needs a channel. */
  owesCash: boolean;
}

export const readOrderCard = (order: OrderFields, position: number): OrderCard => ({
  ...goodsPicture(order, position, 5),
  id: positiveId(order.id),
  productId: productIn(order) || productIn(recordsOf<ProductFields>(order.items)[0]),
  title: textIn(order, 'item_title_snapshot') || '商品',
  qty: quantityOf(order),
  tag: kindTag(order),
  amountText: amountText(order),
  status: fmtStatus(order),
  subNote: order.status === 'shipped' ? '确认前请核对收货' : '',
  owesCash: order.cash_pay_fen === undefined || amountOf(order.cash_pay_fen) > 0,
});
