/*
 * Turns the per-day rows of exam_day into practice statistics: totals, a trend, a comparison with
 * the period before, and a breakdown by family and section. `stats` reads a learner's rows once,
 * each with its age in days, and cuts them in memory into the chosen range and the equally long
 * one before it. Totals, trend points, comparison and breakdown all go through `sumsOf`, so
 * answers still waiting for a verdict are treated alike. Nothing is written here, and today comes
 * from the injected clock.
 */
import type { ExamFamily } from '../../../contract/exam/examTypes';
import { labelsOfSection } from '../../../contract/exam/labels';
import type { PracticeStats } from '../../../contract/exam/results';
import { type SectionCode, sectionCodes } from '../../../contract/exam/sections';
import { businessDay, type Clock } from '../../clock';
import type { Db } from '../../database/database';
import type { ErrorBook } from '../errorBook/errorBook';
import { percent } from '../sessions/scoring';

/**
 * With Infinity every age falls inside `all` and none before it, so that range never has a
 * comparison and needs no label. The stats route takes its accepted values from these keys.
 */
export const statsRanges = {
  week: { days: 7, label: '较上周' },
  month: { days: 30, label: '较上月' },
  halfyear: { days: 180, label: '较前半年' },
  year: { days: 365, label: '较上年' },
  all: { days: Infinity, label: '' },
} as const;
export type StatsRange = keyof typeof statsRanges;

/**
 * The order here is the order of families in `type_stats`; a family missing from the list fails to
 * compile.
 */
const familyLabels = { jlpt: 'JLPT', gaokao: '高考日语', kaoyan: '考研日语', others: '其它' } as const satisfies Record<
  ExamFamily,
  string
>;

/** A longer range puts several days into each point. */
const MAX_TREND_POINTS = 30;

interface DayRow {
  /** 0 for today. */
  daysAgo: number;
  family: ExamFamily;
  section_code: SectionCode;
  answered: number;
  right_count: number;
  /** Neither right nor wrong yet. */
  waiting: number;
  cost_ms: number;
}

function sumsOf(rows: DayRow[]) {
  const sum = (field: 'answered' | 'right_count' | 'waiting' | 'cost_ms'): number =>
    rows.reduce((total, row) => total + row[field], 0);
  const [count, right, waiting] = [sum('answered'), sum('right_count'), sum('waiting')];
  // Waiting answers count as answered but not towards accuracy: 4 answered, 2 waiting and 1 right
  // make 1 of 2.
  const judged = count - waiting;
  // Half-way through a first paper, 0 % would be taken for the truth.
  const accuracy = count > 0 && judged === 0 ? null : percent(right, judged);
  return { count, right, waiting, judged, accuracy, costMs: sum('cost_ms') };
}

function compareOf(rows: DayRow[], earlier: DayRow[], label: string): PracticeStats['compare'] {
  // Without earlier rows there is nothing to divide by, so `has_prev` 0 marks the zeros as no
  // comparison.
  if (earlier.length === 0) return { has_prev: 0, label, answer_pct: 0, accuracy_pp: 0, right_diff: 0, cost_pct: 0 };
  const [now, before] = [sumsOf(rows), sumsOf(earlier)];
  return {
    has_prev: 1,
    label,
    answer_pct: percent(now.count - before.count, before.count),
    accuracy_pp:
      now.accuracy === null || before.accuracy === null ? null : percent(now.accuracy - before.accuracy, 100),
    right_diff: now.right - before.right,
    cost_pct: percent(now.costMs - before.costMs, before.costMs),
  };
}

const typeStatsOf = (rows: DayRow[]): PracticeStats['type_stats'] =>
  Object.entries(familyLabels).flatMap(([family, name]) =>
    sectionCodes.flatMap((code) => {
      const { judged, right } = sumsOf(rows.filter((row) => row.family === family && row.section_code === code));
      const label = `${name} - ${labelsOfSection[code].module}`;
      // The empty array vanishes in `flatMap`, so a section with nothing judged gets no entry
      // rather than one at 0 %.
      return judged === 0
        ? []
        : { key: `${family}:${code}`, label, count: judged, right, accuracy: percent(right, judged) };
    }),
  );

/** How many judged questions a learner has answered, and how well. `AnswerDays` writes what is added up here. */
export class PracticeFigures {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly errorBook: ErrorBook,
  ) {}

  ofDay(userId: number, day: string): ReturnType<typeof sumsOf> {
    // These rows carry no `daysAgo`; `sumsOf` does not read it.
    const rows = this.db.prepare<[number, string], DayRow>('SELECT * FROM exam_day WHERE user_id = ? AND day = ?');
    return sumsOf(rows.all(userId, day));
  }

  /** Of one family, or with an empty one of all. */
  stats(userId: number, range: StatsRange, family: string): PracticeStats {
    const { days, label } = statsRanges[range];
    // A day later than today is clamped to age 0 and counts as today. The last condition holds for
    // an empty family on all rows, otherwise just where the column equals it.
    const known = this.db
      .prepare<[string, number, string], DayRow>(
        `SELECT *, MAX(0, julianday(?) - julianday(day)) AS daysAgo FROM exam_day WHERE user_id = ? AND ? IN ('', family)`,
      )
      .all(businessDay(this.clock), userId, family);
    const rows = known.filter(({ daysAgo }) => daysAgo < days);
    // For a week, ages 0 to 6 are current and 7 to 13 earlier; older rows count in neither.
    const earlier = known.filter(({ daysAgo }) => daysAgo >= days && daysAgo < 2 * days);
    // For `all` the span reaches back to the oldest row, but is at least 7 days so that a new
    // learner still gets a week of points.
    const span =
      range === 'all'
        ? rows.reduce((most, { daysAgo }) => Math.max(most, daysAgo + 1), statsRanges.week.days as number)
        : days;
    const { count, right, waiting, judged, accuracy, costMs } = sumsOf(rows);
    return {
      answer_total: count,
      right_total: right,
      avg_accuracy: accuracy,
      total_cost_ms: costMs,
      study_days: new Set(rows.map(({ daysAgo }) => daysAgo)).size,
      wrong_book_count: this.errorBook.count(userId, ''),
      wrong_total: this.errorBook.count(userId, family),
      trend: this.#trendOf(rows, span),
      compare: compareOf(rows, earlier, label),
      type_stats: typeStatsOf(rows),
      type_stats_supported: 1,
      type_stats_available: 1,
      type_stats_complete: waiting === 0 ? 1 : 0,
      type_stats_classified_count: judged,
      type_stats_unclassified_count: waiting,
    };
  }

  /** Oldest first; a point bears the date of its last day, or beyond a year that day's year and month. */
  #trendOf(rows: DayRow[], span: number): PracticeStats['trend'] {
    // A week gives 7 points of one day, 180 days give 30 of 6, and 365 days give 29 of 13, the
    // oldest of which covers a single day.
    const daysEach = Math.ceil(span / MAX_TREND_POINTS);
    return Array.from({ length: Math.ceil(span / daysEach) }, (_, point) => {
      const { count, accuracy } = sumsOf(rows.filter(({ daysAgo }) => Math.floor(daysAgo / daysEach) === point));
      // Point 0 holds the newest days and so bears today's date; `reverse` then puts it last.
      const day = businessDay(this.clock, -point * daysEach);
      return { date: span > statsRanges.year.days ? day.slice(0, 7) : day.slice(5), count, accuracy };
    }).reverse();
  }
}
