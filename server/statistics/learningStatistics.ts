/*
 * Adds up a learner's study events into three answers: totals with a trend and a list of books,
 * the study days of one month, and the figures of today. The two statements made in the
 * constructor serve stats(); the other sums are asked of the shared services at each call, so no
 * figure is kept here between calls. The order of calls matters in today(), which has exams
 * settled before it reads their figures.
 */
import {
  type LearningCalendarMonth,
  type LearningStatsAnswer,
  type LearningTodaySummary,
  TREND_DAYS,
} from '../../contract/statistics';
import { businessDay, type Clock } from '../clock';
import type { Db } from '../database/database';
import type { Exams } from '../exam/exams';
import type { Schedules } from '../review/schedules';
import type { StudyDays } from '../study/studyDays';
import type { StudyEvents } from '../study/studyEvents';
import { taskPlan } from '../workbook/records';
import type { Standings } from '../workbook/standings';
import type { Workbooks } from '../workbook/workbooks';

interface Sources {
  db: Db;
  clock: Clock;
  exams: Exams;
  schedules: Schedules;
  standings: Standings;
  studyDays: StudyDays;
  studyEvents: StudyEvents;
  workbooks: Workbooks;
}

/**
 * One row of the #books query. The id is 0 for reviewed words that have no 'words' event to name a
 * book.
 */
interface BookFigures {
  id: number;
  learned: number;
  reviewed: number;
}

/** A learner's diary, added up. */
export class LearningStatistics {
  /**
   * Over all time and by word: one that was reviewed on five days counts once.
   */
  readonly #reviewedWords;
  /**
   * Takes the first day of the period and sets no upper limit. The book with the newest event
   * comes first.
   */
  readonly #books;

  constructor(private readonly sources: Sources) {
    const { db } = sources;
    this.#reviewedWords = db
      .prepare<[number], number>(
        "SELECT COUNT(DISTINCT target_id) FROM study_event WHERE user_id = ? AND kind = 'reviews'",
      )
      .pluck();
    // Reviews go over all books: each is told under the book in which its word was first learned, and a word once, as in the sum above them.
    this.#books = db.prepare<[number, string], BookFigures>(
      `SELECT IIF(kind = 'learned', workbook_id, COALESCE((
           SELECT workbook_id FROM study_event WHERE user_id = e.user_id AND kind = 'words' AND target_id = e.target_id
         ), 0)) AS id,
         TOTAL(IIF(kind = 'learned', amount, 0)) AS learned, COUNT(DISTINCT IIF(kind = 'reviews', target_id, NULL)) AS reviewed
       FROM study_event e WHERE user_id = ? AND kind IN ('learned', 'reviews') AND day >= ?
       GROUP BY 1 ORDER BY MAX(e.id) DESC`,
    );
  }

  stats(userId: number): LearningStatsAnswer {
    const { clock, studyDays, studyEvents, workbooks } = this.sources;
    // Offsets run from 1 - TREND_DAYS to 0, oldest first and today included: with 7 days, from -6
    // to 0.
    const days = Array.from({ length: TREND_DAYS }, (_, at) => businessDay(clock, at + 1 - TREND_DAYS));
    const period = { start: days[0]!, end: days.at(-1)! };
    return {
      status: 'ready',
      summary: {
        learned_words: studyEvents.sum(userId, 'words'),
        review_words: this.#reviewedWords.get(userId)!,
        streak_days: studyDays.streak(userId),
      },
      history_status: 'complete',
      missing_history_words: 0,
      history_note: '',
      period,
      trend: days.map((date) => ({
        date,
        learned: studyEvents.sum(userId, 'learned', date),
        reviewed: studyEvents.sum(userId, 'reviews', date),
      })),
      details: this.#books.all(userId, period.start).map((figures) => {
        // Events outlive their book. When it is gone its figures still show, under a fixed name
        // and with null as the total.
        const book = workbooks.find(userId, figures.id);
        return { ...figures, name: book?.title ?? '已移除的词本', total: book?.word_count ?? null };
      }),
      detail_note: '复习计入首次学到该词的词本',
    };
  }

  calendar(userId: number, month: string): LearningCalendarMonth {
    const { clock, studyDays } = this.sources;
    // Compares by prefix, so the month must be complete: '2026-1' would take in October, November
    // and December.
    const days = studyDays.of(userId).filter((day) => day.startsWith(month));
    return { month, days, today: businessDay(clock), history_status: 'complete' };
  }

  today(userId: number): LearningTodaySummary {
    const { clock, exams, schedules, standings, studyEvents, workbooks } = this.sources;
    // What a paper has whose time has run out is right or wrong by now.
    exams.sessions.settle(userId);
    const date = businessDay(clock);
    const { count: answered, right, waiting, accuracy } = exams.figures.ofDay(userId, date);
    const book = workbooks.current(userId);
    const learned = studyEvents.sum(userId, 'learned', date);
    // Without a current book no standing is asked for, and the plan rests on the reviews and on
    // what was learned today.
    const plan = taskPlan(book && standings.of(userId, book), schedules.today(userId), learned);
    // Both kinds of work count: 2 words learned and no review done make 2.
    const done = learned + plan.review_done;
    return { today: { date, answered, right, waiting, accuracy, plan: { ...plan, today_done: done } } };
  }
}
