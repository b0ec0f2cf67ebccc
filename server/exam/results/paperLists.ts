/*
 * Shows which papers are on offer, what one paper consists of and how a learner's attempts at it
 * went. Papers come from the bank and are filtered, sorted and cut into pages in memory; attempts
 * come from exam_session, and only those at a full paper count. The details and the records of a
 * paper both rely on getting these attempts oldest first, and take the figures of ended ones from
 * the stored result.
 */
import { getChinaDate, getChinaMinute } from '../../../contract/businessDate';
import { examTypeOf } from '../../../contract/exam/examTypes';
import { isSubjective } from '../../../contract/exam/paper';
import type { Listed } from '../../../contract/envelope';
import type { PaperDetail, PaperInfo, PaperRecord, PaperRecords, PaperRow } from '../../../contract/exam/results';
import { normalizeSectionKind } from '../../../contract/exam/sections';
import type { Db } from '../../database/database';
import type { Slice } from '../../http/paging';
import type { Paper, PaperBank } from '../bank/paperBank';
import { problemNumberOf, type Question } from '../bank/question';
import { judgedCount, percent, resultOf } from '../sessions/scoring';
import { isRunning, type Session, type SessionStore, storedResult } from '../sessions/sessionStore';
import { flag } from '../wire/questionRow';

/**
 * Serves both the pass mark of a paper and the verdict on past scores.
 */
const PASS_PERCENT = 60;

/** 0 and the empty text stand for any. */
interface PaperFilter {
  examTypeId: number;
  /** "real", "mock", or the name of a module. */
  sourceType: string;
  keyword: string;
  year: number;
  month: number;
  difficulty: number;
  completion: string;
}

const pointsOf = (questions: Question[]): number => questions.reduce((sum, { item }) => sum + item.points, 0);

const hasSection = ({ questions }: Paper, code: string): boolean =>
  questions.some(({ section }) => section.code === code);

function infoOf(paper: Paper): PaperInfo {
  const { id, title, exam_type_id, year, month, source_type, difficulty, minutes } = paper.head;
  return {
    paper_id: id,
    title,
    exam_type_id,
    year,
    month,
    source_type,
    difficulty,
    level: examTypeOf(exam_type_id).level,
    total_q: paper.questions.length,
    total_score: pointsOf(paper.questions),
    duration_sec: minutes * 60,
    has_listening: flag(hasSection(paper, 'listening')),
  };
}

/**
 * Makes one entry for each 問題 of the reading section, in the order in which they first occur, and
 * leaves out questions without such a number. If questions 30 and 31 belong to 問題4 and 32 to 問題5,
 * the first entry counts two questions and opens at 30, the second counts one and opens at 32.
 */
function readingProblemsOf({ head, questions }: Paper): PaperDetail['reading_subsections'] {
  const reading = questions.filter(({ section }) => section.code === 'reading');
  const subject = `/pages/exam/reading-stem?mode=subject&source=jlpt&paper_id=${head.id}&section_code=reading`;
  return [...new Set(reading.map(problemNumberOf))].filter(Boolean).map((problem) => {
    const own = reading.filter((question) => problemNumberOf(question) === problem);
    return { name: `問題${problem}`, desc: `${own.length}题`, page: `${subject}&question=${own[0]!.no}` };
  });
}

/**
 * All conditions have to hold. An empty keyword is contained in each title and so excludes
 * nothing. The source type is first compared with the kind of paper; failing that, it is
 * normalised to a section code, and the paper needs at least one question of that section.
 */
function matches(paper: Paper, { sourceType, keyword, ...filter }: PaperFilter): boolean {
  const { head } = paper;
  const wanted = [
    [filter.examTypeId, head.exam_type_id],
    [filter.year, head.year],
    [filter.month, head.month],
    [filter.difficulty, head.difficulty],
  ];
  return (
    wanted.every(([asked, value]) => asked === 0 || asked === value) &&
    head.title.toLowerCase().includes(keyword.toLowerCase()) &&
    (sourceType === '' || sourceType === head.source_type || hasSection(paper, normalizeSectionKind('', sourceType)))
  );
}

/** The papers on offer, and how a learner has fared with them as a whole. */
export class PaperLists {
  constructor(
    private readonly db: Db,
    private readonly bank: PaperBank,
    private readonly store: SessionStore,
  ) {}

  list(userId: number, filter: PaperFilter, { limit, offset }: Slice): Listed<PaperRow> {
    // The inner comparison is 1 for a running attempt, so a single one makes the paper incomplete,
    // even beside others that have ended. A paper without attempts has no row here and gets the
    // empty text below.
    const attempts = this.db.prepare<[number], [number, PaperRow['user_completion']]>(
      `SELECT paper_id, IIF(MAX(ended_at IS NULL), 'incomplete', 'completed') FROM exam_session
       WHERE user_id = ? AND mode = 'full' GROUP BY paper_id`,
    );
    // Raw rows are arrays of paper id and state, just the pairs that a Map is built from.
    const completions = new Map(attempts.raw().all(userId));
    // The completion is the learner's, not the paper's, so it can only be filtered after it has
    // been joined to the row.
    const rows = this.bank
      .all()
      .filter((paper) => matches(paper, filter))
      .map((paper): PaperRow => {
        const user_completion = completions.get(paper.head.id) ?? '';
        return { ...infoOf(paper), name: paper.head.title, user_completion, can_access: 1, is_vip_only: 0 };
      })
      .filter(({ user_completion }) => filter.completion === '' || filter.completion === user_completion)
      .sort((one, other) => other.year - one.year || other.paper_id - one.paper_id);
    // The total is that of all matches: with 23 of them, a limit of 10 and an offset of 20, the
    // list has 3 rows and the total is still 23.
    return { list: rows.slice(offset, offset + limit), total: rows.length };
  }

  detail(userId: number, paperId: number): PaperDetail {
    const paper = this.bank.require(paperId);
    const info = infoOf(paper);
    // Gives each section once. A repeated id replaces the value but keeps its first place in the
    // Map, so the sections stay in the order of the paper.
    const heads = new Map(paper.questions.map(({ section }) => [section.id, section]));
    const sections = [...heads.values()].map(({ id, code, name }) => {
      // The two counts can differ: for an exam with a level, q_count is the number of different
      // 問題. Thirty questions in six 問題 give a q_count of 6 and a question_count of 30.
      const questions = paper.questions.filter(({ section }) => section.id === id);
      return {
        section_id: id,
        section_code: code,
        section_name: name,
        q_count: info.level ? new Set(questions.map(problemNumberOf)).size : questions.length,
        name,
        type: code === 'vocab' ? 'vocabulary' : code,
        question_count: questions.length,
      };
    });
    // Only ended attempts have a stored result and a date of ending. The filter makes a new array,
    // which reverse then turns to newest first.
    const past_scores = this.#attempts(userId, paperId)
      .filter((session) => !isRunning(session))
      .reverse()
      .map((session) => {
        const { score, fullScore } = storedResult(session);
        // Both sides are multiplied instead of divided, so no rounding decides at the limit: 45 of
        // 75 compares 4500 with 4500 and passes. Without any points there is no pass.
        const pass = fullScore > 0 && score * 100 >= fullScore * PASS_PERCENT;
        return { date: getChinaDate(session.ended_at!), exam: session.title, score, pass };
      });
    // Subjective questions count towards the total score but not towards the pass mark. A paper of
    // 100 points, 20 of them subjective, has a pass mark of 48.
    const judgedPoints = pointsOf(paper.questions.filter(({ item }) => !isSubjective(item)));
    return {
      paper_info: info,
      sections,
      past_scores,
      level: info.level,
      title: info.title,
      total_q: info.total_q,
      reading_subsections: readingProblemsOf(paper),
      minutes: paper.head.minutes,
      pass_score: (judgedPoints * PASS_PERCENT) / 100,
    };
  }

  /** Those of a withdrawn paper are still there. */
  records(userId: number, paperId: number, ascending: boolean): PaperRecords {
    const attempts = this.#attempts(userId, paperId);
    const latest = attempts.at(-1);
    // Once the bank no longer has the paper, the latest attempt supplies the title and year that
    // it recorded. Without an attempt, the lookup is left to require.
    const { title, year } =
      latest && !this.bank.find(paperId) ? { ...latest, year: latest.paper_year } : this.bank.require(paperId).head;
    // Numbers and the latest mark are set before the order is chosen, so the third attempt stays
    // number 3 in either direction.
    const list = attempts.map((session, index) => ({
      ...this.#recordOf(session),
      index: index + 1,
      is_latest: flag(session === latest),
    }));
    return {
      paper_id: paperId,
      paper_title: title,
      paper_year: year,
      total: list.length,
      list: ascending ? list : list.reverse(),
    };
  }

  /**
   * The ascending id is a promise to the callers: numbering and the choice of the latest attempt
   * depend on it.
   */
  #attempts(userId: number, paperId: number): Session[] {
    return this.db
      .prepare<[number, number], Session>(
        `SELECT * FROM exam_session WHERE user_id = ? AND paper_id = ? AND mode = 'full' ORDER BY id`,
      )
      .all(userId, paperId);
  }

  #recordOf(session: Session): Omit<PaperRecord, 'index' | 'is_latest'> {
    const finished = !isRunning(session);
    // Entries are loaded just for a running attempt, to score it and to find the section of its
    // current question; for a finished one the section code stays empty.
    const entries = finished ? [] : this.store.entries(session);
    const result = finished ? storedResult(session) : resultOf(entries, session.mode, 0);
    // The points of a running attempt would give its key away.
    const judged = finished ? result.sections.filter((section) => judgedCount(section) > 0) : [];
    // Subjective questions are part of answered and total_q, while accuracy measures right answers
    // against judged questions alone. The time is in minutes and at least 1: an attempt of 20
    // seconds would round to 0.
    return {
      session_id: session.id,
      paper_id: session.paper_id,
      section_code: entries.find(({ no }) => no === session.current_no)?.question.section.code ?? '',
      finished: flag(finished),
      date: getChinaMinute(session.ended_at ?? session.started_at),
      answered: result.right + result.wrong + result.subjectiveAnswered,
      total_q: judgedCount(result) + result.subjective,
      score: finished ? result.score : 0,
      total_score: result.fullScore,
      accuracy: finished ? percent(result.right, judgedCount(result)) : 0,
      cost_min: finished ? Math.max(1, Math.round(result.usedSec / 60)) : 0,
      sections: judged.map(({ name, code, score, fullScore }) => ({
        name,
        section_code: code,
        score,
        score_total: fullScore,
      })),
    };
  }
}
