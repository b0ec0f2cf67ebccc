/*
 * Turns the server's book records into the rows that the picker shows, merges and searches.
 * `rowsFor` serves the tabs and `recommendationRow` the recommendations; both build on `bookRow`,
 * which picks texts, counts and colours with fallbacks for missing fields. `mergeBooks` then joins
 * pages by id, and `filterBooks` searches the finished rows, so a search sees the displayed texts
 * and not the raw record.
 */
import { percentOf } from '../../../../contract/arithmetic';
import type { WorkbookRow } from '../../../../contract/vocabulary/workbook';
import { resolveWorkbookCover } from '../../../utils/learning/workbookCover';
import { countOf } from '../../../utils/records/numbers';
import { recordOf, textIn, wordIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { grouped } from '../../../utils/text/grouped';
import { isUserMade } from '../../../utils/wordbook/bookFacts';
import type { BookFields } from '../../../utils/wordbook/dashboardBook';
import { catalogTabKeys, categoryNames, isCategory, type TabKey } from './tabs';

/** A book in one of the picker's lists. */
export interface PickerBookRow {
  /**
   * Identifies the row when pages are merged; an arriving row with a falsy id is left out there.
   */
  id: number;
  name: string;
  level: string;
  cover: string;
  gradient: string;
  isUserCreated: boolean;
  learned: number;
  /** Per cent. */
  progress: number;
  categoryLabel: string;
  /** Passed on to the book's page; collected books only. */
  source: string;
  /** The size of the book. It is not shown, but a search finds it. */
  count: string;
  /** Whom the book suits; recommended books only. */
  suit: string;
}

const gradients = [
  ['#34c98b', '#0b8d58'],
  ['#2dc4b0', '#0f766e'],
  ['#7cc242', '#3f8212'],
  ['#22b573', '#065f46'],
  ['#3ec5a0', '#0e7490'],
  ['#4cc764', '#15803d'],
].map(([from, to]) => `linear-gradient(150deg, ${from}, ${to})`);

const levelNames: ReadonlyMap<string, string> = new Map([
  ['gaokao', '高考日语'],
  ['zijian', '高考日语'],
  ['kaoyan', '考研日语'],
  ['gaopin', '高频词汇'],
]);

/** By level, for a book without a description. */
const suitTexts: ReadonlyMap<string, string> = new Map([
  ['N5', '零基础入门'],
  ['N4', '具备N5基础'],
  ['N3', '进阶提升'],
  ['N2', '高级冲刺'],
  ['N1', '能力突破'],
]);

const categoryOf = (item: BookFields): string => wordIn(item, 'category_primary').toLowerCase();

/**
 * The open category tab wins over the book's own category; otherwise the first word of that
 * category decides, so 'gaokao, scene' gives 高考日语. Without a named level, a bare '3' or 'n3'
 * becomes 'N3', while longer texts stay as they are.
 */
function levelText(item: BookFields, tab?: TabKey): string {
  const key = tab && isCategory(tab) ? tab : (categoryOf(item).split(/[\s,，|/]+/)[0] ?? '');
  if (key === 'scene') return wordIn(item, 'category_secondary') || '场景词本';
  return (
    levelNames.get(key) ?? wordIn(item, 'level_min', 'level_max', 'category_secondary').replace(/^n?([1-5])$/i, 'N$1')
  );
}

/**
 * `shade` may exceed the number of gradients, as it wraps round. The learner's own total goes
 * before the book's, and a total of 0 falls through to the next source. `categoryLabel` needs the
 * whole category to be a known key and otherwise takes the label of `gaokao`. Learned rows have an
 * empty `count`, so a search by size does not find them.
 */
function bookRow(item: BookFields, shade: number, tab?: TabKey): PickerBookRow {
  const state = recordOf<WorkbookRow['user_state']>(item.user_state);
  const name = textIn(item, 'custom_title', 'title');
  const total = countOf(state.total) || countOf(item.item_total) || 0;
  const learned = countOf(state.progress) ?? 0;
  const category = categoryOf(item);
  const ownCover = textIn(item, 'cover_image_full', 'cover_image');
  return {
    id: positiveId(item.workbook_id) || positiveId(item.id),
    name,
    level: tab === 'mine' ? '' : levelText(item, tab),
    cover: resolveWorkbookCover(name, ownCover, textIn(item, 'level_min', 'level_max', 'category_secondary')),
    gradient: gradients[shade % gradients.length]!,
    isUserCreated: isUserMade(item),
    learned,
    progress: percentOf(learned, total),
    categoryLabel: categoryNames[isCategory(category) ? category : 'gaokao'],
    source: tab === 'favorite' ? textIn(item, 'source') : '',
    count: tab === 'learned' ? '' : `${grouped(total)}${tab && tab !== 'favorite' ? '' : ' '}词`,
    suit: '',
  };
}

/**
 * A tab is in at most one of the two lists and the other lookup gives -1, so the larger result is
 * its position. For 'mine' that is 2: the first row takes the third gradient, and the fifth wraps
 * round to the first, as (2 + 4) % 6 = 0.
 */
export function rowsFor(tab: TabKey, items: BookFields[]): PickerBookRow[] {
  // Each tab begins with another gradient.
  const firstShade = Math.max(
    ['learned', 'favorite', 'mine'].indexOf(tab),
    catalogTabKeys.findIndex((key) => key === tab),
  );
  return (tab === 'mine' ? items.filter(isUserMade) : items).map((item, at) => bookRow(item, firstShade + at, tab));
}

/**
 * Built without a tab, so the level comes from the book's own category. The description is
 * preferred for `suit`; without one, a `level_min` of 'n3' gives 进阶提升, and an unlisted level the
 * general text.
 */
export const recommendationRow = (item: BookFields, at: number): PickerBookRow => ({
  ...bookRow(item, at),
  suit:
    wordIn(item, 'description') || (suitTexts.get(textIn(item, 'level_min').toUpperCase()) ?? '日常交流 / 备考通用'),
});

/** Books that are made while somebody reads on push others onto the next page: each is listed once. */
export function mergeBooks(shown: PickerBookRow[], arrived: PickerBookRow[]): PickerBookRow[] {
  // A Map keeps the order of insertion, so shown rows hold their places and win over arriving
  // copies: ids 7, 8 and then 8, 9 give 7, 8, 9. An empty `shown` removes duplicates within
  // `arrived`.
  const rows = new Map(shown.map((row) => [row.id, row]));
  for (const row of arrived) if (row.id && !rows.has(row.id)) rows.set(row.id, row);
  return [...rows.values()];
}

/** `term` is in lower case. */
export const filterBooks = (rows: PickerBookRow[], term: string): PickerBookRow[] =>
  rows.filter(({ name, level, count, suit }) =>
    [name, level, count, suit].some((text) => text.toLowerCase().includes(term)),
  );
