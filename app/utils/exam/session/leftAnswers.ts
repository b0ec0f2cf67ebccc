import { platform } from '../../../../platform/current';
import { isTransientRequestError, type RequestOptions } from '../../../api/request/request';
import { whileLocked } from '../../async/whileLocked';
import { readToken } from '../../login/storedLogin';
import { errorCodeOf, notCounted } from '../examErrors';
import { type AnswerPayload, drainPendingAnswers, listPendingAnswerPayloads, sessionsWithAnswers } from './answerQueue';
import { sendAnswer } from './sendAnswer';

const work = { sending: false };

/** Whoever hands in meanwhile waits for what is under way: it must not hang for long. */
const PATIENCE_MS = 5000;

/** What was answered just now is sent by its page, a text at the next pause in typing. */
const LEFT_MS = 3000;

/** Another learner's session is unknown to the server, too: their answers wait until they log in again. */
const NOT_OWN = 'not_own_session';
const notOwn = new Set<string>();

const sendOwn = (answer: AnswerPayload, options?: RequestOptions): Promise<unknown> =>
  sendAnswer(answer, options).catch((error) => {
    throw errorCodeOf(error) === 'session_not_found' ? new Error(NOT_OWN) : error;
  });

/** Of one session; tells of what comes too late. */
async function sendLeft(sessionId: number, options?: RequestOptions): Promise<unknown> {
  const owner = `${readToken(platform.storage)} ${sessionId}`;
  if (notOwn.has(owner)) return undefined;
  const { late, error } = await drainPendingAnswers(sessionId, (answer) => sendOwn(answer, options));
  if (errorCodeOf(error) === NOT_OWN) notOwn.add(owner);
  if (late) platform.ui.toast({ title: notCounted(`${late.size} 题答案`)(error), durationMs: 3000 });
  return error;
}

/** Sends what waits for the network, whether its page is still open or not. */
export const sendLeftAnswers = (): Promise<void> =>
  whileLocked(work, 'sending', async () => {
    for (const sessionId of sessionsWithAnswers()) {
      const isBeingGiven = listPendingAnswerPayloads(sessionId).some(({ waited_ms }) => waited_ms < LEFT_MS);
      if (!isBeingGiven) await sendLeft(sessionId, { timeout: PATIENCE_MS });
    }
  });

/** A new drill ends the one before, which then takes no more answers: without a network for them it does not begin. */
export async function sendBeforeDrill(): Promise<void> {
  for (const sessionId of sessionsWithAnswers()) {
    const error = await sendLeft(sessionId);
    if (!isTransientRequestError(error)) continue;
    platform.ui.toast({ title: '网络请求失败' });
    throw error;
  }
}
