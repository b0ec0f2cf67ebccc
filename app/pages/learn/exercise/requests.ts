import type { ApiEnvelope } from '../../../../contract/envelope';
import type { AnswerReceipt, CardReceipt, SessionRecord } from '../../../../contract/vocabulary/exercise';
import { workbookApi } from '../../../api/workbookApi';
import { type FieldsOf, numberIn, recordOf } from '../../../utils/records/fields';
import type { ClassicExerciseQuestion } from '../../../utils/learning/questions/question';
import type { ScopeFields } from './validateQueue';

/** The exercise says itself what has gone wrong. */
export const SILENT = { silent: true } as const;

/** What the server says of an exercise, with the names that older ones have for some fields. */
export type ExerciseFields = ScopeFields &
  FieldsOf<
    SessionRecord | AnswerReceipt | CardReceipt,
    'session' | 'sessionId' | 'list' | 'wordResults' | 'wordResult' | 'state'
  >;

/** The `data` of an answer, with the fields of a `session` inside it laid over it. */
export function unwrapData({ data }: ApiEnvelope): ExerciseFields {
  const fields: ExerciseFields = recordOf(data);
  return { ...fields, ...recordOf(fields.session) };
}

export const sessionIdIn = (data: FieldsOf<Pick<SessionRecord, 'session_id'>, 'sessionId'>): number =>
  numberIn(data, 'session_id', 'sessionId');

export const readSession = (sessionId: number): Promise<ExerciseFields> =>
  workbookApi.classicPracticeState({ session_id: sessionId, client_bundle_version: 1 }, SILENT).then(unwrapData);

/** Refuses the state of any other session. */
export function requireSession(state: ExerciseFields, sessionId: number): void {
  if (sessionIdIn(state) !== sessionId) throw new Error('练习会话状态不匹配');
}

/** Whether the server says that the session is over. */
export async function endSession(sessionId: number): Promise<boolean> {
  const { status } = unwrapData(await workbookApi.classicPracticeExit({ session_id: sessionId }, SILENT));
  return status === 'cancelled' || status === 'finished';
}

export function sendAnswer(
  sessionId: number,
  question: ClassicExerciseQuestion,
  key: string,
  costMs: number,
): Promise<ExerciseFields> {
  const answer = {
    session_id: sessionId,
    question_id: question.id,
    question_content_revision: question.contentRevision,
    user_answer: key,
    cost_ms: costMs,
    compact_response: 1,
    client_bundle_version: 1,
  };
  return workbookApi.classicPracticeAnswer(answer, SILENT).then(unwrapData);
}
