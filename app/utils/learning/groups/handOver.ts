import { type FieldsOf, textIn } from '../../records/fields';
import { sameIds } from '../entryIds';

/*
 * How the cards and the exercise talk. The cards store the context of a group (`learningKeys.exerciseContext`) and open the exercise; that
 * tells `GROUP_ANSWERED`, stores its result (`learningKeys.exerciseResult`) and goes back, where the cards take the result in.
 */

/** What is to be practised. */
export interface ClassicExerciseContext {
  workbook_id: string;
  restart_generation: number;
  /** 0 without a task. */
  task_id: number;
  entry_ids: number[];
  chapter: string;
  chapter_id: string;
  stage_no: string;
  source: string;
  order: string;
  /** The order of the cards. */
  origin_order?: string;
  preparation_token?: string;
  /** Milliseconds. */
  created_at: number;
  /** The exercise makes it. With the same one it gets the same session from the server. */
  client_token?: string;
}

export type ContextFields = FieldsOf<ClassicExerciseContext>;

export interface ClassicInterleaveResult {
  resultVersion: 1;
  workbookId: string;
  restartGeneration: number;
  taskId: number;
  /** `interleave_end` and `interleave_scope` of the exercise's address, handed back. */
  endIndex: number;
  scopeKey: string;
  entryIds: number[];
  passedEntryIds: number[];
  skipped: unknown[];
  learned: number;
  correct: number;
  questionTotal: number;
  questionCorrect: number;
  /** Seconds. */
  duration: number;
  completedAt: number;
}

export const GROUP_ANSWERED = 'classic:group-answered';

export interface GroupAnsweredEvent {
  end: number;
  scopeKey: string;
  taskId: number;
  workbookId: string;
  restartGeneration: number;
}

/** A learner who enters the same group again, also after a restart of the app, goes on in the session that was made for it. */
export function reusableClassicClientToken(
  stored: ContextFields | null,
  context: ClassicExerciseContext,
): { client_token: string; created_at: number } | null {
  const token = stored && textIn(stored, 'client_token');
  if (!stored || !token || !isSameGroup(stored, context)) return null;
  return { client_token: token, created_at: Number(stored.created_at) || Date.now() };
}

/** The fields of a context that say which group it is of, beside its words. */
export const groupTexts = ['workbook_id', 'source', 'chapter', 'chapter_id', 'stage_no'] as const;
export const groupNumbers = ['task_id', 'restart_generation'] as const;

export const isSameGroup = (stored: ContextFields, context: ClassicExerciseContext): boolean =>
  groupTexts.every((name) => textIn(stored, name) === context[name]) &&
  groupNumbers.every((name) => Number(stored[name] ?? 0) === context[name]) &&
  (textIn(stored, 'order') || 'provided') === context.order &&
  sameIds(stored.entry_ids, context.entry_ids);
