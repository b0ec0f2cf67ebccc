import type { KeyValueStore } from '../../../platform/platform';
import { getLoginEpoch, syncLoginEpoch, whenLoginChanges } from '../login/loginEpoch';
import { isAbsent, isRecord } from '../records/fields';
import { dropOldest } from '../storage/dropOldest';

export const roundModeLabels = {
  classic: '经典模式',
  speed: '极速模式',
  spell: '拼写模式',
  dictation: '听写模式',
} as const;

type RoundMode = keyof typeof roundModeLabels;

/** The result of a finished learning round, as its result page and the share poster show it. */
export interface LearningRoundSummary {
  readonly mode: RoundMode;
  /** Words that count as learned, of `totalCount` in the round. */
  readonly wordCount: number;
  readonly totalCount: number;
  readonly correctCount: number;
  /** Only rounds with an exercise have questions. */
  readonly questionTotal: number | null;
  readonly questionCorrect: number | null;
  readonly durationSec: number | null;
  /** Whole percent: of the questions where there were any, else of the words. */
  readonly accuracy: number;
}

const MAX_ROUNDS = 16;

/** Summaries stay in memory, under an id that says nothing: a page's address carries the id and no figures. */
const roundSummaryStore = new Map<string, LearningRoundSummary>();
let roundIdCounter = 0;

whenLoginChanges(() => roundSummaryStore.clear());

const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0;
const isMode = (value: unknown): value is RoundMode =>
  typeof value === 'string' && Object.hasOwn(roundModeLabels, value);

export function normalizeRoundSummary(value: unknown): LearningRoundSummary | null {
  if (!isRecord(value)) return null;
  const { mode, wordCount, totalCount, correctCount, questionTotal, questionCorrect, durationSec } = value;
  if (!isMode(mode) || !isCount(wordCount) || !isCount(totalCount) || !isCount(correctCount)) return null;
  if (wordCount === 0 || wordCount > totalCount || correctCount > wordCount) return null;

  const hasQuestions = isCount(questionTotal) && isCount(questionCorrect) && questionCorrect <= questionTotal;
  if (!hasQuestions && !(isAbsent(questionTotal) && isAbsent(questionCorrect))) return null;
  if (!isAbsent(durationSec) && !isCount(durationSec)) return null;

  const [right, of] = hasQuestions && questionTotal > 0 ? [questionCorrect, questionTotal] : [correctCount, totalCount];
  return Object.freeze({
    mode,
    wordCount,
    totalCount,
    correctCount,
    questionTotal: hasQuestions ? questionTotal : null,
    questionCorrect: hasQuestions ? questionCorrect : null,
    durationSec: durationSec ?? null,
    // Multiplied first: 23 / 40 * 100 is a little less than 57.5.
    accuracy: Math.round((right * 100) / of),
  });
}

/** Gives the round's id, or none when nobody is logged in, the round belongs to an earlier login or its figures cannot be right. */
export function saveRoundSummary(storage: KeyValueStore, summary: unknown, epoch?: number): string | null {
  if (!syncLoginEpoch(storage)) return null;
  if (epoch !== undefined && epoch !== getLoginEpoch(storage)) return null;
  const round = normalizeRoundSummary(summary);
  if (!round) return null;

  roundIdCounter += 1;
  const id = `round_${crypto.getRandomValues(new Uint32Array(4)).join('_')}_${roundIdCounter.toString(36)}`;
  roundSummaryStore.set(id, round);
  dropOldest(roundSummaryStore, MAX_ROUNDS);
  return id;
}

export function readRoundSummary(storage: KeyValueStore, id: unknown): LearningRoundSummary | null {
  if (!syncLoginEpoch(storage) || typeof id !== 'string') return null;
  const round = roundSummaryStore.get(id);
  return round ? { ...round } : null;
}
