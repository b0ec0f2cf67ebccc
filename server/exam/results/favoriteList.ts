/*
 * Lists a page of a learner's starred questions, with counts over everything that the filter
 * matches. The page and the counts are built on one shared SQL condition, so they agree on what
 * belongs to the list. Each row is then completed with the kept question and with an ended session
 * in which it can be looked at.
 */
import { getChinaDate } from '../../../contract/businessDate';
import { examTypeOf } from '../../../contract/exam/examTypes';
import { labelsOfSection } from '../../../contract/exam/labels';
import type { PracticeFavoriteList, PracticeFavoriteRow } from '../../../contract/exam/results';
import type { Flag } from '../../../contract/exam/session';
import type { Db } from '../../database/database';
import type { Slice } from '../../http/paging';
import { type KeptQuestions, ofFamily, typeIdsOf, withoutBlanks } from '../bank/keptQuestions';
import { flag } from '../wire/questionRow';

/** The empty text stands for any. */
interface FavoriteFilter {
  keyword: string;
  family: string;
  sourceType: string;
}

interface FavoriteRow {
  id: number;
  item_id: number;
  question_id: number;
  session_id: number;
  question_no: number;
  is_special: Flag;
  created_at: number;
}

/**
 * An empty keyword matches each stem, because instr finds the empty text at position 1. The source
 * type is compared with the empty text and with the row's own kind: a question of a mock paper
 * that was starred in a drill is found under "special", not under "mock".
 */
const MATCHING = `FROM exam_favorite f JOIN exam_question q ON q.id = f.question_id
  WHERE f.user_id = :userId AND instr(q.stem, :keyword) AND ${ofFamily}
    AND :sourceType IN ('', IIF(f.is_special, 'special', q.source_type))`;

/** The starred questions of a learner, newest first. */
export class FavoriteList {
  /**
   * The comparison in ORDER BY yields 1 for the session of the star and 0 for the others. If that
   * session is 7 and still running, while 5 and 6 have ended, the one of these two that ended last
   * is taken.
   */
  readonly #endedWith;

  constructor(
    private readonly db: Db,
    private readonly kept: KeptQuestions,
  ) {
    // A row has its number once its session has ended. The session in which it was starred comes first.
    this.#endedWith = db.prepare<
      [number, number, number],
      { session_id: number; question_no: number; is_special: Flag }
    >(
      `SELECT a.session_id, a.no AS question_no, s.mode = 'special' AS is_special
       FROM exam_answer a JOIN exam_session s ON s.id = a.session_id
       WHERE a.user_id = ? AND a.item_id = ? AND a.no IS NOT NULL ORDER BY a.session_id = ? DESC, s.ended_at DESC LIMIT 1`,
    );
  }

  list(userId: number, { keyword, family, sourceType }: FavoriteFilter, slice: Slice): PracticeFavoriteList {
    const values = { userId, keyword: withoutBlanks(keyword), typeIds: typeIdsOf(family), sourceType };
    const rows = this.db
      .prepare<[object], FavoriteRow>(`SELECT f.* ${MATCHING} ORDER BY f.id DESC LIMIT :limit OFFSET :offset`)
      .all({ ...values, ...slice });
    // Runs without limit and offset, so the totals are the same on each page.
    const counts = this.db
      .prepare<[object], { total: number; paper_count: number }>(
        `SELECT COUNT(*) AS total, COUNT(DISTINCT q.paper_id) AS paper_count ${MATCHING}`,
      )
      .get(values)!;
    return { list: rows.map((row) => this.#shown(userId, row)), ...counts };
  }

  #shown(userId: number, row: FavoriteRow): PracticeFavoriteRow {
    // This number is the one kept with the question itself; row.question_no is the one it had in
    // the session where it was starred, which can differ in a drill.
    const { paper, section, item, no } = this.kept.get(row.question_id);
    const { family } = examTypeOf(paper.exam_type_id);
    // Undefined as long as no session with this item has ended; the row is then listed without a
    // detail to open.
    const ended = this.#endedWith.get(userId, row.item_id, row.session_id);
    return {
      id: row.id,
      question_item_id: row.item_id,
      date: getChinaDate(row.created_at),
      paper_id: paper.id,
      display_title: paper.title,
      display_question_no: no,
      question_no: row.question_no,
      session_id: row.session_id,
      category: family === 'others' ? 'other' : family,
      source: family,
      source_type: row.is_special ? 'special' : paper.source_type,
      is_special: row.is_special,
      type: section.code,
      question_type_label: labelsOfSection[section.code].module,
      stem: item.stem.text,
      can_view_detail: flag(ended),
      detail_context: ended ? { ...ended, source: family } : null,
    };
  }
}
