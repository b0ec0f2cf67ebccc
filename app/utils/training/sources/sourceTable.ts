/**
 * Describes how each source of training words is shown, and derives the source keys from that one
 * table. WordSources makes a pool for each key of the table, but loads only those in
 * trainingSourceKeys together.
 */
export interface TrainingSource {
  label: string;
  desc: string;
  icon: string;
  /** Shown in the place of the icon. */
  picture?: string;
  color: string;
  tile: string;
}

/**
 * The check against TrainingSource keeps the literal keys, from which SourceKey is taken; a plain
 * Record annotation would widen them to string.
 */
export const trainingSources = {
  today: {
    label: '今日应背',
    desc: '今日学习计划内的单词，优先巩固',
    icon: 'book-open',
    color: '#16a34a',
    tile: '#f0fdf4',
  },
  review: { label: '待复习', desc: '需要复习的词汇，优先巩固', icon: 'rotate', color: '#8b5cf6', tile: '#f5f3ff' },
  book: {
    label: '词本',
    desc: '选择一个词本中的单词进行练习',
    icon: 'book',
    color: '#16a34a',
    tile: '#f0fdf4',
    picture: '/static/frontend7-icons/training-workbook.png',
  },
  collect: { label: '收藏夹', desc: '练习你收藏的单词，加深印象', icon: 'star', color: '#f59e0b', tile: '#fffbeb' },
  wrong: { label: '错词本', desc: '集中攻克易错单词，查漏补缺', icon: 'xmark', color: '#ef4444', tile: '#fef2f2' },
  history: {
    label: '历史记录',
    desc: '最近查询过的单词，温故而知新',
    icon: 'clock',
    color: '#3b82f6',
    tile: '#eff6ff',
  },
} as const satisfies Record<string, TrainingSource>;

export type SourceKey = keyof typeof trainingSources;

/**
 * Object.keys is typed as string[], hence the cast; the order is that of the table.
 */
export const allSourceKeys = Object.keys(trainingSources) as SourceKey[];

/** Those that are loaded together. The words that are due are read anew whenever the page shows. */
export const trainingSourceKeys = ['today', 'book', 'collect', 'wrong', 'history'] as const satisfies SourceKey[];
