/*
 * One exam session is kept in `open`, and its beginning, its end or its abandonment is turned into
 * an event for the tracker. Starting another session first closes the open one as an exit, so two
 * never overlap. Answers only raise a count in memory, which goes out with the exit event. Where a
 * call lacks a label, the open session or the page may supply it. Methods that record ask
 * `isActive()` before they read `open`, because that call may forget what another user left there.
 */
import { textOf } from '../text/textOf';
import type { AnalyticsEvent, TrackOptions } from './analyticsEvent';
import type { Tracker } from './tracker';

interface AnalyticsExamSession {
  sessionId: string;
  examType: string;
  mode: string;
  paperId: string;
  questionType: string;
  pageKey: string;
  answeredCount: number;
  startedAtMs: number;
}

/** What is known of a session; the rest comes from what was known before, or from the page. */
export interface ExamSessionOptions {
  sessionId?: string | number;
  session_id?: string | number;
  examType?: string;
  mode?: string;
  paperId?: string | number;
  questionType?: string;
  pageKey?: string;
  answeredQ?: number;
  answered_q?: number;
  totalQ?: number;
  total_q?: number;
  rightQ?: number;
  right_q?: number;
}

const sessionIdOf = ({ sessionId, session_id }: ExamSessionOptions): string => textOf(sessionId ?? session_id).trim();

/** "0" is how the server says that there is no paper. */
const paperIdOf = ({ paperId }: ExamSessionOptions): string => textOf(paperId).trim().replace(/^0$/, '');

/**
 * Text that is no number and a missing value give 0 by way of NaN, -2 gives 0, and 3.6 gives 4.
 */
const countOf = (value: unknown): number => Math.max(0, Math.round(Number(value)) || 0);

/** One exam session at a time, from its first question to its end or to the moment when the learner leaves it. */
export class ExamTracking {
  open: AnalyticsExamSession | null = null;

  constructor(private readonly tracker: Tracker) {}

  start(options: ExamSessionOptions): AnalyticsEvent | null {
    if (!this.tracker.isActive()) return null;
    const sessionId = sessionIdOf(options);
    const { examType = '', mode = '', questionType = '', pageKey } = options;
    const paperId = paperIdOf(options);
    // The same session told again sends no second event and only fills blanks: one opened without
    // a question type can learn 'reading' later, but a type it already has stays.
    if (this.open?.sessionId === sessionId) {
      this.open.examType ||= examType;
      this.open.mode ||= mode;
      this.open.paperId ||= paperId;
      this.open.questionType ||= questionType;
      return null;
    }
    this.exit();

    const page = this.tracker.page();
    const session: AnalyticsExamSession = {
      sessionId,
      examType: examType || page?.examType || '',
      mode: mode || page?.mode || '',
      paperId,
      questionType,
      pageKey: pageKey || page?.pageKey || '',
      answeredCount: countOf(options.answeredQ),
      startedAtMs: this.tracker.now(),
    };
    this.open = session;
    if (page?.module === 'exam') {
      page.examType ||= session.examType;
      page.mode ||= session.mode;
      // Mode and exam type only fill blanks on the page, while the target replaces the former one.
      // With neither paper nor question type `targetOf` answers {}, and the page keeps its target.
      Object.assign(page, targetOf(session));
    }
    return this.#record('exam_answer_start', session);
  }

  answer(options: ExamSessionOptions): void {
    // `#isOpen` also agrees when nothing is open and no id is given, so `open` is checked by
    // itself first.
    if (!this.open || !this.#isOpen(options)) return;
    this.open.answeredCount += 1;
    this.open.questionType ||= options.questionType ?? '';
  }

  exit(options: ExamSessionOptions = {}): AnalyticsEvent | null {
    const isActive = this.tracker.isActive();
    const session = this.open;
    if (!session || !this.#isOpen(options)) return null;
    // Forgotten even when nothing may be recorded, so that a session left while inactive does not
    // surface later.
    this.open = null;
    if (!isActive) return null;
    const pageKey = options.pageKey || session.pageKey;
    // `??` lets a told 0 stand: with `answeredQ` 0 and five counted answers, 0 is reported.
    const answered = options.answeredQ ?? options.answered_q ?? session.answeredCount;
    return this.#record('exam_answer_exit', { ...session, pageKey }, { answered_q: countOf(answered) });
  }

  /** Also of a session that was never seen to begin. */
  finish(options: ExamSessionOptions): AnalyticsEvent | null {
    if (!this.tracker.isActive()) {
      this.open = null;
      return null;
    }
    // With session 7 open, finishing 8 leaves 7 open and lends none of its labels to the event. An
    // open session without an id is taken whichever id is named.
    const used = this.open?.sessionId && !this.#isOpen(options) ? null : this.open;
    if (used) this.open = null;
    const page = this.tracker.page();
    const total = countOf(options.totalQ ?? options.total_q);
    const right = countOf(options.rightQ ?? options.right_q);
    const session = {
      sessionId: sessionIdOf(options) || used?.sessionId || '',
      examType: options.examType || used?.examType || page?.examType || '',
      mode: options.mode || used?.mode || page?.mode || '',
      paperId: paperIdOf(options) || used?.paperId || '',
      questionType: options.questionType || used?.questionType || '',
      pageKey: options.pageKey || used?.pageKey || page?.pageKey || '',
    };
    // 12 right of 10 is sent as 10; with a total of 0 there is nothing to cap by, and the right
    // answers go out as they are.
    return this.#record('exam_answer_finish', session, {
      total_q: total,
      right_q: total > 0 ? Math.min(right, total) : right,
    });
  }

  /** A caller that names no session means the open one. */
  #isOpen(options: ExamSessionOptions): boolean {
    const id = sessionIdOf(options);
    return !id || id === this.open?.sessionId;
  }

  #record(
    eventName: string,
    session: Omit<AnalyticsExamSession, 'answeredCount' | 'startedAtMs'>,
    counts: Record<string, number> = {},
  ): AnalyticsEvent | null {
    const { sessionId, examType, mode, paperId, questionType, pageKey } = session;
    return this.tracker.record(eventName, 'exam', {
      pageKey,
      pageRole: 'learn',
      mode,
      examType,
      ...targetOf(session),
      props: {
        session_id: sessionId,
        exam_type: examType,
        mode,
        paper_id: paperId,
        question_type: questionType,
        ...counts,
      },
    });
  }
}

function targetOf({
  paperId,
  questionType,
}: Pick<AnalyticsExamSession, 'paperId' | 'questionType'>): Pick<TrackOptions, 'targetType' | 'targetId'> {
  if (paperId) return { targetType: 'paper', targetId: paperId };
  return questionType ? { targetType: 'question_type', targetId: questionType } : {};
}
