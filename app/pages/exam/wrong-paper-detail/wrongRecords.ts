import type { PageQuery } from '../../../../platform/platform';
import { wrongBookApi } from '../../../api/wrongBookApi';
import { codeOf, firstNumber } from '../../../utils/exam/questions/itemFields';
import { decodeParamTwice, idListParam } from '../../../utils/exam/routing/queryParams';
import type { WrongFields } from '../../../utils/exam/wrongBook/questionTypeLabels';
import { paperTitleOf, wrongGroupTitle } from '../../../utils/exam/wrongBook/wrongGroups';
import { lastWrongDay, specialModuleLabel, wrongQuestionTypeLabel } from '../../../utils/exam/wrongBook/wrongLabels';
import { decodeTitleParam } from '../../../utils/exam/wrongBook/wrongResume';
import { pageAddress } from '../../../utils/navigation/pageAddress';
import { isAbsent, textIn, wordIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { decodeText } from '../../../utils/text/decodeText';

/** Which card of the error book is listed. */
export interface WrongPaperDetailQuery {
  paperId: number;
  sessionId: number;
  sectionCode: string;
  /** The exam of a module's drills, as the error book names it. */
  set: string;
  tab: 'section' | 'special';
  title: string;
  source: string;
  /** The filters of the error book, and among them its type. */
  parentFilterKey: string;
  externalType: string;
}

export interface WrongRecord {
  id: number;
  question_item_id: number;
  /** The number that the learner sees: that in the paper, and in a module, whose drills each count anew, the place on its list. */
  qn: number;
  /** In its session. */
  questionNo: number;
  session_id: number;
  typeLabel: string;
  wrongCount: number;
  last: string;
  lastMs: number;
  mine: string;
  correct: string;
}

export const readDetailQuery = (query: PageQuery): WrongPaperDetailQuery => ({
  paperId: positiveId(query['paper_id']),
  sessionId: positiveId(query['session_id']),
  sectionCode: codeOf(decodeText(query['section_code'])),
  set: decodeText(query['set']),
  tab: query['tab'] === 'special' ? 'special' : 'section',
  title: decodeTitleParam(query['title']),
  source: decodeText(query['source']) || 'jlpt',
  parentFilterKey: decodeParamTwice(query['parent_filter']),
  externalType: decodeTitleParam(query['filter_type']),
});

/** How the server is told which card is meant. */
export const cardParams = ({ tab, paperId, sectionCode, set }: WrongPaperDetailQuery) => ({
  tab,
  set,
  paper_id: paperId || '',
  section_code: tab === 'special' ? sectionCode : '',
});

/** A card without a paper or a module is found by its session or its title. */
function isOfCard(
  row: WrongFields,
  { paperId, sessionId, title, tab, sectionCode, set }: WrongPaperDetailQuery,
): boolean {
  const module = tab === 'special' && !sectionCode ? specialModuleLabel({ exam: title }) : '';
  if (module && specialModuleLabel(row) !== module) return false;
  if (paperId || set) return true;
  return sessionId ? positiveId(row.session_id) === sessionId : !title || paperTitleOf(row) === title;
}

function recordOfRow(row: WrongFields): WrongRecord {
  const [time, last] = [wordIn(row, 'last_wrong_at'), lastWrongDay(row)];
  return {
    id: positiveId(row.id),
    question_item_id: positiveId(row.question_item_id),
    qn: positiveId(row.qn),
    questionNo: positiveId(row.qn),
    session_id: positiveId(row.session_id),
    typeLabel: wrongQuestionTypeLabel(row),
    // 0 of a question that was right or left out when the learner put it here.
    wrongCount: isAbsent(row.cnt) ? 1 : firstNumber(row.cnt),
    last,
    lastMs: firstNumber(/^\d+$/.test(time) ? Number(time) * 1000 : Date.parse(time), Date.parse(last)),
    mine: textIn(row, 'mine'),
    correct: textIn(row, 'correct'),
  };
}

/** The latest errors first; those of one session in the order of its questions. */
export async function fetchWrongRecords(
  query: WrongPaperDetailQuery,
): Promise<{ title: string; records: WrongRecord[] }> {
  const { list } = await wrongBookApi.getAllQuestionList(cardParams(query));
  const rows = list.filter((row) => isOfCard(row, query));
  const records = rows
    .map(recordOfRow)
    .sort((one, other) => other.lastMs - one.lastMs || (one.qn && other.qn && one.qn - other.qn) || other.id - one.id);
  if (query.tab === 'special') records.forEach((record, index) => (record.qn = index + 1));
  return { title: rows[0] ? wrongGroupTitle(rows[0]) : '', records };
}

export function typeFiltersOf(records: readonly WrongRecord[]): { key: string; label: string; spoken: string }[] {
  const counts = new Map([['all', records.length]]);
  for (const { typeLabel } of records) counts.set(typeLabel, (counts.get(typeLabel) ?? 0) + 1);
  return [...counts].map(([key, count]) => {
    const label = `${key === 'all' ? '全部' : key} ${count}`;
    return { key, label, spoken: `${label} 道错题` };
  });
}

/** The analysis of `record` as it was answered in one session, from which the learner can step through all `listed` ones. */
export function errorAnalysisUrl(
  record: WrongRecord,
  listed: readonly WrongRecord[],
  opened: { session_id: number; title: string; source: string; wrong_context: string; paper_key: string },
): string {
  // An address carries 200 at most, and the opened question must be one of them.
  const carried = [record, ...listed];
  return pageAddress('/pages/exam/analysis', {
    wrong: 'true',
    wrong_book: 'true',
    from: 'error-stats',
    question_no: record.questionNo || '',
    question_item_id: record.question_item_id || '',
    ...opened,
    wrong_item_ids: idListParam(carried.map(({ question_item_id }) => question_item_id)),
    wrong_question_nos: idListParam(carried.map(({ questionNo }) => questionNo)),
  });
}
