/** Why a learner's points changed. */
export type PointsBizType =
  | 'point_reward_checkin_daily'
  | 'point_reward_learning_daily'
  | 'point_reward_quiz_daily'
  | 'point_reward_shadow_daily'
  | 'point_reward_pronunciation_like'
  | 'point_reward_qa_best_answer'
  | 'achievement_claim'
  | 'avatar_frame_redeem'
  | 'pk_win'
  | 'admin_manual_recharge'
  | 'feedback_reward'
  | 'beta_test_reward'
  | 'batch_campaign_reward'
  | 'mall_redeem'
  | 'mall_cancel_refund';

export interface PointsAccount {
  balance: number;
  /** Of the calendar month in UTC+8; both are 0 or more. */
  month_earn: number;
  month_spend: number;
}

export const pointsLogTypes = ['all', 'earn', 'spend'] as const;
export type PointsLogType = (typeof pointsLogTypes)[number];

export interface PointsLogEntry {
  id: number;
  biz_type: string;
  /** Below 0 for what was spent. */
  change: number;
  balance_after: number;
  /** Empty where the kind says it all. */
  remark: string;
  /** Unix seconds. */
  createtime: number;
}
