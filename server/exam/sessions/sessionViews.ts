/*
 * Builds the replies that the pages read of a practice session: its head, its counts, its
 * questions, explanations and keys. Replies about questions start from the session's entries in
 * the store, which join a question with its number, answer and mark; bank, favourites and clock
 * supply the rest. Whether the session still runs, together with its mode, decides how much a
 * reply tells. Two reads also act on the store: asking for the revision lets a running session
 * follow its paper, and listing a section of a running session notes what was shown. A request
 * that doesn't fit the session ends in a Refusal with a code.
 */
import { examTypeOf } from '../../../contract/exam/examTypes';
import type { SectionCode } from '../../../contract/exam/sections';
import type {
  ExamSessionRecord,
  ExplanationIdentity,
  HandedIn,
  LockedExplanation,
  OpenExplanation,
  ReviewListeningMaterial,
  SessionHead,
  SessionIdentity,
  SessionQuestion,
  SessionQuestions,
  SubjectAnswer,
} from '../../../contract/exam/session';
import type { Clock } from '../../clock';
import { Refusal } from '../../http/refusal';
import type { PaperBank } from '../bank/paperBank';
import type { QuestionFavorites } from '../questionFavorites';
import { audioFields } from '../wire/audio';
import { correctAnswerOf, explanationOf, questionRow, questionTypes, type Setting } from '../wire/questionRow';
import { isAnswered, judgedCount } from './scoring';
import { sectionNamed } from './sessions';
import { type Entry, isRunning, type Session, type SessionStore, storedResult } from './sessionStore';

export const statusOf = (session: Session): ExamSessionRecord['status'] =>
  isRunning(session) ? 'ongoing' : 'finished';

const identityOf = ({ id, mode, exam_type_id, paper_id }: Session): SessionIdentity => ({
  session_id: id,
  mode,
  source: examTypeOf(exam_type_id).family,
  paper_id,
});

/**
 * A paper_id of 0 marks a session drawn from the bank and not from one paper. Its rows then get
 * the section of the session itself, so that a drill over several papers reads as one section.
 */
const settingOf = (session: Session): Setting => ({
  mode: session.mode,
  running: isRunning(session),
  drawnSectionId: session.paper_id ? 0 : session.entry_section_id,
});

/** What the answering pages read of a session. What would give an answer away is held back here. */
export class SessionViews {
  constructor(
    private readonly clock: Clock,
    private readonly bank: PaperBank,
    private readonly store: SessionStore,
    private readonly favorites: QuestionFavorites,
  ) {}

  /**
   * Times are in milliseconds and leave here in seconds. A deadline 1,800,000 ms after the start
   * gives a duration of 1800, and ten minutes later 1200 are left. The rest is rounded up, so 400
   * ms still count as 1, and it stops at 0. Without a deadline the duration is 0 but the time left
   * is null, which keeps "untimed" apart from "run out".
   */
  record(session: Session): ExamSessionRecord {
    const entries = this.store.entries(session);
    // No entry need have the current number. The section then comes from the session itself.
    const current = entries.find(({ no }) => no === session.current_no);
    const { started_at: startedAt, expires_at: deadline } = session;
    const now = this.clock.now();
    return {
      ...identityOf(session),
      status: statusOf(session),
      paper_title: session.title,
      exam_title: session.title,
      paper_year: session.paper_year,
      exam_type_id: session.exam_type_id,
      level: examTypeOf(session.exam_type_id).level,
      section_code: current?.question.section.code ?? session.section_code,
      entry_section_id: session.entry_section_id,
      current_question_no: session.current_no,
      total_q: entries.length,
      answered_q: entries.filter(({ answer }) => isAnswered(answer)).length,
      started_at: startedAt,
      server_now: now,
      expires_at: deadline,
      duration_sec: deadline === null ? 0 : (deadline - startedAt) / 1000,
      time_left_sec: deadline === null ? null : Math.max(0, Math.ceil((deadline - now) / 1000)),
    };
  }

  /**
   * The caller says whether the session had ended before this request, since the status alone
   * can't tell. The total comes from the judged part of the stored result and not from the number
   * of entries, so it can be smaller than the total in the record.
   */
  handedIn(session: Session, wasEnded: boolean): HandedIn {
    const result = storedResult(session);
    return {
      ...identityOf(session),
      status: statusOf(session),
      was_ended: wasEnded ? 1 : 0,
      total_q: judgedCount(result),
      right_q: result.right,
      wrong_q: result.wrong,
    };
  }

  /** For the phone with this login. */
  revision(session: Session, login = 0): SessionHead {
    // This has to come before the fields below are read, because it can change the revision and
    // the current number on the session itself. An ended session is not followed and keeps what it
    // had.
    if (isRunning(session)) this.store.follow(session);
    return {
      status: statusOf(session),
      content_revision: session.revision,
      current_question_no: session.current_no,
      answered_elsewhere: this.store.answers.elsewhere(session.id, login),
    };
  }

  /** Of one section, or without a code of the whole session. `origin` is where the caller reaches this server. */
  questions(session: Session, sectionCode: string, origin: string): SessionQuestions {
    const code = sectionNamed(sectionCode, session.exam_type_id);
    // Errors of any section are done again on the vocabulary page, which asks for its own.
    const isRedo = session.mode === 'special' && !session.section_code;
    // The comparison uses the code that sectionNamed returned, as a request may call the section
    // by another name. Without a section code every entry passes.
    const entries = this.store
      .entries(session)
      .filter(({ question }) => isRedo || !sectionCode || question.section.code === code);
    // An empty list is refused, not sent. A session without a paper can't have lost it, so its
    // refusal is section_empty.
    if (entries.length === 0) {
      const withdrawn = session.paper_id && !this.bank.find(session.paper_id);
      throw new Refusal(withdrawn ? 'paper_content_unavailable' : 'section_empty');
    }
    const setting = settingOf(session);
    // Without a section it is a list of the whole paper, on which no options stand.
    if (setting.running && sectionCode) this.store.answers.noteShown(entries);
    // The model of an essay has fields of its own, which the app shows only when there is no correct answer beside them.
    const solved =
      setting.running && session.mode !== 'special'
        ? []
        : entries.filter(({ question }) => question.item.kind !== 'essay');
    // Keys the texts by question number. A running session outside the special mode has nothing
    // solved, so both objects go out empty, not missing.
    const byNumber = (textOf: (entry: Entry) => string) =>
      Object.fromEntries(solved.map((entry) => [entry.no, textOf(entry)]));
    return {
      ...identityOf(session),
      content_revision: session.revision,
      total_q: entries.length,
      list: this.#rows(session, entries, origin),
      correct_answers: byNumber(({ question }) => correctAnswerOf(question)),
      analyses: byNumber(({ question }) => question.item.analysis),
    };
  }

  listeningMaterial(session: Session, itemId: number, origin: string): ReviewListeningMaterial {
    if (isRunning(session)) throw new Refusal('session_not_finished');
    const { question } = this.store.entry(session, itemId);
    if (question.section.code !== 'listening') throw new Refusal('session_review_not_listening');
    // The whole set goes to #rows, since its questions may share the recording. The one asked for
    // is picked afterwards, and must be there because it was found in this same session.
    const unit = this.store.entries(session).filter((entry) => entry.question.set.id === question.set.id);
    return {
      status: 'finished',
      session_id: session.id,
      paper_id: session.paper_id,
      source: examTypeOf(session.exam_type_id).family,
      question: this.#rows(session, unit, origin).find((row) => row.question_item_id === itemId)!,
    };
  }

  /** Questions that share a recording must all be among the entries. */
  #rows(session: Session, entries: Entry[], origin: string): SessionQuestion[] {
    const setting = settingOf(session);
    const favoriteIds = this.favorites.idsByItem(session);
    return entries.map(({ question, no, answer, marked }) => {
      const favoriteId = favoriteIds.get(question.item.id) ?? 0;
      // Sent only while answers can still come in. The page returns it with a letter, which is
      // then read in the order that the learner saw. An ended session or a question without such a
      // list gives 0.
      const optionListId = (setting.running && this.bank.optionLists.idOf(question.item)) || 0;
      const row = questionRow(question, { no, answer, marked, favoriteId, optionListId }, setting);
      return Object.assign(row, audioFields(question, entries, setting, origin));
    });
  }

  explanation(session: Session, itemId: number): OpenExplanation | LockedExplanation {
    const { no, question, answer } = this.store.entry(session, itemId);
    if (question.item.kind === 'essay') throw new Refusal('writing_not_supported');
    const identity: ExplanationIdentity = {
      session_id: session.id,
      question_item_id: itemId,
      paper_id: session.paper_id,
      question_no: no,
      source: examTypeOf(session.exam_type_id).family,
      section_code: question.section.code,
      ...questionTypes[question.item.kind],
    };
    // In a full exam even an answered question stays locked until the hand-in. In the other modes
    // its own answer is enough, as the next check shows.
    if (isRunning(session) && session.mode === 'full')
      return { ...identity, locked: true, lock_reason: 'submit_required' };
    if (isRunning(session) && !isAnswered(answer)) return { ...identity, locked: true, lock_reason: 'answer_required' };
    return { ...identity, ...explanationOf(question, session) };
  }

  /** The key of one answered question, for who practises this section on its own. */
  subjectAnswer(session: Session, section: SectionCode, itemId: number): SubjectAnswer {
    // Nothing below asks whether the session still runs, so this check is what keeps the keys of a
    // running full exam from going out here.
    if (session.mode !== 'subject') throw new Refusal('session_mode_mismatch');
    if (session.section_code !== section) throw new Refusal('session_section_mismatch');
    const { no, question, answer } = this.store.entry(session, itemId);
    if (!isAnswered(answer)) throw new Refusal('answer_required');
    return {
      question_no: no,
      question_item_id: itemId,
      option_list_id: this.bank.optionLists.idOf(question.item) ?? 0,
      user_answer: answer,
      correct_answer: correctAnswerOf(question),
      analysis: question.item.analysis,
    };
  }
}
