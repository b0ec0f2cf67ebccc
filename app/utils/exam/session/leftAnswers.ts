import { platform } from '../../../../platform/current';
import { practiceApi } from '../../../api/practiceApi';
import { errorCodeOf, notCounted } from '../examErrors';
import { type AnswerPayload, drainPendingAnswers, listPendingAnswerPayloads, sessionsWithAnswers } from './answerQueue';

/** Another learner's session is unknown to the server, too: their answers wait until they log in again. */
async function sendOwn(answer: AnswerPayload): Promise<void> {
  await practiceApi.answerSubmitV2(answer, { silent: true }).catch((error) => {
    throw errorCodeOf(error) === 'session_not_found' ? new Error('not_own_session') : error;
  });
}

/** Sends what was still waiting for the network when its page was closed, and tells of what comes too late. */
export async function sendLeftAnswers(): Promise<void> {
  for (const sessionId of sessionsWithAnswers()) {
    const { length } = listPendingAnswerPayloads(sessionId);
    const { terminal, error } = await drainPendingAnswers(sessionId, sendOwn);
    if (terminal) platform.ui.toast({ title: notCounted(`${length} 题答案`)(error), durationMs: 3000 });
  }
}
