import type { ReviewQueueRow } from '../../../contract/vocabulary/review';
import { type FieldsOf, type NameIn, textIn } from '../records/fields';
import type { ReviewCount } from './reviewQueue';

export type ReviewJudge = 'know' | 'unknow';

/** One word of a review session, as it is shown and as the draft keeps it. */
export interface ReviewSessionItem {
  _reviewKey: string;
  entryId: number;
  jp: string;
  kana: string;
  romaji: string;
  pos: string;
  meaning: string;
  audioUrl: string;
  audioVersion: number;
  taskKind: string;
  engine: string;
  taskKey: string;
  businessDate: string;
  expanded: boolean;
  judge: ReviewJudge | null;
  /** The server has confirmed its judgement. */
  committed: boolean;
  skipped: boolean;
  /** Made once: every attempt to send the judgement carries it. */
  submitToken: string;
  outcome: string;
  nodeCompleted: boolean;
  /** From the receipt: the task under which its second pass is sent. */
  nextTaskKey?: string;

  /** Of a second pass, which the phone adds before the server has a task for it. */
  _draftCorrection?: true;
  sourceTaskKey?: string;
  /** The server wants no judgement of it: a second pass that it has not asked for, or a word that is no longer due. */
  cancelled?: true;
}

const untouched = {
  expanded: false,
  judge: null,
  committed: false,
  skipped: false,
  submitToken: '',
  outcome: '',
  nodeCompleted: false,
} as const;

/** With what older servers say of a word's sound. */
type DueWordFields = FieldsOf<
  ReviewQueueRow,
  'audio_url' | 'audioUrl' | 'audio_attachment' | 'audio_version' | 'audioVersion'
>;

export function toReviewSessionItem(row: DueWordFields): ReviewSessionItem {
  const text = (...names: NameIn<DueWordFields>[]) => textIn(row, ...names);
  return {
    _reviewKey: text('task_key') || [text('engine') || 'legacy', text('entry_id'), text('business_date')].join('_'),
    entryId: Number(row.entry_id),
    jp: text('headword', 'kana'),
    kana: text('kana'),
    romaji: text('romaji'),
    pos: text('pos'),
    meaning: text('primary_gloss'),
    audioUrl: text('audio_url', 'audioUrl', 'audio_attachment'),
    audioVersion: Number(text('audio_version', 'audioVersion')) || 0,
    taskKind: text('task_kind') || 'scheduled_review',
    engine: text('engine') || 'v1',
    taskKey: text('task_key'),
    businessDate: text('business_date'),
    ...untouched,
  };
}

const keyOf = (word: ReviewSessionItem): string => word.taskKey || word._reviewKey;

const getsSecondPass = (word: ReviewSessionItem): boolean =>
  word.judge === 'unknow' && ['scheduled_review', 'legacy_recovery'].includes(word.taskKind);

function newSecondPass(word: ReviewSessionItem): ReviewSessionItem {
  const key = `draft-second:${keyOf(word)}`;
  return {
    ...word,
    ...untouched,
    _reviewKey: key,
    taskKey: key,
    taskKind: 'same_day_second',
    _draftCorrection: true,
    sourceTaskKey: keyOf(word),
  };
}

export const secondPassOf = (words: ReviewSessionItem[], word: ReviewSessionItem): ReviewSessionItem | undefined =>
  words.find((other) => other.sourceTaskKey === keyOf(word));

/** The session after a word was judged: an unknown word comes once more at its end, and no longer does once it is known. */
export function updateCorrectionDraft(words: ReviewSessionItem[], judged: ReviewSessionItem): ReviewSessionItem[] {
  const second = secondPassOf(words, judged);
  if (getsSecondPass(judged)) return second ? words : [...words, newSecondPass(judged)];
  return words.filter((word) => word !== second || word.committed);
}

/** The words of a draft that are still due, with their judgements; `null` when none is, or some have been sent. */
export function withDraftJudgements(
  fresh: ReviewSessionItem[],
  drafted: ReviewSessionItem[],
): ReviewSessionItem[] | null {
  const queued = new Map(fresh.map((word) => [word.taskKey, word]));
  const restored = new Map<string | undefined, ReviewSessionItem>();
  for (const { taskKey, entryId, committed, judge, skipped } of drafted.filter((word) => !word._draftCorrection)) {
    const word = queued.get(taskKey);
    if (committed) return null;
    if (word?.entryId === entryId) restored.set(taskKey, { ...word, judge, skipped });
  }
  const seconds = drafted.flatMap(({ _draftCorrection: isSecond, sourceTaskKey, entryId, judge, skipped }) => {
    const first = restored.get(sourceTaskKey);
    return isSecond && first?.entryId === entryId && getsSecondPass(first)
      ? { ...newSecondPass(first), judge, skipped }
      : [];
  });
  return restored.size > 0 ? [...restored.values(), ...seconds] : null;
}

export const firstOf = <Word>(words: Word[], count: ReviewCount): Word[] =>
  count === 'all' ? words : words.slice(0, count);

/** What the done page is told. A word and its second pass count as one, one that is no longer due not at all. */
export type ReviewDoneQuery = Record<'selected' | 'practiced' | 'completed' | 'pending' | 'skipped', number>;

export function doneCounts(selected: number, practiced: number, completed: number): ReviewDoneQuery {
  return { selected, practiced, completed, pending: practiced - completed, skipped: selected - practiced };
}

export function countSession(words: ReviewSessionItem[]): ReviewDoneQuery {
  const entries = (some: ReviewSessionItem[]): number => new Set(some.map((word) => word.entryId)).size;
  const committed = words.filter((word) => word.committed);
  const wanted = words.filter((word) => !word.cancelled);
  return doneCounts(entries(wanted), entries(committed), entries(committed.filter((word) => word.nodeCompleted)));
}
