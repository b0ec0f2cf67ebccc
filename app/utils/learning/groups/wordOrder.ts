import type { EntryOrder, LearningTaskRecord } from '../../../../contract/vocabulary/learning';
import type { KeyValueStore } from '../../../../platform/platform';
import { type FieldsOf, isRecord, recordOf, trimmedText } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { entryIdsOf, hasRepeats } from '../entryIds';
import { shuffled } from '../../lists/shuffled';
import { currentEntryOrder } from '../sortPreference';

interface Word {
  id: number;
  fam: number;
}

/** From this familiarity on, a learner knows a word well. */
const WELL_KNOWN = 3;

/** `null` unless the saved ids are exactly those of the words. */
export function restoreWordOrder<W extends Word>(words: readonly W[], savedIds: unknown): W[] | null {
  if (words.length === 0 || !Array.isArray(savedIds) || savedIds.length !== words.length) return null;
  const ids = savedIds.map(positiveId);
  const byId = new Map(words.map((word) => [word.id, word]));
  const ordered = ids.flatMap((id) => (id && byId.get(id)) || []);
  return ordered.length === words.length && !hasRepeats(ids) ? ordered : null;
}

export const wellKnownLast = <W extends Word>(words: readonly W[]): W[] => [
  ...words.filter(({ fam }) => fam < WELL_KNOWN),
  ...words.filter(({ fam }) => fam >= WELL_KNOWN),
];

/** The shuffled order of a round: the one that was saved, else the server's, else a new one. */
export function orderClassicWords<W extends Word>(
  words: readonly W[],
  savedIds: unknown,
  random: () => number = Math.random,
  task: unknown = null,
): { words: W[]; entryOrderIds: number[]; restored: boolean } {
  const saved = restoreWordOrder(words, stillIn(words, savedIds));
  const ordered = saved ?? (hasServerShuffleOrder(task) ? inOrderOfTask(words, task) : shuffled(words, random));
  return { words: ordered, entryOrderIds: entryIdsOf(ordered), restored: saved !== null };
}

/** Words that have passed leave a task, and their places in its order. */
function stillIn(words: readonly Word[], savedIds: unknown): unknown {
  const present = new Set(entryIdsOf(words));
  return Array.isArray(savedIds) ? savedIds.filter((id) => present.has(Number(id))) : null;
}

function inOrderOfTask<W extends Word>(words: readonly W[], task: unknown): W[] {
  return restoreWordOrder(words, stillIn(words, recordOf<LearningTaskRecord>(task).entry_ids)) ?? [...words];
}

/** Some answers hold its fields themselves. */
function selectionOf(task: unknown): FieldsOf<LearningTaskRecord['selection']> {
  const { selection } = recordOf<LearningTaskRecord>(task);
  return isRecord(selection) ? selection : recordOf(task);
}

/** The server has shuffled the book once for this learner, and sends its words in that order. */
function hasServerShuffleOrder(task: unknown): boolean {
  const selection = selectionOf(task);
  return selection.classic_entry_order === 'shuffle' && trimmedText(selection.global_shuffle_version) !== '';
}

/** A task that was made for an order is studied in it. */
export function resolveTaskEntryOrder<Fallback>(task: unknown, fallback: Fallback): EntryOrder | Fallback {
  const order = selectionOf(task).classic_entry_order;
  if (order === 'normal' || order === 'error_first') return order;
  return hasServerShuffleOrder(task) ? 'shuffle' : fallback;
}

export const effectiveTaskEntryOrder = (task: unknown, storage: KeyValueStore): EntryOrder =>
  resolveTaskEntryOrder(task, null) ?? currentEntryOrder(storage);

/** The words as a task of this order has them studied. */
export function inStudyOrder<W extends Word>(
  words: readonly W[],
  order: EntryOrder,
  task: unknown,
  savedIds: unknown = null,
  random?: () => number,
): W[] {
  if (order === 'shuffle') return orderClassicWords(words, savedIds, random, task).words;
  return order === 'error_first' ? wellKnownLast(words) : [...words];
}
