/*
 * Checks the figures and session rows of the statistics page without opening it. One sound answer
 * from the server serves as the base, and each refusal case changes it just enough to make it
 * contradict itself.
 */
import { expect, it } from 'vitest';
import { readHistoryRow } from '../../../utils/exam/results/historyRow';
import { recentSessionOf } from './recentSession';
import { checkTypeDistribution, metricsOf } from './statsFigures';

/**
 * The counts add up: 50 + 40 are classified, and 30 more make the 120 answers, which is why the
 * set is not complete.
 */
const stats = {
  answer_total: 120,
  type_stats: [
    { label: 'JLPT - 文字词汇', count: 50, right: 40 },
    { label: '语法', count: 40, right: 30 },
  ],
  type_stats_available: 1,
  type_stats_classified_count: 90,
  type_stats_unclassified_count: 30,
  type_stats_complete: 0,
};
/**
 * The shape without classified counts. It passes only if the rows cover all answers, so 90 is
 * accepted below and 120 is refused.
 */
const older = { type_stats_available: undefined, type_stats_supported: 1 };

it('shares out the answers whose type is known', () => {
  expect(checkTypeDistribution(stats)).toMatchObject({
    segments: [{ label: '文字词汇', value: 50 }, { label: '语法' }],
    unclassifiedCount: 30,
    classifiedAccuracy: 78,
  });
  expect(checkTypeDistribution({ ...stats, ...older, answer_total: 90 })).not.toBeNull();
});

// The -10 does equal 80 - 90, but a negative count is refused all the same. An empty type next to
// a sound one spoils the whole ring.
it.each([
  { type_stats_complete: 1 },
  { type_stats_available: 0 },
  { type_stats_classified_count: 91 },
  { answer_total: 80, type_stats_unclassified_count: -10 },
  { type_stats: [{ count: 90, right: 91 }] },
  {
    type_stats: [
      { count: 90, right: 9 },
      { count: 0, right: 0 },
    ],
  },
  older,
])('draws no ring of figures that disagree: %j', (change) => {
  expect(checkTypeDistribution({ ...stats, ...change })).toBeNull();
});

it('takes less time for a good change, and fewer answers for a bad one', () => {
  // A change of 0 has no arrow and counts as good, and the missing `right_diff` gives no change at
  // all. 3,725 seconds show as one full hour.
  const compare = { has_prev: 1, answer_pct: -5, accuracy_pp: 0, cost_pct: -12 };
  expect(metricsOf({ total_cost_ms: 3_725_000, compare })).toMatchObject([
    { change: { label: '较上期', text: '↓5%', isGood: false } },
    { change: { text: '0%', isGood: true } },
    { change: null },
    { value: 1, unit: '小时', change: { text: '↓12%', isGood: true } },
  ]);
});

// Accuracy is 6 of 8 in the first row, but 6 of 40 in the last, where the unanswered questions
// count as well.
it.each([
  [{ exam_type: 'mock', used_sec: 3660, answered_q: 8, right_q: 6 }, '模拟训练', 75, '1 时 1 分'],
  [{ mode: 'free', exam_type: 'N2听力', used_sec: 7200 }, 'N2听力 听力专项', 0, '2 小时'],
  [{ paper_title: '某卷', total_q: 40, answered_q: 10, right_q: 6 }, '某卷', 15, '—'],
])('lists the session %j', (row, name, accuracy, used) => {
  expect(recentSessionOf(readHistoryRow(row, 0))).toMatchObject({
    name,
    accuracy,
    times: expect.stringContaining(`用时 ${used}`),
  });
});
