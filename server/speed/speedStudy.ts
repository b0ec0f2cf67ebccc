import {
  isKnownItem,
  type SpeedGroupAnswer,
  type SpeedItem,
  type SpeedSessionAnswer,
  type SpeedSubmitReceipt,
} from '../../contract/vocabulary/speed';
import type { Favorites } from '../favorites/favorites';
import type { Receipts } from '../http/receipts';
import { codedRefusal } from '../http/refusal';
import { requireReady, type Task, type Tasks } from '../learning/tasks/tasks';
import type { Schedules } from '../review/schedules';
import type { LearnedWords } from '../workbook/learnedWords';
import { foundIn, requireInBook, type Standing, type Standings } from '../workbook/standings';
import type { WordStates } from '../workbook/wordStates';
import type { Workbooks } from '../workbook/workbooks';

interface Needs {
  favorites: Favorites;
  learnedWords: LearnedWords;
  receipts: Receipts;
  schedules: Schedules;
  standings: Standings;
  tasks: Tasks;
  wordStates: WordStates;
  workbooks: Workbooks;
}

interface Round {
  workbook_id: number;
  /** 0 for words that the learner has picked. */
  task_id: number;
}

interface Batch extends Round {
  restart_generation: number;
  items: SpeedItem[];
}

/** Words learned by the learner's own judgement. The server keeps no session: the phone holds the round until it is sent. */
export class SpeedStudy {
  constructor(private readonly needs: Needs) {}

  session(userId: number, round: Round, groupSize: number): SpeedSessionAnswer {
    const { standing, task } = this.#scope(userId, round);
    if (task?.status === 'expired' || task?.status === 'cancelled') requireReady(task);
    const words = task?.entryIds ?? standing.words;
    const unlearned = new Set(standing.unlearned);
    const firstOpen = words.findIndex((id) => unlearned.has(id));
    const group = this.#group(standing, words, Math.floor(Math.max(0, firstOpen) / groupSize) + 1, groupSize);
    if (!task) return group;
    return { ...group, task_id: task.id, task: { task_id: task.id, status: task.status }, session_entry_ids: words };
  }

  /** In the book's order. */
  group(userId: number, bookId: number, groupNo: number, groupSize: number): SpeedGroupAnswer {
    const { standing } = this.#scope(userId, { workbook_id: bookId, task_id: 0 });
    return this.#group(standing, standing.words, groupNo, groupSize);
  }

  #group({ userId, book }: Standing, words: number[], groupNo: number, groupSize: number): SpeedGroupAnswer {
    return {
      restart_generation: book.generation,
      entry_total: words.length,
      group_no: groupNo,
      group_total: Math.ceil(words.length / groupSize),
      entries: this.needs.wordStates.rows(userId, words.slice((groupNo - 1) * groupSize, groupNo * groupSize)),
    };
  }

  /**
   * A judgement holds whatever has become of its task: another phone may have begun a new one, or the day may have turned. What was
   * learned meanwhile, or has left the book, is answered as saved and not counted: a phone would repeat a refusal of it for ever.
   */
  submit(userId: number, clientToken: string, batch: Batch): SpeedSubmitReceipt {
    const { favorites, receipts } = this.needs;
    const request = { kind: 'speed', clientToken, body: batch, conflict: 'speed_client_token_conflict' };
    return receipts.once(userId, request, () => {
      const { standing, task } = this.#scope(userId, batch);
      const { book, words } = standing;
      // Only by this does a phone know to give its round up.
      if (task && task.generation !== book.generation) throw codedRefusal('learning_task_cancelled');
      if (batch.restart_generation !== book.generation) throw codedRefusal('workbook_restart_generation_conflict');
      const entryIds = batch.items.map((item) => item.entry_id);
      requireInBook(task?.entryIds ?? words, entryIds);

      const unlearned = new Set(standing.unlearned);
      for (const item of batch.items) if (unlearned.delete(item.entry_id)) this.#learn(standing, item);
      const starred = batch.items.filter((item) => item.is_star === 1).map((item) => item.entry_id);
      favorites.keepFromSpeedStudy(userId, foundIn(words, starred));
      return { formal_status: 'saved', saved: entryIds.map((entry_id) => ({ entry_id })), failed: [] };
    });
  }

  #learn({ userId, book }: Standing, item: SpeedItem): void {
    const { entry_id: entryId, familiarity, mark_type } = item;
    const state = { familiarity, mark_type };
    const known = isKnownItem(item);
    // Before it is learned here: a word that is new has no schedule yet.
    if (!known) this.needs.schedules.forget(userId, entryId);
    this.needs.learnedWords.learn(userId, book, { entryId, state, flawless: known });
    // Learning never lowers a word that another book has made familiar; saying that one doesn't know it does.
    if (!known) this.needs.wordStates.set(userId, entryId, state);
  }

  #scope(userId: number, { workbook_id: bookId, task_id: taskId }: Round): { standing: Standing; task?: Task } {
    const { standings, tasks, workbooks } = this.needs;
    if (!taskId) return { standing: standings.of(userId, workbooks.visible(userId, bookId)) };
    const task = tasks.get(userId, taskId);
    if (task.mode !== 'speed' || task.workbook_id !== bookId) throw codedRefusal('learning_task_not_found');
    return { standing: task.standing, task };
  }
}
