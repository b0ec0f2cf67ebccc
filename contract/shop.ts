import type { Listed } from './envelope';

/** Records of the mall. Cash is in yuan, times are Unix seconds, and a price that a good does not have is 0. */

type Flag = 0 | 1;

export type ItemType = 'physical' | 'virtual';

export interface ShopItem {
  id: number;
  title: string;
  /** HTML. */
  description: string;
  cover_image: string;
  category: string;
  price: number;
  original_price: number;
  /** What is charged now: while an offer runs, the offer's price. */
  point_price: number;
  badge_tags: string[];
  is_vip_only: Flag;
  is_exchangeable: Flag;
  is_virtual: Flag;
  item_type: ItemType;
  status: 'normal';
  stock_available: number;
  stock_sold: number;
  sales_display: number;
}

export interface SeckillPrice {
  seckill_price: number;
  seckill_points: number;
  origin_price: number;
  origin_points: number;
}

interface SeckillEntry extends SeckillPrice {
  item_id: number;
  title: string;
  cover_image: string;
}

export interface SeckillSession {
  server_time: number;
  end_time: number;
  items: SeckillEntry[];
}

export interface ShopItemDetail {
  item: ShopItem & { is_faved: Flag; seckill?: SeckillPrice };
  current_points: number;
}

export interface ShopDisplayConfig {
  shop_home_enabled: boolean;
  show_mine_recommendations: boolean;
}

export const shopSorts = ['default', 'sales', 'new', 'price_asc', 'price_desc'] as const;
export type ShopSort = (typeof shopSorts)[number];

export interface ShopReview {
  id: number;
  nickname: string;
  avatar: string;
  avatar_frame_url: string;
  rating: number;
  content: string;
  images: string[];
}

export interface ShopReviews extends Listed<ShopReview> {
  /** Of all ratings, to one decimal; 0 without one. */
  avg: number;
}

export const MAX_REVIEW_PHOTOS = 6;
export const MAX_REVIEW_LENGTH = 1000;

export interface CartRow extends Pick<
  ShopItem,
  'title' | 'cover_image' | 'price' | 'point_price' | 'item_type' | 'stock_available'
> {
  id: number;
  item_id: number;
  qty: number;
  selected: Flag;
}

export interface CartAnswer {
  list: CartRow[];
  /** Of pieces. */
  count: number;
}

export interface ShopAddress {
  id: number;
  name: string;
  phone: string;
  /** Province, city and district, joined by blanks; may be empty. */
  region: string;
  detail: string;
  is_default: Flag;
}

export const addressLengths = { name: 32, phone: 11, detail: 255 } as const;

export const isDeliveryPhone = (phone: string): boolean => /^1\d{10}$/.test(phone);

/** What is wrong with an address, as the learner is told; empty when nothing is. */
export function addressProblem({ name, phone, detail }: Pick<ShopAddress, 'name' | 'phone' | 'detail'>): string {
  if (!name.trim()) return '请输入收货人';
  if (!isDeliveryPhone(phone.trim())) return '请输入正确手机号';
  return detail.trim() ? '' : '请输入详细地址';
}

export const couponStatuses = ['unused', 'used', 'expired'] as const;
export type CouponStatus = (typeof couponStatuses)[number];

export interface ShopCoupon {
  id: number;
  type: string;
  amount: number;
  threshold: number;
  threshold_text: string;
  title: string;
  scope_text: string;
  validity_text: string;
  status: string;
}

export interface CouponWallet {
  list: ShopCoupon[];
  counts: Record<CouponStatus, number>;
}

export interface CheckoutConfig {
  points_deduct_enabled: Flag;
  points_per_yuan: number;
  /** The highest share of the goods' amount that points may pay. */
  max_deduct_ratio: number;
  balance: number;
}

export interface RedeemOrderRequest {
  item_id: number;
  qty?: number;
  /** The same in every repeat of one purchase. */
  client_token?: string;
  /** The price that the learner has seen. */
  expected_points?: number;
  consignee?: string;
  mobile?: string;
  detail?: string;
}

export interface RedeemOrderResult {
  order_id: number;
  fulfillment_note: string;
  /** The code of a coupon; empty for other goods. */
  fulfillment_credential: string;
  ship_fee_fen_snapshot: number;
  /** It was bought by an earlier request of the same token, and costs nothing again. */
  duplicated: boolean;
}

export const CASH_CHECKOUT_CLOSED = 'cash_checkout_not_enabled';

/** The states that orders paid in points go through. */
export type OrderStatus = 'paid_points' | 'paid' | 'shipped' | 'delivered' | 'received' | 'completed' | 'cancelled';

export interface ShopOrder {
  id: number;
  status: OrderStatus;
  item_id: number;
  item_title_snapshot: string;
  cover_image: string;
  item_type: ItemType;
  qty: number;
  points_total: number;
  can_cancel: Flag;
  createtime: number;
}

export interface OrderShipping {
  ship_company: string;
  tracking_no: string;
  /** Newest first. */
  traces: { accept_station: string; accept_time: string }[];
}

export type ShopOrderDetail = ShopOrder & { shipping?: OrderShipping };

/** Orders in these states can be the subject of an after-sale request. */
export const aftersaleOrderStatuses: readonly string[] = [
  'paid',
  'shipped',
  'delivered',
  'received',
  'completed',
] satisfies OrderStatus[];

export const aftersaleTypes = { refund: '仅退款', return: '退货退款', exchange: '换货' } as const;
export type AftersaleType = keyof typeof aftersaleTypes;

export const aftersaleReasons = ['不想要了', '商品质量问题', '与描述不符', '发错货', '物流问题', '其他'] as const;
export const MAX_AFTERSALE_LENGTH = 500;

export type AftersaleStatus = 'pending' | 'approved' | 'rejected' | 'completed' | 'cancelled';

export interface AftersaleRecord {
  id: number;
  order_id: number;
  order_title: string;
  status: string;
  status_cn: string;
  type_cn: string;
  reason: string;
  description: string;
  admin_remark: string;
  createtime: number;
}
