/*
 * Keeps exam sessions and their answer rows in the database, from `create` through `follow` to
 * `seal`. While a session runs, its questions come from the bank, and each reading of its entries
 * first brings the rows up to the corrected paper and judges the answers anew. `seal` writes
 * numbers, questions, answers and verdicts into the rows, and from then on entries are read from
 * there alone. Methods that change a session's position, revision or end also update the object
 * passed in, so a caller can go on with it. Ended sessions count towards a limit per learner,
 * beyond which the oldest are deleted.
 */
import type { SectionCode } from '../../../contract/exam/sections';
import type { SessionMode } from '../../../contract/exam/session';
import { type Db, inTransaction } from '../../database/database';
import { Refusal } from '../../http/refusal';
import { sha256 } from '../../sha256';
import type { KeptQuestions } from '../bank/keptQuestions';
import type { PaperBank } from '../bank/paperBank';
import { type Question } from '../bank/question';
import { type Answered, type AnswerRow, Answers, countedOf, type ShownAnswer } from './answers';
import { judge, type SessionResult } from './scoring';

/** A row of `exam_session`. */
export interface Session {
  id: number;
  user_id: number;
  mode: SessionMode;
  exam_type_id: number;
  /**
   * 0 for a drill, whose questions are then known by its answer rows alone.
   */
  paper_id: number;
  /**
   * Empty when the session isn't limited to one section.
   */
  section_code: SectionCode | '';
  title: string;
  paper_year: number;
  source_type: string;
  entry_section_id: number;
  /**
   * A short hash of numbers and question digests, by which `follow` notices a correction.
   */
  revision: string;
  current_item_id: number;
  current_no: number;
  started_at: number;
  touched_at: number;
  expires_at: number | null;
  /**
   * `null` as long as the session runs; `isRunning` goes by this alone.
   */
  ended_at: number | null;
  ended_by: 'hand-in' | 'deadline' | 'neglect' | null;
  result: string | null;
  /** What it takes in the database, about, since it has ended. */
  bytes: number;
}

export type SessionPlan = Pick<
  Session,
  | 'user_id'
  | 'mode'
  | 'exam_type_id'
  | 'paper_id'
  | 'section_code'
  | 'title'
  | 'paper_year'
  | 'source_type'
  | 'started_at'
  | 'expires_at'
>;

/** A question under its number in a session. */
interface Numbered {
  no: number;
  question: Question;
}

/** A question with the learner's answer. */
export interface Entry extends Numbered, Answered, ShownAnswer {
  costMs: number;
  marked: boolean;
}

/**
 * Of the papers that one learner has done: 25,000 whole ones. Then the oldest make room, so that a program that writes long texts into them
 * without end cannot fill the disk.
 */
const MAX_STORED_BYTES = 200 * 1_048_576;

/** Of an answer, beside its text: its row, and what the indexes have of it. */
const ROW_BYTES = 100;

export const isRunning = (session: Session): boolean => session.ended_at === null;

/**
 * For ended sessions only: until `seal` has written a result there is none to parse.
 */
export const storedResult = (session: Session): SessionResult => JSON.parse(session.result!) as SessionResult;

/**
 * A drill numbers its questions by position, since those of several papers would clash: a paper's
 * question 7 that is drawn third becomes 3. Elsewhere the paper's own number stays.
 */
const numberedIn = (mode: SessionMode, questions: Question[]): Numbered[] =>
  questions.map((question, index) => ({ no: mode === 'special' ? index + 1 : question.no, question }));

/**
 * A changed number, digest or order gives another hash, and so does a question added or removed.
 */
const revisionOf = (numbered: Numbered[]): string =>
  sha256(numbered.map(({ no, question }) => `${no} ${question.digest}`).join('\n')).slice(0, 16);

/** Sessions and their answers. A running session follows its paper as that is corrected; an ended one keeps what it had. */
export class SessionStore {
  readonly answers: Answers;
  readonly #own;
  readonly #running;
  readonly #rows;
  readonly #addRow;
  readonly #setMark;
  readonly #setPosition;
  readonly #touch;
  readonly #sealRow;

  constructor(
    private readonly db: Db,
    private readonly bank: PaperBank,
    private readonly kept: KeptQuestions,
  ) {
    this.answers = new Answers(db, bank);
    this.#own = db.prepare<[number, number], Session>('SELECT * FROM exam_session WHERE id = ? AND user_id = ?');
    // SQLite refuses to prepare this if the index `exam_session_running` is missing or can't serve
    // the query, so index and statement must change together.
    this.#running = db.prepare<[number], Session>(
      'SELECT * FROM exam_session INDEXED BY exam_session_running WHERE user_id = ? AND ended_at IS NULL ORDER BY id',
    );
    // The order by id is the order in which the questions were drawn. A drill takes its numbers
    // from it, so another order would renumber a running one.
    this.#rows = db.prepare<[number], AnswerRow>('SELECT * FROM exam_answer WHERE session_id = ? ORDER BY id');
    // `OR IGNORE` leaves a row that is already there untouched, so `follow` can offer all
    // questions again without losing an answer.
    this.#addRow = db.prepare(
      'INSERT OR IGNORE INTO exam_answer (session_id, user_id, item_id, option_list_id) VALUES (?, ?, ?, ?)',
    );
    this.#setMark = db.prepare('UPDATE exam_answer SET marked = ? WHERE session_id = ? AND item_id = ?');
    this.#setPosition = db.prepare('UPDATE exam_session SET current_item_id = ?, current_no = ? WHERE id = ?');
    this.#touch = db.prepare('UPDATE exam_session SET touched_at = ? WHERE id = ?');
    this.#sealRow = db.prepare('UPDATE exam_answer SET no = ?, question_id = ?, answer = ?, verdict = ? WHERE id = ?');
  }

  /** Another learner's session doesn't exist. */
  own(userId: number, sessionId: number): Session {
    const session = this.#own.get(sessionId, userId);
    if (!session) throw new Refusal('session_not_found');
    return session;
  }

  running(userId: number): Session[] {
    return this.#running.all(userId);
  }

  /**
   * `questions` must not be empty, and `first` must be one of them, the same object, because its
   * number is looked up by its place in the list.
   */
  create(plan: SessionPlan, questions: Question[], first = questions[0]!): Session {
    const numbered = numberedIn(plan.mode, questions);
    const start = {
      entry_section_id: first.section.id,
      revision: revisionOf(numbered),
      current_item_id: first.item.id,
      current_no: numbered[questions.indexOf(first)]!.no,
    };
    const session = this.db
      .prepare<[object], Session>(
        `INSERT INTO exam_session (user_id, mode, exam_type_id, paper_id, section_code, title, paper_year, source_type,
           entry_section_id, revision, current_item_id, current_no, started_at, touched_at, expires_at)
         VALUES (:user_id, :mode, :exam_type_id, :paper_id, :section_code, :title, :paper_year, :source_type,
           :entry_section_id, :revision, :current_item_id, :current_no, :started_at, :started_at, :expires_at) RETURNING *`,
      )
      .get({ ...plan, ...start })!;
    this.#addRows(session, questions);
    this.#makeRoom(session);
    return session;
  }

  /** For this session, which stays. */
  #makeRoom({ id, user_id: userId }: Session): void {
    // `TOTAL` gives 0 where there are no rows, while `SUM` would give null.
    let taken = this.db
      .prepare<[number], number>('SELECT TOTAL(bytes) FROM exam_session WHERE user_id = ?')
      .pluck()
      .get(userId)!;
    // Sessions without a stored size are passed over: deleting them would lower nothing.
    const oldest = this.db.prepare<[number, number], Pick<Session, 'id' | 'bytes'>>(
      'SELECT id, bytes FROM exam_session WHERE user_id = ? AND id <> ? AND bytes > 0 ORDER BY id LIMIT 1',
    );
    // The limit is 209,715,200 bytes. With 210,000,000 taken and old sessions of 150,000 each, the
    // first leaves 209,850,000, which is still too much, and the second 209,700,000, which ends
    // the loop.
    while (taken > MAX_STORED_BYTES) {
      const session = oldest.get(userId, id)!;
      this.drop(session);
      taken -= session.bytes;
    }
  }

  /** The questions that a running session has now. Where they have changed, it brings `session` and its row up to them. */
  follow(session: Session): Numbered[] {
    const numbered = numberedIn(session.mode, this.#offered(session));
    const revision = revisionOf(numbered);
    if (revision === session.revision) return numbered;

    // Stays on the same question if it is still there, otherwise goes to the next number,
    // otherwise to the last. If question 5 is gone, 3, 4 and 6 lead to 6, while 3 and 4 alone lead
    // to 4. With no question left the position stays.
    const current =
      numbered.find(({ question }) => question.item.id === session.current_item_id) ??
      numbered.find(({ no }) => no >= session.current_no) ??
      numbered.at(-1);
    // Rows and revision must be written together. A new revision without its rows would make the
    // next call return early, and `entries` would then miss the row of an added question.
    inTransaction(this.db, () => {
      this.#addRows(
        session,
        numbered.map(({ question }) => question),
      );
      this.db.prepare('UPDATE exam_session SET revision = ? WHERE id = ?').run(revision, session.id);
      if (current) this.moveTo(session, current);
    });
    session.revision = revision;
    return numbered;
  }

  #addRows(session: Session, questions: Question[]): void {
    const { optionLists } = this.bank;
    for (const { item } of questions) this.#addRow.run(session.id, session.user_id, item.id, optionLists.idOf(item));
  }

  /**
   * A paper's session takes what the paper has now. A drill goes by its rows, and an item that the
   * bank no longer has drops out.
   */
  #offered({ id, paper_id: paperId, section_code: code }: Session): Question[] {
    const questions = paperId
      ? (this.bank.find(paperId)?.questions ?? [])
      : // A figure that a drawn item has been given since would never verify, and would keep the drill from being handed in.
        this.#rows
          .all(id)
          .flatMap((row) => this.bank.question(row.item_id) ?? [])
          .filter(({ item }) => item.figures.length === 0);
    return questions.filter(({ section }) => !code || section.code === code);
  }

  entries(session: Session): Entry[] {
    const done = (row: AnswerRow) => ({
      answerId: row.id,
      answer: row.answer,
      optionListId: row.option_list_id,
      costMs: row.cost_ms,
      marked: !!row.marked,
      counted: countedOf(row),
    });
    // A row without a `question_id` belongs to a question that had left the session before it was
    // sealed, so it isn't shown.
    if (!isRunning(session)) {
      return this.#rows
        .all(session.id)
        .filter((row) => row.question_id !== null)
        .map((row) => ({ ...done(row), no: row.no!, question: this.kept.get(row.question_id!), verdict: row.verdict! }))
        .sort((one, other) => one.no - other.no);
    }
    // Must come before the rows are read, as it may add some; the lookup below relies on a row for
    // each question.
    const numbered = this.follow(session);
    const rows = new Map(this.#rows.all(session.id).map((row) => [row.item_id, row]));
    // The converted `answer` stands after the spread and so replaces the stored letter, while
    // `optionListId` still names the list of that stored letter.
    return numbered.map(({ no, question }) => {
      const row = rows.get(question.item.id)!;
      const answer = this.answers.answerNow(question, row);
      return { ...done(row), answer, no, question, verdict: judge(question.item, answer) };
    });
  }

  entry(session: Session, itemId: number): Entry {
    const entry = this.entries(session).find(({ question }) => question.item.id === itemId);
    if (!entry) throw new Refusal('question_not_in_session');
    return entry;
  }

  setMark(session: Session, itemId: number, marked: number): void {
    // SQLite counts a matching row even if its mark stays the same, so zero changes means that
    // there is no such row.
    if (!this.#setMark.run(marked, session.id, itemId).changes) throw new Refusal('question_not_in_session');
  }

  moveTo(session: Session, { no, question }: Numbered): void {
    this.#setPosition.run(question.item.id, no, session.id);
    Object.assign(session, { current_item_id: question.item.id, current_no: no });
  }

  touch(session: Session, now: number): void {
    this.#touch.run(now, session.id);
  }

  /** Writes down questions, verdicts and result for good. */
  seal(session: Session, entries: Entry[], end: Pick<Session, 'ended_at' | 'ended_by' | 'result'>): void {
    // The rows come first because the size below is summed from the answers as they are stored
    // now, each already converted to the options of the question that is kept with it.
    for (const { no, question, answer, verdict, answerId } of entries) {
      this.#sealRow.run(no, this.kept.keep(question), answer, verdict, answerId);
    }
    // The size counts bytes and not characters. A result of 500 bytes with the answers `A` and
    // `BC` gives 500 + 101 + 102 = 703.
    this.db
      .prepare(
        `UPDATE exam_session SET ended_at = :ended_at, ended_by = :ended_by, result = :result,
           bytes = octet_length(:result) + (SELECT TOTAL(octet_length(answer) + :rowBytes) FROM exam_answer WHERE session_id = :id)
         WHERE id = :id`,
      )
      .run({ ...end, id: session.id, rowBytes: ROW_BYTES });
    // After a text that came late, which no start may ever follow.
    if (!isRunning(session)) this.#makeRoom(session);
    // Comes last, because the check above needs the state from before this call: set earlier, it
    // would make each session look as if it had already ended.
    Object.assign(session, end);
  }

  drop(session: Pick<Session, 'id'>): void {
    this.db.prepare('DELETE FROM exam_session WHERE id = ?').run(session.id);
  }
}
