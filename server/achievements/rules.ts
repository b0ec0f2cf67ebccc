import type { Db } from '../database/database';
import type { StudyDays } from '../study/studyDays';
import type { StudyEvents } from '../study/studyEvents';

export const achievementRules = [
  'words',
  'reviews',
  'streak',
  'books',
  'answers',
  'papers',
  'listening',
  'recordings',
  'comments',
] as const;

export type AchievementRule = (typeof achievementRules)[number];

/** How far a learner has come by each rule. */
export type Measures = Record<AchievementRule, (userId: number) => number>;

/** Of the catalogue only: a book of one's own may hold a single word. Words that were learned in another book count. */
const FINISHED_BOOKS = `
  SELECT COUNT(*) FROM workbook_member m JOIN workbook b ON b.id = m.workbook_id
  WHERE m.user_id = :userId AND b.user_id IS NULL
    AND EXISTS (SELECT 1 FROM learned_word l WHERE l.user_id = :userId AND l.workbook_id = b.id)
    AND NOT EXISTS (
      SELECT 1 FROM workbook_word w WHERE w.workbook_id = b.id
        AND NOT EXISTS (SELECT 1 FROM word_review r WHERE r.user_id = :userId AND r.entry_id = w.entry_id))`;

/** A paper that is handed in blank is not done. */
const FINISHED_PAPERS = `
  SELECT COUNT(*) FROM exam_session s
  WHERE user_id = :userId AND mode = 'full' AND ended_by IN ('hand-in', 'deadline')
    AND EXISTS (SELECT 1 FROM exam_answer a WHERE a.session_id = s.id AND a.answer <> '')`;

const COMMENTS = `
  SELECT (SELECT COUNT(*) FROM word_comment WHERE user_id = :userId)
    + (SELECT COUNT(*) FROM article_comment WHERE user_id = :userId)`;

export function measuresOf(db: Db, diary: StudyEvents, studyDays: StudyDays): Measures {
  const counted = (query: string) => {
    const count = db.prepare<object, number>(query).pluck();
    return (userId: number) => count.get({ userId })!;
  };
  return {
    words: (userId) => diary.sum(userId, 'words'),
    reviews: (userId) => diary.sum(userId, 'reviews'),
    streak: (userId) => studyDays.longestStreak(userId),
    books: counted(FINISHED_BOOKS),
    answers: (userId) => diary.sum(userId, 'answers'),
    papers: counted(FINISHED_PAPERS),
    listening: (userId) => Math.floor(diary.sum(userId, 'listened') / 60_000),
    recordings: counted('SELECT COUNT(*) FROM pronunciation WHERE user_id = :userId'),
    comments: counted(COMMENTS),
  };
}
