/*
 * Reads the attempts made at a paper, and settles whether and where an unfinished one can go on.
 * `fetchPaperRecords` brings each row to one shape through `summaryOf`. `attemptEnd` asks the
 * server about a session and gives the reason it ended, or an empty text. `resumeUrl` only builds
 * an address and asks nothing, so it cannot tell whether the session is still open.
 */
import type { PaperRecord, PaperRecords } from '../../../../contract/exam/results';
import type { ExamSessionRecord } from '../../../../contract/exam/session';
import { practiceApi } from '../../../api/practiceApi';
import { type FieldsOf, recordOf, recordsOf, textIn } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { errorCodeOf, isTerminalSessionError } from '../examErrors';
import { codeOf, firstNumber, hasField } from '../questions/itemFields';
import { readingRendererPages, sectionPages } from '../routing/answeringPages';
import { isSectionKind, logicalSectionCode, sectionLabel } from '../routing/examSections';
import { withQuery } from '../routing/queryParams';

/** One attempt at a whole paper. */
export interface PaperRecordSummary {
  sessionId: number;
  paperId: number;
  /** Where an unfinished attempt stands. */
  sectionCode: string;
  index: number;
  latest: boolean;
  finished: boolean;
  date: string;
  answered: number;
  totalQ: number;
  score: number;
  total: number;
  accuracy: number;
  /** 0 when they are not known. */
  minutes: number;
  sections: { name: string; right: number; total: number }[];
}

export interface PaperRecordList {
  paperTitle: string;
  paperYear: number;
  total: number;
  list: PaperRecordSummary[];
}

/**
 * Flags hold only when they read as the number 1, so a missing `finished` means unfinished. A
 * missing or zero `index` becomes 1, other missing numbers 0.
 */
const summaryOf = (row: FieldsOf<PaperRecord>, source: string): PaperRecordSummary => ({
  sessionId: positiveId(row.session_id),
  paperId: positiveId(row.paper_id),
  sectionCode: textIn(row, 'section_code'),
  index: firstNumber(row.index, 1),
  latest: Number(row.is_latest) === 1,
  finished: Number(row.finished) === 1,
  date: textIn(row, 'date'),
  answered: firstNumber(row.answered),
  totalQ: firstNumber(row.total_q),
  score: firstNumber(row.score),
  total: firstNumber(row.total_score),
  accuracy: firstNumber(row.accuracy),
  minutes: firstNumber(row.cost_min),
  sections: recordsOf<PaperRecord['sections'][number]>(row.sections).map((section) => ({
    name: sectionLabel(section, source),
    right: firstNumber(section.score),
    total: firstNumber(section.score_total),
  })),
});

export async function fetchPaperRecords(paperId: string, source: string, order = 'desc'): Promise<PaperRecordList> {
  const answer = recordOf<PaperRecords>((await practiceApi.paperRecords({ paper_id: paperId, order })).data);
  return {
    paperTitle: textIn(answer, 'paper_title'),
    paperYear: firstNumber(answer.paper_year),
    total: firstNumber(answer.total),
    list: recordsOf<PaperRecord>(answer.list).map((row) => summaryOf(row, source)),
  };
}

/** Why an attempt that was not handed in cannot go on. */
export const attemptEndText = (error: unknown): string =>
  errorCodeOf(error) === 'session_expired'
    ? '本次考试已到时，已按当前进度结算'
    : '该未完成记录已不可继续，请刷新后查看结果';

/** Whether an attempt has ended since its record was read, and why; empty when it goes on, or when nobody could say. */
export async function attemptEnd(sessionId: number): Promise<string> {
  try {
    // What the server answers is not looked at: a call that succeeds means the session goes on,
    // and only the error of a failed one is examined.
    await practiceApi.sessionOngoing({ session_id: sessionId, mode: 'full' }, { silent: true });
    return '';
  } catch (error) {
    // A failure that is not terminal says nothing about the session, so it does not count as an
    // end.
    return isTerminalSessionError(error) ? attemptEndText(error) : '';
  }
}

/** Each of these pages finds its session's question, and hands over where that belongs to another. */
const resumeSectionPages = {
  ...sectionPages,
  listening: '/pages/exam/listen-intro',
  reading: readingRendererPages.fill,
};

/** Where an unfinished attempt goes on. What its `session` says holds before what the page knows. */
export function resumeUrl(
  session: FieldsOf<ExamSessionRecord>,
  known: { source: string; paperId: number | string; paperYear: number; sectionCode: string },
): string {
  // `||` also passes over an empty code. The page is picked by the logical kind, while the address
  // carries the code itself; a code of no known kind opens the vocabulary page.
  const code = codeOf(session.section_code || known.sectionCode);
  const kind = logicalSectionCode(code);
  // A year in the session holds even when it is out of range: 1899 is not replaced by a known
  // 2024, and the check below then blanks it.
  const year = Number(hasField(session, 'paper_year') ? session.paper_year : known.paperYear);
  const question = positiveId(session.current_question_no) || '';
  // `Number` turns null into 0 but undefined into NaN, so a null time is passed on as 0, and a
  // missing or negative one as an empty value.
  const secondsLeft = Number(session.time_left_sec);
  return withQuery(resumeSectionPages[isSectionKind(kind) ? kind : 'vocab'], {
    source: session.source || known.source,
    paper_id: session.paper_id || known.paperId,
    mode: 'full',
    session_id: session.session_id,
    section_code: code,
    exam_type_id: session.exam_type_id || '',
    level: session.level,
    year: Number.isInteger(year) && year >= 1900 && year <= 2200 ? year : '',
    question,
    question_no: question,
    time_left_sec: Number.isFinite(secondsLeft) && secondsLeft >= 0 ? secondsLeft : '',
  });
}
