/*
 * Sells goods for points. redeem runs #buy once per client token, or in a plain transaction if
 * there is none; #buy checks the request, inserts the order, books the points, lowers the stock
 * and hands over at once what a good with a benefit gives. #has tells whether the learner already
 * owns such a benefit: #buy refuses a second purchase by it, and descriptionFor opens the full
 * text of a sheet by it.
 */
import { isDeliveryPhone, type RedeemOrderRequest, type RedeemOrderResult, type ShopItem } from '../../contract/shop';
import { seconds } from '../clock';
import { inTransaction } from '../database/database';
import { escapeHtml } from '../http/escapeHtml';
import { Refusal } from '../http/refusal';
import type { Coupons } from './coupons';
import type { Goods } from './goods';
import type { Benefit } from './goodsFile';
import type { Neighbours } from './neighbours';

/**
 * For goods with a benefit, which need no delivery. It also gives addressIn its return type.
 */
const NO_ADDRESS = { consignee: '', mobile: '', address: '' };

/**
 * Fields left out or made of blanks count as missing. Name and address are stored trimmed, the
 * number just as it was checked.
 */
function addressIn({ consignee = '', mobile = '', detail = '' }: RedeemOrderRequest): typeof NO_ADDRESS {
  if (!consignee.trim() || !mobile || !detail.trim()) throw new Refusal('请填写完整地址');
  if (!isDeliveryPhone(mobile)) throw new Refusal('手机号格式错误');
  return { consignee: consignee.trim(), mobile, address: detail.trim() };
}

/** Points for goods: the one way in which an order arises. */
export class Purchases {
  constructor(
    private readonly house: Neighbours,
    private readonly goods: Goods,
    private readonly coupons: Coupons,
  ) {}

  /** The price, and the address to which it shall go, may have changed since the phone first asked for a purchase. */
  redeem(userId: number, request: RedeemOrderRequest): RedeemOrderResult {
    const { item_id, client_token: clientToken } = request;
    // Turns false only when buy really runs, so an answer kept from an earlier request goes out as
    // duplicated. Without a token buy runs for every request, and a repeated one is a second
    // purchase.
    let duplicated = true;
    const buy = () => {
      duplicated = false;
      return this.#buy(userId, request);
    };
    const conflict = '这次兑换已经成功，请到“我的订单”查看';
    const bought = clientToken
      ? this.house.receipts.once(userId, { kind: 'shop_redeem', clientToken, body: { item_id }, conflict }, buy)
      : inTransaction(this.house.db, buy);
    return { ...bought, duplicated };
  }

  /** The description of a good. Whoever has bought a sheet reads all of it there, whatever became of the message that brought it. */
  descriptionFor(userId: number, { id, description }: ShopItem): string {
    const benefit = this.goods.benefitOf(id);
    if (benefit?.kind !== 'sheet' || !this.#has(userId, id, benefit)) return description;
    // Empty lines separate paragraphs and single breaks become br, so "a\n\nb\nc" gives two
    // paragraphs, the second with a break. Escaping has to come first, or it would turn the
    // inserted br into visible text.
    const paragraphs = benefit.text.split('\n\n').map((text) => `<p>${escapeHtml(text).replaceAll('\n', '<br>')}</p>`);
    return `${description}<h3>资料全文</h3>${paragraphs.join('')}`;
  }

  /**
   * The order is inserted before points and stock change, because its id is the cause of the
   * booking and is needed to issue a coupon.
   */
  #buy(userId: number, request: RedeemOrderRequest): Omit<RedeemOrderResult, 'duplicated'> {
    const { db, clock, points } = this.house;
    const item = this.goods.get(request.item_id);
    const { id, title, item_type: type, point_price: price } = item;
    const benefit = this.goods.benefitOf(id);
    if ((request.qty ?? 1) !== 1) throw new Refusal('每次只能兑换 1 件');
    if (!item.is_exchangeable) throw new Refusal('该商品不可用积分兑换');
    // Asked before the stock, so an owner of a sold-out good reads that it is already theirs.
    if (benefit && this.#has(userId, id, benefit)) throw new Refusal('你已经拥有它了，无需重复兑换');
    if (item.stock_available < 1) throw new Refusal('商品已售罄');
    // A phone that expects 100 points is refused once the price is 120. Without an expected price
    // the present one applies.
    if ((request.expected_points ?? price) !== price) throw new Refusal('价格已变化，请确认新价格');

    // A good with a benefit starts as delivered and skips acceptance and shipping; any other
    // starts as paid_points. addressIn throws while the values are gathered, so a bad address
    // leaves no row behind.
    const orderId = db
      .prepare<object, number>(
        `INSERT INTO shop_order (user_id, item_id, status, title, item_type, points, frame, consignee, mobile, address, createtime)
         VALUES (@userId, @id, @status, @title, @type, @price, @frame, @consignee, @mobile, @address, @now) RETURNING id`,
      )
      .pluck()
      .get({
        userId,
        id,
        title,
        type,
        price,
        now: seconds(clock),
        ...(benefit ? NO_ADDRESS : addressIn(request)),
        status: benefit ? 'delivered' : 'paid_points',
        frame: benefit?.kind === 'frame' ? benefit.frame : null,
      })!;
    points.book(userId, { bizType: 'mall_redeem', cause: orderId, change: -price, remark: `兑换「${title}」` });
    this.goods.sell(id);
    // Goods to be shipped yield an empty note and code; frames and sheets have a note but no code.
    const { note = '', code = '' } = benefit ? this.#deliver(userId, orderId, item, benefit) : {};
    return { order_id: orderId, fulfillment_note: note, fulfillment_credential: code, ship_fee_fen_snapshot: 0 };
  }

  /**
   * Coupons can be bought again and again. Frames are looked up among those the learner owns, not
   * among orders. A sheet counts as owned while an order for it is not cancelled, so a refund
   * closes the text and allows a new purchase.
   */
  #has(userId: number, itemId: number, benefit: Benefit): boolean {
    if (benefit.kind === 'coupon') return false;
    if (benefit.kind === 'frame') return this.house.frames.owns(userId, benefit.frame);
    const bought = this.house.db.prepare(
      "SELECT 1 FROM shop_order WHERE user_id = ? AND item_id = ? AND status <> 'cancelled'",
    );
    return bought.get(userId, itemId) !== undefined;
  }

  /** The app shows note and code only once, so they also go out as a notice. */
  #deliver(userId: number, orderId: number, { title }: ShopItem, benefit: Benefit): { note: string; code?: string } {
    const tell = (content: string): void =>
      void this.house.notifications.add(userId, {
        category: 'notice',
        bizType: 'mall_delivery',
        title: `兑换成功：${title}`,
        content,
      });
    switch (benefit.kind) {
      case 'frame': {
        const note = '头像框已到账，可以从“编辑资料”进入头像框页面佩戴。';
        this.house.frames.grant(userId, benefit.frame);
        tell(note);
        return { note };
      }
      case 'sheet': {
        const note = '资料全文已发到消息中心，以后也可以随时在这件商品的详情页里阅读。';
        tell(`${note}\n\n${benefit.text}`);
        return { note };
      }
      case 'coupon': {
        const note = '请到“我的优惠券”输入兑换码。优惠券要等现金结算开放后才能使用。';
        // Issued before the notice is written, since the notice has to carry the code.
        const code = this.coupons.issue(benefit.type, orderId);
        tell(`${note}\n兑换码：${code}\n兑换码无法再次查询，输入以前请不要删除这条消息。`);
        return { note, code };
      }
    }
  }
}
