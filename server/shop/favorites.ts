/*
 * Lets a learner mark goods and see them again, newest mark first. Marks are stored apart from the
 * goods, whose present content is fetched by id for each page.
 */
import type { ShopItem } from '../../contract/shop';
import type { Db } from '../database/database';
import { toggleMark } from '../database/marks';
import type { Slice } from '../http/paging';
import type { Goods } from './goods';

/**
 * Shared so that list, total and single check agree: a good no longer listed drops out of all
 * three, though its mark stays. The learner's id is the first placeholder.
 */
const OWN = 'FROM shop_favorite f JOIN shop_item i ON i.id = f.target_id WHERE f.user_id = ? AND i.listed';

/** The goods that a learner keeps an eye on. */
export class GoodsFavorites {
  constructor(
    private readonly db: Db,
    private readonly goods: Goods,
  ) {}

  /** Answers whether the good is a favourite now. */
  toggle(userId: number, itemId: number): boolean {
    // The good is looked up first, so an unknown one is refused before any mark is written.
    return toggleMark(this.db, 'shop_favorite', this.goods.get(itemId).id, userId).set;
  }

  has(userId: number, itemId: number): boolean {
    return this.db.prepare(`SELECT 1 ${OWN} AND i.id = ?`).get(userId, itemId) !== undefined;
  }

  list(userId: number, { limit, offset }: Slice): { list: ShopItem[]; total: number } {
    const ids = this.db.prepare<unknown[], number>(`SELECT i.id ${OWN} ORDER BY f.id DESC LIMIT ? OFFSET ?`).pluck();
    // Counts beyond the page. COUNT gives a row even for no marks.
    const total = this.db.prepare<[number], number>(`SELECT COUNT(*) ${OWN}`).pluck().get(userId)!;
    return { list: this.goods.withIds(ids.all(userId, limit, offset)), total };
  }
}
