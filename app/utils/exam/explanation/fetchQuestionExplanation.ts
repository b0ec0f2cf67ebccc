import type { ApiEnvelope } from '../../../../contract/envelope';
import { apiGet } from '../../../api/request/request';

/** Silent: the pages tell a failure in its place. */
export const fetchQuestionExplanation = (sessionId: string, itemId: string): Promise<ApiEnvelope> =>
  apiGet('/practice/questionExplanation', { session_id: sessionId, question_item_id: itemId }, { silent: true });
