/*
 * Describes the posters for practice statistics and for wrong questions, each as fixed texts with
 * a `read` that fetches its figures. Both build their cells with a function that also takes null,
 * so the `unknown` figures have the same layout as the real ones. An address with an unknown range
 * or tab is answered with null and no request, while an incomplete reply about wrong questions
 * throws.
 */
import type { WrongQuestionList } from '../../../../contract/exam/results';
import type { PageQuery } from '../../../../platform/platform';
import { wrongBookApi } from '../../../api/wrongBookApi';
import type { TrendPoint } from '../../../components/charts/trendCharts';
import { type FieldsOf, wordIn } from '../../../utils/records/fields';
import { practiceFigures, type PracticeSummary, readPracticeSummary } from '../../../utils/statistics/practiceStats';
import { decodeText } from '../../../utils/text/decodeText';
import { type PosterFigures, type ShareSubject, vocabularySubject } from './subject';

/**
 * The first entry also serves an address whose range is unknown, so 'all' has to stay in front.
 */
const ranges = [
  { range: 'all', label: '总览', span: '累计' },
  { range: 'week', label: '最近一周', span: '近7天' },
  { range: 'month', label: '最近一个月', span: '近30天' },
  { range: 'halfyear', label: '最近半年', span: '近半年' },
  { range: 'year', label: '最近一年', span: '近365天' },
] as const;

const POSTER_POINTS = 7;

/** Neighbours are added up until they fit a poster; each sum bears the label of its last. */
export function compactPracticeTrend(trend: readonly TrendPoint[]): TrendPoint[] {
  // 30 points give a size of 5 and so 6 sums; 8 points give a size of 2 and 4 sums. An empty trend
  // is given size 1, which avoids dividing by 0 and yields an empty list.
  const size = Math.max(1, Math.ceil(trend.length / POSTER_POINTS));
  return Array.from({ length: Math.ceil(trend.length / size) }, (_, at) => {
    // The last bucket may be shorter than the others but is never empty, so its last point is
    // there to lend the label.
    const bucket = trend.slice(at * size, (at + 1) * size);
    return { label: bucket.at(-1)!.label, value: bucket.reduce((sum, { value }) => sum + value, 0) };
  });
}

export function practiceSubject(query: PageQuery): ShareSubject {
  const { range, label, span } = ranges.find((known) => known.range === query['range']) ?? ranges[0];
  const figuresOf = (summary: PracticeSummary | null): PosterFigures => ({
    kind: 'summary',
    cells: practiceFigures(summary),
    trend: { title: '做题趋势', aside: `${span} · 题数`, points: compactPracticeTrend(summary?.trend ?? []) },
  });
  return {
    pageTitle: '做题统计分享',
    bannerLines: [`${label}做题总结，`, '进步看得见！'],
    bannerSub: 'Varnelo APP · 记录每一次认真作答',
    activity: '在「Varnelo APP」中认真做题',
    bookIcon: '/static/frontend7-icons/practice-count.png',
    scene: 'practice',
    async read() {
      // A range that was not recognised, or not given, borrows the texts of 'all' but reads
      // nothing, so totals are not passed off as the figures that were asked for.
      const summary = range === query['range'] ? await readPracticeSummary(range) : null;
      return summary && figuresOf(summary);
    },
    unknown: figuresOf(null),
    refreshText: '刷新统计中…',
    refusal: '做题统计暂不可用，请稍后重试',
  };
}

type StatsFields = FieldsOf<WrongQuestionList['stats']>;

/**
 * `most` is the upper bound of a cell: a rate is held to 100, while Infinity leaves the counts as
 * they are.
 */
const examWrongCells = [
  { field: 'total', label: '错题总数', unit: '题', most: Infinity },
  { field: 'total_wrong_count', label: '累计错误次数', unit: '次', most: Infinity },
  { field: 'new_last_7_days', label: '近 7 天新增错题', unit: '题', most: Infinity },
  { field: 'accuracy', label: '当前正确率', unit: '%', most: 100 },
] as const;

/** A missing figure is no 0: it spoils them all. */
function requireNumber(stats: StatsFields, field: keyof StatsFields): number {
  // '87.5%' is read as 87.5. Empty text is tested by itself, because Number('') is 0 and would
  // pass for a real figure.
  const text = wordIn(stats, field).replace('%', '');
  if (!text || !Number.isFinite(Number(text))) throw new Error('错题统计字段不完整，请稍后重试');
  return Math.max(0, Number(text));
}

/**
 * Null stats go through as null values, which are shown as unknown. With stats present, each cell
 * must have its number, or the whole set throws.
 */
const examWrongFigures = (stats: StatsFields | null): PosterFigures => ({
  kind: 'summary',
  cells: examWrongCells.map(({ field, most, ...cell }) => ({
    ...cell,
    value: stats && Math.min(most, requireNumber(stats, field)),
  })),
});

export const examWrongSubject = ({ tab, year = '', set = '', qtype = '' }: PageQuery): ShareSubject => ({
  pageTitle: '错题统计分享',
  bannerLines: ['直面错题，', '复盘让进步更扎实！'],
  bannerSub: 'Varnelo APP · 错题按当前筛选，正确率为全部客观作答',
  activity: '在「Varnelo APP」中复盘错题',
  bookIcon: vocabularySubject.bookIcon,
  scene: 'practice',
  async read() {
    // Any other tab ends here, before a request is made.
    if (tab !== 'section' && tab !== 'special') return null;
    // The tab needs no decoding, as it has just been matched against two plain words; the other
    // filters come from the address as they are.
    const filter = { tab, year: decodeText(year), set: decodeText(set), type: decodeText(qtype) };
    return examWrongFigures((await wrongBookApi.getAllQuestionList(filter, { silent: true })).stats);
  },
  unknown: examWrongFigures(null),
  refreshText: '刷新错题统计中…',
  refusal: '错题统计暂不可用，请稍后重试',
});
