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

/** How far a learner has come by a rule. */
interface Measure {
  progress(userId: number): number;
  /** The day on which they had come so far for the first time. */
  reachedOn(userId: number, target: number): string;
}

export type Measures = Record<AchievementRule, Measure>;

const diary = (kind: StudyKind): string =>
  `SELECT day, amount FROM study_event WHERE user_id = :userId AND kind = '${kind}'`;

/** As business days are counted. */
const dayOf = (time: string): string => `date(${time}, 'unixepoch', '+8 hours') AS day`;

/** Of the catalogue only: a book of one's own may hold a single word. Words that were learned in another book count. */
const FINISHED_BOOKS = `
  SELECT 1 AS amount, (
    SELECT MAX(r.learned_day) FROM workbook_word w JOIN word_review r ON r.user_id = :userId AND r.entry_id = w.entry_id
    WHERE w.workbook_id = b.id) AS day
  FROM workbook_member m JOIN workbook b ON b.id = m.workbook_id
  WHERE m.user_id = :userId AND b.user_id IS NULL
    AND EXISTS (SELECT 1 FROM learned_word l WHERE l.user_id = :userId AND l.workbook_id = b.id)
    AND NOT EXISTS (
      SELECT 1 FROM workbook_word w WHERE w.workbook_id = b.id
        AND NOT EXISTS (SELECT 1 FROM word_review r WHERE r.user_id = :userId AND r.entry_id = w.entry_id))`;

/** A paper that is handed in blank is not done. */
const FINISHED_PAPERS = `
  SELECT 1 AS amount, ${dayOf('ended_at / 1000')} FROM exam_session s
  WHERE user_id = :userId AND mode = 'full' AND ended_by IN ('hand-in', 'deadline')
    AND EXISTS (SELECT 1 FROM exam_answer a WHERE a.session_id = s.id AND a.answer <> '')`;

const RECORDINGS = `SELECT 1 AS amount, ${dayOf('createtime')} FROM pronunciation WHERE user_id = :userId`;

const COMMENTS = `
  SELECT 1 AS amount, ${dayOf('createtime')} FROM word_comment WHERE user_id = :userId
  UNION ALL SELECT 1, ${dayOf('createtime')} FROM article_comment WHERE user_id = :userId`;

export function measuresOf(db: Db, studyDays: StudyDays): Measures {
  /** `records`: what counts, each with its amount and day. */
  const sumOf = (records: string, unit = 1): Measure => {
    const total = db.prepare<object, number>(`SELECT TOTAL(amount) FROM (${records})`).pluck();
    const day = db
      .prepare<object, string>(
        `SELECT day FROM (SELECT day, SUM(amount) OVER (ORDER BY day) AS total FROM (${records}))
         WHERE total >= :total ORDER BY day LIMIT 1`,
      )
      .pluck();
    return {
      progress: (userId) => Math.floor(total.get({ userId })! / unit),
      reachedOn: (userId, target) => day.get({ userId, total: target * unit })!,
    };
  };
  return {
    words: sumOf(diary('words')),
    reviews: sumOf(diary('reviews')),
    streak: {
      progress: (userId) => studyDays.longestStreak(userId).length,
      reachedOn: (userId, target) => studyDays.longestStreak(userId)[target - 1]!,
    },
    books: sumOf(FINISHED_BOOKS),
    answers: sumOf(diary('answers')),
    papers: sumOf(FINISHED_PAPERS),
    listening: sumOf(diary('listened'), 60_000),
    recordings: sumOf(RECORDINGS),
    comments: sumOf(COMMENTS),
  };
}
