import type { SessionRecord, WordResultRecord } from '../../../../contract/vocabulary/exercise';
import {
  type FieldsOf,
  isRecord,
  type NameIn,
  numberIn,
  recordOf,
  recordsOf,
  textIn,
} from '../../../utils/records/fields';
import { type ClassicExerciseQuestion, isYes } from '../../../utils/learning/questions/question';
import { reasonText } from '../../../utils/learning/questions/vocabulary';

/* What a session says of its words, beside their questions. */

/** A word, or a type of question for it, that is left out. Ours only leaves out types: older servers skip whole words. */
type LeftOutFields = FieldsOf<
  SessionRecord['unavailable'][number],
  'id' | 'entryId' | 'questionType' | 'code' | 'message' | 'affects_session_scope' | 'affectsSessionScope'
>;

type WordResultFields = FieldsOf<WordResultRecord, 'entryId' | 'questionCount'>;

/** A word on which the server has made no questions. */
export interface ClassicSkippedItem {
  entryId: number;
  reasonCode: string;
  affectsSessionScope: boolean;
  reason: string;
}

/** A type of question that could not be made for a word. */
export interface ClassicUnavailableItem {
  entryId: number;
  questionType: string;
  reasonCode: string;
  reason: string;
}

interface ClassicWordResult {
  entryId: number;
  /** "passed" once the word is done. */
  status: string;
  questionCount: number;
  answered: number;
  right: number;
  applied: boolean;
}

/** By entry id. */
export type WordResults = Readonly<Record<string, ClassicWordResult>>;

function reasonOf(raw: unknown) {
  const item: LeftOutFields = isRecord(raw) ? raw : { id: raw };
  const reasonCode = textIn(item, 'reason', 'code');
  const entryId = numberIn(item, 'entry_id', 'entryId', 'id');
  return { entryId, reasonCode, reason: reasonText(reasonCode, textIn(item, 'message')) };
}

export const normalizeSkipped = (list: unknown): ClassicSkippedItem[] =>
  (Array.isArray(list) ? list : [])
    .map((raw) => {
      const item: LeftOutFields = recordOf(raw);
      return {
        ...reasonOf(raw),
        affectsSessionScope: numberIn(item, 'affects_session_scope', 'affectsSessionScope') === 1,
      };
    })
    .filter(({ entryId }) => entryId > 0);

export const normalizeUnavailable = (list: unknown): ClassicUnavailableItem[] =>
  recordsOf(list)
    .map((item: LeftOutFields) => ({ ...reasonOf(item), questionType: textIn(item, 'question_type', 'questionType') }))
    .filter(({ entryId }) => entryId > 0);

export function normalizeWordResults(results: unknown): WordResults {
  const read = Object.entries(recordOf(results)).map(([key, raw]): ClassicWordResult => {
    const result: WordResultFields = recordOf(raw);
    const count = (...names: NameIn<WordResultFields>[]): number => Math.max(0, numberIn(result, ...names));
    return {
      entryId: numberIn(result, 'entry_id', 'entryId') || Number(key),
      status: textIn(result, 'status') || 'pending',
      questionCount: count('question_count', 'questionCount'),
      answered: count('answered'),
      right: count('right'),
      applied: isYes(result.applied),
    };
  });
  return Object.fromEntries(read.filter(({ entryId }) => entryId).map((result) => [result.entryId, result]));
}

/** In ascending order. */
export const passedEntryIds = (results: WordResults): number[] =>
  Object.values(results)
    .filter(({ status }) => status === 'passed')
    .map(({ entryId }) => entryId)
    .sort((one, other) => one - other);

export const wordsOf = (questions: readonly ClassicExerciseQuestion[]): number[] => [
  ...new Set(questions.map(({ entryId }) => entryId)),
];

/** By the server's word; where it has said nothing, the words with two questions or more and no wrong answer. */
export function passedWordCount(results: WordResults, questions: readonly ClassicExerciseQuestion[]): number {
  if (Object.keys(results).length > 0) return passedEntryIds(results).length;
  return wordsOf(questions).filter((entryId) => {
    const own = questions.filter((question) => question.entryId === entryId);
    return own.length >= 2 && own.every(({ answered, isCorrect }) => answered && isCorrect);
  }).length;
}

export const skippedSummary = (skipped: readonly ClassicSkippedItem[]): string =>
  skipped
    .slice(0, 2)
    .map(({ reason }) => reason)
    .join('；') || '缺少可生成两种题型的必要字段';
