import { businessDay, type Clock } from '../clock';
import type { Db } from '../database/database';

export type StudyKind =
  /** Entries learned for the first time ever. */
  | 'words'
  /** Entries learned in a book, also those that were known from another. */
  | 'learned'
  /** Entries reviewed, each once a day. */
  | 'reviews'
  /** Exam questions answered. */
  | 'answers'
  /** Words written down from their sound. */
  | 'dictations'
  /** Milliseconds of listening. */
  | 'listened'
  /** Credited. */
  | 'points'
  /** Spent learning. */
  | 'seconds';

interface StudyEvent {
  kind: StudyKind;
  amount: number;
  /** Today when absent. */
  day?: string;
  targetId?: number;
  workbookId?: number;
}

/** What was done on a day, whatever it was about. */
export type DaySum = Required<Pick<StudyEvent, 'kind' | 'amount' | 'day'>>;

type Listener = (userId: number, event: Required<StudyEvent>) => void;

/** The diary of everything that is learned. It only grows; whoever shows a figure adds it up from here. */
export class StudyEvents {
  readonly #insert;
  readonly #addToDay;
  readonly #insertAll;
  readonly #sum;
  readonly #listeners: Listener[] = [];

  constructor(
    db: Db,
    private readonly clock: Clock,
  ) {
    this.#insert = db.prepare(
      'INSERT INTO study_event (user_id, day, kind, amount, target_id, workbook_id) VALUES (?, ?, ?, ?, ?, ?)',
    );
    this.#addToDay = db.prepare(
      `UPDATE study_event SET amount = amount + ?
       WHERE id = (SELECT id FROM study_event WHERE user_id = ? AND kind = ? AND day = ? LIMIT 1)`,
    );
    this.#insertAll = db.prepare(
      `INSERT INTO study_event (user_id, day, kind, amount)
       SELECT ?, value ->> 'day', value ->> 'kind', value ->> 'amount' FROM json_each(?)`,
    );
    this.#sum = db
      .prepare<unknown[], number>(
        'SELECT TOTAL(amount) FROM study_event WHERE user_id = ? AND kind = ? AND day BETWEEN ? AND ?',
      )
      .pluck();
  }

  add(userId: number, { kind, amount, day = businessDay(this.clock), targetId = 0, workbookId = 0 }: StudyEvent): void {
    if (amount === 0) return;
    // Questions come one by one and are only ever counted: with a row for each, every streak would take as long again to find.
    const isAdded = kind === 'answers' && this.#addToDay.run(amount, userId, kind, day).changes > 0;
    if (!isAdded) this.#insert.run(userId, day, kind, amount, targetId, workbookId);
    for (const listener of this.#listeners) listener(userId, { kind, amount, day, targetId, workbookId });
  }

  /** As `add`, for a long past. The listeners hear of it when all is written. */
  addAll(userId: number, sums: DaySum[]): void {
    const events = sums.filter(({ amount }) => amount !== 0);
    this.#insertAll.run(userId, JSON.stringify(events));
    for (const { kind, amount, day } of events)
      for (const listener of this.#listeners) listener(userId, { kind, amount, day, targetId: 0, workbookId: 0 });
  }

  /** Of one day, or of all. */
  sum(userId: number, kind: StudyKind, day?: string): number {
    return this.#sum.get(userId, kind, day ?? '0000', day ?? '9999')!;
  }

  /** For what follows from an event, such as a reward or a running total: it is written in the same transaction. */
  onAdded(listener: Listener): void {
    this.#listeners.push(listener);
  }
}
