import { positiveId } from '../../../utils/records/positiveId';
import type { WrongResumeRecord } from '../../../utils/exam/wrongBook/wrongResume';

/** What the plan reads of a row of the error book. */
interface WrongListRow {
  id?: unknown;
  question_item_id?: unknown;
  qn?: unknown;
  session_id?: unknown;
  typeLabel?: string;
}

interface WrongResumeInput<Row> {
  saved: WrongResumeRecord | null;
  records: readonly Row[];
  typeFilters?: readonly { key: string }[];
  /** The filters under which the list is opened now. */
  incomingParentFilterKey?: string;
  /** The type that the opener asked for, or that is in use. */
  externalType?: string;
}

export type WrongResumePlan<Row> =
  | { shouldResume: false; reason: 'no_saved_state' | 'paper_empty' | 'already_at_start'; clearStale: boolean }
  | {
      shouldResume: true;
      reason: 'matched' | 'fallback';
      clearStale: false;
      effectiveType: string;
      filterChanged: boolean;
      questionRemoved: boolean;
      /** In the list as `effectiveType` filters it. */
      targetIndex: number;
      targetRecord: Row;
      targetQuestionNo: number;
      targetScrollTop: number;
      shouldOpenAnalysis: boolean;
      /** Why it is not the old place; empty when it is. */
      fallbackNotice: string;
      message: string;
      continueLabel: string;
      restartLabel: string;
      /** For a resume that was not asked about. */
      autoToast: string;
    };

/** A list that was scrolled less is still at its start. */
export const LEAST_SCROLL_PX = 40;

/** By the surest mark that finds one; -1 when none does. */
function findWrongResumeIndex(
  rows: readonly WrongListRow[],
  saved: Partial<Pick<WrongResumeRecord, 'questionItemId' | 'wrongId' | 'questionNo'>>,
): number {
  const indexBy = (field: keyof WrongListRow, id = 0) =>
    rows.findIndex((row) => id > 0 && positiveId(row[field]) === id);
  const found = [
    indexBy('question_item_id', saved.questionItemId),
    indexBy('id', saved.wrongId),
    indexBy('qn', saved.questionNo),
  ];
  return found.find((index) => index >= 0) ?? -1;
}

/** The question after the one that is gone, else the last. */
function nearestIndex(pool: readonly WrongListRow[], { questionNo, indexInList }: WrongResumeRecord): number {
  const index = questionNo > 0 ? pool.findIndex(({ qn }) => positiveId(qn) > questionNo) : indexInList;
  return index in pool ? index : pool.length - 1;
}

function applicableFilter<Row extends WrongListRow>(input: WrongResumeInput<Row>, saved: WrongResumeRecord) {
  const { records, typeFilters = [], incomingParentFilterKey: parentKey, externalType = '' } = input;
  const isKnown = (type: string) =>
    type === 'all' || (type !== '' && typeFilters.some(({ key }) => key.trim() === type));
  const otherParent = Boolean(parentKey && saved.parentFilterKey && parentKey !== saved.parentFilterKey);
  const changed = otherParent || !isKnown(saved.activeType);
  const wanted = changed ? externalType : saved.activeType;
  const type = isKnown(wanted) ? wanted : 'all';
  const pool = records.filter(({ typeLabel }) => type === 'all' || typeLabel === type);
  return pool.length > 0 ? { type, pool, changed } : { type: 'all', pool: records, changed: true };
}

/** Where a list of the error book goes on: at the saved place, or, when list or filters have changed, at the nearest with a notice. */
export function planWrongResume<Row extends WrongListRow>(input: WrongResumeInput<Row>): WrongResumePlan<Row> {
  const { saved, records } = input;
  if (!saved) return { shouldResume: false, reason: 'no_saved_state', clearStale: false };
  if (records.length === 0) return { shouldResume: false, reason: 'paper_empty', clearStale: true };

  const { type, pool, changed } = applicableFilter(input, saved);
  const found = findWrongResumeIndex(pool, saved);
  const isMissing = found < 0 && Boolean(saved.questionItemId || saved.wrongId || saved.questionNo);
  const questionRemoved = isMissing && findWrongResumeIndex(records, saved) < 0;
  const filterChanged = changed || (isMissing && !questionRemoved);
  const targetIndex = found >= 0 ? found : nearestIndex(pool, saved);
  const targetRecord = pool[targetIndex]!;
  const number = positiveId(targetRecord.qn);

  const place = `第 ${number || targetIndex + 1} 题`;
  const lastPlace = saved.questionNo ? `第 ${saved.questionNo} 题` : '上次题目';
  const reasons = [filterChanged && '筛选条件已变化', questionRemoved && `上次浏览的${lastPlace}已移出错题本`].filter(
    Boolean,
  );
  const notice = reasons.length > 0 ? `${reasons.join('，且')}，已为你定位到${place}` : '';
  if (targetIndex === 0 && saved.scrollTop < LEAST_SCROLL_PX && type === 'all' && !notice) {
    return { shouldResume: false, reason: 'already_at_start', clearStale: false };
  }

  const filterNote = type === 'all' ? '' : `（筛选：${type}）`;
  return {
    shouldResume: true,
    reason: notice ? 'fallback' : 'matched',
    clearStale: false,
    effectiveType: type,
    filterChanged,
    questionRemoved,
    targetIndex,
    targetRecord,
    targetQuestionNo: number,
    targetScrollTop: notice ? 0 : saved.scrollTop,
    shouldOpenAnalysis: saved.sourcePage === 'analysis' && positiveId(targetRecord.session_id) > 0,
    fallbackNotice: notice,
    message: notice ? `${notice}，是否继续浏览？` : `上次浏览到${place}${filterNote}，是否继续上次位置？`,
    continueLabel: number ? `继续上次${place}` : `继续上次位置（${place}）`,
    restartLabel: '从第 1 题',
    autoToast: notice || `已自动续位至${place}`,
  };
}
