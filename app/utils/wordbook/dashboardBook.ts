/*
 * Reads wordbooks and day plans out of loosely typed server answers, trying field names in order
 * until one has a value. `bookIn` and `planIn` pick out the records, which
 * `normalizeDashboardBook` and `readOpenPlan` can turn into plain numbers and text.
 */
import type { LearningDashboard, TodayPlan, WorkbookRow } from '../../../contract/vocabulary/workbook';
import { type WorkbookCover, workbookCoverStyle } from '../learning/workbookCover';
import { type FieldsOf, nonNegativeSafeInt, recordOf, textIn } from '../records/fields';
import { wholePart } from '../records/numbers';
import { positiveId } from '../records/positiveId';

/* Older servers have other names for some fields. */

export type BookFields = FieldsOf<
  WorkbookRow,
  'custom_title' | 'name' | 'cover_image_full' | 'progress' | 'learned' | 'is_user'
>;
export type DashboardFields = FieldsOf<LearningDashboard, 'today' | 'plan'>;
export type PlanFields = FieldsOf<TodayPlan, 'new_count' | 'review_count'>;

/**
 * A dashboard without `workbook`, or with null there, is itself read as the book.
 */
export const bookIn = (dashboard: unknown): BookFields =>
  recordOf(recordOf<LearningDashboard>(dashboard).workbook ?? dashboard);

export const bookIdIn = (dashboard: unknown): number => {
  const { id, workbook_id } = bookIn(dashboard);
  return positiveId(id) || positiveId(workbook_id);
};

export const planIn = (dashboard: DashboardFields): unknown =>
  dashboard.today_plan ?? dashboard.today ?? dashboard.plan;

/** A wordbook with the learner's progress in it. */
export interface DashboardBook extends WorkbookCover {
  id: number;
  name: string;
  total: number;
  learned: number;
}

/**
 * A book with no words counts as unfinished.
 */
export const isFinished = ({ total, learned }: DashboardBook): boolean => total > 0 && learned >= total;

/** What the day has left. */
export interface OpenPlan {
  remainingNewWords: number;
  /** Words that wait for their review. */
  reviewCount: number;
}

/**
 * `workbook_id` goes before `id` here, unlike in `bookIdIn`: 7 as `id` and 8 as `workbook_id` give
 * 8. A progress of 0 is kept, since `??` passes over only null and undefined.
 */
export function normalizeDashboardBook(book: BookFields): DashboardBook {
  const state = recordOf<WorkbookRow['user_state']>(book.user_state);
  return {
    id: positiveId(book.workbook_id || book.id),
    name: textIn(book, 'custom_title', 'title', 'name'),
    total: nonNegativeSafeInt(state.total ?? book.item_total ?? book.total),
    learned: nonNegativeSafeInt(state.progress ?? book.progress ?? book.learned),
    ...workbookCoverStyle(book),
  };
}

export function readOpenPlan(plan: PlanFields): OpenPlan {
  // Words learned beyond the goal leave 0, not less: a goal of 20 with 8 done gives 12, with 25
  // done 0.
  const goal = wholePart(plan.new_total ?? plan.new_learn_goal ?? plan.new_count);
  return {
    remainingNewWords: Math.max(0, goal - wholePart(plan.new_done ?? plan.new_learn)),
    reviewCount: wholePart(plan.need_review ?? plan.review_total ?? plan.review_count),
  };
}
