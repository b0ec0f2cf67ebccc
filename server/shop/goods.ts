/*
 * Keeps the mall's goods in the `shop_item` table and reads them back as items at the price of the
 * day. Loading a catalogue marks the stored rows unlisted and then writes each good by name, in
 * one transaction. Reading goes in two steps: `list` picks ids in SQL, and `withIds` turns ids
 * into items for it, for `get` and for `offer`. Today's offer is worked out from the clock and not
 * stored, so sorting, price and `seckill` rest on the same calculation.
 */
import { DAY_MS, startOfBusinessDate } from '../../contract/businessDate';
import type { SeckillPrice, SeckillSession, ShopDisplayConfig, ShopItem, ShopSort } from '../../contract/shop';
import { stripHtml } from '../../contract/stripHtml';
import { businessDay, type Clock, seconds } from '../clock';
import { type Db, inTransaction } from '../database/database';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';
import { type Benefit, type GoodsSource, isExchangeable } from './goodsFile';

interface GoodsFilter {
  category?: string;
  keyword?: string;
  sort?: ShopSort;
}

type OfferedItem = ShopItem & { seckill?: SeckillPrice };

type ItemRow = Omit<ShopItem, 'badge_tags'> & { badge_tags: string; points: number };

/**
 * Both the size of the daily offer and the step from one day to the next, so consecutive days take
 * adjoining groups.
 */
const GOODS_ON_OFFER = 3;

/** What is charged today. `@offered` is a JSON list of ids. */
const POINT_PRICE = 'IIF(id IN (SELECT value FROM json_each(@offered)), MAX(1, points * 4 / 5), points)';

/** Each ends in the id, so that pages never overlap. */
const orders = {
  default: 'price_fen > 0, listed_on DESC, id',
  sales: 'sold DESC, id',
  new: 'listed_on DESC, id DESC',
  price_asc: `price_fen = 0, price_fen, IIF(price_fen = 0, ${POINT_PRICE}, 0), id`,
  price_desc: `price_fen DESC, IIF(price_fen = 0, ${POINT_PRICE}, 0) DESC, id`,
} as const satisfies Record<ShopSort, string>;

/** The names that mean more than one category. */
const shelves = new Map([
  ['', 'TRUE'],
  ['all', 'TRUE'],
  ['积分兑换', 'is_exchangeable'],
  ['会员服务', "category IN ('会员服务', '会员')"],
]);

/** What the mall has, at today's prices. */
export class Goods {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {}

  /** Goods that are known keep their id, stock and sales. */
  replace(goods: readonly GoodsSource[]): void {
    // `name` decides between insert and update. The update leaves out the stock, because the
    // figure in the source only counts for a new row.
    const write = this.db.prepare(
      `INSERT INTO shop_item (name, category, item_type, price_fen, original_price_fen, points, is_vip_only, is_exchangeable, stock,
         listed_on, title, cover_image, badge_tags, words, description, gives)
       VALUES (@name, @category, @type, @priceFen, @originalPriceFen, @points, @membersOnly, @exchangeable, @stock,
         @listedOn, @title, @cover, @badges, @words, @description, @gives)
       ON CONFLICT (name) DO UPDATE SET (listed, category, item_type, price_fen, original_price_fen, points, is_vip_only,
         is_exchangeable, listed_on, title, cover_image, badge_tags, words, description, gives)
       = (1, @category, @type, @priceFen, @originalPriceFen, @points, @membersOnly,
         @exchangeable, @listedOn, @title, @cover, @badges, @words, @description, @gives)`,
    );
    inTransaction(this.db, () => {
      // What is missing from `goods` stays unlisted. Without the transaction, a failure after this
      // line would leave the mall partly empty.
      this.db.exec('UPDATE shop_item SET listed = 0');
      for (const good of goods) {
        // Booleans become 0 or 1 and lists become JSON, since SQLite has no type for them. `words`
        // is lower case because `list` lowers the keyword before it searches.
        write.run({
          ...good,
          membersOnly: Number(good.membersOnly),
          exchangeable: Number(isExchangeable(good)),
          badges: JSON.stringify(good.badges),
          words: `${good.title}\n${stripHtml(good.description)}`.toLowerCase(),
          gives: good.gives && JSON.stringify(good.gives),
        });
      }
    });
  }

  list({ category = '', keyword = '', sort = 'default' }: GoodsFilter, slice: Slice): OfferedItem[] {
    // Only text from the fixed maps enters the SQL; a category without a shelf and the keyword are
    // bound as parameters. An empty keyword does not narrow the list.
    const ids = this.db
      .prepare<object, number>(
        `SELECT id FROM shop_item
         WHERE listed AND ${shelves.get(category) ?? 'category = @category'} AND (@keyword = '' OR instr(words, @keyword))
         ORDER BY ${orders[sort]} LIMIT @limit OFFSET @offset`,
      )
      .pluck()
      .all({ category, keyword: keyword.trim().toLowerCase(), offered: JSON.stringify(this.#offered()), ...slice });
    return this.withIds(ids);
  }

  /** In the order of `ids`, without those that are no longer listed. */
  withIds(ids: readonly number[]): OfferedItem[] {
    // Dividing by 100.0 keeps the fraction: 1990 fen gives 19.9, where whole-number division would
    // give 19.
    const read = this.db.prepare<object, ItemRow>(
      `SELECT id, title, description, cover_image, category, price_fen / 100.0 AS price, original_price_fen / 100.0 AS original_price,
         ${POINT_PRICE} AS point_price, points, badge_tags, is_vip_only, is_exchangeable, item_type = 'virtual' AS is_virtual, item_type,
         'normal' AS status, stock AS stock_available, sold AS stock_sold, sold AS sales_display
       FROM shop_item WHERE id = @id AND listed`,
    );
    const offered = this.#offered();
    // One read for each id keeps the caller's order; a missing row becomes an empty list, which
    // `flatMap` drops. A good of 100 points on offer gets `point_price` 80 and `origin_points`
    // 100.
    return ids
      .flatMap((id) => read.get({ id, offered: JSON.stringify(offered) }) ?? [])
      .map(({ points, ...row }) => ({
        ...row,
        badge_tags: JSON.parse(row.badge_tags) as string[],
        ...(offered.includes(row.id) && {
          seckill: { seckill_price: 0, seckill_points: row.point_price, origin_price: 0, origin_points: points },
        }),
      }));
  }

  get(id: number): OfferedItem {
    const [item] = this.withIds([id]);
    if (!item) throw new Refusal('商品不存在或已下架');
    return item;
  }

  /** By the name of its file. */
  idOf(name: string): number | undefined {
    return this.db.prepare<[string], number>('SELECT id FROM shop_item WHERE name = ? AND listed').pluck().get(name);
  }

  /**
   * Does not ask whether the good is still listed, unlike `idOf` and `get`. Null means that
   * nothing is handed over or that there is no such row.
   */
  benefitOf(id: number): Benefit | null {
    const gives = this.db.prepare<[number], string | null>('SELECT gives FROM shop_item WHERE id = ?').pluck().get(id);
    return gives ? (JSON.parse(gives) as Benefit) : null;
  }

  offer(): SeckillSession | null {
    const items = this.withIds(this.#offered()).flatMap(({ id, title, cover_image, seckill }) =>
      seckill ? [{ item_id: id, title, cover_image, ...seckill }] : [],
    );
    // The offer ends when the next business day starts, turned from milliseconds into seconds.
    const midnight = startOfBusinessDate(businessDay(this.clock, 1)) / 1000;
    return items.length > 0 ? { server_time: seconds(this.clock), end_time: midnight, items } : null;
  }

  /**
   * Sets no condition on the stock, so the caller has to know that a piece is left.
   */
  sell(id: number): void {
    this.db.prepare('UPDATE shop_item SET stock = stock - 1, sold = sold + 1 WHERE id = ?').run(id);
  }

  /** A sale is undone; the piece itself may have stayed with its buyer. */
  unsell(id: number, pieceIsBack: boolean): void {
    this.db
      .prepare('UPDATE shop_item SET stock = stock + ?, sold = sold - 1 WHERE id = ?')
      .run(Number(pieceIsBack), id);
  }

  setStock(id: number, stock: number): void {
    this.db.prepare('UPDATE shop_item SET stock = ? WHERE id = ?').run(stock, this.get(id).id);
  }

  displayConfig(): ShopDisplayConfig {
    const isOpen = this.db.prepare('SELECT is_open FROM shop_display').pluck().get() === 1;
    return { shop_home_enabled: isOpen, show_mine_recommendations: isOpen };
  }

  setOpen(isOpen: boolean): void {
    this.db.prepare('UPDATE shop_display SET is_open = ?').run(Number(isOpen));
  }

  /** Each day takes the next of the goods that points can buy, round and round. */
  #offered(): number[] {
    const goods = 'FROM shop_item WHERE listed AND is_exchangeable';
    const count = this.db.prepare<[], number>(`SELECT COUNT(*) ${goods}`).pluck().get()!;
    const at = this.db.prepare<[number], number>(`SELECT id ${goods} ORDER BY id LIMIT 1 OFFSET ?`).pluck();
    // Days since 1970 times three. With 7 goods, day 10 starts at 30 and takes places 2, 3 and 4;
    // day 11 takes 5, 6 and 0.
    const first = (Date.parse(businessDay(this.clock)) / DAY_MS) * GOODS_ON_OFFER;
    // With fewer than three goods each is taken once; with none the list is empty and no remainder
    // by zero is worked out.
    return Array.from({ length: Math.min(count, GOODS_ON_OFFER) }, (_, place) => at.get((first + place) % count)!);
  }
}
