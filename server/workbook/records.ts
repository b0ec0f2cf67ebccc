import type { TodayPlan, WorkbookChapter, WorkbookCollection, WorkbookRow } from '../../contract/vocabulary/workbook';
import type { ReviewFigures } from '../review/schedules';
import type { Standing } from './standings';
import type { Book, Chapter } from './workbooks';

/** The one form in which a book goes out, in a list as on its own. */
export function workbookRecord(userId: number, book: Book, progress: number): WorkbookRow {
  const total = book.word_count;
  const level = book.level > 0 ? `N${book.level}` : '';
  const creator = {
    nickname: book.creator_nickname,
    avatar: book.creator_avatar,
    avatar_frame_url: book.creator_frame,
  };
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
    user_state: { is_joined: book.joined, total, progress, restart_generation: book.generation },
    creator: book.user_id === null ? null : creator,
    collection: collectionOf(userId, book),
  };
}

/** What has been collected can always be put back, also when its maker no longer allows collecting. */
export function collectionOf(userId: number, book: Book): WorkbookCollection {
  const isOffered = book.user_id !== userId && book.allow_collect === 1;
  return { available: 1, can_collect: isOffered || book.collected ? 1 : 0, is_collected: book.collected };
}

export function chapterRecords({ unlearned }: Standing, chapters: Chapter[]): WorkbookChapter[] {
  const open = new Set(unlearned);
  return chapters.map(({ no, title, entryIds }) => ({
    id: no,
    name: title,
    word_count: entryIds.length,
    total: entryIds.length,
    learned: entryIds.filter((id) => !open.has(id)).length,
  }));
}

/** Without a book there are no new words, but words that were learned earlier still come up for review. */
export function todayPlan(standing: Standing | undefined, reviews: ReviewFigures): TodayPlan {
  const goal = standing?.setting.daily_goal ?? 0;
  const done = standing?.learnedToday ?? 0;
  return {
    new_learn_goal: goal,
    new_total: Math.min(standing?.goal ?? 0, done + (standing?.share.length ?? 0)),
    new_done: done,
    new_learn: done,
    need_review: reviews.due,
    review_done: reviews.done,
    review_total: reviews.due + reviews.done,
    mastered: reviews.mastered,
  };
}

/** The same for the daily task, to which every new word of the day counts, also those of the book before. */
export const taskPlan = (standing: Standing | undefined, reviews: ReviewFigures, learnedToday: number): TodayPlan =>
  todayPlan(standing && { ...standing, learnedToday }, reviews);
