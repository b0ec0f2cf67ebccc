import {
  MAX_TASK_WORDS,
  type EntryOrder,
  type GateStatus,
  type TaskMode,
  type TaskStatus,
  type TaskType,
} from '../../../contract/vocabulary/learning';
import { inTransaction, type Db } from '../../database/database';
import { codedRefusal } from '../../http/refusal';
import { foundIn, isAllInBook, shuffleVersion, type Standing, type Standings } from '../../workbook/standings';
import type { Workbooks } from '../../workbook/workbooks';
import type { Queues } from '../exercise/queues';

export interface TaskRequest {
  workbook_id: number;
  mode: TaskMode;
  task_type: TaskType;
  /** 0 for a daily task. */
  extra_count: number;
  entry_order: EntryOrder;
}

/** The words chosen for a request. */
interface Choice {
  entryIds: number[];
  /** So many were wanted. */
  target: number;
  /** Passed over, since no question can be made on them. */
  skipped: number;
}

/** A task as it stands now. A gate, which answers in the place of one, has the id 0 and no words. */
export interface Task extends TaskRequest, Choice {
  id: number;
  status: TaskStatus;
  day: string;
  generation: number;
  shuffleVersion: string;
  /** Its words that are still to be learned. */
  pending: number[];
  standing: Standing;
}

interface TaskRow extends TaskRequest {
  id: number;
  day: string;
  generation: number;
  shuffle_version: string;
  entry_ids: string;
  target_count: number;
  skipped_count: number;
  cancelled: 0 | 1;
}

const endingCodes = {
  expired: 'learning_task_expired',
  cancelled: 'learning_task_cancelled',
  task_completed: 'learning_task_completed',
  workbook_completed: 'learning_task_completed',
  daily_goal_completed: 'daily_goal_completed',
  classic_content_unavailable: 'classic_no_available_questions',
} as const satisfies Record<Exclude<TaskStatus, 'ready'>, string>;

/** Refuses to go on with a task that has ended. */
export function requireReady({ status }: Task): void {
  if (status !== 'ready') throw codedRefusal(endingCodes[status]);
}

/** The words that a learner is given for one sitting. */
export class Tasks {
  constructor(
    private readonly db: Db,
    private readonly workbooks: Workbooks,
    private readonly standings: Standings,
    private readonly queues: Queues,
  ) {}

  /** A new token makes a new task and ends the open one of its book and mode; a known token answers its task again. */
  create(userId: number, clientToken: string, request: TaskRequest): Task {
    return inTransaction(this.db, () => {
      const standing = this.#standing(userId, request.workbook_id);
      const known = this.db
        .prepare<[number, string], TaskRow>('SELECT * FROM learning_task WHERE user_id = ? AND client_token = ?')
        .get(userId, clientToken);
      if (known) {
        if (!isSameRequest(known, request)) throw codedRefusal('learning_client_token_conflict');
        return taskOf(known, standing);
      }

      this.#cancelOpen(standing, request.mode);
      const choice = this.choose(standing, request);
      if (choice.entryIds.length === 0) return gate(standing, request, gateStatus(standing, choice), choice);
      const row = this.db
        .prepare<object, TaskRow>(
          `INSERT INTO learning_task (user_id, client_token, workbook_id, generation, day, mode, task_type, extra_count,
             entry_order, shuffle_version, entry_ids, target_count, skipped_count)
           VALUES (:userId, :clientToken, :workbook_id, :generation, :day, :mode, :task_type, :extra_count,
             :entry_order, :shuffleVersion, :entryIds, :target, :skipped) RETURNING *`,
        )
        .get({
          userId,
          clientToken,
          ...request,
          ...choice,
          ...roundOf(standing),
          entryIds: JSON.stringify(choice.entryIds),
        })!;
      return taskOf(row, standing);
    });
  }

  /** Also one that has ended. */
  get(userId: number, taskId: number): Task {
    const row = this.db
      .prepare<[number, number], TaskRow>('SELECT * FROM learning_task WHERE user_id = ? AND id = ?')
      .get(userId, taskId);
    if (!row) throw codedRefusal('learning_task_not_found');
    return taskOf(row, this.#standing(userId, row.workbook_id));
  }

  /** The words that a task would have now. */
  choose(standing: Standing, { mode, task_type: type, extra_count: extra }: TaskRequest): Choice {
    const { unlearned, excluded, share, book } = standing;
    const wanted = unlearned.filter((id) => !excluded.has(id));
    const pool = type === 'daily' ? wanted : [...wanted, ...unlearned.filter((id) => excluded.has(id))];
    const target = Math.min(MAX_TASK_WORDS, pool.length, type === 'daily' ? share.length : extra);
    const canStudy = mode === 'classic' ? this.queues.askable(book.id) : () => true;
    const choice: Choice = { entryIds: [], target, skipped: 0 };
    for (const id of pool) {
      if (choice.entryIds.length === target) break;
      if (canStudy(id)) choice.entryIds.push(id);
      else choice.skipped += 1;
    }
    return choice;
  }

  /** Ends the day's tasks of all learners that hold this word and have words left to learn. Those of earlier days are over anyway. */
  cancelHolding(bookId: number, entryId: number, day: string): void {
    this.db
      .prepare(
        `UPDATE learning_task AS t SET cancelled = 1
         WHERE workbook_id = ? AND day = ? AND cancelled = 0 AND ? IN (SELECT value FROM json_each(entry_ids))
           AND EXISTS (SELECT 1 FROM json_each(entry_ids) WHERE value NOT IN (SELECT entry_id FROM learned_word l
             WHERE l.user_id = t.user_id AND l.workbook_id = t.workbook_id AND l.generation = t.generation))`,
      )
      .run(bookId, day, entryId);
  }

  #standing(userId: number, bookId: number): Standing {
    return this.standings.of(userId, this.workbooks.visible(userId, bookId));
  }

  /** A task whose words are all learned stays completed. */
  #cancelOpen(standing: Standing, mode: TaskMode): void {
    const rows = this.db
      .prepare<unknown[], TaskRow>(
        'SELECT * FROM learning_task WHERE user_id = ? AND workbook_id = ? AND day = ? AND mode = ? AND cancelled = 0',
      )
      .all(standing.userId, standing.book.id, standing.day, mode);
    const cancel = this.db.prepare('UPDATE learning_task SET cancelled = 1 WHERE id = ?');
    for (const row of rows) if (taskOf(row, standing).pending.length > 0) cancel.run(row.id);
  }
}

export const isSameRequest = (one: TaskRequest, other: TaskRequest): boolean =>
  (['workbook_id', 'mode', 'task_type', 'extra_count', 'entry_order'] as const).every(
    (field) => one[field] === other[field],
  );

/** What a task that is made now belongs to. */
export const roundOf = ({ userId, book, day, setting }: Standing) => ({
  day,
  generation: book.generation,
  shuffleVersion: setting.sort_order === 'random' ? shuffleVersion(userId, book) : '',
});

export function gate(
  standing: Standing,
  request: TaskRequest,
  status: GateStatus,
  choice: Choice = { entryIds: [], target: 0, skipped: 0 },
): Task {
  return { ...request, ...choice, ...roundOf(standing), id: 0, status, pending: [], standing };
}

function gateStatus({ unlearned }: Standing, { target }: Choice): GateStatus {
  if (unlearned.length === 0) return 'workbook_completed';
  return target === 0 ? 'daily_goal_completed' : 'classic_content_unavailable';
}

function taskOf(row: TaskRow, standing: Standing): Task {
  const { id, workbook_id, mode, task_type, extra_count, entry_order, day, generation } = row;
  const entryIds = JSON.parse(row.entry_ids) as number[];
  const pending = foundIn(standing.unlearned, entryIds);
  return {
    id,
    workbook_id,
    mode,
    task_type,
    extra_count,
    entry_order,
    day,
    generation,
    entryIds,
    pending,
    standing,
    status: statusOf(row, entryIds, pending, standing),
    shuffleVersion: row.shuffle_version,
    target: row.target_count,
    skipped: row.skipped_count,
  };
}

function statusOf(row: TaskRow, entryIds: number[], pending: number[], standing: Standing): TaskStatus {
  const { book, day, words, unlearned, share, excluded } = standing;
  const isDaily = row.task_type === 'daily';
  if (row.cancelled || row.generation !== book.generation) return 'cancelled';
  if (pending.length > 0 && row.day !== day) return 'expired';
  if (unlearned.length === 0) return 'workbook_completed';
  if (isDaily && share.length === 0) return 'daily_goal_completed';
  if (pending.length === 0) return 'task_completed';
  // Speed study sends all its words at once, and could never save a round of which the dictionary has lost one.
  if (row.mode === 'speed' && !isAllInBook(words, entryIds)) return 'cancelled';
  // The goal was lowered, words were learned beside the task or taken off the list: it holds what today no longer has.
  const isOutdated = isDaily && (pending.length > share.length || pending.some((id) => excluded.has(id)));
  return isOutdated ? 'cancelled' : 'ready';
}
