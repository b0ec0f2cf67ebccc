/*
 * Reads a shop record into the values by which the points exchange shows an item and decides
 * whether it can be had. The reader settles absent fields once, and the button's words and the yes
 * or no both rest on its result and on the same price check. An address is then checked before
 * sending, and the server's answer or refusal is turned into words for the buyer.
 */
import {
  CASH_CHECKOUT_CLOSED,
  isDeliveryPhone,
  type RedeemOrderResult,
  type ShopItem,
} from '../../../../contract/shop';
import { mediaOrigin } from '../../../config';
import { accountIdOf, type UserInfo } from '../../../utils/login/storedLogin';
import { type FieldsOf, textIn } from '../../../utils/records/fields';
import { amountOf } from '../../../utils/shop/prices';
import { coverOf, plainDescription, richDescription } from '../../../utils/shop/shopItem';

export const SHIP_FEE_TEXT = '含运费实物兑换暂未开放';

/**
 * An absent stock stays undefined and is not read as 0, so that callers can tell unknown from sold
 * out. Without is_exchangeable the status decides: an empty one or 'normal' counts as open.
 */
export function readExchangeItem(item: FieldsOf<ShopItem>) {
  const { is_exchangeable: exchangeable, stock_available: stock } = item;
  return {
    title: textIn(item, 'title'),
    subtitle: plainDescription(item),
    detailHtml: richDescription(item, mediaOrigin),
    cover: coverOf(item),
    points: amountOf(item.point_price),
    stock: stock === undefined || stock === null ? undefined : amountOf(stock),
    isVipOnly: Boolean(item.is_vip_only),
    isVirtual: Number(item.is_virtual) === 1,
    isExchangeable:
      exchangeable === undefined || exchangeable === null
        ? ['', 'normal'].includes(textIn(item, 'status'))
        : Number(exchangeable) === 1,
  };
}

export type ExchangeItem = ReturnType<typeof readExchangeItem>;

/** Where the balance is not known, the server tells. */
export const isTooDear = ({ points }: { points: number }, balance: number | undefined): boolean =>
  balance !== undefined && balance < points;

/**
 * Unknown stock counts as none here, while an unknown balance does not stand in the way.
 */
export const canExchange = (item: ExchangeItem, balance: number | undefined): boolean =>
  item.isExchangeable && !isTooDear(item, balance) && (item.stock ?? 0) > 0;

/**
 * The first reason that applies wins: a sold-out item that is also too dear reads 积分不足.
 */
export function exchangeBtnText(item: ExchangeItem | null, balance: number | undefined): string {
  if (!item?.isExchangeable) return '不可兑换';
  if (isTooDear(item, balance)) return '积分不足';
  return item.stock !== undefined && item.stock <= 0 ? '已售罄' : '立即兑换';
}

interface RedeemAddressForm {
  consignee: string;
  mobile: string;
  detail: string;
}

/** Empty when a parcel can be sent there. */
export function redeemAddressProblem({ consignee, mobile, detail }: RedeemAddressForm): string {
  // Missing entries come first, so an empty number is not called malformed.
  if (!consignee || !mobile || !detail) return '请填写完整地址';
  return isDeliveryPhone(mobile) ? '' : '手机号格式错误';
}

/**
 * With no code the second half is an empty string, so no bare label follows the note.
 */
export function deliveryText(result: FieldsOf<RedeemOrderResult>): string {
  const code = textIn(result, 'fulfillment_credential');
  return (textIn(result, 'fulfillment_note') || '虚拟权益已到账') + (code && `\n兑换码：${code}`);
}

export const refusalWords = (refusal: string): string => (refusal === CASH_CHECKOUT_CLOSED ? SHIP_FEE_TEXT : refusal);

/** Under it lies the token of a purchase until the server has answered: it outlives the page and the app. */
export const unansweredKey = (user: UserInfo, itemId: number): string =>
  `redeem_unanswered_u${accountIdOf(user)}_${itemId}`;
