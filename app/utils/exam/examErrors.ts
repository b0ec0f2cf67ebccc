import type { ApiEnvelope } from '../../../contract/envelope';
import { recordOf, wordIn } from '../records/fields';

/** What a refusal of the server says, or an error of the engine. */
export const errorCodeOf = (error: unknown): string => wordIn(recordOf<Error & ApiEnvelope>(error), 'msg', 'message');

/** The session is over: nothing more can be sent to it. */
export const isTerminalSessionError = (error: unknown): boolean =>
  ['session_expired', 'session_not_ongoing', 'session_not_found'].includes(errorCodeOf(error));

/** The session has no such question. */
export const isPositionError = (error: unknown): boolean =>
  /target_question|question_(?:not_found|out_of_range)/.test(errorCodeOf(error));

/** Why a learner cannot go on in a paper: one that is over, perhaps handed in on another phone, has lost no network. */
export const stepFailureText = (error: unknown, otherwise: string): string =>
  isTerminalSessionError(error) ? '考试已结束，点「交卷」查看成绩' : otherwise;

/** What is said of `what` that came too late: a session that is over has run out of time, or was handed in or left, perhaps on another phone. */
export const notCounted =
  (what: string) =>
  (error: unknown): string =>
    `${errorCodeOf(error) === 'session_expired' ? '考试时间已到' : '已交卷或已在别处结束'}，${what}未计入`;
