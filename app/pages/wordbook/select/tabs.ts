/*
 * Defines the picker's tabs, their order and their titles, from which the key type and the per-tab
 * records follow.
 */
import { workbookCategories, type WorkbookCategory } from '../../../../contract/vocabulary/workbook';

export const catalogTabKeys = ['all', ...workbookCategories] as const;

export const tabKeys = ['learned', 'favorite', 'mine', ...catalogTabKeys] as const;

export type TabKey = (typeof tabKeys)[number];

export const categoryNames = {
  jlpt: 'JLPT',
  gaokao: '高考',
  kaoyan: '考研',
  gaopin: '高频',
  scene: '场景',
} as const satisfies Record<WorkbookCategory, string>;

/**
 * `scene` must come after the spread, so that the longer title replaces the short category name.
 */
const tabTitles = {
  learned: '已学词本',
  favorite: '我的收藏',
  mine: '自建词本',
  all: '全部',
  ...categoryNames,
  scene: '场景词本',
} as const satisfies Record<TabKey, string>;

export const tabs = tabKeys.map((key) => ({ key, title: tabTitles[key] }));

/**
 * Own keys only, so an inherited name such as 'toString' is no category.
 */
export const isCategory = (key: string): key is WorkbookCategory => Object.hasOwn(categoryNames, key);

/** Without a search term, the joined and the collected books show their first page only. */
export const isPaged = (tab: TabKey): boolean => tab !== 'learned' && tab !== 'favorite';

/**
 * `make` runs once per tab, so no two tabs share a mutable object.
 */
export const forEachTab = <Value>(make: () => Value): Record<TabKey, Value> =>
  Object.fromEntries(tabKeys.map((tab) => [tab, make()])) as Record<TabKey, Value>;
