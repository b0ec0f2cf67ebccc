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

type Listener = (userId: number, event: Required<StudyEvent>) => void;

/** The diary of everything that is learned. It only grows; whoever shows a figure adds it up from here. */
export class StudyEvents {
  readonly #insert;
  readonly #sum;
  readonly #listeners: Listener[] = [];

  constructor(
    db: Db,
    private readonly clock: Clock,
  ) {
    this.#insert = db.prepare(
      'INSERT INTO study_event (user_id, day, kind, amount, target_id, workbook_id) VALUES (?, ?, ?, ?, ?, ?)',
    );
    this.#sum = db
      .prepare<unknown[], number>(
        'SELECT TOTAL(amount) FROM study_event WHERE user_id = ? AND kind = ? AND day BETWEEN ? AND ?',
      )
      .pluck();
  }

  add(userId: number, { kind, amount, day = businessDay(this.clock), targetId = 0, workbookId = 0 }: StudyEvent): void {
    if (amount === 0) return;
    this.#insert.run(userId, day, kind, amount, targetId, workbookId);
    for (const listener of this.#listeners) listener(userId, { kind, amount, day, targetId, workbookId });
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
