import { getBusinessDate } from '../../../contract/businessDate';
import { type ExamType, examTypeOf, examTypes } from '../../../contract/exam/examTypes';
import { labelsOfSection } from '../../../contract/exam/labels';
import type { PaperHead } from '../../../contract/exam/paper';
import { normalizeSectionKind, type SectionCode } from '../../../contract/exam/sections';
import type { SessionMode } from '../../../contract/exam/session';
import { businessDay, type Clock } from '../../clock';
import { type Db, inTransaction } from '../../database/database';
import { Refusal } from '../../http/refusal';
import type { PaperBank } from '../bank/paperBank';
import type { Question } from '../bank/question';
import type { Drills } from './drills';
import type { Answered, SentAnswer, Untaken } from './answers';
import { isAnswered, resultOf, type SessionResult } from './scoring';
import { type Entry, isRunning, type Session, type SessionPlan, type SessionStore } from './sessionStore';

/** Pages save what is being typed 1.5 s after their clock has run out. */
const GRACE_MS = 5000;

/** As long as a request may be on its way before its phone gives it up. */
const HELD_UP_MS = 30_000;

/** No page leads back into a drill. */
const DRILL_NEGLECTED_MS = 86_400_000;

/** Of those that were begun and not answered yet. A learner may sit at two phones, but each beginning reads them all. */
const KEPT_DRILLS = 5;

/** What a page names to find or start a session; 0 and the empty text stand for what it lacks. */
export interface Scope {
  mode: string;
  paperId: number;
  sectionCode: string;
}

interface StartRequest extends Scope {
  examTypeId: number;
  level: string;
  source: string;
}

export interface Ending {
  session: Session;
  entries: Entry[];
  result: SessionResult;
  endedAt: number;
}

/** An answer that was just given, or given anew, on the business day `day`. */
export interface Answering {
  session: Session;
  answered: Answered;
  day: string;
}

export const sectionNamed = (code: string, examTypeId: number): SectionCode | '' =>
  normalizeSectionKind(code, '', examTypeOf(examTypeId).family);

const closed = (session: Session): Refusal =>
  new Refusal(session.ended_by === 'deadline' ? 'session_expired' : 'session_not_ongoing');

function drillType({ examTypeId, level, source }: StartRequest): ExamType {
  const type =
    examTypes.find(({ id }) => id === examTypeId) ??
    examTypes.find((known) => known.level !== '' && known.level === level.toUpperCase()) ??
    examTypes.find((known) => known.level === '' && known.family === source);
  if (!type) throw new Refusal('请先选择考试类型');
  return type;
}

/** The life of a session: its start, what the learner does in it, and its end. */
export class ExamSessions {
  readonly #answerListeners: ((answering: Answering) => void)[] = [];
  readonly #endListeners: ((ending: Ending) => void)[] = [];

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly bank: PaperBank,
    private readonly store: SessionStore,
    private readonly drills: Drills,
  ) {}

  /** Told of each answer, within the transaction that keeps it. */
  onAnswered(listener: (answering: Answering) => void): void {
    this.#answerListeners.push(listener);
  }

  /** Told once for each session, within the transaction that ends it. */
  onEnded(listener: (ending: Ending) => void): void {
    this.#endListeners.push(listener);
  }

  start(userId: number, request: StartRequest): Session {
    const { mode } = request;
    if (mode !== 'full' && mode !== 'subject' && mode !== 'special') throw new Refusal('不支持的练习模式');
    // A listening drill has its length, so it is drawn even from one paper; any other is that paper's section.
    const isDrawn = !request.paperId || normalizeSectionKind(request.sectionCode) === 'listening';
    return inTransaction(this.db, () =>
      mode === 'special' && isDrawn
        ? this.#startDrawn(userId, request)
        : (this.unfinished(userId, request) ?? this.#startOnPaper(userId, mode, request)),
    );
  }

  /** A drill of those of these items that are choices and still offered, whatever their sections; none when there are no such. */
  startRedo(userId: number, itemIds: number[], atMost: number): Session | undefined {
    const questions = itemIds
      .flatMap((id) => this.bank.question(id) ?? [])
      .filter(({ item }) => item.kind === 'choice' && item.figures.length === 0)
      .slice(0, atMost);
    if (!questions[0]) return undefined;
    const type = examTypeOf(questions[0].paper.exam_type_id);
    return inTransaction(this.db, () => this.#startDrill(this.#plan(userId, 'special', type, ''), questions));
  }

  /** Whoever begins a drill has left the one before: what was answered there counts from now on. */
  #startDrill(plan: SessionPlan, questions: Question[]): Session {
    const earlier = this.store.running(plan.user_id).filter(({ mode }) => mode === 'special');
    for (const left of earlier) if (this.#hasAnswers(left)) this.#end(left, 'neglect', left.touched_at);
    for (const untouched of earlier.filter(isRunning).slice(0, -KEPT_DRILLS)) this.store.drop(untouched);
    return this.store.create(plan, questions);
  }

  #startOnPaper(userId: number, mode: SessionMode, { paperId, sectionCode }: Scope): Session {
    const { head, questions } = this.bank.require(paperId);
    const code = sectionNamed(sectionCode, head.exam_type_id);
    const section = questions.filter((question) => question.section.code === code);
    if (section.length === 0 && (mode !== 'full' || sectionCode !== '')) throw new Refusal('section_not_found');
    const plan = this.#plan(userId, mode, examTypeOf(head.exam_type_id), mode === 'full' ? '' : code, head);
    if (mode === 'special') return this.#startDrill(plan, section);
    return this.store.create(plan, mode === 'full' ? questions : section, section[0]);
  }

  #startDrawn(userId: number, request: StartRequest): Session {
    const { paperId } = request;
    const type = paperId ? examTypeOf(this.bank.require(paperId).head.exam_type_id) : drillType(request);
    const code = sectionNamed(request.sectionCode, type.id);
    if (!code) throw new Refusal('section_not_found');
    const questions = this.drills.draw(userId, type, code, paperId);
    const session = this.#startDrill(this.#plan(userId, 'special', type, code), questions);
    this.drills.remember(userId, session.id, questions);
    return session;
  }

  #plan(userId: number, mode: SessionMode, type: ExamType, code: SectionCode | '', paper?: PaperHead): SessionPlan {
    const now = this.clock.now();
    const drillName = code ? `${labelsOfSection[code].module}专项训练` : '错题重做';
    return {
      user_id: userId,
      mode,
      exam_type_id: type.id,
      paper_id: paper?.id ?? 0,
      section_code: code,
      title: mode === 'special' ? `${type.name} ${drillName}` : paper!.title,
      paper_year: paper?.year ?? 0,
      source_type: paper?.source_type ?? '',
      started_at: now,
      expires_at: mode === 'full' ? now + paper!.minutes * 60_000 : null,
    };
  }

  /** The one unfinished session of a paper, or of a section of it. A drill is never found again. */
  unfinished(userId: number, { mode, paperId, sectionCode }: Scope): Session | undefined {
    return this.store.running(userId).find((session) => {
      if (session.mode === 'special' || session.mode !== mode || session.paper_id !== paperId) return false;
      return mode === 'full' || session.section_code === sectionNamed(sectionCode, session.exam_type_id);
    });
  }

  /** The session that a page was opened for, if it still runs and is what the page takes it for. */
  resume(userId: number, sessionId: number, { mode, paperId, sectionCode }: Scope): Session {
    const session = this.#stillRunning(userId, sessionId);
    if (paperId && paperId !== session.paper_id) throw new Refusal('session_paper_mismatch');
    if (mode && mode !== session.mode) throw new Refusal('session_mode_mismatch');
    if (
      sectionCode &&
      session.section_code &&
      sectionNamed(sectionCode, session.exam_type_id) !== session.section_code
    ) {
      throw new Refusal('session_section_mismatch');
    }
    return session;
  }

  /**
   * Takes whatever a page can send: one refused answer would block all that are queued behind it. One that has waited past midnight says from
   * which business day it is. Answers nothing when it is taken.
   */
  answer(userId: number, sessionId: number, sent: SentAnswer, givenOn = ''): Untaken | undefined {
    const found = this.store.own(userId, sessionId);
    if (!isRunning(found)) return inTransaction(this.db, () => this.#takeLate(found, sent));
    return this.#change(userId, sessionId, (session) => {
      const answered = this.store.answers.take(session, sent, this.clock.now());
      if (answered && 'unseen' in answered) return answered;
      const day = this.#dayOf(session, givenOn);
      if (answered) for (const listener of this.#answerListeners) listener({ session, answered, day });
      return undefined;
    });
  }

  /** Nobody marks an essay or a translation: one that was written before the end, and has waited for a network since, is still taken. */
  #takeLate(session: Session, sent: SentAnswer): undefined {
    const { ended_at: endedAt, ended_by } = session;
    const entries = this.store.entries(session);
    const entry = entries.find(({ question }) => question.item.id === sent.itemId);
    const writtenAt = this.clock.now() - (sent.waitedMs ?? 0);
    // A neglected drill has ended with the last word that came from it.
    const isInTime = ended_by === 'neglect' || writtenAt <= endedAt! + HELD_UP_MS;
    if (entry?.verdict !== 'unjudged' || !isInTime) throw closed(session);

    entry.answer = this.store.answers.withLate(session.id, sent);
    const result = JSON.stringify(resultOf(entries, session.mode, endedAt! - session.started_at));
    this.store.seal(session, entries, { ended_at: endedAt, ended_by, result });
  }

  /** A phone may speak for yesterday, when the session had begun by then. Further back it could claim whatever it likes. */
  #dayOf(session: Session, givenOn: string): string {
    const yesterday = businessDay(this.clock, -1);
    return givenOn === yesterday && getBusinessDate(session.started_at) <= yesterday
      ? yesterday
      : businessDay(this.clock);
  }

  mark(userId: number, sessionId: number, itemId: number, marked: number): void {
    this.#change(userId, sessionId, (session) => this.store.setMark(session, itemId, marked));
  }

  /** Answers the number that the session now stands at. */
  jump(userId: number, sessionId: number, target: { itemId: number; no: number }): number {
    return this.#change(userId, sessionId, (session) => {
      const numbered = this.store.follow(session);
      const found =
        numbered.find(({ question }) => question.item.id === target.itemId) ??
        numbered.find(({ no }) => no === target.no);
      if (!found) throw new Refusal('target_question_not_found');
      this.store.moveTo(session, found);
      return found.no;
    });
  }

  /** Result pages hand in again at every load; only the first time counts. */
  submit(userId: number, sessionId: number): Session {
    return inTransaction(this.db, () => {
      const session = this.store.own(userId, sessionId);
      if (isRunning(session)) this.#end(session, 'hand-in', Math.min(this.clock.now(), session.expires_at ?? Infinity));
      return session;
    });
  }

  /** Ends what has run out since the learner last called. No timer does this: whoever reads a learner's sessions calls it first. */
  settle(userId: number): void {
    const now = this.clock.now();
    const hasRunOut = (session: Session): boolean =>
      session.expires_at === null ? this.#isNeglected(session) : now > session.expires_at + GRACE_MS;
    const due = () => this.store.running(userId).filter(hasRunOut);
    if (due().length === 0) return;

    inTransaction(this.db, () => {
      const endOf = (session: Session): number => session.expires_at ?? session.touched_at;
      for (const session of due().sort((one, other) => endOf(one) - endOf(other))) {
        this.#end(session, session.expires_at === null ? 'neglect' : 'deadline', endOf(session));
      }
    });
  }

  /** A drill without an answer stays: all that was answered may wait for a network on a phone that is switched off. */
  #isNeglected(session: Session): boolean {
    const { mode, started_at: startedAt, touched_at: touchedAt } = session;
    const isLeft = mode === 'special' && this.clock.now() >= touchedAt + DRILL_NEGLECTED_MS;
    // Every request comes by here, and the answers are many to read.
    return isLeft && touchedAt > startedAt && this.#hasAnswers(session);
  }

  #hasAnswers(session: Session): boolean {
    return this.store.entries(session).some(({ answer }) => isAnswered(answer));
  }

  #end(session: Session, by: Session['ended_by'], endedAt: number): void {
    const entries = this.store.entries(session);
    const result = resultOf(entries, session.mode, endedAt - session.started_at);
    this.store.seal(session, entries, { ended_at: endedAt, ended_by: by, result: JSON.stringify(result) });
    for (const listener of this.#endListeners) listener({ session, entries, result, endedAt });
  }

  #stillRunning(userId: number, sessionId: number): Session {
    const session = this.store.own(userId, sessionId);
    if (!isRunning(session)) throw closed(session);
    return session;
  }

  #change<Result>(userId: number, sessionId: number, change: (session: Session) => Result): Result {
    return inTransaction(this.db, () => {
      const session = this.#stillRunning(userId, sessionId);
      this.store.touch(session, this.clock.now());
      return change(session);
    });
  }
}
