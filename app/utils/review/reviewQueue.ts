import { REVIEW_PAGE_ROWS, type ReviewQueuePage, type ReviewQueueRow } from '../../../contract/vocabulary/review';
import type { ReviewApi } from '../../api/reviewApi';
import { type FieldsOf, recordsOf, textIn } from '../records/fields';
import { positiveId } from '../records/positiveId';
import { dataOf } from './reviewReceipt';

type QueueApi = Pick<ReviewApi, 'learningReviewQueue'>;

/** Of older schedules, too. */
export type QueueRowFields = FieldsOf<ReviewQueueRow>;

/** A page of the queue. Its counts stay as the server sent them. */
export interface ReviewQueue extends FieldsOf<ReviewQueuePage> {
  business_date: string;
  queue_token: string;
  has_more: boolean;
  list: QueueRowFields[];
}

export type ReviewCount = number | 'all';

export const DEFAULT_REVIEW_COUNT = 20;

interface CollectOptions {
  count?: ReviewCount;
  /** So many days ahead; 0 is what is due now. */
  windowDays?: number;
  /** Whether the caller's page and login are still those that asked. */
  guard?: () => boolean;
  /** Only tasks that can be answered now. */
  actionableOnly?: boolean;
}

/** What "learning_v1_disabled" means to the learner. */
export const REVIEW_NOT_READY = '复习服务暂未就绪，请稍后重试';

export const readReviewCount = (value: unknown): ReviewCount =>
  value === 'all' ? value : Math.max(1, Math.floor(Number(value) || DEFAULT_REVIEW_COUNT));

function requireContext(guard: () => boolean): void {
  if (!guard()) throw new Error('review_context_changed');
}

/** One page. `first` is the first page of the same walk, to whose day and state a later one must belong. */
export async function fetchReviewPage(
  api: QueueApi,
  page: number,
  { windowDays = 0, guard = () => true }: CollectOptions,
  first?: Pick<ReviewQueue, 'business_date' | 'queue_token'>,
): Promise<ReviewQueue> {
  requireContext(guard);
  const answer = await api.learningReviewQueue({
    workbook_id: 0,
    window_days: windowDays,
    limit: REVIEW_PAGE_ROWS,
    page,
    queue_token: first?.queue_token ?? '',
  });
  requireContext(guard);
  const data = dataOf<ReviewQueuePage>(answer, 'review_queue_unconfirmed');
  if (Number(data.engine_enabled) !== 1) throw new Error('learning_v1_disabled');
  const day = textIn(data, 'business_date');
  if (first && day !== first.business_date) throw new Error('review_business_date_changed');
  return {
    ...data,
    business_date: day,
    queue_token: textIn(data, 'queue_token'),
    has_more: Boolean(data.has_more),
    list: recordsOf(data.list),
  };
}

/** The first page, with the rows of as many pages as `count` takes: each word once. A walk that fails gives nothing. */
export async function collectReviewQueue(api: QueueApi, options: CollectOptions = {}): Promise<ReviewQueue> {
  const count = readReviewCount(options.count);
  const limit = count === 'all' ? Infinity : count;
  const rows = new Map<number, QueueRowFields>();
  let first: ReviewQueue | undefined;
  for (let number = 1; ; number += 1) {
    const page = await fetchReviewPage(api, number, options, first);
    first ??= page;
    for (const row of page.list) {
      if (options.actionableOnly && !isActionable(row, page.business_date)) continue;
      const id = Number(row.entry_id);
      if (!rows.has(id) && rows.size < limit) rows.set(id, row);
    }
    if (rows.size >= limit || !page.has_more) return { ...first, list: [...rows.values()] };
    if (!first.queue_token || page.list.length === 0) throw new Error('review_pagination_invalid');
  }
}

/** Of an older schedule only the words that were carried over can be answered, and only when they are whole. */
function isActionable(row: QueueRowFields, day: string): boolean {
  if (row.engine === 'v1') return true;
  if (row.engine !== 'legacy_recovery' || row.task_kind !== 'legacy_recovery') return false;
  const isNamed = positiveId(row.entry_id) > 0 && textIn(row, 'task_key') !== '';
  if (!isNamed || row.business_date !== day || Number(row.due) !== 1) throw new Error('review_recovery_task_invalid');
  return true;
}
