import {
  trainingBatchLimits,
  type TrainingCapabilities,
  type TrainingKind,
} from '../../../../contract/vocabulary/training';
import { reviewApi } from '../../../api/reviewApi';
import { workbookApi } from '../../../api/workbookApi';
import { recordOf } from '../../records/fields';
import {
  type ConfirmedReview,
  isStaleReviewFailure,
  readReviewReceipt,
  SAVED_WITHOUT_REFUSED,
} from '../../review/reviewReceipt';
import { toast } from '../../toast';
import { sendBatch, trainingChunkToken } from './batch';
import type { TrainingBatchRecord, TrainingPendingRecord } from './pendingRecord';
import { isSoundReviewRecord, type TrainingReviewPendingRecord } from './reviewRecord';

/** What a record needs on its way to the server. Both throw to end the way. */
export interface Keeper {
  /** That the record is still that of whoever is logged in. */
  requireOwner(): void;
  /** Stores how far it has come, before anything more is sent. */
  keep(record: TrainingPendingRecord): void;
}

/** After these the batch cannot succeed as it is. */
export const trainingTerminalErrorCodes: readonly string[] = [
  'items_required',
  'items_too_many',
  'training_submission_invalid',
  'training_kind_invalid',
  'training_item_invalid',
  'training_entry_duplicate',
  'training_entry_not_found',
  'training_client_token_conflict',
  'training_receipt_invalid',
  'training_save_incomplete',
  'learning_v1_client_state_write_forbidden',
];

export async function sendBatchRecord(record: TrainingBatchRecord, kind: TrainingKind, keeper: Keeper): Promise<void> {
  const { account_key, client_token, workbook_id, items, chunk_cursor: cursor = 0 } = record;
  const batch = { account_key, client_token, workbook_id, items, training_kind: kind };
  const chunkSize = trainingBatchLimits[kind];

  // A server without receipts would count a repeated batch twice.
  const { data } = await workbookApi.trainingCapabilities();
  if (Number(recordOf<TrainingCapabilities>(data).atomic_receipt_version) !== 1) throw new Error('receipt_unsupported');
  keeper.requireOwner();
  if (items.length <= chunkSize) return sendBatch(batch);

  let start = Number.isInteger(cursor) && cursor >= 0 && cursor <= items.length ? cursor : 0;
  while (start < items.length) {
    keeper.requireOwner();
    const chunk = items.slice(start, start + chunkSize);
    const token = trainingChunkToken(client_token, Math.floor(start / chunkSize));
    await sendBatch({ ...batch, client_token: token, items: chunk });
    start += chunk.length;
    keeper.keep({ ...record, chunk_cursor: start });
  }
}

/**
 * One judgement a request. A word that the server wants once more today simply stays due; one that is due no longer, such as a word that
 * another phone has reviewed meanwhile, is left out.
 */
export async function sendReviewRecord(record: TrainingReviewPendingRecord, keeper: Keeper): Promise<void> {
  if (!isSoundReviewRecord(record)) throw new Error('review_pending_invalid');
  let { items, acks } = record;
  let refusal: unknown = null;
  for (const item of record.items.slice(record.cursor)) {
    keeper.requireOwner();
    const confirmed = await submitReview(item).catch((failure: unknown) => {
      if (!isStaleReviewFailure(failure)) throw failure;
      refusal = failure;
    });
    keeper.requireOwner();
    if (!confirmed) {
      items = items.filter((other) => other !== item);
      continue;
    }
    const { nextTaskKey, outcome } = confirmed;
    const { entry_id, task_key, business_date, result } = item;
    const requeue = { next_task_key: nextTaskKey, requeue_same_day: Number(nextTaskKey !== '') };
    acks = [...acks, { entry_id, task_key, business_date, result, ...requeue, outcome }];
    keeper.keep({ ...record, items, cursor: acks.length, acks });
  }
  if (!refusal) return;
  if (acks.length === 0) throw refusal;
  toast(SAVED_WITHOUT_REFUSED);
}

const submitReview = async (item: TrainingReviewPendingRecord['items'][number]): Promise<ConfirmedReview> =>
  readReviewReceipt(await reviewApi.learningReviewSubmit(item), item);
