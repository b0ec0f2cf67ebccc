/*
 * Builds the items and tokens of a training round and sends them as one batch. Answers become
 * items, of which one is kept for each entry; a chunk's token is derived from the round's, so the
 * same round and index give the same token again. Nothing is stored or retried here: a failure
 * goes to the caller.
 */
import type { BatchReceipt, TrainingKind, TrainingResultItem } from '../../../../contract/vocabulary/training';
import type { RequestOptions } from '../../../api/request/request';
import { workbookApi } from '../../../api/workbookApi';
import { countOf } from '../../records/numbers';
import { recordOf } from '../../records/fields';

type TrainingBatch = {
  client_token: string;
  training_kind: TrainingKind;
  items: readonly TrainingResultItem[];
  workbook_id?: number | string;
  account_key?: string;
};

export const NOT_SYNCED = '学习记录未同步，请点击重试';

const FAMILIARITY_OF_KNOWN = 3;
const LONGEST_CHUNK_TOKEN = 48;

export const resultItemOf = (entryId: number, isKnown: boolean): TrainingResultItem => ({
  entry_id: entryId,
  familiarity: isKnown ? FAMILIARITY_OF_KNOWN : 0,
  mark_type: isKnown ? 'known' : 'unknown',
});

/** One item an entry: in the place of its first answer, with the values of its last. */
export const distinctItems = (results: readonly TrainingResultItem[]): TrainingResultItem[] => [
  ...new Map(results.filter((item) => item.entry_id > 0).map((item) => [item.entry_id, item])).values(),
];

/**
 * `slice` drops the leading "0." and keeps up to 12 random base-36 digits.
 */
export const newTrainingToken = (prefix: 'train' | 'training_review' = 'train'): string =>
  `${prefix}_${Date.now()}_${Math.random().toString(36).slice(2, 14)}`;

export function trainingChunkToken(token: string, index: number): string {
  const suffix = `_c${index}`;
  // The token is cut and not the suffix, so that chunks stay distinct: index 3 leaves 45
  // characters before "_c3".
  return token.replace(/[^\w-]/g, '').slice(0, LONGEST_CHUNK_TOKEN - suffix.length) + suffix;
}

/** Rejects unless the server has confirmed every item. */
export async function sendBatch(batch: TrainingBatch, options?: RequestOptions): Promise<void> {
  const receipt = recordOf<BatchReceipt>((await workbookApi.batchSaveEntryState(batch, options)).data);
  // Both counts must fit: a receipt without failures but with fewer saved items is refused too.
  if (countOf(receipt.failed_count) !== 0 || countOf(receipt.saved_count) !== batch.items.length)
    throw new Error('save_incomplete');
}
