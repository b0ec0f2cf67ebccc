/*
 * Keeps a learner's study preferences, the guides they have seen and the tips they have dismissed.
 * A missing row has a meaning: the defaults apply, or the guide or tip is still to be shown. of()
 * joins preferences and guides into one object, and save() takes such an object apart into the two
 * tables.
 */
import { studyGuides, type StudyGuide, type StudyPreferences, type StudySetting } from '../../contract/study';
import { inTransaction, type Db } from '../database/database';

/**
 * Used until the first save. That save writes all six values, so a later change here doesn't reach
 * learners who have saved.
 */
const defaults: StudyPreferences = {
  daily_goal: 30,
  filter_mode: 0,
  sort_order: 'asc',
  group_size: 20,
  auto_pronounce: 1,
  show_kana_stroke: 1,
};

export class StudySettings {
  constructor(private readonly db: Db) {}

  of(userId: number): StudySetting {
    const preferences = this.#preferences(userId);
    const seen = new Set(this.db.prepare('SELECT guide FROM seen_guide WHERE user_id = ?').pluck().all(userId));
    const guides = Object.fromEntries(studyGuides.map((guide) => [`guide_${guide}`, seen.has(guide) ? 1 : 0]));
    return { ...preferences, ...guides } as StudySetting;
  }

  /** Takes the fields that one page changes; all others stay. */
  save(userId: number, changes: Partial<StudySetting>): StudySetting {
    // Reading, merging and writing share a transaction, so preferences and guides change together
    // or not at all.
    inTransaction(this.db, () => {
      // Changes come last and win: { daily_goal: 50 } over the defaults stores 50 and leaves the
      // group size at 20.
      const { daily_goal, filter_mode, sort_order, group_size, auto_pronounce, show_kana_stroke } = {
        ...this.#preferences(userId),
        ...changes,
      };
      // Values go in by position, so their order must match the columns of the table.
      this.db
        .prepare('INSERT OR REPLACE INTO study_setting VALUES (?, ?, ?, ?, ?, ?, ?)')
        .run(userId, daily_goal, filter_mode, sort_order, group_size, auto_pronounce, show_kana_stroke);
      for (const guide of studyGuides) this.#markGuide(userId, guide, changes[`guide_${guide}`]);
    });
    return this.of(userId);
  }

  isTipDismissed(userId: number, tip: string): boolean {
    return this.db.prepare('SELECT 1 FROM dismissed_tip WHERE user_id = ? AND tip = ?').get(userId, tip) !== undefined;
  }

  dismissTip(userId: number, tip: string): void {
    this.db.prepare('INSERT OR IGNORE INTO dismissed_tip (user_id, tip) VALUES (?, ?)').run(userId, tip);
  }

  #preferences(userId: number): StudyPreferences {
    const row = this.db
      .prepare<[number], StudyPreferences>(
        `SELECT daily_goal, filter_mode, sort_order, group_size, auto_pronounce, show_kana_stroke
         FROM study_setting WHERE user_id = ?`,
      )
      .get(userId);
    return row ?? defaults;
  }

  /**
   * Left out leaves the guide as it is, 1 adds its row and 0 removes it, which shows the guide as
   * unseen again.
   */
  #markGuide(userId: number, guide: StudyGuide, seen?: 0 | 1): void {
    if (seen === undefined) return;
    const change = seen
      ? 'INSERT OR IGNORE INTO seen_guide (user_id, guide) VALUES (?, ?)'
      : 'DELETE FROM seen_guide WHERE user_id = ? AND guide = ?';
    this.db.prepare(change).run(userId, guide);
  }
}
