import type { TrendPoint } from '../../../components/charts/trendCharts';
import type { ShareScene } from '../../../utils/share/shareConfig';
import type { Figure } from '../../../utils/statistics/figures';

/** The middle of a poster, which differs from one kind to the next. */
export type PosterFigures =
  | { kind: 'learn'; cells: Figure[]; /** Of a history with gaps. */ note: string; trend?: Trend }
  | { kind: 'summary'; cells: Figure[]; trend?: Trend }
  | RankingFigures;

export interface RankingFigures {
  kind: 'ranking';
  /** "No." stands before it where it is a place. */
  rankLabel: string;
  isRanked: boolean;
  periodLabel: string;
  /** Such as "首学词条数 120". */
  score: string;
  /** Such as "周榜 · 背词榜". */
  board: string;
  invitation: string;
  beatText: string;
}

export interface Trend {
  title: string;
  aside: string;
  points: TrendPoint[];
}

/** What a poster is about. The page's address chooses it and its scope, and never gives a figure. */
export interface ShareSubject {
  pageTitle: string;
  bannerLines: readonly [string, string];
  bannerSub: string;
  /** Behind that line, on the screen only. */
  bannerEmoji?: string;
  /** Below the learner's name. */
  activity: string;
  bookIcon: string;
  scene: ShareScene;
  /** The figures of now; `null`, or a failure, when they cannot be had. */
  read(): Promise<PosterFigures | null>;
  /** Stands in their place until then. */
  unknown: PosterFigures;
  /** Shown while they are read anew for a picture. */
  refreshText: string;
  /** Said when there is no picture for want of them. */
  refusal: string;
  /** The others are read once for a login, and before every picture. */
  readsAtEveryShow?: boolean;
  /** Of figures that lie in memory only: whether they are gone. */
  hasLapsed?(): boolean;
}

export const FOOTER_TITLE = '搜索「Varnelo APP」一起学习！';
export const FOOTER_TEXT = '在不懈的坚持中，遇见更好的自己';
export const MASCOT = '/static/mascot/cheer.png';

/** What most subjects have in common. */
export const vocabularySubject = {
  activity: '在「Varnelo APP」中坚持学习',
  bookIcon: '/static/frontend7-icons/training-workbook.png',
  scene: 'learn',
} as const;
