/*
 * Lists a learner's sessions with their figures, newest or oldest first, and tells the state of a
 * single one. SQL does the filtering, ordering and paging. A running session is scored from its
 * entries at that moment, an ended one is read from its stored result, and both take the same path
 * through stateOf, which holds back what a running full exam must not reveal.
 */
import { CHINA_OFFSET_MS } from '../../../contract/businessDate';
import { examTypeOf } from '../../../contract/exam/examTypes';
import { labelsOfSection } from '../../../contract/exam/labels';
import type { Listed } from '../../../contract/envelope';
import type { PracticeHistoryRow, SessionState } from '../../../contract/exam/results';
import type { Db } from '../../database/database';
import type { Slice } from '../../http/paging';
import { judgedCount, resultOf, type SessionResult } from '../sessions/scoring';
import { isRunning, type Session, type SessionStore, storedResult } from '../sessions/sessionStore';
import { statusOf } from '../sessions/sessionViews';
import { secondsOf } from '../times';

interface HistoryFilter {
  /** "all", "special", or the kind of paper. */
  mode: string;
  ascending: boolean;
  /** 0 for any. */
  year: number;
  month: number;
}

/**
 * A running session has no end yet and is placed by its start, in the order as well as in the
 * filters.
 */
const TIME = 'COALESCE(ended_at, started_at)';
/**
 * SQLite formats the time in UTC, so the offset is added while the value is still in milliseconds.
 * With China's eight hours, a session that ended on 31 December at 17:00 UTC belongs to January of
 * the next year. The cast turns a month such as "07" into 7, to compare with the number asked for.
 */
const datePart = (format: string): string =>
  `CAST(strftime('${format}', (${TIME} + ${CHINA_OFFSET_MS}) / 1000, 'unixepoch') AS INTEGER)`;

/** The pages open the result of whatever they list but a running subject, and opening a result hands its session in. */
const LISTED = `FROM exam_session
  WHERE user_id = :userId AND (ended_at IS NOT NULL OR mode = 'subject')
    AND :mode IN ('all', IIF(mode = 'special', mode, source_type))
    AND :year IN (0, ${datePart('%Y')}) AND :month IN (0, ${datePart('%m')})`;

/** The sessions that a learner has done, each with its figures. */
export class History {
  constructor(
    private readonly db: Db,
    private readonly store: SessionStore,
  ) {}

  list(userId: number, { ascending, ...filter }: HistoryFilter, slice: Slice): Listed<PracticeHistoryRow> {
    // A direction cannot be a bound value, so it goes into the SQL text, as one of two fixed
    // words. The id decides between equal times and keeps the order the same from one page to the
    // next.
    const order = ascending ? 'ASC' : 'DESC';
    const values = { userId, ...filter };
    const sessions = this.db
      .prepare<[object], Session>(
        `SELECT * ${LISTED} ORDER BY ${TIME} ${order}, id ${order} LIMIT :limit OFFSET :offset`,
      )
      .all({ ...values, ...slice });
    const total = this.db.prepare<[object], number>(`SELECT COUNT(*) ${LISTED}`).pluck().get(values)!;
    return { list: sessions.map((session) => this.#rowOf(session)), total };
  }

  state(session: Session): SessionState {
    return stateOf(session, this.#resultOf(session));
  }

  #resultOf(session: Session): SessionResult {
    return isRunning(session) ? resultOf(this.store.entries(session), session.mode, 0) : storedResult(session);
  }

  #rowOf(session: Session): PracticeHistoryRow {
    const { mode, section_code: code } = session;
    // Worked out once and handed to stateOf, since for a running session it means going through
    // all entries.
    const result = this.#resultOf(session);
    const { family, level, name } = examTypeOf(session.exam_type_id);
    const paperKind = session.source_type === 'mock' ? 'mock' : level || name;
    return {
      ...stateOf(session, result),
      mode,
      exam_type: mode === 'special' && code ? labelsOfSection[code].module : paperKind,
      exam_type_id: session.exam_type_id,
      source: family,
      level,
      paper_id: session.paper_id,
      paper_title: session.title,
      paper_year: session.paper_year,
      section_code: code,
      section_name: result.sections.find((section) => section.code === code)?.name ?? '',
      used_sec: result.usedSec,
      createtime: secondsOf(session.ended_at ?? session.started_at),
    };
  }
}

/**
 * The score is a percentage of the full score, and 0 where there are no points to divide by. The
 * number of answered questions is told even while the exam is secret, because it does not say how
 * many of them are right.
 */
function stateOf(session: Session, result: SessionResult): SessionState {
  // Asked after each answer, the count of right ones would tell the key of a running exam.
  const isSecret = isRunning(session) && session.mode === 'full';
  return {
    session_id: session.id,
    status: statusOf(session),
    // Rounded down: 59.6 has not passed.
    score: isSecret || result.fullScore === 0 ? 0 : Math.floor((result.score * 100) / result.fullScore),
    total_q: judgedCount(result),
    right_q: isSecret ? 0 : result.right,
    answered_q: result.right + result.wrong,
  };
}
