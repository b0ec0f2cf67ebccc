import type { AnswerReceipt } from '../../../../contract/exam/session';
import { platform } from '../../../../platform/current';
import { practiceApi } from '../../../api/practiceApi';
import type { RequestOptions } from '../../../api/request/request';
import { newClientToken } from '../../learning/clientToken';
import { recordOf } from '../../records/fields';
import { safeGetStorage, safeSetStorage } from '../../storage/safeStorage';
import { textOf } from '../../text/textOf';
import type { AnswerPayload } from './answerQueue';

/** The server has an answer of another phone: pages take it over, or ask where a text of their own stands against it. */
export const ANSWERED_ELSEWHERE = 'exam:answered-elsewhere';

const TURN_KEY = 'answer_request_turn';

/** A request that was given up may still arrive after those that were sent later, be it by the next start of the app. The server tells by these. */
function nextTurn(): { run: string; turn: number } {
  const last = recordOf<{ run: string; turn: number }>(safeGetStorage(platform.storage, TURN_KEY));
  const next = { run: textOf(last.run) || newClientToken('answers'), turn: (Number(last.turn) || 0) + 1 };
  safeSetStorage(platform.storage, TURN_KEY, next);
  return next;
}

/** For the answer queue: whoever waits for that tells the learner what has failed. */
export async function sendAnswer(answer: AnswerPayload, options?: RequestOptions): Promise<unknown> {
  const counted = { ...answer, ...nextTurn() };
  const { data } = await practiceApi.answerSubmitV2(counted, { ...options, silent: true });
  const { is_outdated, unseen_text } = recordOf<AnswerReceipt>(data);
  if (is_outdated) platform.ui.toast({ title: '已保留你在另一台设备上更新的答案', durationMs: 2500 });
  if (is_outdated || unseen_text) platform.events.emit(ANSWERED_ELSEWHERE);
  return data;
}
