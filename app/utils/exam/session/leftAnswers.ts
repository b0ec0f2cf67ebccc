import { platform } from '../../../../platform/current';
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

const sendOwn = (answer: AnswerPayload): Promise<unknown> =>
  sendAnswer(answer, { timeout: PATIENCE_MS }).catch((error) => {
    throw errorCodeOf(error) === 'session_not_found' ? new Error(NOT_OWN) : error;
  });

/** Sends what waits for the network, whether its page is still open or not, and tells of what comes too late. */
export const sendLeftAnswers = (): Promise<void> =>
  whileLocked(work, 'sending', async () => {
    for (const sessionId of sessionsWithAnswers()) {
      const owner = `${readToken(platform.storage)} ${sessionId}`;
      if (notOwn.has(owner)) continue;
      const waiting = listPendingAnswerPayloads(sessionId);
      if (waiting.some(({ waited_ms }) => waited_ms < LEFT_MS)) continue;
      const { late, error } = await drainPendingAnswers(sessionId, sendOwn);
      if (errorCodeOf(error) === NOT_OWN) notOwn.add(owner);
      if (late) platform.ui.toast({ title: notCounted(`${late.size} 题答案`)(error), durationMs: 3000 });
    }
  });
