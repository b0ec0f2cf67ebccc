/*
 * Turns the server's list of papers into groups by year, and narrows such groups by what a user
 * typed. `groupPapers` makes uniform items from either form of answer, and `filterPaperGroups`
 * then works on those items alone. What was typed has to pass through `tidyPaperFilter` first,
 * because the year is later compared as an exact text. No state is kept, and the groups handed in
 * are not changed.
 */
import { clamp } from '../../../../contract/arithmetic';
import type { PaperRow } from '../../../../contract/exam/results';
import { recordsOf, textIn } from '../../records/fields';
import { firstNumber } from '../questions/itemFields';
import {
  matchesKeyword,
  type PaperFields,
  paperIdOf,
  type PaperListAnswer,
  papersOfGroup,
  type YearGroup,
} from './fetchPapers';

export interface PaperItem {
  id: string;
  name: string;
  /** "completed", "incomplete" or empty. */
  completion: string;
  difficulty: number;
  /** `false` for a paper that only members may open. */
  canAccess: boolean;
}

export interface PaperGroup {
  year: string;
  list: PaperItem[];
}

/** Empty texts and the difficulty 0 stand for any. */
export interface PaperFilter {
  keyword: string;
  year: string;
  month: string;
  difficulty: number;
}

export const statusTabs = [
  { key: 'all', title: '全部', empty: '' },
  { key: 'completed', title: '已完成', empty: '暂无已完成试卷' },
  { key: 'incomplete', title: '未完成', empty: '暂无未完成试卷' },
] as const;

export const noPaperFilter = (): PaperFilter => ({ keyword: '', year: '', month: '', difficulty: 0 });

export const hasPaperFilter = (filter: PaperFilter): boolean => Object.values(filter).some(Boolean);

/** As the server's list takes it. */
export const paperFilterParams = ({ keyword, year, month, difficulty }: PaperFilter) => ({
  keyword,
  year: year || undefined,
  month: month || undefined,
  difficulty: difficulty || undefined,
});

/** What was typed, as it applies: a year or a month that cannot be one is dropped. */
export function tidyPaperFilter({ keyword, year, month, difficulty }: PaperFilter): PaperFilter {
  // `parseInt` reads the leading digits and `String` drops zeros in front: month "07" becomes "7".
  // "13" is out of range, and a text without digits gives NaN, which fails both comparisons, so
  // both become empty.
  const within = (text: string, lowest: number, highest: number): string => {
    const number = parseInt(text, 10);
    return number >= lowest && number <= highest ? String(number) : '';
  };
  return { keyword: keyword.trim(), year: within(year, 1900, 2999), month: within(month, 1, 12), difficulty };
}

/** Of a row of the server, or of one that was stored. */
export const paperItemOf = (row: PaperFields): PaperItem => ({
  id: paperIdOf(row),
  name: textIn(row, 'name', 'title'),
  completion: textIn(row, 'user_completion', 'completion'),
  difficulty: firstNumber(row.difficulty, 3),
  canAccess: Number(row.can_access ?? 1) === 1,
});

export const readPaperGroups = (groups: unknown): PaperGroup[] =>
  recordsOf<YearGroup>(groups).map((group) => ({
    year: textIn(group, 'year'),
    list: papersOfGroup(group).map(paperItemOf),
  }));

/** The server's own groups where it sends some; else by year, the newest first. */
export function groupPapers({ data }: PaperListAnswer): PaperGroup[] {
  // An array wins even when it is empty; its order is kept and `list` is not looked at.
  if (Array.isArray(data.groups)) return readPaperGroups(data.groups);
  const groups = new Map<string, PaperItem[]>();
  for (const row of recordsOf<PaperRow>(data.list)) {
    const item = paperItemOf(row);
    // The row's own year comes first, then the first four digits in a row within the name:
    // "2019年07 月" goes to "2019". A year of 0 or an empty one counts as missing.
    const year = String(row.year || /\d{4}/.exec(item.name)?.[0] || '其他');
    groups.set(year, [...(groups.get(year) ?? []), item]);
  }
  // "其他" is no number and sorts as 0, behind the real years.
  return [...groups]
    .map(([year, list]) => ({ year, list }))
    .sort((one, other) => firstNumber(other.year) - firstNumber(one.year));
}

export function filterPaperGroups(groups: PaperGroup[], filter: PaperFilter): PaperGroup[] {
  if (!hasPaperFilter(filter)) return groups;
  const { keyword, year, month, difficulty } = filter;
  // The month is the number before 月 in the name, compared as a number, so "07 月" passes for "7".
  // A name without a month gives NaN, which equals nothing, so the paper is left out once a month
  // is asked for.
  const passes = (paper: PaperItem): boolean =>
    matchesKeyword(paper.name, keyword) &&
    (!month || Number(/(\d{1,2})\s*月/.exec(paper.name)?.[1]) === Number(month)) &&
    (!difficulty || paper.difficulty === difficulty);
  return groups
    .filter((group) => !year || group.year === year)
    .map((group) => ({ ...group, list: group.list.filter(passes) }))
    .filter(({ list }) => list.length > 0);
}

export function starStr(difficulty: unknown): string {
  // Kept within 0 to 5, because `repeat` throws on a negative count: 7 gives five filled stars, a
  // missing value five empty ones.
  const filled = clamp(firstNumber(difficulty), 0, 5);
  return '★'.repeat(filled) + '☆'.repeat(5 - filled);
}
