import type { Db } from '../database/database';
import type { StudyDays } from '../study/studyDays';
import type { StudyKind } from '../study/studyEvents';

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

const diary = (kind: StudyKind): string =>
  `SELECT amount FROM study_event WHERE user_id = :userId AND kind = '${kind}'`;

/** Of the catalogue only: a book of one's own may hold a single word. Words that were learned in another book count. */
const FINISHED_BOOKS = `
  SELECT 1 AS amount FROM workbook_member m JOIN workbook b ON b.id = m.workbook_id
  WHERE m.user_id = :userId AND b.user_id IS NULL
    AND EXISTS (SELECT 1 FROM learned_word l WHERE l.user_id = :userId AND l.workbook_id = b.id)
    AND NOT EXISTS (
      SELECT 1 FROM workbook_word w WHERE w.workbook_id = b.id
        AND NOT EXISTS (SELECT 1 FROM word_review r WHERE r.user_id = :userId AND r.entry_id = w.entry_id))`;

/** A paper that is handed in blank is not done. */
const FINISHED_PAPERS = `
  SELECT 1 AS amount FROM exam_session s
  WHERE user_id = :userId AND mode = 'full' AND ended_by IN ('hand-in', 'deadline')
    AND EXISTS (SELECT 1 FROM exam_answer a WHERE a.session_id = s.id AND a.answer <> '')`;

const RECORDINGS = 'SELECT 1 AS amount FROM pronunciation WHERE user_id = :userId';

const COMMENTS = `
  SELECT 1 AS amount FROM word_comment WHERE user_id = :userId
  UNION ALL SELECT 1 FROM article_comment WHERE user_id = :userId`;

export function measuresOf(db: Db, studyDays: StudyDays): Measures {
  /** `records`: what counts, each with its amount. */
  const sumOf = (records: string, unit = 1): Measures[AchievementRule] => {
    const total = db.prepare<object, number>(`SELECT TOTAL(amount) FROM (${records})`).pluck();
    return (userId) => Math.floor(total.get({ userId })! / unit);
  };
  return {
    words: sumOf(diary('words')),
    reviews: sumOf(diary('reviews')),
    streak: (userId) => studyDays.longestStreak(userId),
    books: sumOf(FINISHED_BOOKS),
    answers: sumOf(diary('answers')),
    papers: sumOf(FINISHED_PAPERS),
    listening: sumOf(diary('listened'), 60_000),
    recordings: sumOf(RECORDINGS),
    comments: sumOf(COMMENTS),
  };
}
