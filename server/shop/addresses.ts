/*
 * Keeps the addresses of a learner, with at most one default among them. Reads and writes are
 * bound to the learner's id, so an address of somebody else counts as missing. Saving serves new
 * and changed addresses alike, and a new one may be sent twice without being stored twice.
 */
import { addressProblem, type ShopAddress } from '../../contract/shop';
import { type Db, inTransaction } from '../database/database';
import { Refusal } from '../http/refusal';

/**
 * Holds for new addresses only; a learner who has 20 can still change one.
 */
const MAX_ADDRESSES = 20;

/** Where a learner has parcels sent. */
export class Addresses {
  constructor(private readonly db: Db) {}

  /** The default one first. */
  list(userId: number): ShopAddress[] {
    return this.db
      .prepare<[number], ShopAddress>(
        'SELECT id, name, phone, region, detail, is_default FROM shop_address WHERE user_id = ? ORDER BY is_default DESC, id DESC',
      )
      .all(userId);
  }

  own(userId: number, id: number): ShopAddress {
    const address = this.list(userId).find((one) => one.id === id);
    if (!address) throw new Refusal('地址不存在或已删除');
    return address;
  }

  /** With the id 0 it is a new one. Answers with its id. */
  save(userId: number, draft: ShopAddress): number {
    const problem = addressProblem(draft);
    if (problem) throw new Refusal(problem);
    const values = {
      ...draft,
      userId,
      name: draft.name.trim(),
      phone: draft.phone.trim(),
      detail: draft.detail.trim(),
    };
    return inTransaction(this.db, () => {
      const saved = this.list(userId);
      // Compares the trimmed values, as the rows were trimmed when they were saved. A different
      // default mark makes it another address.
      const isSame = (one: ShopAddress) =>
        (['name', 'phone', 'region', 'detail', 'is_default'] as const).every((field) => one[field] === values[field]);
      // A new one that is there already is sent again, since its answer was lost.
      const repeated = draft.id ? undefined : saved.find(isSame);
      if (repeated) return repeated.id;
      // Must come before INSERT OR REPLACE, which would otherwise overwrite a row of another
      // learner that has this id.
      if (draft.id) this.own(userId, draft.id);
      else if (saved.length >= MAX_ADDRESSES) throw new Refusal(`最多保存 ${MAX_ADDRESSES} 个地址`);
      // The old default is cleared first and in the same transaction, so that two never stand side
      // by side.
      if (draft.is_default) this.db.prepare('UPDATE shop_address SET is_default = 0 WHERE user_id = ?').run(userId);
      return this.db
        .prepare<object, number>(
          `INSERT OR REPLACE INTO shop_address (id, user_id, name, phone, region, detail, is_default)
           VALUES (NULLIF(@id, 0), @userId, @name, @phone, @region, @detail, @is_default) RETURNING id`,
        )
        .pluck()
        .get(values)!;
    });
  }

  /**
   * An unknown id, or one of another learner, deletes nothing and raises no error.
   */
  remove(userId: number, id: number): void {
    this.db.prepare('DELETE FROM shop_address WHERE id = ? AND user_id = ?').run(id, userId);
  }
}
