import { clamp } from '../../../../contract/arithmetic';
import type { EntryPart } from '../../../../contract/dictionary';
import type { StudySetting } from '../../../../contract/study';
import type {
  LearningDashboard,
  TodayPlan,
  WorkbookEntries,
  WorkbookEntryRow,
} from '../../../../contract/vocabulary/workbook';
import { requireListResponse } from '../../../api/request/loadError';
import { workbookApi } from '../../../api/workbookApi';
import { countOf } from '../../../utils/records/numbers';
import { type FieldsOf, isRecord, recordOf, recordsOf, textIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { bookIn, type DashboardBook, normalizeDashboardBook } from '../../../utils/wordbook/dashboardBook';

const WORDS_WITHOUT_GOAL = 20;
const MAX_LISTED = 50;

export interface TodayWord {
  id: number;
  jp: string;
  kana: string;
  pos: string;
  meaning: string;
}

interface TodayList {
  book: DashboardBook | null;
  words: TodayWord[];
  /** As the server has saved them; they need not be among the words. */
  excludedEntryIds: number[];
  /** The words of today, learned ones included, before any is taken out. */
  todayPoolBase: number;
  doneCount: number;
  /** Of the whole book; `null` when it is not known. */
  unlearnedTotal: number | null;
}

export const noList = (): TodayList => ({
  book: null,
  words: [],
  excludedEntryIds: [],
  todayPoolBase: 0,
  doneCount: 0,
  unlearnedTotal: null,
});

const readTodayWord = (row: FieldsOf<WorkbookEntryRow, 'jp' | 'pos_list' | 'meaning'>): TodayWord => ({
  id: positiveId(row.id ?? row.entry_id),
  jp: textIn(row, 'headword', 'jp', 'kana'),
  kana: textIn(row, 'kana'),
  pos: textIn(row, 'pos') || textIn(recordsOf<EntryPart>(row.pos_list)[0] ?? {}, 'pos') || '词',
  meaning: textIn(row, 'primary_gloss', 'meaning'),
});

/** What is learned today is no longer among the unlearned words, and still belongs to the day. */
function todayPool(goal: number, done: number, unlearned: number | null, listed: number): number {
  if (goal === 0) return unlearned ?? listed;
  return Math.min(goal, done + (unlearned ?? goal));
}

/** Of this book, or with 0 of the current one. Throws for an answer that lacks the book or its plan. */
export async function readTodayList(workbookId: number): Promise<TodayList> {
  const current = await workbookApi.getCurrent({ workbook_id: workbookId || null });
  if (!isRecord(current.data)) throw new Error('invalid_dashboard');
  const data = recordOf<LearningDashboard>(current.data);
  if (data.workbook === null || data.has_selected === false) return noList();

  const book = normalizeDashboardBook(bookIn(data));
  const plan = recordOf<TodayPlan>(data.today_plan);
  const [goal, doneCount] = [countOf(plan.new_learn_goal), countOf(plan.new_learn)];
  if (!book.id || goal === null || doneCount === null) throw new Error('invalid_dashboard');

  const wanted = goal > 0 ? Math.max(0, goal - doneCount) : WORDS_WITHOUT_GOAL;
  const entries = await workbookApi.getEntries({
    workbook_id: book.id,
    page: 1,
    page_size: clamp(wanted, 1, MAX_LISTED),
    filter: 'unlearned',
    order: recordOf<StudySetting>(data.study_setting).sort_order === 'random' ? 'shuffle' : 'asc',
  });
  const words = recordsOf(requireListResponse(entries)).slice(0, wanted).map(readTodayWord);
  const { total, filtered_total: unlearned } = recordOf<WorkbookEntries>(entries.data);
  const unlearnedTotal = countOf(unlearned);
  const excluded = recordOf<LearningDashboard['today_selection']>(data.today_selection).excluded_entry_ids;
  return {
    book: { ...book, total: countOf(total) || book.total },
    words,
    excludedEntryIds: Array.isArray(excluded) ? excluded.map(positiveId).filter(Boolean) : [],
    todayPoolBase: todayPool(goal, doneCount, unlearnedTotal, words.length),
    doneCount,
    unlearnedTotal,
  };
}
