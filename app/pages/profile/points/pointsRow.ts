/*
 * Turns an entry of the points log into a row to display. `readPointsRow` looks up title, icon and
 * background by the entry's `biz_type` and has `formatTime` word its time. Fields may be missing
 * or of another type, so texts and numbers are converted on the way.
 */
import type { PointsBizType, PointsLogEntry } from '../../../../contract/points';
import { type FieldsOf, textIn } from '../../../utils/records/fields';
import { serverTime } from '../../../utils/time/studyDay';
import { clockText, monthDayText } from '../../../utils/time/timeText';

type Kind = readonly [name: string, icon: string, ground: string];

/**
 * The `satisfies` check makes the compiler demand an entry for every `PointsBizType`, so a new
 * type in the contract fails here until it gets a name.
 */
const pointsBizTypeTable = {
  point_reward_checkin_daily: ['每日打卡奖励', '🔥', '#fff7ed'],
  point_reward_learning_daily: ['学习任务奖励', '📖', '#fef2f2'],
  point_reward_quiz_daily: ['刷题奖励', '✅', '#eff6ff'],
  point_reward_shadow_daily: ['跟读奖励', '🎧', '#f0fdf4'],
  point_reward_pronunciation_like: ['发音点赞奖励', '👍', '#fdf2f8'],
  point_reward_qa_best_answer: ['最佳答案奖励', '🏆', '#fefce8'],
  achievement_claim: ['成就奖励', '🏅', '#fefce8'],
  avatar_frame_redeem: ['头像框兑换', '🖼️', '#f0fdf4'],
  pk_win: ['PK对战胜利奖励', '⚔️', '#fef2f2'],
  admin_manual_recharge: ['管理员充值', '💎', '#eef2ff'],
  feedback_reward: ['优质反馈奖励', '💡', '#f0fdf4'],
  beta_test_reward: ['首批公测奖励', '🎉', '#fff7ed'],
  batch_campaign_reward: ['活动积分奖励', '🎉', '#fff7ed'],
  mall_redeem: ['积分兑换', '🎁', '#f5f3ff'],
  mall_cancel_refund: ['订单取消返还', '↩️', '#f0fdf4'],
} as const satisfies Record<PointsBizType, Kind>;

/**
 * A Map takes any text as a key and gives undefined for an unknown one, where a plain object would
 * also find inherited names such as 'constructor'.
 */
const kinds = new Map<string, Kind>(Object.entries(pointsBizTypeTable));
const otherKind: Kind = ['积分变动', '💰', '#f3f4f6'];

/** Of the phone's own calendar. */
export function formatTime(seconds: number, now = new Date(serverTime())): string {
  // Zero and NaN, as from a missing `createtime`, give no text.
  if (!seconds) return '';
  const date = new Date(seconds * 1000);
  // Day 0 rolls back to the last day of the month before: from 1 March 2027 this gives 28
  // February.
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (date.toDateString() === now.toDateString()) return `今天 ${clockText(seconds)}`;
  if (date.toDateString() === yesterday.toDateString()) return `昨天 ${clockText(seconds)}`;
  return monthDayText(seconds);
}

export function readPointsRow(entry: FieldsOf<PointsLogEntry>) {
  // A type that this table doesn't know still gets a row, under the general name.
  const [name, icon, ground] = kinds.get(textIn(entry, 'biz_type')) ?? otherKind;
  return {
    id: Number(entry.id),
    title: textIn(entry, 'remark') || name,
    icon,
    ground,
    time: formatTime(Number(entry.createtime)),
    change: Number(entry.change) || 0,
    balance: Number(entry.balance_after) || 0,
  };
}

export type PointsRow = ReturnType<typeof readPointsRow>;
