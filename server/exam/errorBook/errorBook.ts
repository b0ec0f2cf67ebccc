import type { Clock } from '../../clock';
import { type Db, inTransaction } from '../../database/database';
import { Refusal } from '../../http/refusal';
import { addWrongRow, deleteWrongRows } from '../../wrongBook/wrongRows';
import { ofFamily, typeIdsOf } from '../bank/keptQuestions';
import type { Verdict } from '../sessions/scoring';
import type { Ending } from '../sessions/sessions';
import type { Session } from '../sessions/sessionStore';

/** Each row with its latest error `a` and the question `q` as it was then. */
export const WRONG_QUESTIONS = `wrong_question w JOIN exam_answer a ON a.id = w.answer_id JOIN exam_question q ON q.id = a.question_id`;

/** One answer of an ended session. */
interface Answered {
  userId: number;
  answerId: number;
  itemId: number;
  verdict: Verdict;
  mode: Session['mode'];
  endedAt: number;
}

const ANSWERED = `SELECT a.user_id AS userId, a.id AS answerId, a.item_id AS itemId, a.verdict, s.mode, s.ended_at AS endedAt
  FROM exam_answer a JOIN exam_session s ON s.id = a.session_id`;

const tabOf = ({ mode }: Answered): string => (mode === 'special' ? 'special' : 'section');

/** The exam questions that a learner has answered wrongly: one row a question for papers, and one for drills. */
export class ErrorBook {
  readonly #rowsOf;
  readonly #insert;
  readonly #countWrong;
  readonly #markMastered;
  readonly #addAttempt;

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {
    this.#rowsOf = db.prepare<[number, number], { id: number; tab: string }>(
      'SELECT id, tab FROM wrong_question WHERE user_id = ? AND item_id = ?',
    );
    this.#insert = db.prepare(
      `INSERT INTO wrong_question (id, user_id, item_id, tab, answer_id, wrong_at, created_at)
       VALUES (:id, :userId, :itemId, :tab, :answerId, :endedAt, :createdAt)`,
    );
    this.#countWrong = db.prepare(
      'UPDATE wrong_question SET answer_id = ?, wrong_at = ?, wrong_count = wrong_count + 1, mastered = 0 WHERE id = ?',
    );
    this.#markMastered = db.prepare(
      'UPDATE wrong_question SET mastered = 1, reinforced = 0 WHERE user_id = ? AND item_id = ?',
    );
    this.#addAttempt = db.prepare('INSERT INTO wrong_question_attempt (answer_id, wrong_id) VALUES (?, ?)');
  }

  /** An unanswered question makes no row, and a right answer removes none. */
  add({ session, entries, endedAt }: Ending): void {
    for (const { answerId, question, verdict } of entries) {
      const answered = {
        userId: session.user_id,
        answerId,
        itemId: question.item.id,
        verdict,
        mode: session.mode,
        endedAt,
      };
      if (verdict === 'wrong') this.#addError(answered);
      else if (verdict === 'right') this.#markMastered.run(answered.userId, answered.itemId);
    }
  }

  /** Puts the question of an answer into the book, also one that was never wrong, or back into it with all errors that the learner has made in it. */
  collect(userId: number, answerId: number): void {
    inTransaction(this.db, () => {
      const answered = this.#own(userId, answerId);
      if (answered.verdict === 'unjudged') throw new Refusal('主观题不计入错题本');
      if (this.#rowsOf.get(userId, answered.itemId)) return;
      const errors = this.db
        .prepare<[number, number], Answered>(
          `${ANSWERED} WHERE a.user_id = ? AND a.item_id = ? AND a.verdict = 'wrong' ORDER BY s.ended_at, a.id`,
        )
        .all(userId, answered.itemId);
      if (errors.length === 0) this.#makeRow(answered, this.clock.now());
      for (const error of errors) this.#addError(error);
      if (answered.verdict === 'right') this.#markMastered.run(userId, answered.itemId);
    });
  }

  uncollect(userId: number, answerId: number): void {
    const rows = this.#rowsOf.all(userId, this.#own(userId, answerId).itemId);
    deleteWrongRows(
      this.db,
      userId,
      rows.map(({ id }) => id),
    );
  }

  /** Drills will draw this row's question first. */
  reinforce(userId: number, rowId: number): void {
    const mark = this.db.prepare('UPDATE wrong_question SET reinforced = 1 WHERE id = ? AND user_id = ?');
    if (!mark.run(rowId, userId).changes) throw new Refusal('错题记录不存在');
  }

  /** The items that were answered wrongly in this session and are still in the book; without a session, all of the kaoyan, the latest first. */
  itemsToRedo(userId: number, sessionId: number): number[] {
    const ofSession = `SELECT item_id FROM exam_answer a JOIN wrong_question USING (user_id, item_id)
      WHERE a.user_id = :userId AND a.session_id = :sessionId AND a.verdict = 'wrong' ORDER BY a.no`;
    const ofKaoyan = `SELECT w.item_id FROM ${WRONG_QUESTIONS} WHERE w.user_id = :userId AND ${ofFamily}
      ORDER BY w.wrong_at DESC, a.no`;
    const items = this.db.prepare<[object], number>(sessionId ? ofSession : ofKaoyan).pluck();
    return [...new Set(items.all({ userId, sessionId, typeIds: typeIdsOf('kaoyan') }))];
  }

  /** Those of a session's items that are in the book. */
  itemsAmong(session: Session): Set<number> {
    const items =
      'SELECT item_id FROM exam_answer a JOIN wrong_question USING (user_id, item_id) WHERE a.session_id = ?';
    return new Set(this.db.prepare<[number], number>(items).pluck().all(session.id));
  }

  /** The rows of one family, or with an empty one of all. */
  count(userId: number, family: string): number {
    return this.db
      .prepare<[object], number>(`SELECT COUNT(*) FROM ${WRONG_QUESTIONS} WHERE w.user_id = :userId AND ${ofFamily}`)
      .pluck()
      .get({ userId, typeIds: typeIdsOf(family) })!;
  }

  #makeRow(answered: Answered, createdAt: number): number {
    const id = addWrongRow(this.db, answered.userId);
    this.#insert.run({ ...answered, id, tab: tabOf(answered), createdAt });
    return id;
  }

  #addError(answered: Answered): void {
    const { userId, itemId, answerId, endedAt } = answered;
    const row = this.#rowsOf.all(userId, itemId).find(({ tab }) => tab === tabOf(answered));
    const rowId = row?.id ?? this.#makeRow(answered, endedAt);
    this.#countWrong.run(answerId, endedAt, rowId);
    this.#addAttempt.run(answerId, rowId);
  }

  /** An answer in a running session has no verdict yet: a row for it would show its key. */
  #own(userId: number, answerId: number): Answered {
    const answered = this.db
      .prepare<[number, number], Answered>(`${ANSWERED} WHERE a.id = ? AND a.user_id = ? AND a.verdict IS NOT NULL`)
      .get(answerId, userId);
    if (!answered) throw new Refusal('作答记录不存在');
    return answered;
  }
}
