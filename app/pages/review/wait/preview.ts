/*
 * Turns the pages of a review queue into the rows and counts of a schedule preview. Each row is
 * given its tabs when it is read, so showing a tab later is only a filter. A preview starts from a
 * first page or empty, and each further page gives a new preview with its rows added. The counts
 * and the token stay those of the first page.
 */
import type { ReviewQueuePage } from '../../../../contract/vocabulary/review';
import { countOf } from '../../../utils/records/numbers';
import { type NameIn, recordOf, textIn } from '../../../utils/records/fields';
import type { QueueRowFields, ReviewQueue } from '../../../utils/review/reviewQueue';

export const previewTabs = [
  { key: 'today', title: '今天', empty: '今天暂无待复习单词' },
  { key: 'tomorrow', title: '明天', empty: '明天暂无复习安排' },
  { key: 'week', title: '本周', empty: '本周暂无复习安排' },
] as const;

export type PreviewTab = (typeof previewTabs)[number]['key'];

export const PREVIEW_DAYS = 7;

export interface ReviewPreviewRow {
  entryId: string;
  word: string;
  kana: string;
  pos: string;
  meaning: string;
  engine: string;
  /** The tabs that list it. */
  filter: PreviewTab[];
}

function toReviewPreviewRow(row: QueueRowFields): ReviewPreviewRow {
  // A row without a day counts as due today.
  const days = Number(row.days_from_today ?? 0);
  // The tabs overlap: 1 day ahead is in tomorrow and week, an overdue -2 in today and week, and 8
  // in none.
  const isIn = { today: days <= 0, tomorrow: days === 1, week: days <= PREVIEW_DAYS };
  return {
    entryId: textIn(row, 'entry_id'),
    word: textIn(row, 'headword', 'kana'),
    kana: textIn(row, 'kana'),
    pos: textIn(row, 'pos'),
    meaning: textIn(row, 'primary_gloss'),
    engine: textIn(row, 'engine'),
    filter: previewTabs.map(({ key }) => key).filter((key) => isIn[key]),
  };
}

export const rowsOfTab = (rows: ReviewPreviewRow[], tab: PreviewTab): ReviewPreviewRow[] =>
  rows.filter(({ filter }) => filter.includes(tab));

/** The schedule of the coming days, as far as it has been read. */
interface ReviewPreview extends Pick<ReviewQueue, 'business_date' | 'queue_token'> {
  words: ReviewPreviewRow[];
  /** Can be reviewed now. */
  readyCount: number;
  /** Also of the rows that are still to be read. */
  counts: Record<PreviewTab, number>;
  hasMore: boolean;
  /**
   * Starts at 2, because the first page is what the preview was made from.
   */
  nextPage: number;
}

export function readPreview(queue: ReviewQueue): ReviewPreview {
  // A missing count is 0, but one that countOf refuses throws, so that a broken answer is not
  // shown as an empty schedule.
  const dueCount = (name: NameIn<ReviewQueuePage>): number => {
    const count = countOf(queue[name] || 0);
    if (count === null) throw new Error('review_queue_count_invalid');
    return count;
  };
  // Called for its check alone: the number does not enter readyCount.
  dueCount('legacy_due_count');
  const words = queue.list.map(toReviewPreviewRow);
  // The server's count comes first, since the rows read so far may be only a part. Without one,
  // those rows are counted.
  const inTab = (tab: PreviewTab) =>
    countOf(recordOf<ReviewQueuePage['window_counts']>(queue.window_counts)[tab]) ?? rowsOfTab(words, tab).length;
  return {
    business_date: queue.business_date,
    queue_token: queue.queue_token,
    words,
    readyCount: dueCount('v1_due_count') + dueCount('recovery_due_count'),
    counts: { today: inTab('today'), tomorrow: inTab('tomorrow'), week: inTab('week') },
    hasMore: queue.has_more,
    nextPage: 2,
  };
}

export const emptyPreview = (): ReviewPreview =>
  readPreview({ business_date: '', queue_token: '', has_more: false, list: [] });

/**
 * Rows are matched by entryId and the earlier one stays: 1, 2 followed by 2, 3 gives 1, 2, 3. This
 * keeps a word from being listed twice when the queue shifts between two requests.
 */
export function withNextPage(preview: ReviewPreview, page: ReviewQueue): ReviewPreview {
  const rows = new Map(preview.words.map((row) => [row.entryId, row]));
  for (const row of page.list.map(toReviewPreviewRow)) if (!rows.has(row.entryId)) rows.set(row.entryId, row);
  // An empty page ends the reading even if it claims that more follow, or the same request for
  // more could go on without end.
  const hasMore = page.has_more && page.list.length > 0;
  return { ...preview, words: [...rows.values()], hasMore, nextPage: preview.nextPage + 1 };
}
