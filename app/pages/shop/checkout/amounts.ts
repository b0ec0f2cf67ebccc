import type { CheckoutConfig } from '../../../../contract/shop';
import type { FieldsOf } from '../../../utils/records/fields';
import { amountOf } from '../../../utils/shop/prices';

const POINTS_PER_YUAN = 100;

export const defaultCheckoutConfig: CheckoutConfig = {
  points_deduct_enabled: 0,
  points_per_yuan: POINTS_PER_YUAN,
  max_deduct_ratio: 0.5,
  balance: 0,
};

/** An answer without a ratio allows no deduction. */
export const readCheckoutConfig = (data: FieldsOf<CheckoutConfig>): CheckoutConfig => ({
  points_deduct_enabled: data.points_deduct_enabled ? 1 : 0,
  points_per_yuan: amountOf(data.points_per_yuan) || POINTS_PER_YUAN,
  max_deduct_ratio: amountOf(data.max_deduct_ratio),
  balance: amountOf(data.balance),
});

/** In yuan, and not rounded. The coupon comes first; points may pay a share of the goods, as far as anything is left. */
export function checkoutAmounts(cashTotal: number, couponAmount: number, cfg: CheckoutConfig, usePoints: boolean) {
  const couponDeduct = Math.min(couponAmount, cashTotal);
  const left = cashTotal - couponDeduct;
  const maxPointsDeduct = Math.max(
    0,
    Math.min(cashTotal * cfg.max_deduct_ratio, left, cfg.balance / cfg.points_per_yuan),
  );
  const pointsDeduct = usePoints ? maxPointsDeduct : 0;
  return { couponDeduct, maxPointsDeduct, pointsDeduct, payAmount: Math.max(0, left - pointsDeduct) };
}

export type CheckoutAmounts = ReturnType<typeof checkoutAmounts>;
