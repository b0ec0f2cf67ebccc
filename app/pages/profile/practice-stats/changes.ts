/*
 * Prepares figures for the practice statistics: how answers, accuracy and time changed, each with
 * a verdict, and chart labels thinned out to fit.
 */
import type { PracticeStats } from '../../../../contract/exam/results';
import { labelledPoints } from '../../../components/charts/linePlot';
import type { FieldsOf } from '../../../utils/records/fields';
import { finite } from '../../../utils/records/numbers';

interface Change {
  name: string;
  text: string;
  verdict: 'good' | 'bad' | 'flat';
}

/**
 * `better` is the direction that counts as progress. With -1, a change of -5 reads '-5%' and gives
 * 5 > 0, so it is good. No value at all shows a dash, while a true zero shows '0%'.
 */
function changeOf(name: string, value: unknown, unit: string, better: 1 | -1 = 1): Change {
  if (value === null || value === undefined) return { name, text: '—', verdict: 'flat' };
  const change = finite(value);
  const text = `${change > 0 ? '+' : ''}${change}${unit}`;
  if (change === 0) return { name, text, verdict: 'flat' };
  return { name, text, verdict: change * better > 0 ? 'good' : 'bad' };
}

/** Against the period before. Less time is better. */
export const changesOf = (compare: FieldsOf<PracticeStats['compare']>): Change[] => [
  changeOf('答题', compare.answer_pct, '%'),
  changeOf('正确率', compare.accuracy_pp, 'pp'),
  changeOf('用时', compare.cost_pct, '%', -1),
];

/** Of more than eight, some that lie evenly; the others are empty. */
export function thinnedLabels(labels: readonly string[]): string[] {
  if (labels.length <= 8) return [...labels];
  const named = new Set(labelledPoints(labels.length));
  // Empty texts keep the array's length, so each label stays at the position of its point.
  return labels.map((label, at) => (named.has(at) ? label : ''));
}
