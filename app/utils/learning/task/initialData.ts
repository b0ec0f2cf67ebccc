import type { EntryDetailRecord } from '../../../../contract/dictionary';
import type { ClassicInitialData } from '../../../../contract/vocabulary/learning';
import type { DetailFields } from '../../dictionary/wordCard';
import { buildWorkbookSourceRecords } from '../../dictionary/workbookSource';
import { countOf } from '../../records/numbers';
import { type FieldsOf, isRecord, recordOf, trimmedText } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { allAmong, hasRepeats, sameIds } from '../entryIds';
import { entryIdOfRow, type EntryRowFields } from '../groups/classicWord';
import type { LearningTask } from './learningTask';

type InitialFields = FieldsOf<ClassicInitialData, 'first_detail'>;

/** What is known of a task's words without asking for them. */
export interface TaskWordStore {
  /** The rows of a slice of ids, under these ids joined by ",". */
  chunks: Map<string, EntryRowFields[]>;
  details: Map<number, DetailFields>;
  /** Details that came with the task: they say nothing of the learner, such as whether the word is a favourite. */
  bundledDetailIds: Set<number>;
  initialDataSeeded: boolean;
}

const SLICE_SIZE = 50;

const cardParts: readonly string[] = [
  'entry',
  'pos_list',
  'active_pos_id',
  'senses',
  'forms',
  'examples',
  'phrases',
  'related',
  'memory_tip',
] satisfies (keyof EntryDetailRecord)[];
const personalField = /^(user_|owner_|(token|auth|is_favorited|study_setting|playback_preference|top_note)$)/;

export const emptyWordStore = (): TaskWordStore => ({
  chunks: new Map(),
  details: new Map(),
  bundledDetailIds: new Set(),
  initialDataSeeded: false,
});

/** As many ids as one request may ask for. */
export const slicesOf = (ids: readonly number[]): number[][] =>
  Array.from({ length: Math.ceil(ids.length / SLICE_SIZE) }, (_, at) =>
    ids.slice(at * SLICE_SIZE, (at + 1) * SLICE_SIZE),
  );

export const entryIdOfDetail = (detail: unknown): number =>
  positiveId(recordOf<EntryDetailRecord['entry']>(recordOf<EntryDetailRecord>(detail).entry).id);

/** The rows of exactly these ids, in their order; `null` when one is missing, comes twice or was not asked for. */
export function rowsInOrder(rows: unknown, ids: readonly number[]): EntryRowFields[] | null {
  if (!Array.isArray(rows) || rows.length !== ids.length) return null;
  const byId = new Map(rows.map(recordOf<EntryRowFields>).map((row) => [entryIdOfRow(row), row]));
  const ordered = ids.map((id) => byId.get(id)).filter((row) => row !== undefined);
  return ordered.length === ids.length ? ordered : null;
}

/**
 * Fills the store with the words and details that came with the task, so that the first cards need no request. Refuses, without a word,
 * data that are not of exactly this task and learner.
 */
export function seedClassicInitialData(
  task: LearningTask,
  entryIds: readonly number[],
  store: TaskWordStore,
  assertCurrent: () => void = () => {},
  ownerId: unknown = 0,
): boolean {
  assertCurrent();
  const data: InitialFields = recordOf(task.classic_initial_data);
  if (store.initialDataSeeded || !isOfTask(data, task)) return false;
  const rows = rowsInOrder(data.entries, task.entry_ids);
  if (!rows || !allAmong(entryIds, task.entry_ids) || hasRepeats(entryIds)) return false;

  const isOwn = isOfOwner(data, task, positiveId(ownerId));
  const hasDetails = data.details !== undefined && data.details !== null;
  const details = hasDetails ? isOwn && readDetails(data.details, task) : new Map<number, DetailFields>();
  if (!details) return false;
  assertCurrent();

  for (const slice of slicesOf(entryIds)) {
    const sliceRows = slice.map((id) => rows[task.entry_ids.indexOf(id)]!);
    if (!store.chunks.has(slice.join())) store.chunks.set(slice.join(), sliceRows);
  }
  const keep = (id: number, detail: DetailFields, keepAll: boolean): void => {
    if (!entryIds.includes(id) || store.details.has(id)) return;
    store.details.set(id, sanitizeBundledDetail(detail, data.workbook_id, id, isOwn, keepAll));
    store.bundledDetailIds.add(id);
  };
  for (const [id, detail] of details) keep(id, detail, false);
  keep(entryIdOfDetail(data.first_detail), recordOf(data.first_detail), !hasDetails);
  store.initialDataSeeded = true;
  return true;
}

const isOfTask = (data: InitialFields, task: LearningTask): boolean =>
  task.status === 'ready' &&
  task.mode === 'classic' &&
  positiveId(data.task_id) === task.task_id &&
  positiveId(data.workbook_id) > 0 &&
  positiveId(data.workbook_id) === positiveId(task.workbook_id) &&
  countOf(data.restart_generation) === task.restart_generation &&
  sameIds(data.entry_ids, task.entry_ids);

const isOfOwner = (data: InitialFields, task: LearningTask, owner: number): boolean =>
  owner > 0 &&
  positiveId(data.owner_id) === owner &&
  positiveId(task.owner_id ?? owner) === owner &&
  trimmedText(data.business_date) !== '' &&
  data.business_date === task.business_date;

/** One detail that is not of the word it is filed under voids them all. */
function readDetails(details: unknown, task: LearningTask): Map<number, DetailFields> | null {
  if (!isRecord(details)) return null;
  const read = new Map<number, DetailFields>();
  for (const [name, detail] of Object.entries(details)) {
    const id = entryIdOfDetail(detail);
    if (name !== String(id) || !task.entry_ids.includes(id)) return null;
    read.set(id, recordOf<EntryDetailRecord>(detail));
  }
  return read;
}

/** Just what a card shows, and the wordbook's own material only `withSource`. */
function sanitizeBundledDetail(
  detail: DetailFields,
  workbookId: unknown,
  entryId: number,
  withSource: boolean,
  keepAll = false,
): DetailFields {
  const parts = Object.entries(detail).filter(([name]) =>
    keepAll ? name !== 'source_content' : cardParts.includes(name),
  );
  const kept = Object.fromEntries(keepAll ? parts : parts.map(([name, part]) => [name, impersonal(part)]));
  const records = withSource ? buildWorkbookSourceRecords(detail, workbookId, entryId) : [];
  if (records.length === 0) return kept;
  return { ...kept, source_content: { workbook_id: Number(workbookId), status: 'available', records } };
}

function impersonal(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(impersonal);
  if (!isRecord(value)) return value;
  const fields = Object.entries(value).filter(([name]) => !personalField.test(name));
  return Object.fromEntries(fields.map(([name, field]) => [name, impersonal(field)]));
}
