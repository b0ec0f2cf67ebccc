import type { ApiEnvelope } from '../../../../contract/envelope';
import type { KeyValueStore } from '../../../../platform/platform';
import type { Parameters, RequestOptions } from '../../../api/request/request';
import type { WorkbookApi } from '../../../api/workbookApi';
import { within, withinOr } from '../../async/within';
import { getLearningIdentity, type LearningIdentity, readSelectedWorkbookId } from '../learningIdentity';
import { snapshotSortPreference } from '../sortPreference';
import { learningKeys, readRecord } from '../storageKeys';
import { whenWorkbookChosen } from '../../wordbook/currentBook';

const LONGEST_READ_MS = 30_000;
/** Longer than a slow network takes, and far shorter than a request that hangs: the home of the words stays closed meanwhile. */
const LONGEST_CHOICE_MS = 8000;
const CHANGED = 'learning_dashboard_changed';
const TIMEOUT = 'learning_dashboard_timeout';

interface DashboardRead {
  deadline: number;
  answer: Promise<ApiEnvelope>;
  cancel(): void;
}

export interface DashboardRefreshRecord {
  identity: LearningIdentity;
  startedAt: number;
  pending: boolean;
  warmed: Promise<boolean>;
}

const reads = new Map<string, DashboardRead>();
let generation = 0;

/** The last refresh in the background. */
export const dashboardRefresh = { record: null as DashboardRefreshRecord | null };

/** All that an answer depends on. */
function keyOf(storage: KeyValueStore, params: Parameters): string {
  const selected = readSelectedWorkbookId(storage);
  return JSON.stringify([
    generation,
    getLearningIdentity(storage, params['workbook_id'] || selected),
    selected,
    getLearningIdentity(storage, selected).restartGeneration,
    snapshotSortPreference(storage).revision,
    readRecord(storage, learningKeys.drillSettings),
    Object.entries(params).sort(),
  ]);
}

/**
 * The current wordbook with today's plan. Equal reads share one request. Fails with "learning_dashboard_changed" rather than answer for a
 * learner, day, book or order that is no longer the present one.
 */
export function fetchLearningDashboard(
  api: Pick<WorkbookApi, 'getCurrent'>,
  storage: KeyValueStore,
  params: Parameters = {},
  options: RequestOptions = {},
): Promise<ApiEnvelope> {
  const key = keyOf(storage, params);
  const limitMs = options.timeout && options.timeout > 0 ? Math.min(options.timeout, LONGEST_READ_MS) : LONGEST_READ_MS;
  const running = reads.get(key);
  const leftMs = (running?.deadline ?? 0) - Date.now();
  if (running && leftMs > 0) return limitMs < leftMs ? within(limitMs, TIMEOUT, running.answer) : running.answer;
  running?.cancel();

  const assertUnchanged = (): void => {
    if (keyOf(storage, params) !== key) throw new Error(CHANGED);
  };
  const ask = async (): Promise<ApiEnvelope> => {
    await withinOr(LONGEST_CHOICE_MS, whenWorkbookChosen(), () => {});
    assertUnchanged();
    const answer = await api.getCurrent(params, { ...options, ...(options.timeout && { timeout: limitMs }) });
    assertUnchanged();
    return answer;
  };
  let cancel = (): void => {};
  const answered = new Promise<ApiEnvelope>((resolve, reject) => {
    cancel = () => reject(new Error(CHANGED));
    // The caller may still change what the read is for, in the step that it is in.
    Promise.resolve().then(ask).then(resolve, reject);
  });
  const read: DashboardRead = {
    deadline: Date.now() + limitMs,
    cancel,
    answer: within(limitMs, TIMEOUT, answered).finally(() => {
      if (reads.get(key) === read) reads.delete(key);
    }),
  };
  reads.set(key, read);
  return read.answer;
}

export function cancelDashboardRequests(): void {
  generation += 1;
  dashboardRefresh.record = null;
  for (const read of reads.values()) read.cancel();
  reads.clear();
}
