/*
 * Reads exam practice statistics from the server and turns them into figures for a page.
 * `readPracticeSummary` converts the answer field by field instead of refusing it for one wrong
 * field, and gives `null` only when there is no record at all. `practiceFigures` accepts that
 * `null` too, and then gives the same four figures without values.
 */
import type { PracticeStats } from '../../../contract/exam/results';
import { practiceApi } from '../../api/practiceApi';
import { type FieldsOf, isRecord, recordOf, recordsOf, textIn } from '../records/fields';
import { nonNegative } from '../records/numbers';
import type { Figure } from './figures';
import { decimalText, withinPercent } from './numbers';

/** Exam practice over a range of time, of all families of exams. */
export interface PracticeSummary {
  answerTotal: number;
  /** Percent; `null` while no answer is judged. */
  accuracy: number | null;
  /**
   * Like the other counts here, passed through `nonNegative` when it is read.
   */
  studyDays: number;
  wrongBookCount: number;
  trend: { label: string; value: number }[];
  /**
   * Read from the answer only when it sets `type_stats_supported` to exactly 1.
   */
  typeStats: { key: string; label: string; accuracy: number; count: number }[];
  /** Against the period before; `null` where there is none. */
  compare: FieldsOf<PracticeStats['compare']> | null;
}

export async function readPracticeSummary(range: string): Promise<PracticeSummary | null> {
  const { data } = await practiceApi.stats({ range });
  if (!isRecord<PracticeStats>(data)) return null;
  // Read as a record first, so that `has_prev` can be looked up below; without a truthy `has_prev`
  // the comparison is dropped whole.
  const compare = recordOf<PracticeStats['compare']>(data.compare);
  return {
    answerTotal: nonNegative(data.answer_total),
    accuracy: data.avg_accuracy === null ? null : withinPercent(data.avg_accuracy),
    studyDays: nonNegative(data.study_days),
    wrongBookCount: nonNegative(data.wrong_book_count),
    trend: recordsOf<PracticeStats['trend'][number]>(data.trend).map((point) => ({
      label: textIn(point, 'date'),
      value: nonNegative(point.count),
    })),
    typeStats: recordsOf<PracticeStats['type_stats'][number]>(data.type_stats_supported === 1 && data.type_stats).map(
      (type) => ({
        key: textIn(type, 'key'),
        label: textIn(type, 'label'),
        accuracy: withinPercent(type.accuracy),
        count: nonNegative(type.count),
      }),
    ),
    compare: compare.has_prev ? compare : null,
  };
}

export function practiceFigures(summary: PracticeSummary | null): Figure[] {
  // A missing summary and an accuracy not yet judged both end as `null`, so neither is shown as 0.
  // A known one is written with at most one decimal: 80 as "80", 66.666 as "66.7".
  const accuracy = summary?.accuracy ?? null;
  return [
    { label: '答题总数', value: summary?.answerTotal, unit: '题', picture: 'practice-count' },
    {
      label: '正确率',
      value: accuracy === null ? null : decimalText(accuracy),
      unit: '%',
      picture: 'practice-accuracy',
    },
    { label: '学习天数', value: summary?.studyDays, unit: '天', picture: 'practice-days' },
    { label: '错题本', value: summary?.wrongBookCount, unit: '题', picture: 'wrong-questions' },
  ];
}
