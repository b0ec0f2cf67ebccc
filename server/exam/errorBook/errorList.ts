/*
 * Reads the exam error book for its pages: the filtered list with its statistics, and the wrong
 * answers behind one row. `valuesOf` turns a filter into the parameters of `MATCHING`, which both
 * the list and its counts use, so that they speak of the same rows. The rows found hold only ids
 * and numbers; the question itself comes from `KeptQuestions` by the id of the version that was
 * answered. Nothing here writes to the database.
 */
import { getChinaDate, getChinaMinute, startOfBusinessDate } from '../../../contract/businessDate';
import { examSetOf, examTypeOf, examTypes } from '../../../contract/exam/examTypes';
import { labelsOfSection } from '../../../contract/exam/labels';
import type {
  WrongAttemptList,
  WrongAttemptRow,
  WrongQuestionList,
  WrongQuestionRow,
} from '../../../contract/exam/results';
import { normalizeSectionKind } from '../../../contract/exam/sections';
import { businessDay, type Clock } from '../../clock';
import type { Db } from '../../database/database';
import type { Slice } from '../../http/paging';
import { Refusal } from '../../http/refusal';
import { type KeptQuestions, ofFamily, typeIdsOf } from '../bank/keptQuestions';
import type { Question } from '../bank/question';
import { percent } from '../sessions/scoring';
import { secondsOf } from '../times';
import { correctAnswerOf, questionTypes } from '../wire/questionRow';
import { hasNumberedOptions } from '../wire/snapshots';
import { WRONG_QUESTIONS } from './errorBook';

type Tab = WrongAttemptRow['source'];

/** 0 and the empty text stand for any. */
interface ErrorFilter {
  tab: string;
  year: number;
  paperId: number;
  family: string;
  sectionCode: string;
  /** What the pages offer to choose from: a level, a family or a kind of paper; and the label of a question type. */
  set: string;
  type: string;
}

/** An answer, with what is needed to show it. */
interface AnswerRow {
  /**
   * Decides how keys and type labels read: a question is shown one way in a paper and another in a
   * drill.
   */
  tab: Tab;
  session_id: number;
  question_id: number;
  answer: string;
  /**
   * When the session of this answer ended; the rows sent out carry it in seconds.
   */
  wrong_at: number;
}

interface ErrorRow extends AnswerRow {
  id: number;
  /**
   * The question's number in the session of its latest error.
   */
  no: number;
  title: string;
  wrong_count: number;
}

/**
 * Counts today as well: a row made six days ago is recent, one made seven days ago is not.
 */
const RECENT_DAYS = 7;

/**
 * One choice on the page covers two different columns: a set is either a source of papers or an
 * exam type. The empty one sets no condition.
 */
const sets: ReadonlyMap<string, { typeId?: number; sourceType?: string }> = new Map<string, object>([
  ['', {}],
  ['历年真题', { sourceType: 'real' }],
  ['模拟测试', { sourceType: 'mock' }],
  ...examTypes.map((type) => [examSetOf(type), { typeId: type.id }] as const),
]);

/**
 * Each condition lists the value that means "any" beside the column: year 0 is in `(0, q.year)`
 * for every row, 2024 only where the question is of 2024. `:gaps` has three states: null for any
 * question, 1 for gaps alone, 0 for all but gaps. The aliases `w` and `q` are those of
 * `WRONG_QUESTIONS`, so this must follow that join.
 */
const MATCHING = `WHERE w.user_id = :userId AND :tab IN ('', w.tab) AND :year IN (0, q.year) AND :paperId IN (0, q.paper_id)
  AND ${ofFamily} AND :typeId IN (0, q.exam_type_id) AND :sourceType IN ('', q.source_type)
  AND :section IN ('', q.section_code) AND :typeSection IN ('', q.section_code)
  AND (:gaps IS NULL OR :gaps = (q.record ->> '$.item.kind' = 'gap'))`;

const GAP_TYPE = '填空题';

/** What the app calls a question of this kind, in a paper and in a drill. */
function typeOf({ item, section }: Question, tab: Tab): string {
  const { type, drillType } = labelsOfSection[section.code];
  // A gap keeps its own label in both tabs, whatever its section is called.
  return item.kind === 'gap' ? GAP_TYPE : tab === 'special' ? drillType : type;
}

/** A code or a label that names no section stays as it is, and finds nothing. */
function valuesOf(userId: number, { tab, year, paperId, family, sectionCode, set, type }: ErrorFilter) {
  // An unknown set must become -1: with the default 0 it would match every exam type and show the
  // whole book.
  const { typeId = 0, sourceType = '' } = sets.get(set) ?? { typeId: -1 };
  // Gaps share the cloze section with its choices, so the section alone cannot tell the two labels
  // apart. 填空题 becomes `cloze` with `gaps` 1, and 完形填空 the same section with `gaps` 0. The section
  // chosen by code and the one implied by the type must both fit.
  return {
    userId,
    tab,
    year,
    paperId,
    typeId,
    sourceType,
    typeIds: typeIdsOf(family),
    section: normalizeSectionKind(sectionCode) || sectionCode,
    typeSection: type === GAP_TYPE ? 'cloze' : normalizeSectionKind('', type) || type,
    gaps: type ? Number(type === GAP_TYPE) : null,
  };
}

/** Keys as the learner saw them: the listening options of a paper were numbered. */
function answersAsSeen(question: Question, { tab, answer }: AnswerRow): { mine: string; correct: string } {
  const seen = (key: string): string => {
    // Key B in second place reads as 2. An answer that is no option, such as a blank or a written
    // word, is not found and stays as it is.
    const place = question.item.options.findIndex((option) => option.key === key);
    return tab === 'section' && hasNumberedOptions(question) && place !== -1 ? String(place + 1) : key;
  };
  return { mine: seen(answer), correct: seen(correctAnswerOf(question)) };
}

/** The exam error book as its pages read it. */
export class ErrorList {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly kept: KeptQuestions,
  ) {}

  /** Newest error first; without a slice, all rows. */
  list(userId: number, filter: ErrorFilter, slice: Slice = { limit: -1, offset: 0 }): WrongQuestionList {
    const values = valuesOf(userId, filter);
    // SQLite takes a limit of -1 as none. Errors of one session share their time, so the session
    // and the number settle the order, and pages neither repeat nor skip a row.
    const rows = this.db
      .prepare<[object], ErrorRow>(
        `SELECT w.id, w.tab, w.wrong_at, w.wrong_count, a.session_id, a.question_id, a.no, a.answer, s.title
         FROM ${WRONG_QUESTIONS} JOIN exam_session s ON s.id = a.session_id ${MATCHING}
         ORDER BY w.wrong_at DESC, a.session_id DESC, a.no LIMIT :limit OFFSET :offset`,
      )
      .all({ ...values, ...slice });
    // Seven days with today among them begin six days back, hence `1 - RECENT_DAYS`.
    const since = startOfBusinessDate(businessDay(this.clock, 1 - RECENT_DAYS));
    // Counts all matching rows, not just those of the page. `TOTAL` gives 0 where no row matches,
    // while `SUM` would give null. A row is recent by the day it was made, so a repeated error
    // does not make an old row new.
    const { total, wrong, recent, unmastered } = this.db
      .prepare<[object], Record<'total' | 'wrong' | 'recent' | 'unmastered', number>>(
        `SELECT COUNT(*) AS total, TOTAL(w.wrong_count) AS wrong,
           TOTAL(w.created_at >= :since) AS recent, TOTAL(NOT w.mastered) AS unmastered FROM ${WRONG_QUESTIONS} ${MATCHING}`,
      )
      .get({ ...values, since })!;
    // The accuracy covers all answers of the family, right ones included, and ignores the other
    // filters. Answers still waiting for a verdict are taken off before the division.
    const [right, judged, waiting] = this.db
      .prepare<[number, string], [number, number, number]>(
        "SELECT TOTAL(right_count), TOTAL(answered - waiting), TOTAL(waiting) FROM exam_day WHERE user_id = ? AND ? IN ('', family)",
      )
      .raw()
      .get(userId, filter.family)!;
    // As in the statistics: half-way through a first paper nobody may know.
    const accuracy = waiting > 0 && judged === 0 ? '--' : `${percent(right, judged)}%`;
    // The number of recent rows goes out under two names with the same value.
    return {
      list: rows.map((row) => this.#shown(row)),
      total,
      stats: { total, total_wrong_count: wrong, new_last_7_days: recent, recent, accuracy, unmastered },
    };
  }

  /** The wrong answers of one row, the latest first. */
  attempts(userId: number, wrongId: number, { limit, offset }: Slice): WrongAttemptList {
    // This also checks the owner: the query for the answers below goes by the row's id alone, so
    // it must not run before this one has found the row.
    const tab = this.db
      .prepare<[number, number], Tab>('SELECT tab FROM wrong_question WHERE id = ? AND user_id = ?')
      .pluck()
      .get(wrongId, userId);
    if (!tab) throw new Refusal('错题记录不存在');
    const rows = this.db
      .prepare<[number], Omit<AnswerRow, 'tab'> & { id: number }>(
        `SELECT a.id, a.session_id, a.question_id, a.answer, s.ended_at AS wrong_at
         FROM wrong_question_attempt t JOIN exam_answer a ON a.id = t.answer_id JOIN exam_session s ON s.id = a.session_id
         WHERE t.wrong_id = ? ORDER BY s.ended_at DESC, a.id DESC`,
      )
      .all(wrongId);
    // All rows are read because their number is the total. The limit must be a real count here: -1
    // would not mean "all" as in `list`, but would cut off the last row.
    const list = rows.slice(offset, offset + limit).map((row): WrongAttemptRow => {
      // Each answer is read against the question as it stood then, so two attempts at one row may
      // show different keys.
      const { mine, correct } = answersAsSeen(this.kept.get(row.question_id), { ...row, tab });
      return {
        answer_id: row.id,
        source: tab,
        session_id: row.session_id,
        date: getChinaMinute(row.wrong_at),
        wrong_at: secondsOf(row.wrong_at),
        user_answer: mine,
        correct_answer: correct,
      };
    });
    // Every attempt kept for a row is an error, so both totals are the same number.
    return { list, total: rows.length, total_wrong_count: rows.length };
  }

  #shown(row: ErrorRow): WrongQuestionRow {
    // The version that the latest error was made in, so that the learner's key and the right one
    // fit its options.
    const question = this.kept.get(row.question_id);
    const { paper, section, item } = question;
    const type = typeOf(question, row.tab);
    // `question_item_id` names the item across its versions, while the rest shows the version
    // answered. A row of the section tab gets no `special` keys at all, not even empty ones, since
    // spreading `false` adds nothing.
    return {
      id: row.id,
      question_item_id: item.id,
      session_id: row.session_id,
      qn: row.no,
      ...answersAsSeen(question, row),
      paper_id: paper.id,
      paper_title: paper.title,
      year: String(paper.year),
      exam: row.title,
      exam_category: examTypeOf(paper.exam_type_id).family,
      exam_set: examSetOf(examTypeOf(paper.exam_type_id)),
      section_code: section.code,
      question_type: questionTypes[item.kind].question_type,
      type,
      type_label: type,
      cnt: row.wrong_count,
      last: getChinaDate(row.wrong_at),
      last_wrong_at: secondsOf(row.wrong_at),
      ...(row.tab === 'special' && {
        is_special: 1,
        special_module_code: section.code,
        special_module_label: labelsOfSection[section.code].module,
        special_type_label: type,
        special_section_name: section.name,
      }),
    };
  }
}
