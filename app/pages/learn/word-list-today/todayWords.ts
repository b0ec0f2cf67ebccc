import { requireListResponse } from '../../../api/request/loadError';
import { workbookApi } from '../../../api/workbookApi';
import { type Fields, recordOf, recordsOf } from '../../../utils/records/fields';
import { wholePart } from '../../../utils/records/numbers';
import { todayExcludedEntryIds, withoutExcludedEntries } from '../../../utils/training/sources/todayRules';
import { type CardWord, toCardWord } from '../../../utils/training/trainingWord';

export interface TodayListWord extends CardWord {
  learned: boolean;
}

const DEFAULT_GOAL = 30;
const MOST_WORDS = 50;
const WELL_KNOWN = 3;

function toTodayWord(row: Fields): TodayListWord {
  const word = toCardWord(row);
  return { ...word, learned: word.fam >= WELL_KNOWN || recordOf(row['user_entry_state'])['mark_type'] === 'known' };
}

/** The new words that today's goal still has room for. */
export async function readTodayList(workbookId: string, dashboard: Fields): Promise<TodayListWord[]> {
  if (!workbookId) return [];
  const plan = recordOf(dashboard['today_plan']);
  const goal = Math.min(MOST_WORDS, wholePart(plan['new_learn_goal'] ?? plan['new_total']) || DEFAULT_GOAL);
  const remaining = Math.max(0, goal - wholePart(plan['new_learn']));
  const answer = await workbookApi.getEntries({
    ...{ workbook_id: workbookId, page: 1, page_size: Math.max(1, remaining), filter: 'unlearned' },
    order: recordOf(dashboard['study_setting'])['sort_order'] === 'random' ? 'shuffle' : 'asc',
  });
  const words = recordsOf(requireListResponse(answer)).slice(0, remaining).map(toTodayWord);
  return withoutExcludedEntries(words, todayExcludedEntryIds(dashboard));
}
