/*
 * Stores each exercise session as one row and its questions as rows numbered from 1, and gives
 * them back as one `Session` with its queue. Changes made through a `Session` go to the database
 * and to the object alike, so a caller can go on working with the object it holds. The two bulk
 * cancellations touch rows only, and a session read earlier does not notice them. No method opens
 * a transaction, so callers that need several steps to hold together bring their own.
 */
import type { ExerciseScope, SessionStatus } from '../../../contract/vocabulary/exercise';
import type { Clock } from '../../clock';
import type { Db } from '../../database/database';
import { keepNewest } from '../../database/leftovers';
import { codedRefusal } from '../../http/refusal';
import { scopeText } from './preparedGroups';
import type { Turn } from './queues';

export interface Session {
  id: number;
  userId: number;
  clientToken: string;
  scope: ExerciseScope;
  /** The phone judges by itself, and is given the answers for it. */
  hasBundle: boolean;
  status: SessionStatus;
  /** Milliseconds. */
  startedAt: number;
  /**
   * In order of `no` without gaps: question 5 stands at index 4.
   */
  queue: Turn[];
}

interface Row {
  id: number;
  user_id: number;
  client_token: string;
  scope: string;
  has_bundle: 0 | 1;
  status: SessionStatus;
  started_at: number;
}

/** Keeps the sessions of the exercise with their queues. */
export class ExerciseSessions {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {}

  /** Another learner's session is one that does not exist. */
  get(userId: number, id: number): Session {
    const row = this.db
      .prepare<[number, number], Row>('SELECT * FROM exercise_session WHERE user_id = ? AND id = ?')
      .get(userId, id);
    if (!row) throw codedRefusal('session_not_found');
    return this.#sessionOf(row);
  }

  /** A session that was cancelled has given its token back. */
  ofToken(userId: number, clientToken: string): Session | undefined {
    const row = this.db
      .prepare<[number, string], Row>(
        `SELECT * FROM exercise_session WHERE user_id = ? AND client_token = ? AND status <> 'cancelled'`,
      )
      .get(userId, clientToken);
    return row && this.#sessionOf(row);
  }

  /**
   * The session read back has an empty queue, since its questions are not stored yet; each `put`
   * then fills both the table and the queue. `Exercises.create` wraps this in a transaction,
   * without which a failure could leave a session with half its questions.
   */
  add({ userId, clientToken, scope, hasBundle, queue }: Omit<Session, 'id' | 'status' | 'startedAt'>): Session {
    const { lastInsertRowid } = this.db
      .prepare(
        `INSERT INTO exercise_session (user_id, client_token, workbook_id, task_id, scope, has_bundle, started_at)
         VALUES (?, ?, ?, ?, ?, ?, ?)`,
      )
      .run(
        userId,
        clientToken,
        scope.workbook_id,
        scope.task_id,
        scopeText(scope),
        Number(hasBundle),
        this.clock.now(),
      );
    const session = this.get(userId, Number(lastInsertRowid));
    for (const turn of queue) this.put(session, turn);
    keepNewest(this.db, 'exercise_session', userId);
    return session;
  }

  /** Adds a turn, or replaces one that is not answered. */
  put(session: Session, turn: Turn): void {
    // A replaced row is deleted first, and its `user_answer` and `cost_ms` are not carried over.
    // That is why an answered turn must not come here.
    this.db
      .prepare('INSERT OR REPLACE INTO exercise_question (session_id, no, question) VALUES (?, ?, ?)')
      .run(session.id, turn.no, JSON.stringify(turn));
    session.queue[turn.no - 1] = turn;
  }

  /**
   * The answer has columns of its own, and the stored question stays as it was asked. Setting it
   * on the turn matters too: the caller judges the answer and the word from that same object.
   */
  answer(session: Session, turn: Turn, answer: string, costMs: number): void {
    this.db
      .prepare('UPDATE exercise_question SET user_answer = ?, cost_ms = ? WHERE session_id = ? AND no = ?')
      .run(answer, costMs, session.id, turn.no);
    turn.answer = answer;
  }

  end(session: Session, status: Exclude<SessionStatus, 'ongoing'>): void {
    this.db.prepare('UPDATE exercise_session SET status = ? WHERE id = ?').run(status, session.id);
    session.status = status;
  }

  /**
   * Finished sessions keep their status, as only ongoing ones are matched.
   */
  cancelOfTask(userId: number, taskId: number): void {
    this.db
      .prepare(
        `UPDATE exercise_session SET status = 'cancelled' WHERE user_id = ? AND task_id = ? AND status = 'ongoing'`,
      )
      .run(userId, taskId);
  }

  /** Ends the open sessions of all learners that ask for this word. */
  cancelHolding(bookId: number, entryId: number): void {
    // The words are not in a table of their own, so they are looked up inside the JSON text of the
    // scope.
    this.db
      .prepare(
        `UPDATE exercise_session SET status = 'cancelled' WHERE workbook_id = ? AND status = 'ongoing'
           AND ? IN (SELECT value FROM json_each(scope, '$.entry_ids'))`,
      )
      .run(bookId, entryId);
  }

  #sessionOf(row: Row): Session {
    // The order is what makes a turn's number match its index. An open question gets no `answer`
    // at all instead of null.
    const turns = this.db
      .prepare<[number], { question: string; user_answer: string | null }>(
        'SELECT question, user_answer FROM exercise_question WHERE session_id = ? ORDER BY no',
      )
      .all(row.id);
    return {
      id: row.id,
      userId: row.user_id,
      clientToken: row.client_token,
      scope: JSON.parse(row.scope) as ExerciseScope,
      hasBundle: row.has_bundle === 1,
      status: row.status,
      startedAt: row.started_at,
      queue: turns.map(({ question, user_answer: answer }) => ({
        ...(JSON.parse(question) as Turn),
        ...(answer !== null && { answer }),
      })),
    };
  }
}
