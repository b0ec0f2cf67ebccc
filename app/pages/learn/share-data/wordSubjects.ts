/*
 * Makes the posters of learning progress, of a finished round and of the wrong words. Each subject
 * pairs a `read` for the current figures with placeholders from the same function called with
 * `null`, so labels and order stay alike while values are missing. Learning statistics and wrong
 * words come through requests, a round from the phone's storage. Where the source has nothing to
 * give, `read` answers `null` and the subject's refusal applies.
 */
import type { WrongWordList } from '../../../../contract/vocabulary/workbook';
import { platform } from '../../../../platform/current';
import type { PageQuery } from '../../../../platform/platform';
import { type WrongBookPage, wrongBookApi } from '../../../api/wrongBookApi';
import { type LearningRoundSummary, readRoundSummary, roundModeLabels } from '../../../utils/learning/roundSummary';
import { type FieldsOf, nonNegativeSafeInt } from '../../../utils/records/fields';
import type { Figure } from '../../../utils/statistics/figures';
import { learnedLabel, type LearningStats, readLearningStats } from '../../../utils/statistics/learningStats';
import { type PosterFigures, type ShareSubject, vocabularySubject } from './subject';

/**
 * Without statistics the values are undefined, not 0, so that nothing looks like a real count. The
 * trend is then left out altogether.
 */
const learnFigures = (stats: LearningStats | null): PosterFigures => ({
  kind: 'learn',
  cells: [
    { label: `${learnedLabel(stats)}词汇`, value: stats?.learnedWords, unit: '词' },
    { label: '持续学习', value: stats?.streakDays, unit: '天' },
    { label: '累计复习词汇', value: stats?.reviewWords, unit: '词' },
  ],
  note: stats?.historyIncomplete ? stats.historyNote : '',
  ...(stats && { trend: { title: '学习趋势', aside: '近7天 · 每日完成学习', points: stats.trend } }),
});

export const learnSubject = (): ShareSubject => ({
  ...vocabularySubject,
  pageTitle: '分享',
  bannerLines: ['坚持学习，', '点滴进步！'],
  bannerSub: 'Varnelo APP · 一起见证成长的每一步',
  bannerEmoji: '🍃',
  // A `null` from the statistics is passed on rather than turned into a poster of placeholders.
  read: () => readLearningStats().then((stats) => stats && learnFigures(stats)),
  unknown: learnFigures(null),
  refreshText: '刷新统计中…',
  refusal: '学习统计暂不可用，请稍后重试',
  readsAtEveryShow: true,
});

/**
 * Undefined counts as `null` and gives no value. 59 becomes "59" with the unit 秒; 60 becomes
 * "1分0秒", which carries its units in the text.
 */
function duration(seconds: number | null = null): Omit<Figure, 'label'> {
  if (seconds === null) return {};
  return seconds < 60 ? { value: seconds, unit: '秒' } : { value: `${Math.floor(seconds / 60)}分${seconds % 60}秒` };
}

const roundFigures = (round: LearningRoundSummary | null): PosterFigures => ({
  kind: 'summary',
  cells: [
    { label: '本轮词量', value: round?.wordCount, unit: '词' },
    { label: '正确率', value: round?.accuracy, unit: '%' },
    { label: '学习时长', ...duration(round?.durationSec) },
    { label: round?.mode === 'speed' ? '认识词数' : '正确词数', value: round?.correctCount, unit: '词' },
  ],
});

export function roundSubject(query: PageQuery): ShareSubject {
  // Reads storage anew at each call, so that a summary which has gone since the page opened is
  // noticed by `read` and `hasLapsed`.
  const snapshot = () => readRoundSummary(platform.storage, query['round_id']);
  // Read once, for the banner, which therefore keeps the mode even after the round has lapsed.
  const mode = snapshot()?.mode;
  return {
    ...vocabularySubject,
    pageTitle: '本轮成果分享',
    bannerLines: ['本轮学习完成', '每次努力都有收获'],
    bannerSub: `Varnelo APP · ${mode ? roundModeLabels[mode] : '本轮学习成果'}`,
    activity: '在「Varnelo APP」中完成一轮学习',
    read: async () => snapshot() && roundFigures(snapshot()),
    unknown: roundFigures(null),
    refreshText: '',
    refusal: '本轮成果已失效，请返回完成页重新分享',
    readsAtEveryShow: true,
    hasLapsed: () => !snapshot(),
  };
}

function wrongWordFigures(book: WrongBookPage | null): PosterFigures {
  // No book leaves the values `null`, while a book without `stats` still gives figures where it
  // can: the total falls back to `book.total`, and the last cell counts the rows of the list
  // itself.
  const stats: FieldsOf<WrongWordList['stats']> = book?.stats ?? {};
  return {
    kind: 'summary',
    cells: [
      { label: '总错词数', value: book && nonNegativeSafeInt(stats.total ?? book.total), unit: '词' },
      { label: '今日新增', value: book && nonNegativeSafeInt(stats.today_new), unit: '词' },
      { label: '累计错误', value: book && nonNegativeSafeInt(stats.total_wrong), unit: '次' },
      { label: '当前留存', value: book?.list.length, unit: '词' },
    ],
  };
}

export const wrongWordsSubject = (query: PageQuery): ShareSubject => ({
  ...vocabularySubject,
  pageTitle: '错词统计分享',
  bannerLines: ['认真整理错词，', '每次订正都有收获！'],
  bannerSub: 'Varnelo APP · 错词只留痕，不影响首页词本',
  activity: '在「Varnelo APP」中整理错词',
  // Any other scope, or none, is refused without a request.
  read: async () =>
    query['scope'] === 'all_active_vocab'
      ? wrongWordFigures(await wrongBookApi.getAllActiveVocab({ silent: true }))
      : null,
  unknown: wrongWordFigures(null),
  refreshText: '刷新错词统计中…',
  refusal: '错词统计暂不可用，请稍后重试',
});
