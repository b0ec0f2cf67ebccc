import { clamp } from '../../../../contract/arithmetic';
import { platform } from '../../../../platform/current';
import { entryIdsOf, parseEntryIds } from '../../../utils/learning/entryIds';
import { practicedPosition, takePreparedInterleave } from '../../../utils/learning/groups/interleavePlan';
import { matchTaskClassicPreparation } from '../../../utils/learning/groups/preparedGroup';
import { type PracticedPlace, progressStorageKey } from '../../../utils/learning/groups/progressKey';
import { orderClassicWords, restoreWordOrder, wellKnownLast } from '../../../utils/learning/groups/wordOrder';
import { getLearningIdentity } from '../../../utils/learning/learningIdentity';
import { orderAsSent } from '../../../utils/learning/sortPreference';
import {
  learningKeys,
  readRecord,
  removeRecord,
  removeRecords,
  writeRecord,
} from '../../../utils/learning/storageKeys';
import type { FieldsOf } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { timeInFront } from '../../../utils/time/timeInFront';
import {
  canPersistCurrentGeneration,
  type ClassicRound,
  currentWord,
  markLearnedThrough,
  noCounters,
  type RoundCounters,
  seenWord,
  taskIdOf,
} from './round';

/** A task's counters. They outlive the progress record, which goes when a group has to be studied again. */
interface ClassicTaskStatsRecord extends RoundCounters {
  restartGeneration: number;
}

/** Where the learner stands in a round. Each place is also named by its word, since passed words leave a task's list. */
interface ClassicProgressRecord extends ClassicTaskStatsRecord, PracticedPlace {
  index: number;
  entryId: number;
  learnedThrough: number;
  learnedEntryId: number;
  /** Of a list round that was cut down to what has not passed yet: all its words, and those. */
  pendingScopeIds?: number[];
  pendingEntryIds?: number[];
  /** Of a team round. */
  unsentEntryIds: number[];
  /** 0 in a round that is no task. */
  taskId: number;
  updatedAt: number;
}

type ProgressFields = FieldsOf<ClassicProgressRecord>;

export const progressState = () => ({
  /** By the clock of `timeInFront`. */
  studyCountedUntil: timeInFront(),
  /** What its task had come to when this visit began. */
  countersBefore: null as (RoundCounters & { taskId: number }) | null,
  pendingWords: null as { pendingScopeIds: number[]; pendingEntryIds: number[] } | null,
});

export type RoundWithProgress = ClassicRound & ReturnType<typeof progressState>;

export const progressKeyOf = (round: ClassicRound): string =>
  progressStorageKey({
    account: round.storageAccountId,
    workbookId: round.workbookId,
    restartGeneration: round.restartGeneration,
    source: round.learnSource,
    chapter: round.chapter,
    order: round.entryOrder,
    selectedIds: round.selectedEntryIds,
    taskId: taskIdOf(round),
  });

const statsKeyOf = (round: ClassicRound): string =>
  learningKeys.taskStats(round.storageAccountId, round.workbookId, round.restartGeneration, taskIdOf(round));

function readOfGeneration(round: ClassicRound, key: string): ProgressFields | null {
  const record = readRecord<ClassicProgressRecord>(platform.storage, key);
  const fits = Number(record?.restartGeneration ?? 0) === round.restartGeneration;
  return fits && canPersistCurrentGeneration(round) ? record : null;
}

export const readLocalProgress = (round: ClassicRound): ProgressFields | null =>
  readOfGeneration(round, progressKeyOf(round));

export const clearLocalProgress = (round: ClassicRound): void => removeRecord(platform.storage, progressKeyOf(round));

/** After its last group. */
export function forgetRound(round: ClassicRound): void {
  clearLocalProgress(round);
  removeRecord(platform.storage, statsKeyOf(round));
}

/** A book has one task at a time: what is left of another one was never finished, and cannot be any more. */
function forgetEarlierTasks(round: ClassicRound): void {
  const { storage } = platform;
  const { storageAccountId: account, workbookId } = round;
  const taskId = taskIdOf(round);
  if (!taskId || readRecord(storage, statsKeyOf(round))) return;
  removeRecords(storage, learningKeys.taskStatsPrefix(account, workbookId), () => false);
  removeRecords(storage, learningKeys.progressPrefix(account, workbookId), (key) =>
    [0, taskId].includes(positiveId(readRecord<ClassicProgressRecord>(storage, key)?.taskId)),
  );
}

export function countStudyTime(round: RoundWithProgress): void {
  const now = timeInFront();
  round.counters.studyMs += now - round.studyCountedUntil;
  round.studyCountedUntil = now;
}

/** A storage that is full costs the place only: the round goes on from memory. */
export function saveLocalProgress(round: RoundWithProgress): void {
  const { words, practicedThrough } = round;
  if (words.length === 0 || !round.workbookId || !canPersistCurrentGeneration(round)) return;
  countStudyTime(round);
  const stats: ClassicTaskStatsRecord = { restartGeneration: round.restartGeneration, ...round.counters };
  const learnedThrough = words.findLastIndex(({ learned }) => learned);
  const progress: ClassicProgressRecord = {
    ...stats,
    index: round.currentIndex,
    entryId: currentWord(round)?.id ?? 0,
    learnedThrough,
    learnedEntryId: words[learnedThrough]?.id ?? 0,
    practicedThrough,
    practicedEntryId: words[practicedThrough]?.id ?? 0,
    entryOrderIds: entryIdsOf(words),
    ...round.pendingWords,
    unsentEntryIds: round.results.map((state) => state.entry_id),
    taskId: taskIdOf(round),
    updatedAt: Date.now(),
  };
  forgetEarlierTasks(round);
  writeRecord(platform.storage, statsKeyOf(round), stats);
  writeRecord(platform.storage, progressKeyOf(round), progress);
}

/** Takes out these alone: another page of the same round may have stored more meanwhile. */
export function forgetUnsentWords(round: ClassicRound, sentIds: readonly number[]): void {
  const record = readLocalProgress(round);
  if (!record) return;
  const unsentEntryIds = parseEntryIds(record.unsentEntryIds).filter((id) => !sentIds.includes(id));
  writeRecord(platform.storage, progressKeyOf(round), { ...record, unsentEntryIds });
}

function countersOf(record: ProgressFields): RoundCounters {
  const counters = noCounters();
  for (const name of Object.keys(counters) as (keyof RoundCounters)[]) counters[name] = positiveId(record[name]);
  return counters;
}

/** The counters of a record, at the first card. */
const fromTheStart = (record: ProgressFields): ProgressFields => ({
  ...countersOf(record),
  restartGeneration: record.restartGeneration,
});

/** For a list of other words: those that have passed stand at its end, if at all. The card that was open keeps its place. */
function withoutPassedWords(record: ProgressFields): ProgressFields {
  const wasOpenCardRead = Number(record.learnedThrough) > Number(record.practicedThrough);
  return { ...record, practicedEntryId: 0, learnedEntryId: wasOpenCardRead ? record.learnedEntryId : 0 };
}

function restoreLocalProgress(round: ClassicRound, record: ProgressFields): void {
  const ids = entryIdsOf(round.words);
  const positionOf = (id: unknown): number => (positiveId(id) ? ids.indexOf(Number(id)) : -1);
  const heldToWords = (position: number): number => clamp(position, 0, ids.length - 1);
  const { index, entryId, learnedThrough, learnedEntryId } = record;

  const position = heldToWords(entryId ? positionOf(entryId) : positiveId(index));
  const learnedByPlace = Number.isInteger(learnedThrough) ? Number(learnedThrough) : position - 1;
  const learned = learnedEntryId === undefined ? learnedByPlace : positionOf(learnedEntryId);
  round.practicedThrough = practicedPosition(record, ids);
  // A team has no exercises.
  const practiced = round.teamId ? -1 : round.practicedThrough;
  round.currentIndex = heldToWords(Math.max(practiced + 1, position));
  markLearnedThrough(round, Math.max(practiced, learned));
  round.counters = countersOf(record);
  round.results = parseEntryIds(record.unsentEntryIds).map((id) => seenWord(id));
}

/** Where the words that were just loaded come from. */
export interface WordSource {
  /** The task, or the answer to the list request: it may name an order that the server has shuffled. */
  orderSource: unknown;
  /** The task was studied before. */
  continuesTask: boolean;
}

/** Puts the words of a round into their order, and the learner to where they were. */
export function arrangeRound(round: RoundWithProgress, { orderSource, continuesTask }: WordSource): void {
  const stats = continuesTask ? readOfGeneration(round, statsKeyOf(round)) : null;
  let record = readLocalProgress(round) ?? (stats && fromTheStart(stats));
  if (!round.useDailyTask) keepPendingWords(round, record);

  const plan = preparedOrder(round, record);
  if (plan) round.words = plan.words;
  let isSaveDue = false;
  const listedAsLeft = !round.useDailyTask && restoreWordOrder(round.words, record?.entryOrderIds);
  if (listedAsLeft) {
    // The server lists learned words last by now: the group that has passed would stand at the end, and the round seem done.
    round.words = listedAsLeft;
  } else if (round.entryOrder === 'shuffle') {
    const savedIds = record?.entryOrderIds ?? plan?.entry_order_ids;
    const { words, restored } = orderClassicWords(round.words, savedIds, Math.random, orderSource);
    round.words = words;
    isSaveDue = !restored || !record;
    // Places in another order say nothing.
    if (!restored) record &&= fromTheStart(record);
  } else {
    if (round.entryOrder === 'error_first') round.words = wellKnownLast(round.words);
    if (!round.useDailyTask && record?.entryOrderIds) record = withoutPassedWords(record);
  }

  restoreLocalProgress(round, record ?? {});
  const taskId = taskIdOf(round);
  if (round.countersBefore?.taskId !== taskId) round.countersBefore = { ...round.counters, taskId };
  if (isSaveDue) saveLocalProgress(round);
}

function keepPendingWords(round: RoundWithProgress, record: ProgressFields | null): void {
  const { pendingScopeIds: scopeIds, pendingEntryIds: pendingIds } = record ?? {};
  const scope = restoreWordOrder(round.words, scopeIds);
  const stillDue = Array.isArray(pendingIds) ? round.words.filter(({ id }) => pendingIds.includes(id)) : [];
  const pending = restoreWordOrder(stillDue, pendingIds);
  round.pendingWords = scope && pending && { pendingScopeIds: entryIdsOf(scope), pendingEntryIds: entryIdsOf(pending) };
  if (scope && pending) round.words = pending;
}

/** The next group as the warm-up has had it prepared, for a task that is gone on with. */
export function warmedInterleave(round: ClassicRound, record: ProgressFields | null) {
  const { dailyTask: task, words } = round;
  if (!task || !round.routeLearningTaskId) return null;
  const identity = getLearningIdentity(platform.storage, round.workbookId);
  return takePreparedInterleave(identity, task, words, orderAsSent(round.entryOrder), record);
}

/** A group that is prepared already has fixed the order. */
const preparedOrder = (round: ClassicRound, record: ProgressFields | null) =>
  warmedInterleave(round, record) ??
  matchTaskClassicPreparation(round.dailyTask, round.words, round.entryOrder, record?.entryOrderIds);
