import type { ApiEnvelope } from '../../../contract/envelope';
import type { ReviewReceipt, ReviewSubmission } from '../../../contract/vocabulary/review';
import { readAnswerErrorCode } from '../../api/request/serverErrors';
import { type FieldsOf, isRecord, textIn } from '../records/fields';

/** After these, sending the same judgement again is of no use: the queue must be read anew. */
const trainingReviewStaleCodes: readonly string[] = [
  'learning_review_task_stale',
  'review_not_due',
  'learning_review_entry_unavailable',
  'review_before_first_learning_completed',
  'learning_review_client_token_conflict',
  'workbook_restart_generation_conflict',
  'entry_not_in_workbook',
  'action_invalid',
  'learning_review_params_invalid',
];

/** In place of what the request layer has said of the refusal, which is to read the queue anew. */
export const SAVED_WITHOUT_REFUSED = '有单词已不在待复习中，其余结果已保存';

export const isStaleReviewFailure = (failure: unknown): boolean =>
  trainingReviewStaleCodes.includes(readAnswerErrorCode(failure));

/** What the server has made of one judgement. */
export interface ConfirmedReview {
  outcome: string;
  /** The word is done for today. */
  nodeCompleted: boolean;
  /** The task under which the word is to be asked once more today; empty when it is not. */
  nextTaskKey: string;
}

const completedOutcomes = ['review_node_completed', 'review_stage_completed'];

/** Throws `unconfirmed` where there is no answer, and the answer itself where it grants nothing. */
export function dataOf<Answer>(answer: ApiEnvelope | undefined, unconfirmed: string): FieldsOf<Answer> {
  if (!answer) throw new Error(unconfirmed);
  if (answer.code !== 1 || !isRecord(answer.data)) throw answer;
  return answer.data as FieldsOf<Answer>;
}

/** Throws unless the answer is the receipt of just this submission. */
export function readReviewReceipt(
  answer: ApiEnvelope | undefined,
  sent: Pick<ReviewSubmission, 'entry_id' | 'result' | 'task_key' | 'business_date'>,
): ConfirmedReview {
  const receipt = dataOf<ReviewReceipt>(answer, 'review_unconfirmed');
  const isRequeued = Number(receipt.requeue_same_day) === 1;
  const nextTaskKey = isRequeued ? textIn(receipt, 'next_task_key') : '';
  const repeats = (name: 'task_key' | 'business_date'): boolean => !sent[name] || receipt[name] === sent[name];
  const fits =
    Number(receipt.entry_id) === Number(sent.entry_id) &&
    receipt.result === sent.result &&
    textIn(receipt, 'business_date') !== '' &&
    repeats('business_date') &&
    repeats('task_key') &&
    isRequeued === (nextTaskKey !== '');
  if (!fits) throw new Error('review_receipt_invalid');

  const outcome = textIn(receipt, 'outcome');
  const nodeCompleted = Boolean(receipt.counted_as_review_completed_today) || completedOutcomes.includes(outcome);
  return { outcome, nodeCompleted, nextTaskKey };
}
