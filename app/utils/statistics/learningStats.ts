/*
 * Turns the server's answer about learning statistics into a checked `LearningStats`, or into
 * `null`. `readLearningStats` fetches the answer and hands it to `normalizeLearningStats`, which
 * goes through the envelope, summary, history note and period before it reads the trend and the
 * books. Trend days are compared with dates worked out from the start of the period, so a gap or a
 * wrong order is refused. Only the detail note may be of a wrong type, and then becomes an empty
 * text.
 */
import { DAY_MS } from '../../../contract/businessDate';
import type { ApiEnvelope } from '../../../contract/envelope';
import { type LearningStatsAnswer, TREND_DAYS } from '../../../contract/statistics';
import { learningApi } from '../../api/learningApi';
import { countOf } from '../records/numbers';
import { recordOf } from '../records/fields';

interface TrendDay {
  date: string;
  /** Such as "03-07". */
  label: string;
  /** Words learned. */
  value: number;
  reviewed: number;
}

export interface BookDetail {
  id: unknown;
  name: string;
  learned: number;
  reviewed: number;
  total: number | null;
}

export interface LearningStats {
  learnedWords: number;
  reviewWords: number;
  streakDays: number;
  /** Some old records could not be verified, and are not counted. */
  historyIncomplete: boolean;
  missingHistoryWords: number;
  historyNote: string;
  period: { start: string; end: string };
  trend: TrendDay[];
  details: BookDetail[];
  detailNote: string;
}

/** Empty when `start` is no date at all. */
function dayAfter(start: unknown, days: number): string {
  // A date without a time is parsed as UTC and `toISOString` writes UTC, so the time zone of the
  // device cannot shift the day. Six days after "2024-12-29" is "2025-01-04".
  const time = typeof start === 'string' && /^\d{4}-\d\d-\d\d$/.test(start) ? Date.parse(start) : NaN;
  return Number.isNaN(time) ? '' : new Date(time + days * DAY_MS).toISOString().slice(0, 10);
}

function readTrendDay(point: unknown, date: string): TrendDay | null {
  const fields = recordOf<LearningStatsAnswer['trend'][number]>(point);
  const [value, reviewed] = [countOf(fields.learned), countOf(fields.reviewed)];
  // The caller works out `date` from the position in the trend, so a valid day in the wrong place
  // is refused as well.
  if (fields.date !== date || value === null || reviewed === null) return null;
  return { date, label: date.slice(5), value, reviewed };
}

function readDetail(detail: unknown): BookDetail | null {
  const { id, name, ...counts } = recordOf<LearningStatsAnswer['details'][number]>(detail);
  const [learned, reviewed] = [countOf(counts.learned), countOf(counts.reviewed)];
  const total = countOf(counts.total);
  // Only a missing id is refused: an id of 0 and an empty name both pass.
  if (id === null || id === undefined || typeof name !== 'string') return null;
  // A total may be unknown, but only by an explicit `null`; left out or unreadable, it makes the
  // whole book invalid.
  if (learned === null || reviewed === null || (total === null && counts.total !== null)) return null;
  return { id, name, learned, reviewed, total };
}

/** `null` for an answer with a single wrong field: no page shows a part of the statistics. */
export function normalizeLearningStats(answer: unknown): LearningStats | null {
  const envelope = recordOf<ApiEnvelope>(answer);
  const data = recordOf<LearningStatsAnswer>(envelope.data);
  if (envelope.code !== 1 || data.status !== 'ready') return null;

  const summary = recordOf<LearningStatsAnswer['summary']>(data.summary);
  const learnedWords = countOf(summary.learned_words);
  const reviewWords = countOf(summary.review_words);
  const streakDays = countOf(summary.streak_days);
  if (learnedWords === null || reviewWords === null || streakDays === null) return null;

  const { history_status: history, history_note: historyNote, detail_note: detailNote } = data;
  const missingHistoryWords = countOf(data.missing_history_words);
  if (missingHistoryWords === null || typeof historyNote !== 'string') return null;
  // A partial history must say why: a note of blanks alone is refused. A complete one may have an
  // empty note.
  if (history !== 'complete' && !(history === 'partial' && historyNote.trim())) return null;

  const period = recordOf<LearningStatsAnswer['period']>(data.period);
  const [start, end] = [dayAfter(period.start, 0), dayAfter(period.start, TREND_DAYS - 1)];
  // Some engines roll a day such as 02-30 over into March. The result then differs from the text
  // that was sent, and this comparison refuses it.
  if (!start || period.start !== start || period.end !== end) return null;

  if (!Array.isArray(data.trend) || data.trend.length !== TREND_DAYS || !Array.isArray(data.details)) {
    return null;
  }
  const trend = data.trend.map((point, at) => readTrendDay(point, dayAfter(start, at)));
  const details = data.details.map(readDetail);
  // One bad entry refuses everything. These checks also narrow both arrays to entries without
  // `null`, as the result type demands.
  if (!trend.every((day) => day !== null) || !details.every((detail) => detail !== null)) return null;

  return {
    learnedWords,
    reviewWords,
    streakDays,
    historyIncomplete: history === 'partial',
    missingHistoryWords,
    historyNote,
    period: { start, end },
    trend,
    details,
    detailNote: typeof detailNote === 'string' ? detailNote : '',
  };
}

export const readLearningStats = async (): Promise<LearningStats | null> =>
  normalizeLearningStats(await learningApi.stats({}, { silent: true }));

/**
 * While no statistics are there, the label is the one for a complete history.
 */
export const learnedLabel = (stats: LearningStats | null): string =>
  stats?.historyIncomplete ? '已核实学习' : '累计学习';
