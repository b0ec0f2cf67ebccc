import { DAY_MS, dayAfter } from '../../contract/businessDate';
import { businessDay, type Clock } from '../clock';
import type { Db } from '../database/database';
import type { Slice } from '../http/paging';
import { afterReview, firstMemory, MASTERED, type Memory } from './memory';

/** When one learner meets one word again. */
export interface Schedule {
  entry_id: number;
  /** On the day that was asked about. */
  due_day: string;
  /** What is due is the second pass of that day. */
  is_second: 0 | 1;
  /** First passes only. */
  review_count: number;
}

/** Over all books. */
export interface ReviewFigures {
  due: number;
  done: number;
  mastered: number;
}

interface Counts extends Record<'today' | 'tomorrow' | 'week' | 'window', number> {
  /** Changes with every word that is learned or reviewed. */
  state: string;
}

interface StoredMemory extends Omit<Memory, 'day'> {
  learned_day: string;
  reviewed_day: string;
  flawless: 0 | 1;
}

export const daysBetween = (from: string, to: string): number => (Date.parse(to) - Date.parse(from)) / DAY_MS;

/** The schedules as they stand on `:day`. A second pass that was left open on another day is forgotten. */
const SCHEDULES = `
  SELECT entry_id, review_count, flawless, second_pass AND reviewed_day = :day AS is_second,
    IIF(second_pass AND reviewed_day = :day, :day, due_day) AS due_day,
    julianday(due_day) - julianday(IIF(review_count, reviewed_day, learned_day)) AS interval_days
  FROM word_review r WHERE user_id = :userId`;

/** A word that the dictionary has lost can't be shown, and is not counted. The index of its parts is far smaller than the entries. */
const SHOWN = `(${SCHEDULES} AND EXISTS (SELECT 1 FROM dictionary_part p WHERE p.entry_id = r.entry_id))`;

/**
 * What was forgotten comes first, so that it is back on the next day however much is due. Then first reviews and known words take turns: in a
 * queue that is never emptied neither keeps the other out. Of the first reviews those lead that were learned with a mistake, then the newest; of
 * the known words those whose interval has passed the most often. What is not due yet follows day by day.
 */
const QUEUE = `
  SELECT entry_id, due_day, is_second, review_count
  FROM (
    SELECT *, review_count > 0 AS is_known, review_count AND interval_days = 1 AS is_forgotten,
      IIF(review_count, 1, -1) * (julianday(:day) - julianday(due_day) + 1) / interval_days AS urgency
    FROM ${SHOWN} WHERE due_day <= :last
  )
  ORDER BY MAX(due_day, :day), is_forgotten DESC,
    ROW_NUMBER() OVER (
      PARTITION BY MAX(due_day, :day), is_forgotten, is_known ORDER BY is_known OR flawless, urgency DESC, entry_id
    ), is_known
  LIMIT :limit OFFSET :offset`;

/** One schedule a learner and word, whichever books hold it and whatever becomes of them. */
export class Schedules {
  readonly #begin;
  readonly #counts;

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {
    this.#begin = db.prepare(
      'INSERT OR IGNORE INTO word_review (user_id, entry_id, learned_day, flawless, due_day) VALUES (?, ?, ?, ?, ?)',
    );
    this.#counts = db.prepare<object, Counts>(
      `SELECT TOTAL(due_day <= :day) AS today, TOTAL(due_day = :tomorrow AND due_day <= :last) AS tomorrow,
         TOTAL(due_day <= MIN(:weekEnd, :last)) AS week, TOTAL(due_day <= :last) AS window,
         COUNT(*) || ':' || TOTAL(review_count) || ':' || TOTAL(is_second) AS state
       FROM ${SHOWN}`,
    );
  }

  /** The first review is due tomorrow. False for a word that was learned before: its reviews go on as they were. */
  begin(userId: number, entryId: number, flawless: boolean): boolean {
    const { clock } = this;
    return this.#begin.run(userId, entryId, businessDay(clock), Number(flawless), businessDay(clock, 1)).changes > 0;
  }

  today(userId: number): ReviewFigures {
    const day = businessDay(this.clock);
    const figures = this.db
      .prepare<object, Omit<ReviewFigures, 'due'>>(
        `SELECT (SELECT TOTAL(amount) FROM study_event WHERE user_id = :userId AND kind = 'reviews' AND day = :day) AS done,
           (SELECT COUNT(*) FROM word_state WHERE user_id = :userId AND familiarity >= ${MASTERED}) AS mastered`,
      )
      .get({ userId, day })!;
    return { ...figures, due: this.counts(userId, day, 0).today };
  }

  /** Of the words that are due on a day, and up to `windowDays` after it. */
  counts(userId: number, day: string, windowDays: number): Counts {
    const [tomorrow, weekEnd, last] = [1, 7, windowDays].map((days) => dayAfter(day, days));
    return this.#counts.get({ userId, day, tomorrow, weekEnd, last })!;
  }

  /** Those words, in the order in which they are to be reviewed. */
  list(userId: number, day: string, windowDays: number, slice: Slice): Schedule[] {
    const last = dayAfter(day, windowDays);
    return this.db.prepare<object, Schedule>(QUEUE).all({ userId, day, last, ...slice });
  }

  reviewedToday(userId: number): number[] {
    return this.db
      .prepare<[number, string], number>(
        'SELECT entry_id FROM word_review WHERE user_id = ? AND reviewed_day = ? ORDER BY entry_id',
      )
      .pluck()
      .all(userId, businessDay(this.clock));
  }

  find(userId: number, entryId: number, day: string): Schedule | undefined {
    return this.db.prepare<object, Schedule>(`${SCHEDULES} AND entry_id = :entryId`).get({ userId, entryId, day });
  }

  memory(userId: number, entryId: number): Memory {
    const { learned_day, flawless, reviewed_day, stability, difficulty } = this.db
      .prepare<[number, number], StoredMemory>('SELECT * FROM word_review WHERE user_id = ? AND entry_id = ?')
      .get(userId, entryId)!;
    return reviewed_day ? { stability, difficulty, day: reviewed_day } : firstMemory(learned_day, flawless === 1);
  }

  /** Of a word that was learned before, and that the learner now says they don't know: that tells as much as a review. */
  forget(userId: number, entryId: number): void {
    const day = businessDay(this.clock);
    if (!this.find(userId, entryId, day)) return;
    const { memory, intervalDays } = afterReview(this.memory(userId, entryId), day, false);
    this.move(userId, entryId, memory, dayAfter(day, intervalDays), false);
  }

  /** After a first pass. */
  move(userId: number, entryId: number, memory: Memory, dueDay: string, withSecondPass: boolean): void {
    this.db
      .prepare(
        `UPDATE word_review SET review_count = review_count + 1, reviewed_day = :day, stability = :stability,
           difficulty = :difficulty, due_day = :dueDay, second_pass = :second
         WHERE user_id = :userId AND entry_id = :entryId`,
      )
      .run({ userId, entryId, ...memory, dueDay, second: Number(withSecondPass) });
  }

  closeSecondPass(userId: number, entryId: number): void {
    this.db.prepare('UPDATE word_review SET second_pass = 0 WHERE user_id = ? AND entry_id = ?').run(userId, entryId);
  }
}
