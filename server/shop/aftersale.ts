/*
 * Takes requests about shop orders from learners and lets the operator approve, reject or complete
 * them. A request starts as pending, and an order has one open request at a time. Decisions pass
 * through #undecided, which checks the present state, and #settle, which stores the new one and
 * notifies the learner; completing anything but an exchange also refunds the points. Each change
 * runs in a transaction, so that refund, parcel, state and message belong together. Learners get a
 * Refusal with a text to read, while a wrong step of the operator throws a plain Error.
 */
import {
  aftersaleOrderStatuses,
  type AftersaleRecord,
  type AftersaleStatus,
  type AftersaleType,
  aftersaleTypes,
} from '../../contract/shop';
import { seconds } from '../clock';
import { type Db, inTransaction } from '../database/database';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';
import type { Coupons } from './coupons';
import type { Neighbours } from './neighbours';
import type { Order, Orders, Parcel } from './orders';

interface AftersaleDraft {
  order_id: number;
  type: AftersaleType;
  reason: string;
  description: string;
}

interface AftersaleRequest extends AftersaleDraft {
  id: number;
  user_id: number;
  order_title: string;
  status: AftersaleStatus;
  admin_remark: string;
  createtime: number;
}

const statusTexts = {
  pending: '待处理',
  approved: '已同意',
  rejected: '已拒绝',
  completed: '已完成',
  cancelled: '已撤销',
} as const satisfies Record<AftersaleStatus, string>;

/** What the operator can decide, and in which states. A return that was agreed to may never come back. */
const decidedFrom = {
  approved: ['pending'],
  rejected: ['pending', 'approved'],
  completed: ['approved'],
} as const satisfies Partial<Record<AftersaleStatus, AftersaleStatus[]>>;

/**
 * Cancelled is not among them, since withdrawing is up to the learner.
 */
export type Decision = keyof typeof decidedFrom;

/**
 * Ends before the WHERE, which #where appends. Its conditions refer to the request as a and to the
 * order as o.
 */
const REQUESTS = `SELECT a.id, a.user_id, a.order_id, o.title AS order_title, a.type, a.reason, a.description, a.status, a.admin_remark,
  a.createtime FROM shop_aftersale a JOIN shop_order o ON o.id = a.order_id`;

/** Refunds, returns and exchanges: the learner asks, the operator decides. */
export class Aftersale {
  private readonly db: Db;

  constructor(
    private readonly house: Neighbours,
    private readonly orders: Orders,
    private readonly coupons: Coupons,
  ) {
    this.db = house.db;
  }

  /** Answers with the id of the request. */
  apply(userId: number, { order_id: orderId, type, reason, description }: AftersaleDraft): number {
    return inTransaction(this.db, () => {
      const { status } = this.orders.own(userId, orderId);
      // Checked before the search for a repeated request, so the order must still be in a suitable
      // status then too.
      if (!aftersaleOrderStatuses.includes(status)) throw new Refusal('该订单目前不能申请售后');
      // The first row is enough, because the refusal below keeps a second open request from being
      // added.
      const [open] = this.#where('a.order_id = ? AND a.is_open', orderId);
      // Sent again, since its answer was lost.
      if (open?.type === type && open.reason === reason && open.description === description.trim()) return open.id;
      // Reached only when the open request differs in type, reason or trimmed description.
      if (open) throw new Refusal('该订单已有处理中的售后申请');
      const { lastInsertRowid } = this.db
        .prepare(
          'INSERT INTO shop_aftersale (user_id, order_id, type, reason, description, createtime) VALUES (?, ?, ?, ?, ?, ?)',
        )
        .run(userId, orderId, type, reason, description.trim(), seconds(this.house.clock));
      return Number(lastInsertRowid);
    });
  }

  list(userId: number, { limit, offset }: Slice): { list: AftersaleRecord[]; total: number } {
    const list = this.#where('a.user_id = ? ORDER BY a.id DESC LIMIT ? OFFSET ?', userId, limit, offset).map((row) => ({
      ...row,
      status_cn: statusTexts[row.status],
      type_cn: aftersaleTypes[row.type],
    }));
    // Counts the learner's requests on all pages, not just the rows of this slice.
    const total = this.db.prepare<[number], number>('SELECT COUNT(*) FROM shop_aftersale WHERE user_id = ?');
    return { list, total: total.pluck().get(userId)! };
  }

  withdraw(userId: number, id: number): void {
    inTransaction(this.db, () => {
      // A request of another learner is not found, and gets the same refusal as an unknown id.
      const [request] = this.#where('a.id = ? AND a.user_id = ?', id, userId);
      if (!request) throw new Refusal('售后申请不存在');
      // Cancelled passes as well, so that a withdrawal that is sent twice succeeds both times.
      if (!['pending', 'cancelled'].includes(request.status)) throw new Refusal('申请已被处理，不能撤销');
      this.db.prepare("UPDATE shop_aftersale SET status = 'cancelled' WHERE id = ?").run(id);
    });
  }

  /** What waits for the operator, oldest first. */
  open(): (AftersaleRequest & { order: Order })[] {
    return this.#where('a.is_open ORDER BY a.id').map((request) => ({
      ...request,
      order: this.orders.get(request.order_id),
    }));
  }

  openOf(userId: number): number[] {
    return this.#where('a.user_id = ? AND a.is_open', userId).map(({ id }) => id);
  }

  /** Without a remark the earlier one stays. Answers with the order that it was about. */
  decide(id: number, decision: Decision, remark: string): Order {
    return inTransaction(this.db, () => {
      const request = this.#undecided(id, decision);
      const order = this.orders.get(request.order_id);
      // A swapped parcel needs a company and a tracking number, so it has to go through
      // exchange(). An exchange of something that is not physical can be completed here, without a
      // refund.
      if (decision === 'completed' && request.type === 'exchange' && order.item_type === 'physical')
        throw new Error(`The request ${id} is completed by its second parcel.`);
      // Comes before #settle, whose message names the points. An order that cost 0 points gets no
      // sentence about them.
      const refunded = decision === 'completed' && request.type !== 'exchange' ? this.#refund(request) : 0;
      this.#settle(request, decision, refunded > 0 ? `${refunded} 积分已退回。` : '', remark);
      return order;
    });
  }

  /** Completes an exchange with the parcel that takes the first one's place. */
  exchange(id: number, parcel: Parcel): Order {
    return inTransaction(this.db, () => {
      // Completing is possible only from approved, so a pending exchange has to be agreed to
      // first.
      const request = this.#undecided(id, 'completed');
      const order = this.orders.get(request.order_id);
      if (request.type !== 'exchange' || order.item_type !== 'physical')
        throw new Error(`The request ${id} is no exchange of a parcel.`);
      this.orders.send(order, parcel, '换货商品已发货');
      // Passes no remark, so the one that was given with the approval stays in the row.
      this.#settle(request, 'completed', `新的商品已由${parcel.company}寄出，运单号 ${parcel.trackingNumber}。`);
      return order;
    });
  }

  #undecided(id: number, decision: Decision): AftersaleRequest {
    const [request] = this.#where('a.id = ?', id);
    if (!request) throw new Error(`There is no request ${id}.`);
    // Widened from the literal tuples, whose includes() would not accept the other states.
    const from: readonly AftersaleStatus[] = decidedFrom[decision];
    if (!from.includes(request.status))
      throw new Error(`The request ${id} is ${request.status}, not ${from.join(' or ')}.`);
    return request;
  }

  #settle(request: AftersaleRequest, decision: Decision, outcome: string, remark = ''): void {
    this.db
      .prepare('UPDATE shop_aftersale SET status = ?, admin_remark = ? WHERE id = ?')
      .run(decision, remark || request.admin_remark, request.id);
    // The parts are joined without a separator, so an empty outcome or remark leaves no trace.
    // Only a remark that is given now is quoted, even when the row keeps an earlier one.
    this.house.notifications.add(request.user_id, {
      category: 'notice',
      bizType: 'mall_aftersale',
      title: `售后申请${statusTexts[decision]}`,
      content: [
        `「${request.order_title}」的${aftersaleTypes[request.type]}申请${statusTexts[decision]}。`,
        outcome,
        remark && `\n商家回复：${remark}`,
      ].join(''),
    });
  }

  /** Answers with the points that went back. A sheet that was read cannot be taken back. */
  #refund({ order_id: orderId, type }: AftersaleRequest): number {
    // Read again from the orders, since the request holds only the id and title of its order.
    const order = this.orders.get(orderId);
    if (order.frame) this.house.frames.revoke(order.user_id, order.frame);
    // A parcel counts as back when it has no tracking number yet or when the request is a return;
    // a plain refund of a parcel already sent gives false. Otherwise a frame, revoked just above,
    // counts as back, and the coupons are asked only when the order has no frame.
    const pieceIsBack =
      order.item_type === 'physical'
        ? order.tracking_no === null || type === 'return'
        : order.frame !== null || this.coupons.takeBack(orderId);
    this.orders.refund(order, pieceIsBack);
    return order.points;
  }

  /**
   * The condition becomes part of the SQL text, so it has to be a fixed phrase as in the calls
   * above. The values are bound to its question marks in order, which is why withdraw passes the
   * id before the learner.
   */
  #where(condition: string, ...values: number[]): AftersaleRequest[] {
    return this.db.prepare<number[], AftersaleRequest>(`${REQUESTS} WHERE ${condition}`).all(...values);
  }
}
