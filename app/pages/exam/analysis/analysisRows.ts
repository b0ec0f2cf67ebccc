import type { ScoredQuestion } from '../../../../contract/exam/results';
import type { PageQuery } from '../../../../platform/platform';
import { analysisOrigins } from '../../../utils/exam/explanation/explanationUrls';
import { firstNumber } from '../../../utils/exam/questions/itemFields';
import type { AnalysisOrigin } from '../../../utils/exam/results/resultUrls';
import type { ScoreFields } from '../../../utils/exam/results/scoreDetail';
import { decodeParamTwice, oneOf } from '../../../utils/exam/routing/queryParams';
import {
  decodeTitleParam,
  parseIdListParam,
  type WrongBrowseContext,
  type WrongBrowseEntry,
} from '../../../utils/exam/wrongBook/wrongResume';
import { type FieldsOf, recordsOf, textIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { decodeText } from '../../../utils/text/decodeText';

interface AnalysisQuery {
  sessionId: string;
  source: string;
  from: AnalysisOrigin | '';
  /** The question to begin with, by either mark; 0 where it is not given. */
  questionNo: number;
  questionItemId: number;
  /** The number by which a favourite is known: a drill counts its questions anew. */
  shownNo: number;
  questionType: string;
  title: string;
  /** The errors of the list from which the page was opened. */
  errorBook: { itemIds: number[]; questionNos: number[]; contextKey: string; paperKey: string } | null;
}

export function readAnalysisQuery(query: PageQuery): AnalysisQuery {
  const from = oneOf(analysisOrigins, query['from']);
  const errorBook = {
    itemIds: parseIdListParam(query['wrong_item_ids']),
    questionNos: parseIdListParam(query['wrong_question_nos']),
    contextKey: decodeParamTwice(query['wrong_context']).trim(),
    paperKey: decodeParamTwice(query['paper_key']).trim(),
  };
  return {
    sessionId: query['session_id'] ?? '',
    source: query['source'] ?? '',
    from,
    questionNo: positiveId(query['id'] || query['question_no']),
    questionItemId: positiveId(query['question_item_id']),
    shownNo: positiveId(query['shown_no']),
    questionType: decodeText(query['question_type']),
    title: decodeTitleParam(query['title']),
    errorBook: from === 'error-stats' && query['wrong_book'] === 'true' ? errorBook : null,
  };
}

/** The last three are of the video that some servers have on a question. */
type ScoredFields = FieldsOf<ScoredQuestion, 'num' | 'can_view_video' | 'video_url' | 'is_vip_only'>;

/** A question as it was answered in one session. */
export interface AnalysisRow {
  /** The same for one question in both lists. */
  identity: string;
  itemId: number;
  answerId: number;
  /** In its session; 0 when the server gave none. */
  number: number;
  /** What the learner knows it by. */
  shownNo: number;
  sessionId: number;
  paperId: number;
  /** Its row in the error book, where it was opened from there. */
  wrongId: number;
  /** As right or wrong. */
  isJudged: boolean;
  /** Among the favourites, there with an id of its own, and in the error book. */
  kept: { practice_favorite: boolean; favoriteId: number; wrong_book: boolean };
  record: ScoredFields;
}

export interface AnalysisLists {
  /** `null` when the server could not list all questions. */
  all: AnalysisRow[] | null;
  wrong: AnalysisRow[];
}

function listsOf(detail: ScoreFields, sessionId: number, questionType: string): AnalysisLists {
  const rowOf = (record: ScoredFields, index: number): AnalysisRow => {
    const [itemId, answerId] = [positiveId(record.question_item_id), positiveId(record.answer_id)];
    const number = positiveId(record.question_no || record.num);
    const marks = Object.entries({ item: itemId, answer: answerId, number }).filter(([, id]) => id > 0);
    return {
      itemId,
      answerId,
      number,
      sessionId,
      record,
      shownNo: number || index + 1,
      identity: (marks[0] ?? ['index', index]).join(':'),
      paperId: positiveId(detail.paper_id),
      wrongId: 0,
      isJudged: firstNumber(record.is_subjective) === 0,
      kept: {
        practice_favorite: firstNumber(record.is_practice_favorited) !== 0,
        favoriteId: positiveId(record.practice_favorite_id),
        wrong_book: firstNumber(record.is_collected) !== 0,
      },
    };
  };
  const rowsIn = (list: unknown): AnalysisRow[] =>
    recordsOf<ScoredQuestion>(list)
      .filter((record) => !questionType || textIn(record, 'question_type') === questionType)
      .map(rowOf);
  const all = detail.all_questions;
  return { all: Array.isArray(all) ? rowsIn(all) : null, wrong: rowsIn(detail.wrong_questions) };
}

const MOST_FURTHER_SESSIONS = 15;
const SESSIONS_AT_A_TIME = 3;

/** Numbers repeat from session to session: an entry that knows its item is never matched by number. */
function rowOfEntry(rows: AnalysisRow[], { questionItemId, questionNo, sessionId }: WrongBrowseEntry) {
  const fitting = rows.filter((row) => (questionItemId ? row.itemId === questionItemId : row.number === questionNo));
  return fitting.find((row) => row.sessionId === sessionId) ?? fitting[0];
}

/** The errors that a list of the error book showed, in its order, each from the session in which it was made. */
async function browsedRows(
  own: AnalysisRow[],
  { entries, sessionIds }: WrongBrowseContext,
  query: AnalysisQuery,
  fetchDetail: (sessionId: number) => Promise<ScoreFields>,
): Promise<AnalysisRow[]> {
  const rowsOfSession = async (id: number): Promise<AnalysisRow[]> => {
    const { all, wrong } = listsOf(await fetchDetail(id).catch(() => ({})), id, query.questionType);
    return all ?? wrong;
  };
  const further = sessionIds.filter((id) => id !== positiveId(query.sessionId)).slice(0, MOST_FURTHER_SESSIONS);
  const rows = [...own];
  while (further.length > 0) {
    rows.push(...(await Promise.all(further.splice(0, SESSIONS_AT_A_TIME).map(rowsOfSession))).flat());
  }

  const found = new Map<string, AnalysisRow>();
  for (const entry of entries) {
    const row = rowOfEntry(rows, entry);
    if (!row || found.has(row.identity)) continue;
    found.set(row.identity, { ...row, wrongId: entry.wrongId, shownNo: entry.shownNo || row.shownNo });
  }
  return [...found.values()];
}

/** What the two tabs step through, which depends on where the learner comes from. */
export async function analysisListsOf(
  detail: ScoreFields,
  query: AnalysisQuery,
  context: WrongBrowseContext | null,
  fetchDetail: (sessionId: number) => Promise<ScoreFields>,
): Promise<AnalysisLists> {
  const { all, wrong } = listsOf(detail, positiveId(query.sessionId), query.questionType);
  const isAskedFor = ({ number }: AnalysisRow): boolean => number === query.questionNo;
  if (query.from === 'favorites') {
    const favorite = (all?.length ? all : wrong)
      .filter(isAskedFor)
      .map((row) => ({ ...row, shownNo: query.shownNo || row.shownNo }));
    return { all: favorite, wrong: favorite.filter(({ record }) => !firstNumber(record.is_right)) };
  }
  if (!query.errorBook) return { all, wrong };

  const own = all ?? wrong;
  const browsed = context ? await browsedRows(own, context, query, fetchDetail) : [];
  if (browsed.length > 0) return { all, wrong: browsed };
  const { itemIds, questionNos } = query.errorBook;
  const isListed = ({ itemId, number }: AnalysisRow) => itemIds.includes(itemId) || questionNos.includes(number);
  return { all, wrong: own.filter(itemIds.length + questionNos.length > 0 ? isListed : isAskedFor) };
}

/** By its item, else by its number; -1 when the list has neither. */
export function indexOfQuestion(rows: readonly AnalysisRow[], itemId: number, number: number): number {
  const byItem = rows.findIndex((row) => itemId > 0 && row.itemId === itemId);
  return byItem >= 0 ? byItem : rows.findIndex((row) => number > 0 && row.number === number);
}
