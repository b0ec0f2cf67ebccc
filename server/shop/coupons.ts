/*
 * Issues coupon codes and turns each into the coupon of the learner who enters it first. One table
 * row serves for both: it starts with a hash of the code and the coupon's terms, and gains an
 * owner and an expiry when redeemed. Whether a coupon has expired is not stored but worked out
 * from the clock at each reading, so no job has to mark it.
 */
import { createHash } from 'node:crypto';
import { DAY_SECONDS, getChinaDate } from '../../contract/businessDate';
import type { CouponStatus, CouponWallet, ShopCoupon } from '../../contract/shop';
import { type Clock, seconds } from '../clock';
import { type Db, inTransaction } from '../database/database';
import { REPEAT_SECONDS } from '../database/repeats';
import { Refusal } from '../http/refusal';
import { readableCode } from '../readableCode';

/** Amounts in yuan; the days count from when the code is entered. */
export const couponKinds = {
  course: { title: '课程优惠券', scope: '仅限课程类商品', amount: 30, threshold: 199, days: 30 },
  service: { title: '服务优惠券', scope: '仅限留学服务和会员服务', amount: 50, threshold: 199, days: 60 },
  universal: { title: '通用优惠券', scope: '全部现金商品通用', amount: 10, threshold: 59, days: 90 },
} as const;

export type CouponType = keyof typeof couponKinds;

/**
 * Asks for own keys, so that inherited names such as "constructor" don't pass as a type.
 */
export const isCouponType = (type: string): type is CouponType => Object.hasOwn(couponKinds, type);

interface CouponRow {
  id: number;
  type: CouponType;
  amount: number;
  threshold: number;
  /**
   * In seconds, like the clock it is compared with.
   */
  expires_at: number;
}

/** A code is the same in either case, and with or without its dashes. */
const hashOf = (code: string): Buffer => createHash('sha256').update(code.toUpperCase().replace(/[\s-]/g, '')).digest();

/** Codes, and the coupons that they become. None gets used while the checkout is closed. */
export class Coupons {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {}

  /** The code is told here and cannot be looked up later. */
  issue(type: CouponType, orderId: number | null = null): string {
    const code = [readableCode(4), readableCode(4), readableCode(4)].join('-');
    // Amount, threshold and days are copied into the row, so changing them above affects codes
    // issued from then on. Title and scope are looked up when shown, and change for old coupons
    // too.
    const { amount, threshold, days } = couponKinds[type];
    this.db
      .prepare('INSERT INTO shop_coupon (code_hash, type, amount, threshold, days, order_id) VALUES (?, ?, ?, ?, ?, ?)')
      .run(hashOf(code), type, amount, threshold, days, orderId);
    return code;
  }

  redeem(userId: number, code: string): void {
    inTransaction(this.db, () => {
      // `since` is when the code was redeemed, got by taking the days off the expiry again: a
      // course coupon expires 30 days after entry, and 30 days before that is the entry. It is
      // null while nobody has redeemed the code.
      const coupon = this.db
        .prepare<[number, Buffer], { id: number; owner: number | null; since: number | null }>(
          'SELECT id, user_id AS owner, expires_at - days * ? AS since FROM shop_coupon WHERE code_hash = ?',
        )
        .get(DAY_SECONDS, hashOf(code));
      if (!coupon) throw new Refusal('兑换码不存在，请检查后重试');
      // Sent again, since its answer was lost.
      if (coupon.owner === userId && seconds(this.clock) - (coupon.since ?? 0) < REPEAT_SECONDS) return;
      if (coupon.owner) throw new Refusal(coupon.owner === userId ? '你已经兑换过这张优惠券' : '兑换码已被使用');
      this.db
        .prepare('UPDATE shop_coupon SET user_id = ?, expires_at = ? + days * ? WHERE id = ?')
        .run(userId, seconds(this.clock), DAY_SECONDS, coupon.id);
    });
  }

  /** Whoever holds it by now. Answers whether the order had bought one. */
  takeBack(orderId: number): boolean {
    // Codes issued without an order have a null `order_id`, which equals nothing in SQL, so they
    // are never deleted here.
    return this.db.prepare('DELETE FROM shop_coupon WHERE order_id = ?').run(orderId).changes > 0;
  }

  wallet(userId: number, status: CouponStatus): CouponWallet {
    const coupons = this.db
      .prepare<[number], CouponRow>(
        'SELECT id, type, amount, threshold, expires_at FROM shop_coupon WHERE user_id = ? ORDER BY id DESC',
      )
      .all(userId)
      .map((row) => this.#worded(row));
    // All coupons are read once and filtered here, since the counts cover each status whichever
    // one is asked for.
    const those = (wanted: CouponStatus): ShopCoupon[] => coupons.filter((coupon) => coupon.status === wanted);
    return {
      list: those(status),
      counts: { unused: those('unused').length, used: those('used').length, expired: those('expired').length },
    };
  }

  /**
   * At the very second of `expires_at` the coupon has expired. The date shown is the day in China
   * on which that second falls.
   */
  #worded({ expires_at: expiresAt, ...row }: CouponRow): ShopCoupon {
    return {
      ...row,
      title: couponKinds[row.type].title,
      threshold_text: `满${row.threshold}元可用`,
      scope_text: couponKinds[row.type].scope,
      validity_text: `${getChinaDate(expiresAt * 1000)} 到期`,
      status: seconds(this.clock) < expiresAt ? 'unused' : 'expired',
    };
  }
}
