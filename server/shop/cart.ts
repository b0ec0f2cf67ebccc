/*
 * Keeps how many pieces of each good a learner wants, and which lines are selected. Adding and
 * changing first read the present quantity, where 0 stands for no line, and hold a raised quantity
 * against the stock before they write, all in one transaction. Titles, prices and stock are not
 * kept with the line but fetched from the goods at each reading, so the cart shows them as they
 * are now.
 */
import type { CartAnswer, CartRow } from '../../contract/shop';
import { inTransaction } from '../database/database';
import { Refusal } from '../http/refusal';
import type { Goods } from './goods';
import type { Neighbours } from './neighbours';

type Line = Pick<CartRow, 'id' | 'item_id' | 'qty' | 'selected'>;

/** One line for each learner and good. It reserves nothing. */
export class Cart {
  constructor(
    private readonly house: Pick<Neighbours, 'db' | 'receipts'>,
    private readonly goods: Goods,
  ) {}

  /**
   * Newest line first. The list is built from the goods found, so a line whose good is not among
   * them appears neither in the list nor in the count.
   */
  read(userId: number): CartAnswer {
    const lines = this.house.db
      .prepare<[number], Line>(
        'SELECT id, item_id, qty, selected FROM shop_cart_line WHERE user_id = ? ORDER BY id DESC',
      )
      .all(userId);
    const items = this.goods.withIds(lines.map((line) => line.item_id));
    // The good's own id serves just to find its line; the `id` in the answer is that of the line.
    const list = items.map(({ id, title, cover_image, price, point_price, item_type, stock_available }) => ({
      ...lines.find((line) => line.item_id === id)!,
      title,
      cover_image,
      price,
      point_price,
      item_type,
      stock_available,
    }));
    return { list, count: list.reduce((sum, { qty }) => sum + qty, 0) };
  }

  /** With the `clientToken` of an earlier call nothing more is added: its answer was lost. */
  add(userId: number, itemId: number, more: number, clientToken?: string): void {
    // Without a token a repeated call can't be told from a new one, and adds again.
    if (!clientToken) return this.#add(userId, itemId, more);
    const body = { itemId, more };
    const request = { kind: 'shop_cart', clientToken, body, conflict: '购物车已变化，请重试' };
    this.house.receipts.once(userId, request, () => {
      this.#add(userId, itemId, more);
      return null;
    });
  }

  /**
   * The stock is checked for the sum: with 2 in the cart and a stock of 3, adding 2 asks for 4 and
   * is refused. The statement then stores that sum rather than adding to the old quantity, and
   * leaves the selection of an existing line alone.
   */
  #add(userId: number, itemId: number, more: number): void {
    inTransaction(this.house.db, () => {
      const qty = this.#quantity(userId, itemId) + more;
      this.#requireStock(itemId, qty);
      this.house.db
        .prepare(
          `INSERT INTO shop_cart_line (user_id, item_id, qty) VALUES (?, ?, ?)
           ON CONFLICT (user_id, item_id) DO UPDATE SET qty = excluded.qty`,
        )
        .run(userId, itemId, qty);
    });
  }

  /**
   * What is left undefined keeps its value: `qty` falls back to the quantity just read, `selected`
   * to the column through COALESCE.
   */
  change(userId: number, itemId: number, { qty, selected }: { qty?: number; selected?: number }): void {
    inTransaction(this.house.db, () => {
      const before = this.#quantity(userId, itemId);
      if (before === 0) throw new Refusal('购物车里没有这件商品');
      // Whose line has come to exceed the stock may still lower it.
      if (qty !== undefined && qty > before) this.#requireStock(itemId, qty);
      this.house.db
        .prepare(
          'UPDATE shop_cart_line SET qty = ?, selected = COALESCE(?, selected) WHERE user_id = ? AND item_id = ?',
        )
        .run(qty ?? before, selected ?? null, userId, itemId);
    });
  }

  selectAll(userId: number, selected: number): void {
    this.house.db.prepare('UPDATE shop_cart_line SET selected = ? WHERE user_id = ?').run(selected, userId);
  }

  /**
   * The ids travel as one JSON text, so a single placeholder serves a list of any length, an empty
   * one included.
   */
  remove(userId: number, itemIds: readonly number[]): void {
    this.house.db
      .prepare('DELETE FROM shop_cart_line WHERE user_id = ? AND item_id IN (SELECT value FROM json_each(?))')
      .run(userId, JSON.stringify(itemIds));
  }

  #quantity(userId: number, itemId: number): number {
    const qty = this.house.db.prepare<unknown[], number>(
      'SELECT qty FROM shop_cart_line WHERE user_id = ? AND item_id = ?',
    );
    return qty.pluck().get(userId, itemId) ?? 0;
  }

  /**
   * Takes the quantity that the line would have in the end, not the difference.
   */
  #requireStock(itemId: number, qty: number): void {
    const stock = this.goods.get(itemId).stock_available;
    if (qty > stock) throw new Refusal(stock === 0 ? '商品已售罄' : `库存不足，最多 ${stock} 件`);
  }
}
