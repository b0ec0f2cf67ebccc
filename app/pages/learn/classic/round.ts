import { clamp } from '../../../../contract/arithmetic';
import { platform } from '../../../../platform/current';
import type { PageQuery } from '../../../../platform/platform';
import type { WordCardRecord } from '../../../utils/dictionary/wordCard';
import type { DrillSettings } from '../../../utils/learning/drillSettings';
import { parseEntryIds } from '../../../utils/learning/entryIds';
import type { ClassicWord } from '../../../utils/learning/groups/classicWord';
import { readRestartGeneration } from '../../../utils/learning/learningIdentity';
import type { LearningTask } from '../../../utils/learning/task/learningTask';
import { captureRequestIdentity } from '../../../utils/login/identity';
import { positiveId } from '../../../utils/records/positiveId';
import { decodeText } from '../../../utils/text/decodeText';

/** No round but a daily task has more. */
export const MAX_LIST_WORDS = 50;

/** What the exercises of a round have come to. */
export const noCounters = () => ({
  /** Words that have passed. */
  interleaveCorrect: 0,
  interleaveQuestionTotal: 0,
  interleaveQuestionCorrect: 0,
  /** Seconds. */
  interleaveDuration: 0,
  /** Milliseconds, with the exercises, up to the last save. */
  studyMs: 0,
});

export type RoundCounters = ReturnType<typeof noCounters>;

/** What the address and the drill settings say about the round. */
export function readClassicQuery(query: PageQuery, settings: Partial<DrillSettings> | null) {
  const text = (name: string) => decodeText(query[name]);
  const selectedEntryIds = parseEntryIds(query['entry_ids']);
  const isSelection = selectedEntryIds.length > 0;
  const chapter = text('chapter') || text('chapter_id') || text('stage_no');
  const ownOrder = isSelection ? 'selection' : 'workbook';
  return {
    /** Empty until the current wordbook is known, where the address names none. */
    workbookId: text('workbook_id'),
    selectedEntryIds,
    chapter,
    chapterId: text('chapter_id'),
    stageNo: text('stage_no'),
    learnSource: text('source') || (isSelection ? 'selection' : chapter ? 'chapter' : 'workbook'),
    teamId: text('team_id'),
    /** The task that is gone on with, and of which only the remaining words are studied. */
    routeLearningTaskId: positiveId(query['task_id']),
    entryOrder: text('order') || (settings?.errorFirst ? 'error_first' : settings?.shuffle ? 'shuffle' : ownOrder),
    hasExplicitOrder: text('order') !== '',
    batchSize: clamp(settings?.batchSize ?? MAX_LIST_WORDS, 1, MAX_LIST_WORDS),
  };
}

type ClassicStudyQuery = ReturnType<typeof readClassicQuery>;

export const isDailyRound = (query: ClassicStudyQuery): boolean =>
  query.routeLearningTaskId > 0 ||
  (!query.teamId && !query.chapter && query.selectedEntryIds.length === 0 && query.learnSource === 'workbook');

/** What a team round sends of a card that was seen. The server lets no word become less familiar by it. */
export const seenWord = (id: number, familiarity = 0) =>
  ({ entry_id: id, familiarity: Math.max(1, familiarity), mark_type: 'simple' }) as const;

/** What all parts of the page know of its round. */
export const roundState = () => ({
  ...readClassicQuery({}, null),
  storageAccountId: '',
  restartGeneration: 0,

  words: [] as ClassicWord[],
  currentIndex: 0,
  /** The last word whose group has passed its exercise; -1 before the first. */
  practicedThrough: -1,
  counters: noCounters(),
  /** Word states of a team round that the server does not have yet. */
  results: [] as ReturnType<typeof seenWord>[],

  /** Answers to an older load are dropped. */
  classicLoadSequence: 0,
  listLoading: true,
  listError: '',
  /** The card that is shown, and those that were built, by their place. */
  wordData: null as WordCardRecord | null,
  detailCache: new Map<number, WordCardRecord>(),
  loadingWord: false,

  pageVisible: false,
  /** The exercise is open, or its result is not taken in yet. */
  awaitingInterleave: false,
  sessionFinished: false,
});

export type ClassicRound = ReturnType<typeof roundState> & {
  readonly useDailyTask: boolean;
  readonly dailyTaskDisposed: boolean;
  dailyTask: LearningTask | null;
};

export const currentWord = (round: ClassicRound): ClassicWord | undefined => round.words[round.currentIndex];

export const isLastWord = (round: ClassicRound): boolean =>
  round.words.length > 0 && round.currentIndex >= round.words.length - 1;

export const isWhollyPracticed = (round: ClassicRound): boolean =>
  round.words.length > 0 && round.practicedThrough >= round.words.length - 1;

/** 0 in a round that is no task. */
export const taskIdOf = (round: ClassicRound): number => round.dailyTask?.task_id ?? 0;

export function markLearnedThrough(round: ClassicRound, position: number): void {
  round.words.forEach((word, at) => (word.learned = at <= position));
}

export function replaceWords(round: ClassicRound, words: ClassicWord[]): void {
  round.words = words;
  round.wordData = null;
  round.detailCache.clear();
  round.loadingWord = false;
}

const markedGeneration = (round: ClassicRound): number =>
  readRestartGeneration(platform.storage, round.storageAccountId, round.workbookId);

/** A wordbook that was restarted meanwhile must not get its old progress back. */
export const canPersistCurrentGeneration = (round: ClassicRound): boolean =>
  markedGeneration(round) <= round.restartGeneration;

/** Taken before the page waits for anything, and compared after it. */
export interface ClassicLoadIdentity {
  account: string;
  token: string;
  workbook: string;
  generation: number;
  sequence: number;
  /** By the phone's own calendar. */
  date: string;
}

export const captureClassicLoadIdentity = (round: ClassicRound): ClassicLoadIdentity => ({
  ...captureRequestIdentity(platform.storage),
  workbook: round.workbookId,
  generation: markedGeneration(round),
  sequence: round.classicLoadSequence,
  date: new Date().toDateString(),
});

/** Nobody waits for this step any more: a newer load has begun, or the page or its learner is gone. */
export function isSuperseded(round: ClassicRound, identity: ClassicLoadIdentity): boolean {
  const { account, token } = captureRequestIdentity(platform.storage);
  return (
    round.dailyTaskDisposed ||
    identity.sequence !== round.classicLoadSequence ||
    identity.account !== account ||
    identity.account !== round.storageAccountId ||
    identity.token !== token ||
    identity.workbook !== round.workbookId
  );
}

/** Not superseded, and neither has the day ended nor was the wordbook restarted. */
export const isCurrentClassicLoad = (round: ClassicRound, identity: ClassicLoadIdentity): boolean =>
  !isSuperseded(round, identity) &&
  identity.date === new Date().toDateString() &&
  markedGeneration(round) <= Math.max(identity.generation, round.restartGeneration);
