/*
 * Leads a learner from a warm-up to a classic task, with one database row for each client token
 * and kind. A warm-up tells the words ahead, and questions for its first group can be made while
 * no task exists yet. Preparing then creates the task and takes those questions over if they still
 * fit its words. The public methods each run in one transaction, and the private ones count on
 * being called within it. Rows are read first and then changed through one method that keeps
 * object and table alike.
 */
import { randomBytes } from 'node:crypto';
import type { ExerciseScope } from '../../../contract/vocabulary/exercise';
import type {
  CandidateGroupRecord,
  ClassicPreparationRecord,
  EntryOrder,
  GateStatus,
  PreparationRecord,
  WarmupRecord,
} from '../../../contract/vocabulary/learning';
import { businessDay, type Clock } from '../../clock';
import { inTransaction, type Db } from '../../database/database';
import { codedRefusal } from '../../http/refusal';
import type { Standing, Standings } from '../../workbook/standings';
import type { Workbooks } from '../../workbook/workbooks';
import type { PreparedGroups } from '../exercise/preparedGroups';
import type { TaskRecords } from './taskRecords';
import { gate, isSameRequest, roundOf, type Task, type TaskRequest, type Tasks } from './tasks';

interface Needs {
  clock: Clock;
  db: Db;
  workbooks: Workbooks;
  standings: Standings;
  tasks: Tasks;
  taskRecords: TaskRecords;
  preparedGroups: PreparedGroups;
}

/**
 * A row of task_preparation. In a row of kind 'task', task_id and gate are both null until a task
 * has been made or held back; after that one of them is set.
 */
interface Row {
  id: number;
  user_id: number;
  kind: 'task' | 'warmup';
  client_token: string;
  workbook_id: number;
  generation: number;
  day: string;
  /**
   * The task request as JSON. A later request with the same token is compared with it.
   */
  request: string;
  attempt_no: number;
  task_id: number | null;
  gate: GateStatus | null;
  /**
   * JSON whose shape depends on the kind: a warm-up stores its candidate with candidate_token, a
   * task the group it took over with preparation_token.
   */
  first_group: string | null;
}

interface PrepareOptions {
  /** The attempt that shall be made anew. */
  retriedAttempt?: number | undefined;
  /** The first group of a warm-up, which the task may take over. */
  candidate?: { prepareId: number; token: string } | undefined;
  withInitialData: boolean;
}

const FIRST_GROUP_WORDS = 5;

const requestOf = (row: Row): TaskRequest => JSON.parse(row.request) as TaskRequest;

/**
 * Compares without regard to order, so [3, 1, 2] matches [1, 2, 3]. It looks from one side only
 * and therefore presumes that no id occurs twice in a list.
 */
const isSameSet = (one: number[], other: number[]): boolean =>
  one.length === other.length && one.every((id) => other.includes(id));

/** The way to a classic task. The work takes milliseconds and is done within the request: no phone has to ask again, or can call it off. */
export class Preparations {
  constructor(private readonly needs: Needs) {}

  prepare(userId: number, clientToken: string, request: TaskRequest, options: PrepareOptions): PreparationRecord {
    return inTransaction(this.needs.db, () => {
      const row = this.#byToken(userId, 'task', clientToken, request);
      // The retry must name the current attempt, so that a repeated request doesn't count twice.
      // If attempt 1 was held back, a retry of 1 makes it attempt 2 and clears the gate, which
      // lets a task be made anew; the same request sent again finds 2 and changes nothing.
      if (row.gate === 'classic_content_unavailable' && options.retriedAttempt === row.attempt_no)
        this.#change(row, { attempt_no: row.attempt_no + 1, gate: null });
      return this.#record(row, options);
    });
  }

  /** A warm-up answers in its own words. */
  state(userId: number, prepareId: number, withInitialData: boolean): PreparationRecord | WarmupRecord {
    return inTransaction(this.needs.db, () => {
      const row = this.#byId(userId, prepareId);
      return row.kind === 'warmup' ? this.#warmupRecord(row) : this.#record(row, { withInitialData });
    });
  }

  /** Tells which words today's task would have. It makes no task and ends none. */
  warmUp(userId: number, clientToken: string, request: TaskRequest): WarmupRecord | undefined {
    return inTransaction(this.needs.db, () => {
      // The row is written even when there turn out to be no words; the caller then gets undefined
      // instead of a record.
      const record = this.#warmupRecord(this.#byToken(userId, 'warmup', clientToken, request));
      return record.prepared_data.entry_ids.length > 0 ? record : undefined;
    });
  }

  /** Makes the questions for the first words of a warm-up, in the order that the phone will study them in. */
  prepareFirstGroup(userId: number, prepareId: number, orderedIds: number[], order: EntryOrder): CandidateGroupRecord {
    return inTransaction(this.needs.db, () => {
      const row = this.#byId(userId, prepareId, 'warmup');
      // The words are chosen again instead of being trusted from the phone. It may put them in its
      // own order, but a missing, added or exchanged word is refused.
      const { entryIds } = this.needs.tasks.choose(this.#standing(row), requestOf(row));
      if (!isSameSet(entryIds, orderedIds)) throw codedRefusal('learning_preparation_changed');
      const token = `classic_prepare_${randomBytes(12).toString('hex')}`;
      const group = orderedIds.slice(0, FIRST_GROUP_WORDS);
      // The questions are kept under task id 0, as there is no task yet. If they cannot be made,
      // keep throws and no candidate is stored.
      const candidate: CandidateGroupRecord = {
        prepared: 1,
        prepare_id: row.id,
        candidate_token: token,
        entry_order: order,
        entry_order_ids: orderedIds,
        entry_ids: group,
        expires_at: this.needs.preparedGroups.keep(userId, token, groupScope(row, group, 0)).expiresAt,
      };
      // A second call replaces the earlier candidate. Its token then no longer matches the row and
      // can't be taken over.
      this.#change(row, { first_group: JSON.stringify(candidate) });
      return candidate;
    });
  }

  #record(row: Row, options: PrepareOptions): PreparationRecord {
    const { clock, taskRecords, workbooks } = this.needs;
    const attempt = { prepare_id: row.id, attempt_no: row.attempt_no };
    const { generation } = workbooks.visible(row.user_id, row.workbook_id);
    // Checked before a task is looked up or made, so a preparation from another day, or from
    // before the book's generation changed, creates nothing.
    if (row.day !== businessDay(clock) || row.generation !== generation) return { ...attempt, state: 'expired' };

    // Must come before first_group is read: making the task may fill that field on this same row
    // object.
    const task = this.#task(row, options);
    const firstGroup = row.first_group && {
      classic_preparation: JSON.parse(row.first_group) as ClassicPreparationRecord,
    };
    return { ...attempt, state: 'ready', task: { ...taskRecords.of(task, options.withInitialData), ...firstGroup } };
  }

  #task(row: Row, options: PrepareOptions): Task {
    // A gate, once stored, is answered again without another try at creating the task, until a
    // retry clears it.
    if (row.gate) return gate(this.#standing(row), requestOf(row), row.gate);
    return row.task_id ? this.needs.tasks.get(row.user_id, row.task_id) : this.#makeTask(row, options);
  }

  #makeTask(row: Row, { candidate }: PrepareOptions): Task {
    const task = this.needs.tasks.create(row.user_id, row.client_token, requestOf(row));
    const firstGroup = candidate && this.#takeOver(row, task, candidate);
    this.#change(row, {
      ...(task.id ? { task_id: task.id } : { gate: task.status as GateStatus }),
      first_group: firstGroup ? JSON.stringify(firstGroup) : null,
    });
    return task;
  }

  /** The task's words are always chosen anew: a candidate counts only if goal, order and today's selection still lead to its words. */
  #takeOver(row: Row, task: Task, claim: { prepareId: number; token: string }): ClassicPreparationRecord | undefined {
    const stored = this.#find(row.user_id, claim.prepareId);
    // The warm-up must have been made under the same client token as this preparation. A mismatch
    // is no error: the task simply goes out without a first group.
    if (stored?.kind !== 'warmup' || stored.client_token !== row.client_token || !stored.first_group) return undefined;
    const { candidate_token: token, ...group } = JSON.parse(stored.first_group) as CandidateGroupRecord;
    const fits =
      token === claim.token &&
      group.entry_order === task.entry_order &&
      isSameSet(group.entry_order_ids, task.entryIds);
    // Prepared questions are found by the exact text of their scope, so the old scope is rebuilt
    // just as it was when they were kept, with task id 0. For a task with id 42, the move rewrites
    // task_id from 0 to 42.
    const [from, to] = [groupScope(stored, group.entry_ids, 0), groupScope(row, group.entry_ids, task.id)];
    // The move is tried only if everything fits, and it fails once the questions have expired. In
    // both cases undefined is returned, so the phone is never given a token without questions
    // behind it.
    return fits && this.needs.preparedGroups.move(row.user_id, token, from, to)
      ? { ...group, preparation_token: token }
      : undefined;
  }

  #warmupRecord(row: Row): WarmupRecord {
    const standing = this.#standing(row);
    const request = requestOf(row);
    // Chosen anew at each call, so a warm-up asked for again follows the present standing and not
    // the words it told before.
    const ahead = { ...request, ...roundOf(standing), ...this.needs.tasks.choose(standing, request), standing };
    return {
      prepare_id: row.id,
      state: 'prepared',
      prepared_data: this.needs.taskRecords.preparedWords(row.id, ahead),
    };
  }

  #standing({ user_id: userId, workbook_id: bookId }: Row): Standing {
    return this.needs.standings.of(userId, this.needs.workbooks.visible(userId, bookId));
  }

  /** The preparation of a token; for a new token a new one. */
  #byToken(userId: number, kind: Row['kind'], clientToken: string, request: TaskRequest): Row {
    const { db, clock, workbooks } = this.needs;
    const book = workbooks.visible(userId, request.workbook_id);
    const known = db
      .prepare<unknown[], Row>('SELECT * FROM task_preparation WHERE user_id = ? AND kind = ? AND client_token = ?')
      .get(userId, kind, clientToken);
    // A token stands for one request only. The same request gets its row again, while a different
    // one under that token is refused rather than answered with the wrong preparation.
    if (known && !isSameRequest(requestOf(known), request)) throw codedRefusal('learning_client_token_conflict');
    if (known) return known;

    // Nobody asks for a preparation of an earlier day but to learn that it has expired, and that only on the next.
    db.prepare('DELETE FROM task_preparation WHERE user_id = ? AND day < ?').run(userId, businessDay(clock, -1));
    // RETURNING hands back the whole row, with its new id and the columns that the insert doesn't
    // name. Later changes write those columns back and so need their values.
    return db
      .prepare<unknown[], Row>(
        `INSERT INTO task_preparation (user_id, kind, client_token, workbook_id, generation, day, request)
         VALUES (?, ?, ?, ?, ?, ?, ?) RETURNING *`,
      )
      .get(userId, kind, clientToken, book.id, book.generation, businessDay(clock), JSON.stringify(request))!;
  }

  #find(userId: number, id: number): Row | undefined {
    // The user's id is part of the condition, so the id of somebody else's preparation finds
    // nothing.
    return this.needs.db
      .prepare<[number, number], Row>('SELECT * FROM task_preparation WHERE user_id = ? AND id = ?')
      .get(userId, id);
  }

  #byId(userId: number, id: number, kind?: Row['kind']): Row {
    const row = this.#find(userId, id);
    // A row of the wrong kind gets the same refusal as a missing one.
    if (!row || (kind && row.kind !== kind)) throw codedRefusal('learning_preparation_not_found');
    return row;
  }

  #change(row: Row, changes: Partial<Row>): void {
    // Writes all four columns each time; those not in the changes keep the values that the row
    // object holds. Object.assign alters that object itself, so callers go on with the new state
    // without reading the row again.
    this.needs.db
      .prepare(
        `UPDATE task_preparation
         SET attempt_no = :attempt_no, task_id = :task_id, gate = :gate, first_group = :first_group WHERE id = :id`,
      )
      .run(Object.assign(row, changes));
  }
}

/**
 * The scope under which a first group is kept and later moved. Both steps must build it here,
 * since any difference in a field or in the order of the ids would give another text and miss the
 * questions.
 */
const groupScope = (row: Row, entryIds: number[], taskId: number): ExerciseScope => ({
  workbook_id: row.workbook_id,
  entry_ids: entryIds,
  source: 'classic_interleave',
  chapter_id: 0,
  task_id: taskId,
  restart_generation: row.generation,
});
