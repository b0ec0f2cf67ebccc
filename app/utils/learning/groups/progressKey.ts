import type { EntryOrder } from '../../../../contract/vocabulary/learning';
import type { FieldsOf } from '../../records/fields';
import type { LearningIdentity } from '../learningIdentity';
import { learningKeys } from '../storageKeys';

/** What tells one round of cards from another. */
interface RoundScope {
  account: string;
  workbookId: string | number;
  restartGeneration: number;
  source: string;
  chapter: string;
  /** As the page names it. */
  order: string;
  selectedIds: readonly number[];
  /** 0 in a round that is no task. */
  taskId: number;
}

/** What the record of such a round says of its groups, for those who plan ahead of the page. */
export interface PracticedPlace {
  restartGeneration: number;
  /** The last word that was practised, by its place and by its id. */
  practicedThrough: number;
  practicedEntryId: number;
  entryOrderIds: number[];
}

export type PlaceFields = FieldsOf<PracticedPlace>;

function hashOf(text: string): number {
  let hash = 0;
  for (let at = 0; at < text.length; at += 1) hash = (Math.imul(31, hash) + text.charCodeAt(at)) >>> 0;
  return hash;
}

/** Empty without an account. */
export function progressStorageKey(scope: RoundScope): string {
  const prefix = learningKeys.progressPrefix(scope.account, scope.workbookId);
  const parts = [scope.workbookId || 'current', scope.source, scope.chapter, scope.order, scope.selectedIds.join()];
  if (scope.taskId) parts.push('task', scope.taskId);
  return prefix && `${prefix}g${scope.restartGeneration}_${hashOf(parts.join('|'))}`;
}

/** The page calls the book's own order "workbook". */
export const orderOnPage = (order: string): string => (order === 'normal' ? 'workbook' : order);

/** Where the page keeps its progress in a daily task: for those who plan ahead of it. */
export const classicProgressKey = (identity: LearningIdentity, task: { task_id: number }, order: EntryOrder): string =>
  progressStorageKey({
    ...identity,
    source: 'workbook',
    chapter: '',
    order: orderOnPage(order),
    selectedIds: [],
    taskId: task.task_id,
  });
