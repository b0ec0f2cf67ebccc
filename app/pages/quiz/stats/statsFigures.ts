/*
 * Prepares the server's practice statistics for display, as four headline figures and as a ring of
 * answers by type. The figures make do with what is there and show dashes while nothing is loaded.
 * The ring is stricter: its rows are checked one by one, then against the totals, and a single
 * contradiction drops it whole.
 */
import { percentOf } from '../../../../contract/arithmetic';
import type { PracticeStats } from '../../../../contract/exam/results';
import { chartColor } from '../../../components/charts/chartPalette';
import { firstNumber } from '../../../utils/exam/questions/itemFields';
import { countOf } from '../../../utils/records/numbers';
import { type FieldsOf, isAbsent, listOf, recordOf, textIn } from '../../../utils/records/fields';

export interface Metric {
  label: string;
  value: number | string;
  unit: string;
  /** Against the period before. */
  change: { label: string; text: string; isGood: boolean } | null;
}

/**
 * Gives the largest unit only and cuts off the rest: 3,725 seconds are 1 hour. Rounding to seconds
 * comes first, so 59,600 ms already count as a minute.
 */
function durationParts(costMs: number): [number, string] {
  const seconds = Math.round(costMs / 1000);
  if (seconds >= 3600) return [Math.floor(seconds / 3600), '小时'];
  return seconds >= 60 ? [Math.floor(seconds / 60), '分钟'] : [seconds, '秒'];
}

/** `stats` is `null` while there are none. */
export function metricsOf(stats: FieldsOf<PracticeStats> | null): Metric[] {
  const figure = (name: keyof PracticeStats): number => firstNumber(stats?.[name]);
  const compare = recordOf<PracticeStats['compare']>(stats?.compare);
  // `goodSign` is -1 where less is better, as with time: -12 times -1 is positive, hence good.
  const changeOf = (name: keyof PracticeStats['compare'], unit: string, goodSign = 1): Metric['change'] => {
    // A figure the server left out has no change, which is not the same as a change of 0.
    if (!firstNumber(compare.has_prev) || isAbsent(compare[name])) return null;
    const amount = firstNumber(compare[name]);
    // The sign -1, 0 or 1 is shifted to the index 0, 1 or 2, so no change gets no arrow.
    const arrow = ['↓', '', '↑'][Math.sign(amount) + 1];
    return {
      label: textIn(compare, 'label') || '较上期',
      text: `${arrow}${Math.abs(amount)}${unit}`,
      isGood: amount * goodSign >= 0,
    };
  };
  const [duration, durationUnit] = durationParts(figure('total_cost_ms'));
  // Nothing is judged before a paper is handed in.
  const accuracy = stats?.avg_accuracy === null ? '--' : Math.round(figure('avg_accuracy'));
  const metrics = [
    { label: '做题总数', value: figure('answer_total'), unit: '题', change: changeOf('answer_pct', '%') },
    { label: '已答正确率', value: accuracy, unit: '%', change: changeOf('accuracy_pp', '%') },
    { label: '正确数', value: figure('right_total'), unit: '题', change: changeOf('right_diff', '') },
    { label: '用时', value: duration, unit: durationUnit, change: changeOf('cost_pct', '%', -1) },
  ];
  // Labels and units stay in place while there is nothing to show; only the values become dashes.
  return stats ? metrics : metrics.map((metric) => ({ ...metric, value: '--' }));
}

/**
 * The two counts add up to the answer total, and the segment values to `classifiedCount`.
 */
export interface TypeDistribution {
  segments: { label: string; value: number; color: string; accuracy: number }[];
  classifiedCount: number;
  unclassifiedCount: number;
  classifiedAccuracy: number;
}

type TypeStats = PracticeStats['type_stats'][number];

/** `null` where the server offers none, or one that does not agree with its own totals. */
export function checkTypeDistribution(stats: FieldsOf<PracticeStats>): TypeDistribution | null {
  const rows = listOf(stats.type_stats).map(recordOf<TypeStats>);
  // Demands a count above zero and no more right answers than that. A zero or unreadable count
  // turns into -1 and an unreadable `right` into Infinity, so either way the comparison fails.
  const isSound = (row: FieldsOf<TypeStats>) => (countOf(row.count) || -1) >= (countOf(row.right) ?? Infinity);
  // The second flag is read only where the first is missing; a first flag of 0 is final.
  const isOffered = Number(stats.type_stats_available ?? stats.type_stats_supported) === 1;
  if (!isOffered || rows.length === 0 || !rows.every(isSound)) return null;

  const sumOf = (name: 'count' | 'right') => rows.reduce((sum, row) => sum + Number(row[name]), 0);
  const classifiedCount = sumOf('count');
  // Worked out here and then held against the server's own number: 120 answers less 90 classified
  // leave 30.
  const unclassifiedCount = firstNumber(stats.answer_total) - classifiedCount;
  // Without the newer flag there are no counts to compare, so the rows must cover every answer.
  // With it both counts must match, and "complete" must be claimed exactly when nothing is left
  // over.
  const agrees = isAbsent(stats.type_stats_available)
    ? unclassifiedCount === 0
    : countOf(stats.type_stats_classified_count) === classifiedCount &&
      countOf(stats.type_stats_unclassified_count) === unclassifiedCount &&
      (Number(stats.type_stats_complete) === 1) === (unclassifiedCount === 0);
  if (!agrees) return null;

  // The family prefix goes, so "JLPT - 文字词汇" reads "文字词汇". Colours follow the order of the rows.
  const segments = rows.map((row, index) => ({
    label: textIn(row, 'label').replace(/^(?:JLPT|高考日语|考研日语)\s*-\s*/, ''),
    value: Number(row.count),
    color: chartColor(index),
    accuracy: firstNumber(row.accuracy),
  }));
  // Taken from the sums, so large types weigh more: 40 + 30 right of 90 is 78%.
  return {
    segments,
    classifiedCount,
    unclassifiedCount,
    classifiedAccuracy: percentOf(sumOf('right'), classifiedCount),
  };
}
