/*
 * Compares what the rules measure for a learner with the targets of the catalogue, and books the
 * reward of whatever is reached. The list, the count and the hook on the points all pass through
 * the same settling, so each of these reads may write.
 */
import type { AchievementRow } from '../../contract/achievement';
import { inTransaction, type Db } from '../database/database';
import { frameNamed } from '../frames/catalog';
import type { Frames } from '../frames/frames';
import type { Points } from '../points/points';
import { type Achievement, achievementCatalog } from './catalog';
import type { AchievementRule, Measures } from './rules';

/** Worked out from the learner's records whenever they are asked for. One is unlocked once its reward stands in the ledger: for good. */
export class Achievements {
  constructor(
    private readonly db: Db,
    private readonly points: Points,
    private readonly frames: Frames,
    private readonly measures: Measures,
  ) {
    // Lets a balance include what earlier records have earned. The settling reads the ledger
    // through causes, which must not set off this hook, or the two would call each other without
    // end.
    points.beforeReading((userId) => this.#settle(userId));
  }

  list(userId: number): AchievementRow[] {
    return this.#settle(userId).map(({ achievement, progress }) => {
      const { id, title, description, badge, rule, target, frame } = achievement;
      return {
        id,
        title,
        description: frame ? `${description}，可得头像框「${frameNamed(frame).title}」` : description,
        reward_badge: badge,
        is_unlocked: progress >= target ? 1 : 0,
        progress,
        rule_json: { type: rule, target },
      };
    });
  }

  count(userId: number): number {
    return this.list(userId).filter((row) => row.is_unlocked).length;
  }

  /** Unlocks what has been reached. The progress of what is unlocked is its target, whatever became of the records. */
  #settle(userId: number): { achievement: Achievement; progress: number }[] {
    const unlocked = this.points.causes(userId, 'achievement_claim');
    const measured: Partial<Record<AchievementRule, number>> = {};
    return achievementCatalog.map((achievement) => {
      const { id, rule, target } = achievement;
      if (unlocked.includes(String(id))) return { achievement, progress: target };
      // A rule is measured once a call, however many targets it has. One recording gives progress
      // 1 for the targets 1 and 20, and reaches the first.
      const progress = Math.min(target, (measured[rule] ??= this.measures[rule](userId)));
      if (progress === target) this.#unlock(userId, achievement);
      return { achievement, progress };
    });
  }

  #unlock(userId: number, { id, title, points: change, frame }: Achievement): void {
    // Both or neither: a booking without its frame would count as unlocked, and the frame would
    // not be granted later.
    inTransaction(this.db, () => {
      this.points.book(userId, { bizType: 'achievement_claim', cause: id, change, remark: `成就「${title}」` });
      if (frame) this.frames.grant(userId, frame);
    });
  }
}
