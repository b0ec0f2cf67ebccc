import { platform } from '../../../../platform/current';
import { whileLocked } from '../../async/whileLocked';
import { readToken } from '../../login/storedLogin';
import { errorCodeOf, notCounted } from '../examErrors';
import { type AnswerPayload, drainPendingAnswers, listPendingAnswerPayloads, sessionsWithAnswers } from './answerQueue';
import { sendAnswer } from './sendAnswer';

const work = { sending: false };

/** Another learner's session is unknown to the server, too: their answers wait until they log in again. */
const NOT_OWN = 'not_own_session';
const notOwn = new Set<string>();

const sendOwn = (answer: AnswerPayload): Promise<unknown> =>
  sendAnswer(answer).catch((error) => {
    throw errorCodeOf(error) === 'session_not_found' ? new Error(NOT_OWN) : error;
  });

/** Sends what waits for the network, whether its page is still open or not, and tells of what comes too late. */
export const sendLeftAnswers = (): Promise<void> =>
  whileLocked(work, 'sending', async () => {
    for (const sessionId of sessionsWithAnswers()) {
      const owner = `${readToken(platform.storage)} ${sessionId}`;
      if (notOwn.has(owner)) continue;
      const { length } = listPendingAnswerPayloads(sessionId);
      const { terminal, error } = await drainPendingAnswers(sessionId, sendOwn);
      if (errorCodeOf(error) === NOT_OWN) notOwn.add(owner);
      if (terminal) platform.ui.toast({ title: notCounted(`${length} 题答案`)(error), durationMs: 3000 });
    }
  });
