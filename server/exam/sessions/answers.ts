import { clamp } from '../../../contract/arithmetic';
import { MAX_ANSWER_LENGTH } from '../../../contract/exam/session';
import { type Db, inTransaction } from '../../database/database';
import { Refusal } from '../../http/refusal';
import { sha256 } from '../../sha256';
import type { PaperBank } from '../bank/paperBank';
import type { Question } from '../bank/question';
import { judge, type Verdict } from './scoring';

export interface AnswerRow {
  id: number;
  item_id: number;
  answer: string;
  option_list_id: number | null;
  answered_at: number;
  answered_by: number;
  cost_ms: number;
  marked: number;
  no: number | null;
  question_id: number | null;
  verdict: Verdict | null;
  counted_day: string | null;
  counted_right: number | null;
}

/** An answer as a page sends it. */
export interface SentAnswer {
  itemId: number;
  answer: string;
  costMs: number;
  /** The list of options among which it is a letter; 0 when the page doesn't say. */
  optionListId?: number;
  /** Of a text: the hash of the server's text that its page had seen. Pages that were loaded before the end of 2026 don't tell. */
  continues?: string;
  /** Of the phone that it comes from. */
  login?: number;
  /** For the network, as that phone's clock says. */
  waitedMs?: number;
  /** Of the app on that phone, and which of its requests this is. */
  run?: string;
  turn?: number;
}

/** What the figures of the day already have of an answer: the day itself, and 1 for a right one. `null` for what they don't know. */
export interface Counted {
  day: string | null;
  right: number | null;
}

/** The verdict of a running session is what a hand-in would give now. */
export interface Answered {
  answerId: number;
  question: Question;
  verdict: Verdict;
  counted: Counted;
}

/** An answer that was not taken. */
export interface Untaken {
  /** What stands in its place, if the learner must choose between the two. */
  unseen: string;
}

/** An answer beside its question. */
export interface ShownAnswer {
  answerId: number;
  question: Question;
  answer: string;
  /** In which the learner last saw or answered the question, if that had options. */
  optionListId: number | null;
}

const MAX_COST_MS = 86_400_000;

/** A choice is one letter. What is longer was meant for another kind of question, and is wrong here. */
const CHOICE_LENGTH = 10;

/** Room for two texts, whatever they are written in, and not for all that a program may add. */
const MAX_LATE_LENGTH = 4 * MAX_ANSWER_LENGTH;

/** More than send answers within the minutes for which a network may hold a request up. */
const KEPT_TURNS = 10_000;

export const countedOf = ({ counted_day: day, counted_right: right }: AnswerRow): Counted => ({ day, right });

/**
 * Which answer counts in a running session, and what it means.
 *
 * Of one phone it is the one that was sent last. Between two phones it is the choice that was given later.
 *
 * A text replaces none that its page has not seen, however late either comes. So it names the one that it continues. If another phone has
 * written something else since, nothing is taken: the text stays on its phone, which shows the learner both, and asks. Once the session has ended
 * nobody is asked, and both are kept, one below the other.
 *
 * A choice is a letter, and a correction of the paper may put the options in another order. So each answer is kept with the list of options in
 * which it is a letter, and is read by what that letter meant.
 */
export class Answers {
  readonly #row;
  readonly #take;
  readonly #setSender;
  readonly #setLetter;
  readonly #elsewhere;
  /** By session and run, the newest request that has come. */
  readonly #turns = new Map<string, number>();

  constructor(
    private readonly db: Db,
    private readonly bank: PaperBank,
  ) {
    this.#row = db.prepare<[number, number], AnswerRow>(
      'SELECT * FROM exam_answer WHERE session_id = ? AND item_id = ?',
    );
    this.#take = db.prepare<[object], AnswerRow>(
      `UPDATE exam_answer SET answer = :answer, cost_ms = :costMs, answered_at = :givenAt, answered_by = :login,
         option_list_id = coalesce((SELECT id FROM exam_option_list WHERE id = :optionListId AND item_id = :itemId), option_list_id)
       WHERE id = :id RETURNING *`,
    );
    this.#setSender = db.prepare('UPDATE exam_answer SET answered_by = ? WHERE id = ?');
    this.#setLetter = db.prepare('UPDATE exam_answer SET answer = ?, option_list_id = ? WHERE id = ?');
    this.#elsewhere = db
      .prepare<[number, number], number>(
        'SELECT ifnull(sum(answered_at), 0) FROM exam_answer WHERE session_id = ? AND answered_by <> ?',
      )
      .pluck();
  }

  /** Nothing is told of a question that its paper has no longer. */
  take(session: { id: number; started_at: number }, sent: SentAnswer, now: number): Answered | Untaken | undefined {
    const { itemId, optionListId = 0, continues, login = 0, waitedMs = 0 } = sent;
    const before = this.#standing(session.id, sent);
    const question = this.bank.question(itemId);
    const givenAt = now - clamp(Math.round(waitedMs), 0, now - session.started_at);
    if (question && question.item.kind !== 'choice' && continues !== undefined) {
      const unseen = this.#unseenBy(sent, before);
      // Of an empty field nothing can be lost.
      if (unseen) return { unseen: sent.answer && unseen };
    } else if (login !== before.answered_by && givenAt < before.answered_at) return { unseen: '' };

    const costMs = clamp(Math.round(sent.costMs), 0, MAX_COST_MS);
    const answer = question?.item.kind === 'choice' ? sent.answer.slice(0, CHOICE_LENGTH) : sent.answer;
    const row = this.#take.get({ id: before.id, itemId, answer, optionListId, login, givenAt, costMs })!;
    if (!question) return undefined;
    return {
      answerId: row.id,
      question,
      verdict: judge(question.item, this.answerNow(question, row)),
      counted: countedOf(row),
    };
  }

  /** What an ended session has once a text has come that was written before its end. */
  withLate(sessionId: number, sent: SentAnswer): string {
    const before = this.#standing(sessionId, sent);
    const unseen = this.#unseenBy(sent, before);
    // What two phones have written is the text of neither.
    this.#setSender.run(unseen ? 0 : (sent.login ?? 0), before.id);
    if (!unseen) return sent.answer;
    return unseen.includes(sent.answer) ? unseen : `${unseen}\n\n${sent.answer}`.slice(0, MAX_LATE_LENGTH);
  }

  /** Changes whenever another phone than this one has answered; 0 while none has. */
  elsewhere(sessionId: number, login: number): number {
    return this.#elsewhere.get(sessionId, login)!;
  }

  #standing(sessionId: number, { itemId, run = '', turn = 0 }: SentAnswer): AnswerRow {
    this.#requireTurn(`${sessionId} ${run}`, turn);
    const row = this.#row.get(sessionId, itemId);
    if (!row) throw new Refusal('question_not_in_session');
    return row;
  }

  /** The text that this one would replace, unless its page has seen that. */
  #unseenBy({ answer, continues, login = 0 }: SentAnswer, before: AnswerRow): string {
    const isSeen = login === before.answered_by || answer === before.answer || continues === sha256(before.answer);
    return isSeen ? '' : before.answer;
  }

  /**
   * A phone sends its next request when the one before it is answered, or given up after half a minute. If that one arrives after all, nobody
   * listens any more, and what it says still waits on the phone or has been sent again.
   */
  #requireTurn(run: string, turn: number): void {
    if (turn < (this.#turns.get(run) ?? 0)) throw new Refusal('answer_given_up');
    this.#turns.delete(run);
    this.#turns.set(run, turn);
    if (this.#turns.size > KEPT_TURNS) this.#turns.delete(this.#turns.keys().next().value!);
  }

  /** As it reads among the options that the question has now. */
  answerNow({ item }: Question, { answer, option_list_id: listId }: AnswerRow): string {
    return this.bank.optionLists.answerNow(item, answer, listId);
  }

  /**
   * For pages that were loaded before the end of 2026: they don't name the list, so their letters are read by the options that they were shown
   * last. From April 2027 on no browser runs them, and this can go.
   */
  noteShown(entries: ShownAnswer[]): void {
    const changed = entries.filter(
      ({ question, optionListId }) => this.bank.optionLists.idOf(question.item) !== optionListId,
    );
    if (changed.length === 0) return;
    inTransaction(this.db, () => {
      for (const { answerId, answer, question } of changed)
        this.#setLetter.run(answer, this.bank.optionLists.idOf(question.item), answerId);
    });
  }
}
