import type { TodayPlan, Workbook } from '../../contract/workbook';
import type { Standing } from './standings';
import type { Chapter } from './workbooks';

/** The one form in which a book goes out, in a list as on its own. */
export function workbookRecord({ userId, book, words, unlearned }: Standing, chapters: Chapter[]): Workbook {
  const total = words.length;
  const level = book.level > 0 ? `N${book.level}` : '';
  const open = new Set(unlearned);
  return {
    id: book.id,
    workbook_id: book.id,
    title: book.title,
    description: book.description,
    cover_image: book.cover,
    source: book.user_id === null ? 'system' : 'user',
    category_primary: book.category,
    category_secondary: book.category_secondary,
    level_min: level,
    level_max: level,
    is_owner: book.user_id === userId ? 1 : 0,
    is_public: book.is_public,
    allow_collect: book.allow_collect,
    item_total: total,
    total_entries: total,
    total,
    learn_user_count: book.member_count,
    updatetime: book.updatetime,
    user_state: {
      is_joined: book.joined,
      total,
      progress: total - unlearned.length,
      restart_generation: book.generation,
    },
    chapters: chapters.map(({ no, title, entryIds }) => ({
      id: no,
      name: title,
      word_count: entryIds.length,
      total: entryIds.length,
      learned: entryIds.filter((id) => !open.has(id)).length,
    })),
  };
}

/** Without a book there are no new words, but words that were learned earlier still come up for review. */
export function todayPlan(standing: Standing | undefined, reviews: { due: number; done: number }): TodayPlan {
  const goal = standing?.setting.daily_goal ?? 0;
  const done = standing?.learnedToday ?? 0;
  return {
    new_learn_goal: goal,
    new_total: Math.min(goal, done + (standing?.share.length ?? 0)),
    new_done: done,
    new_learn: done,
    need_review: reviews.due,
    review_done: reviews.done,
    review_total: reviews.due + reviews.done,
  };
}
