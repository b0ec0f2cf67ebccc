import { type Fields, isRecord, recordOf } from '../../records/fields';
import { wholePart } from '../../records/numbers';
import { positiveId } from '../../records/positiveId';

const DEFAULT_GOAL = 20;

/** How many unlearned words count as today's. */
export function todayTrainingGoal(plan: unknown): number {
  if (!isRecord(plan)) return 0;
  return (
    wholePart(plan['new_learn_goal'] ?? plan['new_total']) ||
    wholePart(plan['new_learn'] || plan['need_review']) ||
    DEFAULT_GOAL
  );
}

/** What the learner has taken off today's list. */
export function todayExcludedEntryIds(dashboard: Fields): number[] {
  const ids = recordOf(dashboard['today_selection'])['excluded_entry_ids'];
  return Array.isArray(ids) ? ids.map(positiveId).filter(Boolean) : [];
}

/** An exclusion never empties the list. */
export function withoutExcludedEntries<Word extends { id: number }>(words: Word[], ids: readonly number[]): Word[] {
  const rest = words.filter(({ id }) => !ids.includes(id));
  return rest.length > 0 ? rest : words;
}
