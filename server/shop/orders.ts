/*
 * Keeps the mall's orders in shop_order and moves them from paid_points over paid and shipped to
 * received, or to cancelled. Changes by a learner run through #learnersStep and those by the
 * operator through #operatorsStep: both open a transaction, read the order in it and pass it to a
 * step that checks and writes. setStatus, refund and send open no transaction themselves, so
 * whoever calls them must already be in one. Learners are turned down with a Refusal, the operator
 * with a plain Error. What the app sees of an order is made by shown.
 */
import { getChinaMinute } from '../../contract/businessDate';
import type { ItemType, OrderStatus, ShopAddress, ShopOrder, ShopOrderDetail } from '../../contract/shop';
import { businessDay, seconds } from '../clock';
import { type Db, inTransaction } from '../database/database';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';
import type { Goods } from './goods';
import type { Neighbours } from './neighbours';

export interface Order {
  id: number;
  user_id: number;
  item_id: number;
  status: OrderStatus;
  title: string;
  item_type: ItemType;
  points: number;
  frame: string | null;
  consignee: string;
  mobile: string;
  address: string;
  /** Both are null until it is shipped. */
  ship_company: string | null;
  tracking_no: string | null;
  reminders: number;
  createtime: number;
}

export interface Parcel {
  company: string;
  trackingNumber: string;
}

/**
 * In these statuses a learner may hide or rate the order, and a repeated confirmation of receipt
 * passes without effect.
 */
export const arrivedStatuses: readonly OrderStatus[] = ['delivered', 'received', 'completed'];
/**
 * The learner can still change the address or send a reminder in both, but can cancel only in
 * paid_points, before the operator has accepted.
 */
const unshippedStatuses: readonly OrderStatus[] = ['paid_points', 'paid'];

const statusesUnderWay: readonly OrderStatus[] = [...unshippedStatuses, 'shipped'];

/**
 * Reads status IN ('paid_points','paid','shipped'), since join() without an argument puts commas
 * between the quoted names.
 */
const UNDER_WAY = `status IN (${statusesUnderWay.map((status) => `'${status}'`).join()})`;

/** With the picture that its good has today, which may have left the mall. */
interface PicturedOrder extends Order {
  cover_image: string;
}

/**
 * The picture comes from a subquery and not from a join: an order whose good has no row stays in
 * the result, and the callers can append conditions on a bare id without making it ambiguous.
 */
const PICTURED_ORDERS =
  'SELECT shop_order.*, (SELECT cover_image FROM shop_item WHERE id = item_id) AS cover_image FROM shop_order';

/**
 * can_cancel has to follow the rule in cancel, or the app would offer a button that is refused.
 * The quantity is fixed because a purchase takes exactly one piece.
 */
const shown = (order: PicturedOrder): ShopOrder => ({
  id: order.id,
  status: order.status,
  item_id: order.item_id,
  item_title_snapshot: order.title,
  cover_image: order.cover_image,
  item_type: order.item_type,
  qty: 1,
  points_total: order.points,
  can_cancel: order.status === 'paid_points' ? 1 : 0,
  createtime: order.createtime,
});

/**
 * An order from its purchase on. Learner and operator work from two processes: every step reads the state in the transaction that changes it,
 * so that of two steps at the same moment the second finds what the first has left.
 */
export class Orders {
  private readonly db: Db;

  constructor(
    private readonly house: Neighbours,
    private readonly goods: Goods,
  ) {
    this.db = house.db;
  }

  /**
   * Newest first, by id and not by time, so orders of the same second keep a fixed sequence from
   * page to page.
   */
  list(userId: number, { limit, offset }: Slice): ShopOrder[] {
    return this.db
      .prepare<unknown[], PicturedOrder>(
        `${PICTURED_ORDERS} WHERE user_id = ? AND NOT hidden ORDER BY id DESC LIMIT ? OFFSET ?`,
      )
      .all(userId, limit, offset)
      .map(shown);
  }

  detail(userId: number, id: number): ShopOrderDetail {
    const order = this.own(userId, id);
    const { ship_company, tracking_no } = order;
    // #setParcel writes the two columns together, so this sends away orders that have had no
    // parcel yet; their answer has no shipping key at all.
    if (ship_company === null || tracking_no === null) return shown(order);
    // The newest station comes first. Times are stored in seconds while getChinaMinute is given
    // milliseconds, hence the factor 1000.
    const traces = this.db
      .prepare<[number], { station: string; createtime: number }>(
        'SELECT station, createtime FROM shop_order_trace WHERE order_id = ? ORDER BY id DESC',
      )
      .all(id)
      .map(({ station, createtime }) => ({
        accept_station: station,
        accept_time: getChinaMinute(createtime * 1000),
      }));
    return { ...shown(order), shipping: { ship_company, tracking_no, traces } };
  }

  /**
   * An order that does not exist, belongs to another learner or is hidden gets the same refusal,
   * so the answer does not tell which it was.
   */
  own(userId: number, id: number): PicturedOrder {
    const order = this.db
      .prepare<unknown[], PicturedOrder>(`${PICTURED_ORDERS} WHERE id = ? AND user_id = ? AND NOT hidden`)
      .get(id, userId);
    if (!order) throw new Refusal('订单不存在');
    return order;
  }

  cancel(userId: number, id: number): void {
    this.#learnersStep(userId, id, (order) => {
      // A repeated cancellation ends quietly here. Without this line it would reach the refusal
      // below, and a learner whose first answer got lost would read that the order cannot be
      // cancelled.
      if (order.status === 'cancelled') return;
      if (order.status !== 'paid_points') throw new Refusal('订单已在处理，不能取消，可以申请售后');
      // The piece counts as back in stock, because nothing is sent from paid_points: ship demands
      // paid.
      this.refund(order, true);
    });
  }

  confirmReceipt(userId: number, id: number): void {
    this.#learnersStep(userId, id, ({ status }) => {
      // Only shipped is changed. An order that has arrived is left as it is, so a late second tap
      // does not set completed back to received.
      if (status === 'shipped') this.setStatus(id, 'received');
      else if (!arrivedStatuses.includes(status)) throw new Refusal('订单不在运送中，不能确认收货');
    });
  }

  /**
   * Region and detail are stored as one text with a space between them; trim removes that space
   * when either is empty.
   */
  changeAddress(userId: number, id: number, { name, phone, region, detail }: ShopAddress): void {
    this.#learnersStep(userId, id, ({ status }) => {
      if (!unshippedStatuses.includes(status)) throw new Refusal('只有待发货的订单可以修改地址');
      this.db
        .prepare('UPDATE shop_order SET consignee = ?, mobile = ?, address = ? WHERE id = ?')
        .run(name, phone, `${region} ${detail}`.trim(), id);
    });
  }

  /** Counts once a day. */
  remind(userId: number, id: number): void {
    this.#learnersStep(userId, id, ({ status }) => {
      if (!unshippedStatuses.includes(status)) throw new Refusal('只有待发货的订单可以提醒发货');
      // The condition on reminded_on makes a second reminder on the same business day match no
      // row: the count stays, and the learner still gets a normal answer.
      this.db
        .prepare(
          'UPDATE shop_order SET reminders = reminders + 1, reminded_on = @day WHERE id = @id AND reminded_on <> @day',
        )
        .run({ id, day: businessDay(this.house.clock) });
    });
  }

  /** A hidden one stays so: the answer to the first call was lost. */
  hide(userId: number, id: number): void {
    // This must come before #learnersStep, whose call to own does not find hidden orders and would
    // refuse the repeated request.
    const hidden = this.db.prepare('SELECT 1 FROM shop_order WHERE id = ? AND user_id = ? AND hidden');
    if (hidden.get(id, userId)) return;
    this.#learnersStep(userId, id, ({ status }) => {
      if (status !== 'cancelled' && !arrivedStatuses.includes(status)) throw new Refusal('订单还在进行中，不能删除');
      if (this.hasOpenRequest(id)) throw new Refusal('订单的售后还在处理中，不能删除');
      this.db.prepare('UPDATE shop_order SET hidden = 1 WHERE id = ?').run(id);
    });
  }

  hasOpenRequest(id: number): boolean {
    return this.#openRequest(id) !== undefined;
  }

  /**
   * Checks no transition. The caller must have read and judged the present status in the same
   * transaction.
   */
  setStatus(id: number, status: OrderStatus): void {
    this.db.prepare('UPDATE shop_order SET status = ? WHERE id = ?').run(status, id);
  }

  /** Undoes the purchase, within the caller's transaction. The ledger books an order's refund once. */
  refund({ id, user_id: userId, item_id: itemId, points, title }: Order, pieceIsBack: boolean): void {
    // The counterpart of the mall_redeem booking, with the same order id as its cause: a purchase
    // that booked -100 is answered with +100.
    const booking = {
      bizType: 'mall_cancel_refund',
      cause: id,
      change: points,
      remark: `退还「${title}」的积分`,
    } as const;
    // Stock is given back only if the ledger has booked the refund now, so a second call for the
    // same order does not count the piece twice.
    if (this.house.points.book(userId, booking)) this.goods.unsell(itemId, pieceIsBack);
    this.setStatus(id, 'cancelled');
    // A phone that never heard of this purchase would take the next one for the same.
    this.db
      .prepare("DELETE FROM receipt WHERE user_id = ? AND kind = 'shop_redeem' AND answer ->> 'order_id' = ?")
      .run(userId, id);
  }

  /** Parcels that have not arrived, oldest first, with the after-sale request that is open on each. */
  underWay(): (Order & { request: number | undefined })[] {
    return this.db
      .prepare<[], Order>(`SELECT * FROM shop_order WHERE ${UNDER_WAY} ORDER BY id`)
      .all()
      .map((order) => ({ ...order, request: this.#openRequest(order.id) }));
  }

  /**
   * Ids only. openShop uses them to hold up the deletion of an account whose orders are still
   * moving.
   */
  underWayTo(userId: number): number[] {
    const ids = this.db.prepare<[number], number>(`SELECT id FROM shop_order WHERE user_id = ? AND ${UNDER_WAY}`);
    return ids.pluck().all(userId);
  }

  /** For the operator, whoever's it is. */
  get(id: number): Order {
    // A missing order is a plain Error here, since the operator typed the id, and hidden orders
    // are found too.
    const order = this.db.prepare<[number], Order>('SELECT * FROM shop_order WHERE id = ?').get(id);
    if (!order) throw new Error(`There is no order ${id}.`);
    return order;
  }

  /**
   * From here on the learner can no longer cancel, and ship becomes possible.
   */
  accept(id: number): void {
    this.#operatorsStep(id, ['paid_points'], () => this.setStatus(id, 'paid'));
  }

  ship(id: number, parcel: Parcel): void {
    this.#operatorsStep(id, ['paid'], (order) => {
      this.#mustBeUndisputed(id);
      this.send(order, parcel, '商品已发货');
      this.#tellOfParcel(order, '你的订单已发货', parcel);
    });
  }

  /** Ends an order whose parcel has arrived, in place of its learner, who has not said so. */
  deliver(id: number): void {
    this.#operatorsStep(id, ['shipped'], (order) => {
      // The same status that confirmReceipt sets, so the learner can rate or hide the order
      // afterwards.
      this.setStatus(id, 'received');
      this.#tell(order, '订单已确认收货', `「${order.title}」的包裹已经送达。如果没有收到，请申请售后。`);
    });
  }

  /** Ends an order that cannot be sent, or has come back. A piece that had left does not count as in stock again. */
  giveUp(id: number, reason: string): void {
    this.#operatorsStep(id, statusesUnderWay, (order) => {
      this.#mustBeUndisputed(id);
      // A tracking number shows that a parcel has left. An order given up in paid has none and
      // puts its piece back in stock; one given up in shipped does not.
      this.refund(order, order.tracking_no === null);
      const outcome = `「${order.title}」无法送达，订单已取消，${order.points} 积分已退回。`;
      // An empty reason adds nothing, not even the line break.
      this.#tell(order, '订单已取消', outcome + (reason && `\n商家回复：${reason}`));
    });
  }

  /** Puts a parcel on its way, within the caller's transaction. */
  send({ id }: Order, parcel: Parcel, station: string): void {
    // If the order had a parcel before, its company and number are overwritten, while the earlier
    // trace entries stay.
    this.setStatus(id, 'shipped');
    this.#setParcel(id, parcel);
    this.#addTrace(id, station);
  }

  correctParcel(id: number, parcel: Parcel): void {
    // Neither status nor trace changes; the learner is told the new number, because the old one
    // was already sent out.
    this.#operatorsStep(id, ['shipped'], (order) => {
      this.#setParcel(id, parcel);
      this.#tellOfParcel(order, '运单号已更正', parcel);
    });
  }

  trace(id: number, station: string): void {
    this.#operatorsStep(id, ['shipped'], () => this.#addTrace(id, station));
  }

  /**
   * Undefined when no request on the order is open.
   */
  #openRequest(id: number): number | undefined {
    const request = this.db.prepare<[number], number>('SELECT id FROM shop_aftersale WHERE order_id = ? AND is_open');
    return request.pluck().get(id);
  }

  #mustBeUndisputed(id: number): void {
    const request = this.#openRequest(id);
    if (request) throw new Error(`The after-sale request ${request} on the order ${id} is open: decide on it first.`);
  }

  #setParcel(id: number, { company, trackingNumber }: Parcel): void {
    this.db
      .prepare('UPDATE shop_order SET ship_company = ?, tracking_no = ? WHERE id = ?')
      .run(company, trackingNumber, id);
  }

  #addTrace(id: number, station: string): void {
    this.db
      .prepare('INSERT INTO shop_order_trace (order_id, station, createtime) VALUES (?, ?, ?)')
      .run(id, station, seconds(this.house.clock));
  }

  #tellOfParcel(order: Order, title: string, { company, trackingNumber }: Parcel): void {
    const parcel = `「${order.title}」已由${company}寄出，运单号 ${trackingNumber}。`;
    this.#tell(order, title, `${parcel}收到后请在“我的订单”确认收货。`);
  }

  #tell({ user_id: userId }: Order, title: string, content: string): void {
    this.house.notifications.add(userId, { category: 'notice', bizType: 'mall_order', title, content });
  }

  #learnersStep(userId: number, id: number, step: (order: Order) => void): void {
    // The order is read inside the transaction, so the status that the step checks is the one it
    // changes.
    inTransaction(this.db, () => step(this.own(userId, id)));
  }

  /**
   * The step runs only if the status is among those in from. Giving up order 7 after its receipt
   * fails with "The order 7 is received, not paid_points or paid or shipped."
   */
  #operatorsStep(id: number, from: readonly OrderStatus[], step: (order: Order) => void): void {
    inTransaction(this.db, () => {
      const order = this.get(id);
      if (!from.includes(order.status))
        throw new Error(`The order ${id} is ${order.status}, not ${from.join(' or ')}.`);
      step(order);
    });
  }
}
