/*
 * Keeps the questions that a learner has starred, in exam_favorite. A star is set from within a
 * session, which supplies the question and its number, but it belongs to the learner and the item:
 * every session of that learner that contains the item shows it.
 */
import type { Clock } from '../clock';
import { type Db, inTransaction } from '../database/database';
import type { KeptQuestions } from './bank/keptQuestions';
import type { Session, SessionStore } from './sessions/sessionStore';
import { flag } from './wire/questionRow';

/** The questions that a learner has starred, each once. */
export class QuestionFavorites {
  readonly #ofSession;

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly store: SessionStore,
    private readonly kept: KeptQuestions,
  ) {
    this.#ofSession = db
      .prepare<[number], [number, number]>(
        'SELECT item_id, f.id FROM exam_answer a JOIN exam_favorite f USING (user_id, item_id) WHERE a.session_id = ?',
      )
      .raw();
  }

  /** The ids of the favourites among a session's items. */
  idsByItem(session: Session): Map<number, number> {
    return new Map(this.#ofSession.all(session.id));
  }

  add(userId: number, sessionId: number, itemId: number): number {
    // Keeping the question and inserting the row that refers to it succeed or fail together.
    return inTransaction(this.db, () => {
      const session = this.store.own(userId, sessionId);
      const { no, question } = this.store.entry(session, itemId);
      this.db
        .prepare(
          `INSERT OR IGNORE INTO exam_favorite (user_id, item_id, question_id, session_id, question_no, is_special, created_at)
           VALUES (?, ?, ?, ?, ?, ?, ?)`,
        )
        .run(
          userId,
          itemId,
          this.kept.keep(question),
          sessionId,
          no,
          flag(session.mode === 'special'),
          this.clock.now(),
        );
      // The insert is ignored where the star already exists, so the id is read back from the
      // table; starring twice gives the same id and keeps the first session and time.
      return this.idsByItem(session).get(itemId)!;
    });
  }

  remove(userId: number, { ids, itemId }: { ids: number[]; itemId: number }): void {
    // The ids travel as one JSON text, which lets a single statement take any number of them, and
    // an empty list matches none. The user_id condition applies to both ways of naming a
    // favourite.
    this.db
      .prepare(
        'DELETE FROM exam_favorite WHERE user_id = ? AND (item_id = ? OR id IN (SELECT value FROM json_each(?)))',
      )
      .run(userId, itemId, JSON.stringify(ids));
  }
}
