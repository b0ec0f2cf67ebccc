/*
 * Runs an exercise from the prepared group to the last right answer, and decides what each answer
 * changes. A session is created once for each client token, then read through `state` and moved on
 * by `answer`, which either learns a word or appends a further question. Whoever begins must pass
 * `#requireOpen`; after that only the session's status and the book's generation count. Steps that
 * write run in a transaction, and calls nest: `create` ends in `state`, which opens one itself, so
 * `inTransaction` must allow that.
 */
import type {
  AnswerReceipt,
  BundleRecord,
  CurrentGeneration,
  ExerciseScope,
  ExpectedQuestion,
  SessionRecord,
  SessionStatus,
} from '../../../contract/vocabulary/exercise';
import type { Clock } from '../../clock';
import { inTransaction, type Db } from '../../database/database';
import { codedRefusal } from '../../http/refusal';
import type { LearnedWords } from '../../workbook/learnedWords';
import { requireInBook } from '../../workbook/standings';
import type { Book, Workbooks } from '../../workbook/workbooks';
import type { WrongWords } from '../../wrongBook/wrongWords';
import { requireReady, type Tasks } from '../tasks/tasks';
import type { ExerciseSessions, Session } from './exerciseSessions';
import { scopeText, type PreparedGroups } from './preparedGroups';
import { isRight, OWN_QUESTIONS, type Place, type Queues, type Turn } from './queues';
import { answerReceipt, bundleRecord, sessionRecord, wordResult, type Occasion } from './records';

interface Needs {
  clock: Clock;
  db: Db;
  workbooks: Workbooks;
  learnedWords: LearnedWords;
  wrongWords: WrongWords;
  tasks: Tasks;
  queues: Queues;
  preparedGroups: PreparedGroups;
  exerciseSessions: ExerciseSessions;
}

/** Who asks, and under which address they know this server. */
export interface Asker {
  userId: number;
  origin: string;
}

interface Answer {
  session_id: number;
  /**
   * The question's number within its session, counted from 1.
   */
  question_id: number;
  question_content_revision: string;
  user_answer: string;
  cost_ms: number;
}

/** The exercise after a group of cards: two questions a word, and one more for each wrong answer, until every word has passed. */
export class Exercises {
  constructor(private readonly needs: Needs) {}

  prepare(userId: number, token: string, scope: ExerciseScope): void {
    inTransaction(this.needs.db, () => {
      this.#requireOpen(userId, scope);
      this.needs.preparedGroups.keep(userId, token, scope);
    });
  }

  /**
   * Gives nothing when no group is kept for this token and scope. The words are checked first, so
   * a group that may no longer begin is refused even if it was prepared.
   */
  preview({ userId, origin }: Asker, token: string, scope: ExerciseScope): BundleRecord | undefined {
    this.#requireOpen(userId, scope);
    const group = this.needs.preparedGroups.find(userId, token, scope);
    return group && bundleRecord(userId, scope, group.queue, this.#occasion(origin));
  }

  create(asker: Asker, clientToken: string, scope: ExerciseScope, preparationToken?: string): SessionRecord {
    const { db, exerciseSessions, preparedGroups, queues } = this.needs;
    const { userId } = asker;
    return inTransaction(db, () => {
      // Comes before `#requireOpen`, so a phone that repeats its request gets its session back
      // even when some of the words have passed meanwhile. The same token with another scope is a
      // conflict.
      const known = exerciseSessions.ofToken(userId, clientToken);
      if (known && scopeText(known.scope) !== scopeText(scope)) throw codedRefusal('classic_client_token_conflict');
      if (known) return this.state(asker, known.id);

      this.#requireOpen(userId, scope);
      // Leaves one ongoing session for a task: beginning on a second phone ends the exercise of
      // the first. Task 0 means practice without a task, and cancels nothing.
      if (scope.task_id) exerciseSessions.cancelOfTask(userId, scope.task_id);
      const prepared = preparationToken ? preparedGroups.find(userId, preparationToken, scope) : undefined;
      // When the prepared group is not found, new questions are made and the exercise begins all
      // the same. `hasBundle` follows from the token being sent, not from the group being found.
      const queue = prepared?.queue ?? queues.make(scope.workbook_id, scope.entry_ids, `${userId}:${clientToken}`);
      const { id } = exerciseSessions.add({ userId, clientToken, scope, queue, hasBundle: Boolean(preparationToken) });
      return this.state(asker, id);
    });
  }

  /** Also of a session whose task has ended: the phone must be able to look at it, and to close it. */
  state({ userId, origin }: Asker, sessionId: number): SessionRecord {
    const { queues } = this.needs;
    // Must come first: it renews outdated questions, so that the questions and the revision
    // reported with them belong to the same content.
    const session = this.#upToDate(userId, sessionId);
    const entryIds = session.scope.entry_ids;
    const content = { revision: queues.revisionOf(entryIds), unspoken: queues.unspoken(entryIds) };
    return sessionRecord(session, content, this.#occasion(origin));
  }

  /**
   * Renews nothing, unlike `state`. A phone can compare the result with the revision it holds and
   * fetch the state when they differ.
   */
  contentRevision(userId: number, sessionId: number): string {
    return this.needs.queues.revisionOf(this.needs.exerciseSessions.get(userId, sessionId).scope.entry_ids);
  }

  /** A word may be answered for whether or not its card was seen, so this only checks that the word is one of the session. */
  confirmCard(userId: number, sessionId: number, entryId: number): void {
    const { scope } = this.needs.exerciseSessions.get(userId, sessionId);
    if (!scope.entry_ids.includes(entryId)) throw codedRefusal('entry_out_of_scope');
  }

  answer({ userId, origin }: Asker, given: Answer): AnswerReceipt {
    const { db, exerciseSessions, queues } = this.needs;
    return inTransaction(db, () => {
      const session = exerciseSessions.get(userId, given.session_id);
      const book = this.#book(userId, session.scope);
      const turn = session.queue[given.question_id - 1];
      if (!turn) throw codedRefusal('classic_question_not_found');
      if (turn.answer && turn.answer !== given.user_answer) throw codedRefusal('classic_question_already_answered');
      // A repeated answer is met before the status is checked. The last right answer finishes the
      // session, and a phone that missed the receipt can still get it by sending that answer
      // again.
      if (turn.answer) return answerReceipt(session, turn, this.#occasion(origin));

      this.#requireOngoing(session);
      // Finds at least `turn` itself, which is known to be open here. With 1 answered and 2 open,
      // an answer to 3 is refused and told to expect 2.
      const { no: expected } = session.queue.find(({ answer }) => !answer)!;
      if (expected !== turn.no) {
        throw codedRefusal('classic_question_out_of_order', {
          expected_question_id: expected,
          expected_question_no: expected,
        } satisfies ExpectedQuestion);
      }
      // The first check catches a phone that still shows a question since renewed, the second an
      // edit after which the question has not been renewed yet. `state` repairs both.
      if (turn.revision !== given.question_content_revision || queues.isOutdated(turn))
        throw codedRefusal('classic_content_changed');

      // Has to precede the judging, because `isRight` and `wordResult` read the answer from the
      // turn that this call fills in.
      exerciseSessions.answer(session, turn, given.user_answer, given.cost_ms);
      if (isRight(turn)) this.#afterRight(session, turn, book);
      else this.#afterWrong(session, turn);
      return answerReceipt(session, turn, this.#occasion(origin));
    });
  }

  /** Words that have passed stay learned. */
  exit(userId: number, sessionId: number): SessionStatus {
    // A session already finished or cancelled keeps its status, so leaving again is harmless.
    const session = this.needs.exerciseSessions.get(userId, sessionId);
    if (session.status === 'ongoing') this.needs.exerciseSessions.end(session, 'cancelled');
    return session.status;
  }

  /**
   * One right answer of two leaves the word pending and changes nothing more. A word is flawless
   * when it took just its own two questions: a single wrong answer makes it three.
   */
  #afterRight(session: Session, { entryId }: Turn, book: Book): void {
    const result = wordResult(session.queue, entryId);
    if (result.status !== 'passed') return;
    this.needs.learnedWords.learn(session.userId, book, {
      entryId,
      state: { familiarity: 1, mark_type: 'known' },
      flawless: result.question_count === OWN_QUESTIONS,
    });
    // Looked at only after a right answer, because a wrong one appends an open question and cannot
    // be the end.
    if (session.queue.every(({ answer }) => answer)) this.needs.exerciseSessions.end(session, 'finished');
  }

  #afterWrong(session: Session, turn: Turn): void {
    const { wrongWords, queues } = this.needs;
    wrongWords.add(session.userId, turn.entryId, session.scope.workbook_id);
    // `put` places a turn by its number, so the same path serves a number past the end, which
    // appends, and that of an open turn, which is replaced.
    this.#renew(session, queues.makeupFor(turn, session.queue));
  }

  /** The session, with new questions in the place of open ones whose entry has been edited. */
  #upToDate(userId: number, sessionId: number): Session {
    return inTransaction(this.needs.db, () => {
      const session = this.needs.exerciseSessions.get(userId, sessionId);
      this.#book(userId, session.scope);
      // Answered turns keep the question they were answered on, and a session that has ended is
      // shown as it was left.
      for (const turn of session.status === 'ongoing' ? session.queue : []) {
        if (!turn.answer && this.needs.queues.isOutdated(turn)) this.#renew(session, turn);
      }
      return session;
    });
  }

  #renew(session: Session, turn: Place): void {
    const { id, scope, queue } = session;
    this.needs.exerciseSessions.put(session, this.needs.queues.renewed(scope.workbook_id, turn, queue, String(id)));
  }

  #book(userId: number, scope: ExerciseScope): Book {
    // The scope carries the generation the book had when the exercise was asked for. Beginning the
    // book anew changes it, so older sessions can neither be read through `state` nor answered,
    // though `exit` still closes them.
    const book = this.needs.workbooks.visible(userId, scope.workbook_id);
    if (book.generation !== scope.restart_generation)
      throw codedRefusal('workbook_restart_generation_conflict', {
        restart_generation: book.generation,
      } satisfies CurrentGeneration);
    return book;
  }

  /** Refuses words on which no exercise may begin. */
  #requireOpen(userId: number, scope: ExerciseScope): void {
    const book = this.#book(userId, scope);
    // Task 0 has no day and no pending words, so belonging to the book is all that is asked.
    if (!scope.task_id) return requireInBook(this.needs.workbooks.words(book.id), scope.entry_ids);
    const task = this.needs.tasks.get(userId, scope.task_id);
    // A task of another book or mode is refused like one that does not exist.
    if (task.workbook_id !== book.id || task.mode !== 'classic') throw codedRefusal('learning_task_not_found');
    requireReady(task);
    requireInBook(task.standing.words, scope.entry_ids);
    // All or nothing: in a group of two, one word that is no longer pending refuses both.
    if (!scope.entry_ids.every((id) => task.pending.includes(id)))
      throw codedRefusal('learning_task_entry_not_pending');
  }

  /** An exercise that has begun may be finished though another phone has begun a new task meanwhile, or the day has turned. */
  #requireOngoing({ scope, status }: Session): void {
    if (status !== 'ongoing') throw codedRefusal(scope.task_id ? 'learning_task_cancelled' : 'session_not_ongoing');
  }

  #occasion(origin: string): Occasion {
    return { clock: this.needs.clock, origin };
  }
}
