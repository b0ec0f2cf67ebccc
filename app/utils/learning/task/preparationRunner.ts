/*
 * Asks the server to prepare a task and then polls until the task is ready, the preparation has
 * ended otherwise, or a failure is not worth another try. One loop does the work: it waits, asks,
 * checks the answer against the last known reference, reports it and waits again. The loop and the
 * methods called by the page share a paused flag, a disposed flag and a single pending wait.
 * Pausing and disposing do not cancel a request under way; their effect on it shows once it has
 * settled.
 */
import type { ApiEnvelope } from '../../../../contract/envelope';
import { isTransientRequestError, type Parameters } from '../../../api/request/request';
import type { WorkbookApi } from '../../../api/workbookApi';
import { PAGE_CHANGED } from '../learningIdentity';
import {
  type KnownPreparation,
  normalizePreparationState,
  type PreparationState,
  PreparationStateError,
} from './preparationState';
import type { DailyPreparationReference } from './requestReference';

export const PREPARATION_REQUEST = { silent: true, timeout: 15_000 } as const;

export interface PreparationRunnerOptions {
  api: Pick<WorkbookApi, 'learningTaskPrepare' | 'learningTaskPreparationState'>;
  /** Throws when the request no longer belongs to its page. */
  assertCurrent(): void;
  onProgress(state: PreparationState): void;
  /** What to store, so that a page which starts anew goes on with this preparation. */
  onReference(reference: DailyPreparationReference): void;
  paused?: boolean;
  /** The answer to a first request that was sent while the page was still opening. */
  firstResponse?: Promise<ApiEnvelope> | null;
  /**
   * Counts failures in a row. The default of 2 allows three tries in all.
   */
  maxTransientRetries?: number;
  /**
   * Multiplied by the number of the retry, so the default gives waits of 800 and then 1600.
   */
  transientRetryDelayMs?: number;
}

/** Follows one preparation on the server until its task is ready. It asks nothing while its page is hidden, and serves once. */
export class PreparationRunner {
  readonly #options: PreparationRunnerOptions;
  #firstResponse: Promise<ApiEnvelope> | null;
  #paused: boolean;
  #disposed = false;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #waiter: (() => void) | undefined;
  #task: Promise<unknown> | undefined;

  constructor(options: PreparationRunnerOptions) {
    this.#options = options;
    this.#firstResponse = options.firstResponse ?? null;
    this.#paused = options.paused ?? false;
  }

  /** The task as the server sent it. */
  run(body: Parameters, reference: DailyPreparationReference): Promise<unknown> {
    // Later calls get the same promise, and their arguments are ignored.
    return (this.#task ??= this.#poll(body, reference));
  }

  pause(): void {
    this.#paused = true;
    // Clears the timer but keeps the waiter, so the loop stays suspended until resume or dispose
    // wakes it.
    clearTimeout(this.#timer);
  }

  /** What was left of a wait is not waited for. */
  resume(): void {
    this.#paused = false;
    this.#wake();
  }

  dispose(): void {
    // The woken loop checks this flag and throws, which rejects the promise of run.
    this.#disposed = true;
    this.#wake();
  }

  async #poll(body: Parameters, first: DailyPreparationReference): Promise<unknown> {
    const { maxTransientRetries = 2, transientRetryDelayMs = 800 } = this.#options;
    let reference = first;
    let retries = 0;
    for (;;) {
      await this.#wait();
      let answer: ApiEnvelope;
      try {
        answer = await this.#ask(body, reference);
      } catch (failure) {
        // Comes before the retry decision, so a page that has gone gets its own error and not the
        // network's.
        this.#check();
        // The negated comparison also refuses a retry when the limit is not a number.
        if (!(retries < maxTransientRetries) || !isTransientRequestError(failure)) throw failure;
        retries += 1;
        await this.#wait(transientRetryDelayMs * retries);
        continue;
      }
      retries = 0;
      // Keeps a late answer from storing a reference for a page that is no longer current.
      this.#check();

      const state = normalizePreparationState(answer.data, knownOf(reference));
      // With retryAttempt back at 0 and prepareId set, the next round polls and does not ask for
      // the retry again.
      reference = { ...reference, prepareId: state.prepare_id, attemptNo: state.attempt_no, retryAttempt: 0 };
      // Stored before the wait below, so the server's numbers are kept even if the page is hidden
      // and does not come back.
      this.#options.onReference(reference);
      // Returns directly unless the page is paused; then progress and result are held back until
      // it shows again.
      await this.#wait();
      this.#options.onProgress(state);
      if (state.state === 'ready') return state.task;
      if (state.state !== 'queued' && state.state !== 'preparing') throw new PreparationStateError(state);
      await this.#wait(state.retry_after_ms);
    }
  }

  #ask(body: Parameters, { prepareId, retryAttempt }: DailyPreparationReference): Promise<ApiEnvelope> {
    const { api } = this.#options;
    const firstResponse = this.#firstResponse;
    // Cleared before use, so a retry sends a request of its own and does not await the same failed
    // promise again.
    this.#firstResponse = null;
    const request = { ...body, include_initial_data: 1 };
    // Tested before prepareId, because a reference to a failed attempt carries both and would
    // otherwise just be polled.
    if (retryAttempt) {
      return api.learningTaskPrepare({ ...request, retry_failed: 1, attempt_no: retryAttempt }, PREPARATION_REQUEST);
    }
    if (!prepareId) return firstResponse ?? api.learningTaskPrepare(request, PREPARATION_REQUEST);
    return api.learningTaskPreparationState({ prepare_id: prepareId, include_initial_data: 1 }, PREPARATION_REQUEST);
  }

  /** While paused, only `resume` ends it. */
  async #wait(milliseconds = 0): Promise<void> {
    this.#check();
    if (!this.#paused && !(milliseconds > 0)) return;
    await new Promise<void>((resolve) => {
      this.#waiter = resolve;
      // A wait that begins while paused gets no timer, so time alone cannot end it.
      if (!this.#paused) this.#timer = setTimeout(() => this.#wake(), milliseconds);
    });
    this.#check();
  }

  #wake(): void {
    clearTimeout(this.#timer);
    this.#waiter?.();
    this.#waiter = undefined;
  }

  #check(): void {
    if (this.#disposed) throw new Error(PAGE_CHANGED);
    this.#options.assertCurrent();
  }
}

/**
 * Without a prepareId there is nothing to compare with, so the first answer may bring any valid
 * pair of numbers.
 */
const knownOf = ({ prepareId, attemptNo }: DailyPreparationReference): KnownPreparation | null =>
  prepareId ? { prepare_id: prepareId, attempt_no: attemptNo } : null;
