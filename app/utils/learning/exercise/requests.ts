import type { ApiEnvelope } from '../../../../contract/envelope';
import { workbookApi } from '../../../api/workbookApi';
import { type Fields, recordOf } from '../../records/fields';
import { type ClassicExerciseQuestion, numberIn } from './questions/question';

/** The exercise says itself what has gone wrong. */
export const SILENT = { silent: true } as const;

/** The `data` of an answer, with the fields of a `session` inside it laid over it. */
export function unwrapData({ data }: ApiEnvelope): Fields {
  const fields = recordOf(data);
  return { ...fields, ...recordOf(fields['session']) };
}

export const sessionIdIn = (data: Fields): number => numberIn(data, 'session_id', 'sessionId');

export const readSession = (sessionId: number): Promise<Fields> =>
  workbookApi.classicPracticeState({ session_id: sessionId, client_bundle_version: 1 }, SILENT).then(unwrapData);

/** Refuses the state of any other session. */
export function requireSession(state: Fields, sessionId: number): void {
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
): Promise<Fields> {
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
