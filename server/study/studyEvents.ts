import { businessDay, type Clock } from '../clock';
import type { Db } from '../database/database';

/** `words`: entries learned for the first time. `points`: credited. `seconds`: spent learning. */
export type StudyKind = 'words' | 'points' | 'seconds';

interface StudyEvent {
  kind: StudyKind;
  amount: number;
  /** Today when absent. */
  day?: string;
  targetId?: number;
  workbookId?: number;
}

/** The diary of everything that is learned. It only grows; whoever shows a figure adds it up from here. */
export class StudyEvents {
  readonly #insert;

  constructor(
    db: Db,
    private readonly clock: Clock,
  ) {
    this.#insert = db.prepare(
      'INSERT INTO study_event (user_id, day, kind, amount, target_id, workbook_id) VALUES (?, ?, ?, ?, ?, ?)',
    );
  }

  add(userId: number, { kind, amount, day = businessDay(this.clock), targetId = 0, workbookId = 0 }: StudyEvent): void {
    if (amount !== 0) this.#insert.run(userId, day, kind, amount, targetId, workbookId);
  }
}
