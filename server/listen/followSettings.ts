/*
 * Stores a learner's follow settings as one JSON text and reads them back.
 */
import type { FollowSetting } from '../../contract/listening';
import type { Db } from '../database/database';

export class FollowSettings {
  constructor(private readonly db: Db) {}

  /** Empty while nothing is saved: the phone then keeps the values it has. */
  of(userId: number): Partial<FollowSetting> {
    const saved = this.db.prepare<[number], string>('SELECT setting FROM follow_setting WHERE user_id = ?');
    return JSON.parse(saved.pluck().get(userId) ?? '{}') as Partial<FollowSetting>;
  }

  save(userId: number, setting: FollowSetting): FollowSetting {
    // Rounds to tenths: 4.26 becomes 43 tenths, so 4.3. This copy is both stored and returned, so
    // the caller sees what a later read gives.
    const kept = { ...setting, interval: Math.round(setting.interval * 10) / 10 };
    this.db.prepare('INSERT OR REPLACE INTO follow_setting VALUES (?, ?)').run(userId, JSON.stringify(kept));
    return kept;
  }
}
