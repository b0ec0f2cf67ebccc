/*
 * Turns a raw answer about a preparation into a checked state, and a state that ended badly into
 * an error with a text for the learner. The caller passes in the numbers it already knows, and an
 * answer that does not continue them is refused. Counts, delay and retry flag are brought into one
 * form here, so that code further on need not look at the raw fields.
 */
import { clamp } from '../../../../contract/arithmetic';
import type { PreparationRecord } from '../../../../contract/vocabulary/learning';
import { countOf } from '../../records/numbers';
import { type FieldsOf, isRecord, recordOf, wordIn } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { DAY_OR_BOOK_CHANGED } from '../learningIdentity';

const states = ['queued', 'preparing', 'ready', 'failed', 'cancelled', 'expired', 'superseded'] as const;

/** Ours is ready, or too old, at the first answer. Other servers may take their time, or fail. */
type PreparationFields = FieldsOf<
  PreparationRecord,
  'error_code' | 'processed_count' | 'candidate_count' | 'retry_after_ms' | 'retryable'
>;

/** How far the server has got with a task. */
export interface PreparationState {
  prepare_id: number;
  attempt_no: number;
  state: (typeof states)[number];
  processed_count: number;
  candidate_count: number;
  retry_after_ms: number;
  retryable: boolean;
  error_code: string;
  /** With "ready". */
  task?: unknown;
}

/**
 * The pair that ties one answer to the next.
 */
export type KnownPreparation = Pick<PreparationState, 'prepare_id' | 'attempt_no'>;

/** The wait that the server asks for, within what a learner and the server can bear. */
export const pollDelayMs = (asked: unknown): number => clamp(Number(asked) || 1000, 500, 3000);

export function normalizePreparationState(data: unknown, previous: KnownPreparation | null): PreparationState {
  const answer: PreparationFields = recordOf(data);
  const state = states.find((one) => one === answer.state);
  const id = positiveId(answer.prepare_id);
  const attempt = positiveId(answer.attempt_no);
  // The id must stay the same and the attempt may rise but not fall. After preparation 7, attempt
  // 2, the pair 7 and 3 passes, while 7 and 1 or 8 and 2 are refused.
  const continues = !previous || (id === previous.prepare_id && attempt >= previous.attempt_no);
  if (!state || !id || !attempt || !continues) throw new Error('学习准备状态已变化，请返回重新进入');
  // The task is tested only for being a record; its contents are passed on as they came.
  if (state === 'ready' && !isRecord(answer.task)) throw new Error('学习准备结果暂不可用，请重试');

  // A missing count is taken as 0, but one that cannot be read as a count, such as -1, is refused
  // below.
  const processed = countOf(answer.processed_count ?? 0);
  const candidates = countOf(answer.candidate_count ?? 0);
  if (processed === null || candidates === null) throw new Error('学习准备进度暂不可用，请重试');
  // The raw fields are spread first, so the checked values replace them.
  return {
    ...answer,
    prepare_id: id,
    attempt_no: attempt,
    state,
    processed_count: processed,
    candidate_count: candidates,
    retry_after_ms: pollDelayMs(answer.retry_after_ms),
    retryable: answer.retryable === true || answer.retryable === 1,
    error_code: wordIn(answer, 'error_code'),
  };
}

/**
 * States without a text here fall back to the general one in the error's constructor.
 */
const endTexts: Partial<Record<PreparationState['state'], string>> = {
  cancelled: '本次准备已取消，请返回重新进入',
  expired: DAY_OR_BOOK_CHANGED,
  superseded: '已开始新的学习任务，请返回重新进入',
  failed: '本轮单词暂时无法准备，请返回重试',
};

/**
 * The flag counts only together with "failed"; a cancelled preparation marked retryable still
 * cannot be retried.
 */
export const canRetryPreparation = (preparation: PreparationState | null): boolean =>
  preparation?.state === 'failed' && preparation.retryable;

/** A preparation that ended without a task. */
export class PreparationStateError extends Error {
  readonly code: string;
  readonly preparationState: PreparationState;

  constructor(preparation: PreparationState) {
    const text = canRetryPreparation(preparation) ? '本轮单词准备失败，请点击重新加载' : endTexts[preparation.state];
    super(text ?? '学习准备暂不可用，请重试');
    // Without an error code from the server the state supplies one: "failed" gives
    // learning_preparation_failed.
    this.code = preparation.error_code || `learning_preparation_${preparation.state}`;
    this.preparationState = preparation;
  }
}
