import { DAY_MS } from '../../contract/businessDate';
import { businessDay, type Clock } from '../clock';
import type { Db } from '../database/database';
import type { StudyKind } from './studyEvents';

/** A day with one of these is a study day. */
export const studyDayKinds: readonly StudyKind[] = ['words', 'learned', 'reviews', 'answers'];

const OF_STUDY = `FROM study_event WHERE user_id = ? AND kind IN ('${studyDayKinds.join("', '")}')`;

/** The days on which a learner has studied: one set for calendar, streaks, rewards and reminders. */
export class StudyDays {
  readonly #days;
  readonly #day;

  constructor(
    db: Db,
    private readonly clock: Clock,
  ) {
    this.#days = db.prepare<[number], string>(`SELECT DISTINCT day ${OF_STUDY} ORDER BY day`).pluck();
    this.#day = db.prepare<[number, string]>(`SELECT 1 ${OF_STUDY} AND day = ?`);
  }

  /** Oldest first. */
  of(userId: number): string[] {
    return this.#days.all(userId);
  }

  has(userId: number, day: string): boolean {
    return this.#day.get(userId, day) !== undefined;
  }

  /** Days in a row up to today, or up to yesterday while today is still empty. */
  streak(userId: number): number {
    const last = this.#runs(userId).at(-1);
    return last && last.until >= businessDay(this.clock, -1) ? last.days : 0;
  }

  longestStreak(userId: number): number {
    return this.#runs(userId).reduce((longest, { days }) => Math.max(longest, days), 0);
  }

  #runs(userId: number): { days: number; until: string }[] {
    const runs: { days: number; until: string }[] = [];
    for (const day of this.of(userId)) {
      const run = runs.at(-1);
      if (run && Date.parse(day) - Date.parse(run.until) === DAY_MS)
        Object.assign(run, { days: run.days + 1, until: day });
      else runs.push({ days: 1, until: day });
    }
    return runs;
  }
}
