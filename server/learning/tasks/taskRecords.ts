import type { ClassicInitialData, LearningTaskRecord, PreparedWords } from '../../../contract/vocabulary/learning';
import type { Dictionary } from '../../dictionary/dictionary';
import { entryDetail } from '../../dictionary/entryDetail';
import type { BookMaterials } from '../../workbook/bookMaterials';
import type { WordStates } from '../../workbook/wordStates';
import type { Task } from './tasks';

/** No word is asked for its meaning in both directions, so none needs a larger group to keep the two questions apart. */
const NO_MEANING_PAIRS: number[] = [];

type Owned = Pick<Task, 'standing' | 'generation' | 'day'>;

const ownership = ({ standing, generation, day }: Owned) => ({
  owner_id: standing.userId,
  workbook_id: standing.book.id,
  restart_generation: generation,
  business_date: day,
});

const selection = (task: Pick<Task, 'entry_order' | 'shuffleVersion'>) => ({
  classic_entry_order: task.entry_order,
  global_shuffle_version: task.shuffleVersion,
});

/** Tasks as they go out. */
export class TaskRecords {
  constructor(
    private readonly dictionary: Dictionary,
    private readonly wordStates: WordStates,
    private readonly materials: BookMaterials,
  ) {}

  of(task: Task, withInitialData = false): LearningTaskRecord {
    const { standing, entryIds } = task;
    const initialData =
      withInitialData && task.mode === 'classic' && task.status === 'ready' && this.#initialData(task);
    return {
      ...ownership(task),
      task_id: task.id,
      mode: task.mode,
      task_type: task.task_type,
      status: task.status,
      entry_ids: entryIds,
      remaining_entry_ids: task.pending,
      meaning_pair_entry_ids: NO_MEANING_PAIRS,
      task_count: entryIds.length,
      selection_target_count: task.target,
      content_skipped_count: task.skipped,
      content_shortfall_count: task.target - entryIds.length,
      // What was open today: words that were taken off the list, or that the book no longer has, were no goal.
      daily_goal: Math.min(standing.goal, standing.learnedToday + standing.share.length),
      learned_today: standing.learnedToday,
      remaining_today: standing.share.length,
      unlearned_count: standing.unlearned.length,
      workbook_total_count: standing.words.length,
      workbook_unlearned_count: standing.unlearned.length,
      classic_question_version: 3,
      selection: selection(task),
      ...(initialData && { classic_initial_data: initialData }),
    };
  }

  preparedWords(
    prepareId: number,
    ahead: Owned & Pick<Task, 'entryIds' | 'entry_order' | 'shuffleVersion'>,
  ): PreparedWords {
    return {
      ...ownership(ahead),
      prepare_id: prepareId,
      entry_ids: ahead.entryIds,
      entries: this.wordStates.rows(ahead.standing.userId, ahead.entryIds),
      meaning_pair_entry_ids: NO_MEANING_PAIRS,
      selection: selection(ahead),
    };
  }

  /** None when the dictionary has lost one of the words: the app would refuse a list with a gap. */
  #initialData(task: Task): ClassicInitialData | undefined {
    const entries = this.wordStates.rows(task.standing.userId, task.entryIds);
    if (entries.length < task.entryIds.length) return undefined;
    const details = task.pending.map((id) => {
      // The star asks for itself: what is kept with a task would go stale.
      const detail = { ...entryDetail(this.dictionary.entry(id)!, 0, false), is_favorited: undefined };
      return [id, { ...detail, source_content: this.materials.of(task.standing.book.id, id) }] as const;
    });
    return {
      ...ownership(task),
      task_id: task.id,
      entry_ids: task.entryIds,
      entries,
      details: Object.fromEntries(details),
    };
  }
}
