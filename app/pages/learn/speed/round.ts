import type { SpeedItem, SpeedSessionAnswer } from '../../../../contract/vocabulary/speed';
import { platform } from '../../../../platform/current';
import type { ConfirmDialogHost } from '../../../mixins/confirmDialogMixin';
import { entryIdsOf } from '../../../utils/learning/entryIds';
import type { Verdict } from '../../../utils/learning/judging/judging';
import { readRestartGeneration } from '../../../utils/learning/learningIdentity';
import type { FinalAction, SpeedProgress } from './speedDraft';
import type { SpeedSubmissionRecovery } from './speedRecovery';
import { itemOf, judgedStateForItem, type SpeedWordRow } from './speedWords';
import type { SpeedScope } from '../../../utils/learning/storageKeys';
import type { LearningTask } from '../../../utils/learning/task/learningTask';
import type { DailyTaskRequest } from '../../../utils/learning/task/requestReference';
import { isSameRequestIdentity } from '../../../utils/login/identity';
import type { FieldsOf } from '../../../utils/records/fields';
import { timeInFront } from '../../../utils/time/timeInFront';

/** With the names that older servers have for some fields. */
export type SessionFields = FieldsOf<SpeedSessionAnswer, 'words' | 'total_count' | 'total' | 'error'>;

/** All that belongs to one round, and is forgotten when the page goes on with another task. */
export const freshRound = () => ({
  sessionEntryIds: [] as number[],
  currentGroup: 1,
  totalGroups: 1,
  totalCount: 0,
  words: [] as SpeedWordRow[],

  draftJudgments: {} as Record<number, Verdict>,
  /** The rows of every group that was shown: going back needs no request, and finds them in the same order. */
  draftGroups: {} as Record<number, SpeedWordRow[]>,
  draftFrozen: false,
  draftFinalAction: 'complete' as FinalAction,
  /** Of the draft, as this page last read or wrote it. */
  progressRevision: 0,

  /** What the server has, and can't be judged again. */
  confirmedEntryItems: {} as Record<number, SpeedItem>,
  cumKnown: 0,
  cumJudged: 0,
  /** Milliseconds, up to the last save of the draft. */
  studyMs: 0,
  studyCountedUntil: timeInFront(),
  /** What the round had come to when this visit began. */
  before: null as Pick<SpeedProgress, 'cum_known' | 'cum_judged' | 'study_ms'> | null,

  /** The stored record, if this page wrote it or took it over when it loaded. */
  speedRecovery: null as SpeedSubmissionRecovery | null,
  /** Waits to be confirmed; also when no record of it could be stored. */
  pendingBatch: null as { items: SpeedItem[]; token: string } | null,
  currentGroupSubmitted: false,
  saveFailed: false,
  saveErrorMessage: '',

  /** The task is held only because its last batch is not settled. */
  recoveringDailyPending: false,
  /** The task is over, and not archived yet. */
  endedTaskRecoveryRequired: false,
  /** A load that is repeated does not ask for its session again. */
  initialSessionResponse: null as { scope: string; answer: SessionFields } | null,
});

export const speedState = () => ({
  ...freshRound(),
  /** The login that opened the page. */
  storageAccountId: '',
  authToken: '',
  loginEpoch: -1,
  startTracked: false,

  workbookId: '',
  restartGeneration: 0,
  /** Empty in a round of the daily task. */
  selectedEntryIds: [] as number[],

  loading: false,
  initializing: false,
  restartInitialization: false,
  sessionInitialized: false,
  sessionCreateUncertain: false,
  loadError: '',
  loginRequired: false,
  failedGroupNo: 0,

  changingGroup: false,
  exitPending: false,
  /** A second wish to leave, while the first one waits for its save, is being asked about. */
  deferralAsked: false,
  finalizingDraft: false,
  submitting: false,
  runningFlush: null as Promise<boolean> | null,
  completingSession: false,
});

/** What the steps of a round use of their page and its mixins. */
export interface SpeedRound extends ReturnType<typeof speedState>, Pick<ConfirmDialogHost, 'confirmDlgOpen'> {
  useDailyTask: boolean;
  dailyTask: LearningTask | null;
  dailyTaskRequest: DailyTaskRequest | null;
  dailyTaskDisposed: boolean;
  exitConfirmed: boolean;
  cancelAutoNext(): void;
  clearDailySpeedRequestReference(): void;
  clearDailyTaskReference(): void;
  dailyTaskResumeKey(): string;
  persistDailyTaskReference(): boolean;
  requestDailyLearningTask(): Promise<boolean>;
  restartSpeedSession(): void;
}

export const taskIdOf = ({ dailyTask }: SpeedRound): number => dailyTask?.task_id ?? 0;

export const scopeOf = (round: SpeedRound): SpeedScope => ({
  account: round.storageAccountId,
  workbookId: round.workbookId,
  generation: round.restartGeneration,
  chosenIds: round.selectedEntryIds,
  taskId: taskIdOf(round),
});

export const markedGeneration = ({ storageAccountId, workbookId }: SpeedRound): number =>
  readRestartGeneration(platform.storage, storageAccountId, workbookId);

/** Asked before every change and after every wait: the page is open, for the same login, on a book that was not begun anew since. */
export const isCurrentSpeedIdentity = (round: SpeedRound): boolean =>
  !round.dailyTaskDisposed &&
  !round.exitConfirmed &&
  round.storageAccountId !== '' &&
  isSameRequestIdentity({ account: round.storageAccountId, token: round.authToken }, platform.storage) &&
  markedGeneration(round) <= round.restartGeneration;

export const isLastGroup = ({ currentGroup, totalGroups }: SpeedRound): boolean =>
  totalGroups > 0 && currentGroup >= totalGroups;

/** A batch was made, and is not confirmed. */
export const hasWaitingBatch = ({ pendingBatch, speedRecovery }: SpeedRound): boolean =>
  pendingBatch !== null || Boolean(speedRecovery?.queued_items.length);

export const draftEditsLocked = (round: SpeedRound): boolean =>
  round.draftFrozen || round.submitting || round.finalizingDraft || hasWaitingBatch(round);

export const isConfirmed = (round: SpeedRound, entryId: number): boolean => entryId in round.confirmedEntryItems;

export function verdictOf(round: SpeedRound, entryId: number): Verdict | null {
  const confirmed = round.confirmedEntryItems[entryId];
  return confirmed ? judgedStateForItem(confirmed) : (round.draftJudgments[entryId] ?? null);
}

export function showJudgements({ words }: SpeedRound, items: readonly SpeedItem[]): void {
  for (const word of words) {
    const item = items.find(({ entry_id }) => entry_id === word.id);
    if (item) word.judged = judgedStateForItem(item);
  }
}

export function applyConfirmedEntryItems(round: SpeedRound, items: readonly SpeedItem[]): void {
  for (const item of items) round.confirmedEntryItems[item.entry_id] = item;
  showJudgements(round, items);
}

export function countStudyTime(round: SpeedRound): number {
  const now = timeInFront();
  round.studyMs += now - round.studyCountedUntil;
  round.studyCountedUntil = now;
  return round.studyMs;
}

export function takeCounts(round: SpeedRound, counts: { cum_known: number; cum_judged: number }): void {
  round.cumKnown = counts.cum_known;
  round.cumJudged = counts.cum_judged;
}

/** The draft's judgements, with those on screen. */
export function judgementsOf(round: SpeedRound): Record<number, Verdict> {
  const judgements = { ...round.draftJudgments };
  if (round.currentGroupSubmitted) return judgements;
  for (const { id, judged } of round.words) if (judged && !isConfirmed(round, id)) judgements[id] = judged;
  return judgements;
}

/** What is judged and not confirmed, in the order of study. */
export function buildItems(round: SpeedRound): SpeedItem[] {
  const { sessionEntryIds, draftGroups, words } = round;
  const judgements = judgementsOf(round);
  const studied = sessionEntryIds.length > 0 ? sessionEntryIds : Object.values(draftGroups).flatMap(entryIdsOf);
  return [...new Set([...studied, ...entryIdsOf(words)])].flatMap((id) => {
    const verdict = judgements[id];
    return verdict && !isConfirmed(round, id) ? itemOf(id, verdict) : [];
  });
}
